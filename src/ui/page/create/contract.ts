import type { UiJobView, UiProject } from "../../contract.ts";
import type { PromptRefImage, RefScope } from "./state.ts";

/** The wizard that begins every project, and the composer that all briefs of the page are written in. */
export interface Create {
  /** Shows the step of a concept job, or a fresh start, with a layout if one is given. */
  openCreateWizard(job?: UiJobView, presetLayoutId?: string): void;
  closeCreateWizard(): void;

  /** A brief with its reference pictures and its analysis, for a dialog of the editor. */
  composerView(scope: "page-regen" | "new-subpage"): unknown;
  /** For such a dialog when it opens: no analysis of the last time is shown or taken back. */
  hideUiOptimizeFeedback(scope: RefScope): void;
  getRefBucketForScope(scope: RefScope): readonly PromptRefImage[];

  /** A layout's one page fitted to an open document. */
  buildAdaptedSubpageLayoutSnapshot(options: {
    readonly layout: UiProject;
    readonly project: UiProject;
    readonly name: string;
    readonly displayMode: "modal" | "replace";
    readonly addReturnButton: boolean;
    readonly parentPageId: string;
  }): UiProject;
}
