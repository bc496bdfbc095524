import type { UiProject } from "../contract.ts";
import type { UiTheme } from "../model/ui-model.served.ts";
import type { AtlasEffect } from "./assets.ts";

/** What painters know of the stage while one picture is drawn. An export makes a view of its own. */
export interface View {
  readonly project: UiProject;
  readonly theme: UiTheme;
  /** Hard pixel edges in the whole picture. */
  readonly isPixel: boolean;
  /** Pixels of the surface for a canvas unit. A context does not scale shadows, so painters do. */
  readonly scale: number;
  /** The effect clock. */
  readonly seconds: number;
  readonly playtestMode: boolean;
  readonly hoveredWidgetId: string | null;
  /** Leaves out the marks that only help editing. */
  readonly _suppressEditIndicators: boolean;
  /** "graphics-only" leaves out all text. */
  readonly _captureFilter: "" | "graphics-only" | "text-only";
  /** Up while text or word art is drawn, so that a context that lets nothing else through gets the text alone. */
  _insideTextDraw: boolean;
  /** The image once it has loaded. */
  getImage(url: string): HTMLImageElement | null;
  /** The effect once it has loaded. */
  ensureAtlasEffect(effectId: string): AtlasEffect | null;
}
