import type { UiWidget } from "../../../contract.ts";
import type { Page, View } from "../../page.ts";
import { cascadeDialogView, openCascadeDialog } from "./cascade-dialog.ts";
import { iconDialogView, openIconRegenDialog } from "./icon-dialog.ts";
import { pageDialogView } from "./page-dialog.ts";
import { openPageRegenDialog, triggerAiSplitPage } from "./page-redraw.ts";
import { openPartArtDialog, partDialogView } from "./part-dialog.ts";
import type { ToolsState } from "./state.ts";
import { subpageDialogView } from "./subpage/dialog.ts";
import { openCreateSubpageDialog } from "./subpage/draft.ts";
import { openWordartDialog, wordartDialogView } from "./wordart-dialog.ts";

/** What the agent does for an open document, its sub-pages and the map of their links. */
export const makeTools = (page: Page) => ({
  openIconRegenDialog: (widget?: UiWidget) => openIconRegenDialog(page, widget),
  openWordartDialog: (widget?: UiWidget) => openWordartDialog(page, widget),
  openPartArtDialog: (widget?: UiWidget, mode?: ToolsState["partArtMode"]) =>
    openPartArtDialog(page, widget, mode),
  openPageRegenDialog: () => openPageRegenDialog(page),
  triggerAiSplitPage: () => triggerAiSplitPage(page),
  /** Without a trigger the selected layer of the page becomes it; an empty one means none. */
  openCreateSubpageDialog: (options?: { readonly triggerWidgetId?: string }) =>
    openCreateSubpageDialog(page, options),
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
