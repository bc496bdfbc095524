import type { Store } from "../../common/page/store.ts";
import type { Confirm } from "./confirm/confirm.ts";
import type { makeCreate } from "./create/create.ts";
import type { Editor } from "./editor/editor.ts";
import type { EditorJobs } from "./editor/jobs/editor-jobs.ts";
import type { Media } from "./editor/media/media.ts";
import type { makeTools } from "./editor/tools/tools.ts";
import type { KeptDocuments } from "./kept-documents.ts";
import type { makeLayouts } from "./layouts/layouts.ts";
import type { Deletion } from "./library/deletion.ts";
import type { Jobs } from "./library/jobs.ts";
import type { Library } from "./library/library.ts";
import type { OpenDocument } from "./open-document.ts";
import type { PageState } from "./state.ts";

/** What the user can do in the page, feature by feature. Whatever needs another feature calls it through here. */
export interface Features {
  readonly library: Library;
  readonly jobs: Jobs;
  readonly deletion: Deletion;
  readonly layouts: ReturnType<typeof makeLayouts>;
  readonly create: ReturnType<typeof makeCreate>;
  readonly confirm: Confirm;
  readonly editor: Editor;
  readonly editorJobs: EditorJobs;
  readonly tools: ReturnType<typeof makeTools>;
  readonly media: Media;
}

export interface Page extends Features {
  readonly store: Store<PageState>;
  readonly openDocument: OpenDocument;
  readonly kept: KeptDocuments;
}

/** A part of the document, drawn from the state. What has to be drawn anew asks for it through the store. */
export type View = (state: PageState, page: Page) => unknown;
