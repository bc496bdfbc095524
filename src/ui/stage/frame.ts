import type { UiEffectBinding, UiProject } from "../contract.ts";
import type { UiStage } from "./stage.ts";

/** An effect played once, where its widget stood then. */
export interface ClickBurst {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  readonly fx: UiEffectBinding;
  /** On the clock of the display frames. */
  readonly startedAt: number;
}

export const artboardOf = ({
  canvasWidth,
  canvasHeight,
}: Pick<UiProject, "canvasWidth" | "canvasHeight">) => ({
  w: Number(canvasWidth) || 1280,
  h: Number(canvasHeight) || 720,
});

export function drawFrame(_stage: UiStage, _now: number, _devicePixelRatio: number): void {}
