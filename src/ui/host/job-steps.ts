import { entryOf, exactText, fieldsOf } from "../../common/fields.ts";
import type { UiJobProgress, UiJobStep } from "../contract.ts";
import { UI_JOB_STEPS } from "../model/job-kinds.ts";

const STOPPED: ReadonlySet<unknown> = new Set(["failed", "cancelled", "interrupted"]);

/** How far a job is, from its kind, step and status alone. */
export function computeUiJobProgress(job: unknown): UiJobProgress {
  const { kind, step, status } = fieldsOf(job);
  const rows = entryOf(UI_JOB_STEPS, exactText(kind) ?? "") ?? UI_JOB_STEPS.concept;
  const isDone = status === "done";
  const index = isDone
    ? rows.length - 1
    : Math.max(
        0,
        rows.findIndex(([id]) => id === step),
      );
  const stateAt = (place: number): UiJobStep["state"] => {
    if (isDone || place < index) return "done";
    if (place > index) return "pending";
    return STOPPED.has(status) ? "stopped" : "current";
  };
  const [id, stepTitle] = rows[index] ?? rows[0];
  return {
    step: id,
    stepNumber: index + 1,
    totalSteps: rows.length,
    stepTitle,
    steps: rows.map(([row, title, description], place) => ({
      id: row,
      title,
      description,
      state: stateAt(place),
    })),
  };
}
