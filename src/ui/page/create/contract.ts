import type { UiJobView, UiProject } from "../../contract.ts";
import type { BriefScope, PromptRefImage, RefScope } from "./state.ts";

/** The wizard that begins every project, and the composer that all briefs of the page are written in. */
export interface Create {
  /** Shows the step of a concept job, or a fresh start, with a layout if one is given. */
  openCreateWizard(job?: UiJobView, presetLayoutId?: string): void;
  closeCreateWizard(): void;

  /** A brief with its reference pictures and its analysis. */
  composerView(scope: BriefScope, more?: { readonly placeholder?: string }): unknown;
  briefOf(scope: BriefScope): string;
  setBrief(scope: BriefScope, text: string): void;
  /** For a dialog with a composer when it opens: nothing of the last time is shown, taken back or still arrives. */
  hideUiOptimizeFeedback(scope: BriefScope): void;
  getRefBucketForScope(scope: RefScope): readonly PromptRefImage[];

  /** The user goes on with the draft of a game that was ordered already. */
  reworkDraft(): void;

  /** The picker for the wizard's main layout, which names the layout of a redraw's brief too. */
  openWizardMainLayoutPickerModal(chosen?: (layout: UiProject | undefined) => void): void;
}
