import { isRecord, textOf } from "../common/model/record.ts";
import type { AgentEvent, AgentItem, AgentTurn, AgentTurnError, TurnParams } from "./contract.ts";

/** Reads what an event says of a turn. A member that is absent or has another form than expected is undefined. */
export function turnParams({ params }: AgentEvent): TurnParams {
  return {
    threadId: textOf(params["threadId"]) ?? textOf(params["thread_id"]),
    turnId: textOf(params["turnId"]),
    turn: turnOf(params["turn"]),
    item: itemOf(params["item"]),
    itemId: textOf(params["itemId"]),
    delta: textOf(params["delta"]),
    error: errorOf(params["error"]),
    willRetry: params["willRetry"] === true,
    message: textOf(params["message"]),
  };
}

/** The id in the answer of `thread/start` or `turn/start`, which a broken agent may leave out. */
export const startedId = (result: unknown, what: "thread" | "turn"): string | undefined => {
  const started = isRecord(result) ? result[what] : undefined;
  return (isRecord(started) && textOf(started["id"])) || undefined;
};

function turnOf(turn: unknown): AgentTurn | undefined {
  if (!isRecord(turn)) return;
  return { id: textOf(turn["id"]) ?? "", status: textOf(turn["status"]), error: errorOf(turn["error"]) };
}

function errorOf(error: unknown): AgentTurnError | undefined {
  if (!isRecord(error)) return;
  const { codexErrorInfo, additionalDetails } = error;
  return { message: textOf(error["message"]) ?? "", codexErrorInfo, additionalDetails };
}

function itemOf(item: unknown): AgentItem | undefined {
  if (!isRecord(item)) return;
  const changes = Array.isArray(item["changes"]) ? item["changes"] : undefined;
  return {
    id: textOf(item["id"]) ?? "",
    type: textOf(item["type"]) ?? "",
    text: textOf(item["text"]),
    tool: textOf(item["tool"]) ?? textOf(item["toolName"]) ?? textOf(item["name"]),
    command: textOf(item["command"]),
    changes: changes?.filter(isRecord).map((change) => ({ path: textOf(change["path"]) ?? "" })),
    savedPath: textOf(item["savedPath"]),
    result: textOf(item["result"]),
    status: textOf(item["status"]),
  };
}
