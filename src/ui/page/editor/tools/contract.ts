import type { UiWidget } from "../../../contract.ts";
import type { ToolsState } from "./state.ts";

/** What the agent does for an open document, its sub-pages and the map of their links. */
export interface Tools {
  openIconRegenDialog(widget?: UiWidget): void;
  openWordartDialog(widget?: UiWidget): void;
  openPartArtDialog(widget?: UiWidget, mode?: ToolsState["partArtMode"]): void;
  openPageRegenDialog(): void;
  triggerAiSplitPage(): Promise<void>;
  /** Without a trigger the selected layer of the page becomes it; an empty one means none. */
  openCreateSubpageDialog(options?: { readonly triggerWidgetId?: string }): void;
  openCascadeDialog(): void;
}
