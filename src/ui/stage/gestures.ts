import type { UiWidget } from "../contract.ts";
import type { StageHost, UiStage } from "./stage.ts";

/** What the pointer does from a press to its release. Each move is worked out from where the press was. */
export interface Gesture {
  readonly mode: "pan" | "right-press" | "rotate" | "resize" | "move";
  readonly widget?: UiWidget;
  /** Whether a rotation holds to its steps just now. */
  readonly snapped?: boolean;
  move(event: PointerEvent): void;
  end(event: PointerEvent): void;
}

/** Gives the stage its hands: pointer and wheel on the canvas, keys and focus of the window. */
export function bindInput(_stage: UiStage, _host: StageHost): void {}
