import { builtinSound } from "../../model/sounds.ts";
import type { UiDecomposeResult } from "../splitting/contract.ts";
import type { PageDraft } from "./concept-job.ts";

type Given = Pick<
  PageDraft,
  "id" | "name" | "kind" | "role" | "parentPageId" | "displayMode" | "widgets" | "backdropOpacity"
>;

export interface DraftedDesign {
  readonly url: string;
  /** Nothing when the design itself is the page's ground. */
  readonly split?: Pick<UiDecomposeResult, "cleanBackgroundUrl" | "review"> | undefined;
  /** What its history says of the design, and of the ground without its parts. */
  readonly said: readonly [design: string, ground: string];
  readonly at: string;
}

export interface PageSounds {
  readonly open: number;
  readonly close?: number;
}

/** A page whose ground and history come from its design. */
export function draftPage(
  page: Given,
  { url, split, said: [design, ground], at }: DraftedDesign,
  { open, close }: PageSounds,
): PageDraft {
  const backgroundUrl = split?.cleanBackgroundUrl || url;
  const isSubpage = page.role === "subpage";
  return {
    ...page,
    transition: isSubpage ? "scale-fade" : "fade",
    dimBackdrop: isSubpage,
    backgroundUrl,
    conceptImageUrl: url,
    backgroundHistory: [
      { url, prompt: design, createdAt: at },
      ...(backgroundUrl === url ? [] : [{ url: backgroundUrl, prompt: ground, createdAt: at }]),
    ],
    sounds: {
      open: builtinSound("builtin-sfx-open-scroll", open),
      close: close === undefined ? null : builtinSound("builtin-sfx-close-soft", close),
    },
    decomposeReview: split?.review ?? null,
  };
}
