import type { UiEffectBinding } from "../../../contract.ts";

export type SoundSlot = "widget-click" | "widget-hover" | "page-open" | "page-close";

/** What the pickers of effects and sounds show. */
export interface MediaState {
  readonly effectsCollection: "library" | "personal" | "builtin" | "imported";
  readonly effectsType: "all" | "atlas" | "shader";
  readonly effectsCategory: string;
  readonly effectsSearch: string;
  /** When an effect plays that is chosen next. */
  readonly effectsTrigger: UiEffectBinding["trigger"];
  readonly audioCollection: "library" | "personal" | "builtin" | "imported";
  readonly audioCategory: string;
  readonly audioSearch: string;
  /** "__page__", or "widget:" and an id. */
  readonly audioBindTarget: string;
  readonly audioBindSlot: SoundSlot;
  /** The sound that is tried out. */
  readonly auditionId: string | undefined;
  /** A project takes the art of the map that it follows. */
  readonly syncMapArt: boolean;
}

export const MEDIA: MediaState = {
  effectsCollection: "library",
  effectsType: "all",
  effectsCategory: "all",
  effectsSearch: "",
  effectsTrigger: "always",
  audioCollection: "library",
  audioCategory: "all",
  audioSearch: "",
  audioBindTarget: "__page__",
  audioBindSlot: "widget-click",
  auditionId: undefined,
  syncMapArt: true,
};
