import type { Page, View } from "../../page.ts";
import { cascadeDialogView, openCascadeDialog } from "./cascade-dialog.ts";
import type { Tools } from "./contract.ts";
import { iconDialogView, openIconRegenDialog } from "./icon-dialog.ts";
import { pageDialogView } from "./page-dialog.ts";
import { openPageRegenDialog, triggerAiSplitPage } from "./page-redraw.ts";
import { openPartArtDialog, partDialogView } from "./part-dialog.ts";
import { subpageDialogView } from "./subpage/dialog.ts";
import { openCreateSubpageDialog } from "./subpage/draft.ts";
import { openWordartDialog, wordartDialogView } from "./wordart-dialog.ts";

export const makeTools = (page: Page): Tools => ({
  openIconRegenDialog: (widget) => openIconRegenDialog(page, widget),
  openWordartDialog: (widget) => openWordartDialog(page, widget),
  openPartArtDialog: (widget, mode) => openPartArtDialog(page, widget, mode),
  openPageRegenDialog: () => openPageRegenDialog(page),
  triggerAiSplitPage: () => triggerAiSplitPage(page),
  openCreateSubpageDialog: (options) => openCreateSubpageDialog(page, options),
  openCascadeDialog: () => openCascadeDialog(page),
});

export const toolViews: readonly View[] = [
  iconDialogView,
  wordartDialogView,
  partDialogView,
  pageDialogView,
  subpageDialogView,
  cascadeDialogView,
];
