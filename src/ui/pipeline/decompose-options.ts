import { fieldsOf, isFields } from "../../common/fields.ts";
import type { UiDecomposeReview, UiJob } from "../contract.ts";

/** What the user chose for the splitting of designs. */
export interface DecomposeOptions {
  /** An independent inspector checks the layers and sends them back. */
  readonly review: boolean;
  /** Texts become editable text, or pictures cut from the design. */
  readonly textRenderMode: UiDecomposeReview["textRenderMode"];
}

/** The choices in a request or in a job's parameters, in either of their two forms. */
export function resolveDecomposeOptions(source?: unknown): DecomposeOptions {
  const flat = fieldsOf(source);
  const nested = fieldsOf(flat.decomposeOptions);
  return {
    review: (nested.review ?? flat.decomposeReview) === true,
    textRenderMode: (nested.textRenderMode ?? flat.textRenderMode) === "image" ? "image" : "text",
  };
}

/** Notes posted choices in a job's parameters. What a post leaves out takes its default, not the earlier choice. */
export function _applyDecomposeOptionsToJob(job: UiJob, posted: unknown): void {
  if (!isFields(posted)) return;
  const { review, textRenderMode } = resolveDecomposeOptions({ decomposeOptions: posted });
  job.meta.params = { ...fieldsOf(job.meta.params), decomposeReview: review, textRenderMode };
}
