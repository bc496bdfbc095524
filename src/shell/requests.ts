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
  Object.hasOwn(answers, request)
    ? (answers as Record<string, (argument: unknown) => unknown>)[request]
    : undefined;

export type Fields = Readonly<Record<string, unknown>>;

/** The members of an object; none when it is something else. */
export const fields = (value: unknown): Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value) ? (value as Fields) : {};

export const text = (value: unknown): string | undefined => (typeof value === "string" ? value : undefined);

export const taskKey = (value: unknown): TaskKey => {
  const { system, id } = fields(value);
  return { system: text(system) ?? "", id: text(id) ?? "" };
};

export function taskOperation(value: unknown): TaskOperation {
  const { action, system, id, payload } = fields(value);
  return {
    action: text(action) ?? "",
    ...(typeof system === "string" && { system }),
    ...(typeof id === "string" && { id }),
    payload: fields(payload),
  };
}

/** The action is checked where it is carried out. */
export function autoShutdownRequest(value: unknown): AutoShutdownRequest & { readonly action: string } {
  const { action, enabled } = fields(value);
  return { action: (text(action) ?? "status") as "status", enabled: enabled === true };
}

export function enterRequest(value: unknown): EnterWorkshop {
  const { system, page, mapId, jobId, kind } = fields(value);
  return {
    ...(typeof system === "string" && { system }),
    ...((page === "tasks" || page === "map-editor") && { page }),
    ...(typeof mapId === "string" && { mapId }),
    ...(typeof jobId === "string" && { jobId }),
    ...(typeof kind === "string" && { kind }),
  };
}
