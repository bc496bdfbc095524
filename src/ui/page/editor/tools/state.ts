import type { PromptRefImage } from "../../create/state.ts";

/** The draft of a new sub-page. */
export interface NewSubpage {
  readonly parentPageId: string;
  readonly triggerWidgetId: string;
  readonly layoutId: string;
  readonly layoutCat: string;
  readonly layoutCatManual: boolean;
  readonly displayMode: "modal" | "replace";
  readonly inheritMainStyle: boolean;
  readonly addReturnButton: boolean;
  readonly referenceImages: readonly PromptRefImage[];
  readonly triggerSearch: string;
  readonly triggerTypeTab: string;
}

/** What the dialogs of the AI tools work on. */
export interface ToolsState {
  /** The editor's dialog that is open. */
  readonly toolDialog: string | undefined;
  readonly iconRegenWidgetId: string | undefined;
  readonly wordartWidgetId: string | undefined;
  readonly partArtWidgetId: string | undefined;
  readonly partArtMode: "erase_all_text" | "erase_body_keep_title" | "replace_icon" | "split";
  readonly pageRegenLayoutId: string;
  readonly pageRegenRefImages: readonly PromptRefImage[];
  readonly newSubpageWiz: NewSubpage;
}

export const TOOLS: ToolsState = {
  toolDialog: undefined,
  iconRegenWidgetId: undefined,
  wordartWidgetId: undefined,
  partArtWidgetId: undefined,
  partArtMode: "erase_all_text",
  pageRegenLayoutId: "free",
  pageRegenRefImages: [],
  newSubpageWiz: {
    parentPageId: "",
    triggerWidgetId: "",
    layoutId: "free",
    layoutCat: "all",
    layoutCatManual: false,
    displayMode: "replace",
    inheritMainStyle: true,
    addReturnButton: true,
    referenceImages: [],
    triggerSearch: "",
    triggerTypeTab: "all",
  },
};
