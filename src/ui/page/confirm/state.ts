import type { UiJobView } from "../../contract.ts";
import type { PromptRefImage } from "../create/state.ts";

export interface Lightbox {
  readonly title: string;
  readonly url: string;
  readonly note: string;
}

/** A design on its way from the drawing to the split project. */
export interface ConfirmState {
  /** The job that the wizard follows, and what the host last said of it. */
  readonly conceptJobId: string | undefined;
  readonly conceptJob: UiJobView | undefined;
  /** What the wizard says while a request for a new job is under way. */
  readonly submitting: string | undefined;
  /** What the next main design is to do otherwise. */
  readonly regenPrompt: string;
  /** The layout that it is to follow; undefined leaves the job's. */
  readonly regenLayoutId: string | undefined;
  /** The job that the choice and the drafts of sub-pages belong to. */
  readonly subpageSelectedJobId: string | undefined;
  /** Until the user has chosen, all are. */
  readonly subpageSelectedIds: ReadonlySet<string> | undefined;
  /** What was edited for a redraw, by the sub-page's id. */
  readonly subpageDraftPrompts: Readonly<Record<string, string>>;
  readonly subpageDraftLayouts: Readonly<Record<string, string>>;
  readonly subpageDraftRefImages: Readonly<Record<string, readonly PromptRefImage[]>>;
  readonly subpageRegenDialogCtx: { readonly subpageId: string; readonly layoutId: string } | undefined;
  /** The sub-page whose design is replaced by a file. */
  readonly uploadSubpageTargetId: string | undefined;
  readonly lightbox: Lightbox | undefined;
}

/** What the user does to the sub-pages of one job. */
export const NO_DRAFTS = {
  subpageSelectedJobId: undefined,
  subpageSelectedIds: undefined,
  subpageDraftPrompts: {},
  subpageDraftLayouts: {},
  subpageDraftRefImages: {},
} satisfies Partial<ConfirmState>;

export const CONFIRM: ConfirmState = {
  conceptJobId: undefined,
  conceptJob: undefined,
  submitting: undefined,
  regenPrompt: "",
  regenLayoutId: undefined,
  ...NO_DRAFTS,
  subpageRegenDialogCtx: undefined,
  uploadSubpageTargetId: undefined,
  lightbox: undefined,
};
