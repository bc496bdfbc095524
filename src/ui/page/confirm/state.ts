import type { UiJobView } from "../../contract.ts";
import type { PromptRefImage } from "../create/state.ts";

/** A design on its way from the drawing to the split project. */
export interface ConfirmState {
  /** The job that the wizard follows, and what the host last said of it. */
  readonly conceptJobId: string | undefined;
  readonly conceptJob: UiJobView | undefined;
  /** The job that the choice of sub-pages belongs to. */
  readonly subpageSelectedJobId: string | undefined;
  readonly subpageSelectedIds: ReadonlySet<string> | undefined;
  /** What is being edited for a redraw, by the sub-page's id. */
  readonly subpageDraftPrompts: Readonly<Record<string, string>>;
  readonly subpageDraftLayouts: Readonly<Record<string, string>>;
  readonly subpageDraftRefImages: Readonly<Record<string, readonly PromptRefImage[]>>;
  readonly subpageRegenDialogCtx: { readonly subpageId: string; readonly layoutId: string } | undefined;
  /** The sub-page whose design is replaced by a file. */
  readonly uploadSubpageTargetId: string | undefined;
}

export const CONFIRM: ConfirmState = {
  conceptJobId: undefined,
  conceptJob: undefined,
  subpageSelectedJobId: undefined,
  subpageSelectedIds: undefined,
  subpageDraftPrompts: {},
  subpageDraftLayouts: {},
  subpageDraftRefImages: {},
  subpageRegenDialogCtx: undefined,
  uploadSubpageTargetId: undefined,
};
