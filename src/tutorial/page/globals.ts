import type { PublishedWorkshop } from "./lessons/published.ts";

/** What the tutorial's scripts and the pages tell each other through the page's global object. */
export interface TutorialGlobals {
  readonly TovikTutorialData?: {
    readonly workshops: readonly PublishedWorkshop[];
    readonly byId: Readonly<Record<string, PublishedWorkshop>>;
  };
  readonly TovikTutorialAnimations?: Readonly<Record<string, (step: number) => string>>;
  /** The workshops that the user has, where the page knows them. */
  readonly __tovikEnabledSystemIds?: readonly string[];
}

export const page = globalThis as TutorialGlobals;
