export type SoundSlot = "widget-click" | "widget-hover" | "page-open" | "page-close";

/** What the pickers of effects and sounds show. */
export interface MediaState {
  readonly effectsCollection: "library" | "personal" | "builtin" | "imported";
  readonly effectsType: "all" | "atlas" | "shader";
  readonly effectsCategory: string;
  readonly effectsSearch: string;
  readonly audioCollection: "library" | "personal" | "builtin" | "imported";
  readonly audioCategory: string;
  readonly audioSearch: string;
  /** "__page__", or "widget:" and an id. */
  readonly audioBindTarget: string;
  readonly audioBindSlot: SoundSlot;
}

export const MEDIA: MediaState = {
  effectsCollection: "library",
  effectsType: "all",
  effectsCategory: "all",
  effectsSearch: "",
  audioCollection: "library",
  audioCategory: "all",
  audioSearch: "",
  audioBindTarget: "__page__",
  audioBindSlot: "widget-click",
};
