import type { UiJobView, UiProject } from "../../contract.ts";

/** A concept job from its first drawing to the opened project. */
export interface Confirm {
  /** Shows a job's step in the wizard and follows it while it runs. */
  followConceptJob(job: UiJobView): void;
  /** Stops following; the job itself goes on. */
  leaveConceptJob(): void;
  /** Starts a job from the wizard's draft, or from a design that the user already has. */
  submitConceptWizard(conceptDataUrl?: string): Promise<void>;
  /** Takes a finished project into the library and opens it in the editor. */
  openFinishedProject(project: UiProject, message: string): Promise<void>;
  /** Shows a picture as large as the window allows. */
  openSubpageLightbox(title: string, url: string, note?: string): void;
}
