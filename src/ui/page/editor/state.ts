import type { UiProject } from "../../contract.ts";

/** The document in the canvas editor. */
export interface EditorState {
  /** The editor stands in the library's place. */
  readonly editing: boolean;
  /**
   * The page's own copy. It is changed in place, never copied or wrapped: the stage draws the very same object. Whoever
   * changes it says so with `page.document.markDirty()`, which asks for the frame.
   */
  readonly currentProject: UiProject | undefined;
  readonly activePageId: string | undefined;
  readonly selectedWidgetId: string | undefined;
  /** It has changes that the host hasn't stored. */
  readonly dirty: boolean;
  /** The whole document as text after each edit, the newest last; the first is how it was opened. */
  readonly undoStack: readonly string[];
  readonly redoStack: readonly string[];

  readonly layerRoleFilter: string;
  readonly collapsedLayerIds: ReadonlySet<string>;
  readonly inlineWidgetId: string | undefined;
  readonly quickbarOpen: boolean;
}

export const EDITOR: EditorState = {
  editing: false,
  currentProject: undefined,
  activePageId: undefined,
  selectedWidgetId: undefined,
  dirty: false,
  undoStack: [],
  redoStack: [],

  layerRoleFilter: "all",
  collapsedLayerIds: new Set(),
  inlineWidgetId: undefined,
  quickbarOpen: false,
};
