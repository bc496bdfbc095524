/** The AI jobs of the open document, and the task whose details are shown. */
export interface EditorJobsState {
  readonly editorJobsTab: "in_progress" | "completed";
  /** The job of the banner. */
  readonly activeJobId: string | undefined;
  readonly taskDetailJobId: string | undefined;
}

export const EDITOR_JOBS: EditorJobsState = {
  editorJobsTab: "in_progress",
  activeJobId: undefined,
  taskDetailJobId: undefined,
};
