import type { Store } from "../../common/page/store.ts";
import type { Confirm } from "./confirm/contract.ts";
import type { Create } from "./create/contract.ts";
import type { Editor } from "./editor/contract.ts";
import type { EditorJobs } from "./editor/jobs/contract.ts";
import type { Media } from "./editor/media/contract.ts";
import type { Tools } from "./editor/tools/contract.ts";
import type { KeptDocuments } from "./kept-documents.ts";
import type { Layouts } from "./layouts/contract.ts";
import type { Deletion, Jobs, Library } from "./library/contract.ts";
import type { OpenDocument } from "./open-document.ts";
import type { PageState } from "./state.ts";

/** What the user can do in the page, feature by feature. Whatever needs another feature calls it through here. */
export interface Features {
  readonly library: Library;
  readonly jobs: Jobs;
  readonly deletion: Deletion;
  readonly layouts: Layouts;
  readonly create: Create;
  readonly confirm: Confirm;
  readonly editor: Editor;
  readonly editorJobs: EditorJobs;
  readonly tools: Tools;
  readonly media: Media;
}

export interface Page extends Features {
  readonly store: Store<PageState>;
  readonly openDocument: OpenDocument;
  readonly kept: KeptDocuments;
}

/** A part of the document, drawn from the state. What has to be drawn anew asks for it through the store. */
export type View = (state: PageState, page: Page) => unknown;
