import type { UiJobView, UiProject } from "../../contract.ts";

/** A concept job from its first drawing to the opened project. */
export interface Confirm {
  /** Shows a job's step in the wizard and follows it while it runs. */
  followConceptJob(job: UiJobView): void;
  /** The page has read the list of jobs anew. */
  takeNews(): void;
  /** Stops following; the job itself goes on. */
  leaveConceptJob(): void;
  /** Starts a job and follows it. Answers whether the host took it; what went wrong the user is told. */
  startConceptJob(request: object, start: { readonly isImport: boolean }): Promise<boolean>;
  /** Takes a finished project into the library and opens it in the editor, unless unsaved work stands there. */
  openFinishedProject(project: UiProject, message: string): Promise<void>;

  /** The wizard's later steps. */
  stepView(): { readonly body: unknown; readonly foot: unknown };
  /** Puts a picture of the user's in the place of a sub-page's design. */
  uploadSubpageConceptDataUrl(subpageId: string, dataUrl: string): Promise<void>;
  uploadSubpageConcept(subpageId: string, file: File): Promise<void>;
  regenDialogView(): unknown;
  /** Shows a picture as large as the window allows. */
  openSubpageLightbox(title: string, url: string, note?: string): void;
}
