import type { UiStage } from "./stage.ts";

/** An open page of a play-test; the last one is on top. */
export interface PlaytestEntry {
  readonly pageId: string;
  /** On the clock of the display frames. */
  readonly enterTime: number;
  readonly transition: string;
}

export function enterPlaytest(_stage: UiStage, _startPageId: string | null): void {}
export function exitPlaytest(_stage: UiStage): void {}
export function playtestBack(_stage: UiStage): void {}
