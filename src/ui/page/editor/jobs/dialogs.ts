// The tool dialogs tell how their jobs go.
import { dialogOf } from "../../../../common/page/dialog-view.ts";
import type { UiJobKind, UiJobView } from "../../../contract.ts";
import { isEditorJobActive } from "../../job-words.ts";
import type { Page } from "../../page.ts";
import type { PageState } from "../../state.ts";

interface ToolDialog {
  readonly id: string;
  /** Where it says how its work goes. */
  readonly line: string;
  /** The layer or page that it shows. */
  readonly subject: (state: PageState) => string | undefined;
}

const ICON: ToolDialog = {
  id: "icon-regen-dialog",
  line: "icon-regen-status",
  subject: ({ iconRegenWidgetId }) => iconRegenWidgetId,
};
const WORD_ART: ToolDialog = {
  id: "wordart-dialog",
  line: "wordart-status",
  subject: ({ wordartWidgetId }) => wordartWidgetId,
};
const PAGE: ToolDialog = {
  id: "page-regen-dialog",
  line: "page-regen-status",
  subject: ({ activePageId }) => activePageId,
};
const PART: ToolDialog = {
  id: "part-art-dialog",
  line: "part-art-status",
  subject: ({ partArtWidgetId }) => partArtWidgetId,
};

const DIALOGS: Readonly<Record<Exclude<UiJobKind, "concept">, ToolDialog>> = {
  icon: ICON,
  wordart: WORD_ART,
  screen: PAGE,
  split_page: PAGE,
  edit_part: PART,
  split_widget: PART,
};

/** The open dialog that shows what a job works on. */
function dialogFor({ store }: Page, { kind, pageId, widgetId }: UiJobView): ToolDialog | undefined {
  if (kind === "concept") return undefined;
  const dialog = DIALOGS[kind];
  const { state } = store;
  const isShown = state.toolDialog === dialog.id && dialog.subject(state) === (widgetId || pageId);
  return isShown ? dialog : undefined;
}

/** Says how far a job is, or why it ended without a result. */
export function syncEditorJobDialogs(page: Page, job: UiJobView): void {
  const dialog = dialogFor(page, job);
  if (dialog) page.store.say(dialog.line, isEditorJobActive(job) ? job.stage : job.error);
}

/** For a job after which nothing is left to do in it. */
export function closeDialogOf(page: Page, job: UiJobView): void {
  const dialog = dialogFor(page, job);
  if (dialog) dialogOf(dialog.id).close();
}
