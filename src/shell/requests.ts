import { entryOf, exactText, fieldsOf } from "../common/fields.ts";
import type { TaskOperation } from "../tasks/contract.ts";
import type { AutoShutdownRequest, EnterWorkshop, TaskKey } from "./contract.ts";

/** A page's requests, answered: one entry for each row of its table in contract.ts. What the page sends is unknown
 * until the entry has read it. */
export type Answers<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends (argument: never) => infer Answer
    ? (argument: unknown) => Answer | Promise<Answer>
    : never;
};

/** The entry of that name, if the page may ask for it. */
export const answerOf = (answers: object, request: string): ((argument: unknown) => unknown) | undefined =>
  entryOf(answers as Readonly<Record<string, (argument: unknown) => unknown>>, request);

export const taskKey = (value: unknown): TaskKey => {
  const { system, id } = fieldsOf(value);
  return { system: exactText(system) ?? "", id: exactText(id) ?? "" };
};

export function taskOperation(value: unknown): TaskOperation {
  const { action, system, id, payload } = fieldsOf(value);
  return {
    action: exactText(action) ?? "",
    ...(typeof system === "string" && { system }),
    ...(typeof id === "string" && { id }),
    payload: fieldsOf(payload),
  };
}

/** The action is checked where it is carried out. */
export function autoShutdownRequest(value: unknown): AutoShutdownRequest & { readonly action: string } {
  const { action, enabled } = fieldsOf(value);
  return { action: (exactText(action) ?? "status") as "status", enabled: enabled === true };
}

export function enterRequest(value: unknown): EnterWorkshop {
  const { system, page, mapId, jobId, kind } = fieldsOf(value);
  return {
    ...(typeof system === "string" && { system }),
    ...((page === "tasks" || page === "map-editor") && { page }),
    ...(typeof mapId === "string" && { mapId }),
    ...(typeof jobId === "string" && { jobId }),
    ...(typeof kind === "string" && { kind }),
  };
}
