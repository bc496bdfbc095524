import { loadSwitch } from "../../stored.ts";

export const COLLAPSED = "tovik-ui-editor-jobs-collapsed";

/** The panel with the AI jobs of the open document, and the task whose details are shown. */
export interface EditorJobsState {
  readonly editorJobsTab: "in_progress" | "completed";
  readonly editorJobsCollapsed: boolean;
  readonly taskDetailJobId: string | undefined;
}

export const EDITOR_JOBS: EditorJobsState = {
  editorJobsTab: "in_progress",
  editorJobsCollapsed: loadSwitch(COLLAPSED),
  taskDetailJobId: undefined,
};
