import type { SharedState } from "../../common/page/store.ts";
import { CONFIRM, type ConfirmState } from "./confirm/state.ts";
import { CREATE, type CreateState } from "./create/state.ts";
import { loadDecomposeOpts, type DecomposeOptions } from "./decompose-options.ts";
import { EDITOR_JOBS, type EditorJobsState } from "./editor/jobs/state.ts";
import { MEDIA, type MediaState } from "./editor/media/state.ts";
import { EDITOR, type EditorState } from "./editor/state.ts";
import { TOOLS, type ToolsState } from "./editor/tools/state.ts";
import { LAYOUTS, type LayoutsState } from "./layouts/state.ts";
import { LIBRARY, type LibraryState } from "./library/state.ts";

/** All that the page shows. Parts are replaced, never changed in place, but for the open document. */
export interface PageState
  extends
    SharedState,
    LibraryState,
    LayoutsState,
    CreateState,
    ConfirmState,
    EditorState,
    EditorJobsState,
    ToolsState,
    MediaState {
  readonly decomposeOpts: DecomposeOptions;
}

export const initialState = (): PageState => ({
  busy: new Set(),
  errors: {},
  ...LIBRARY,
  ...LAYOUTS,
  ...CREATE,
  ...CONFIRM,
  ...EDITOR,
  ...EDITOR_JOBS,
  ...TOOLS,
  ...MEDIA,
  decomposeOpts: loadDecomposeOpts(),
});
