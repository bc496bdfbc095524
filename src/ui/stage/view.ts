import type { UiProject } from "../contract.ts";
import { styleThemeFor, type UiTheme } from "../model/ui-model.served.ts";
import type { AtlasEffect } from "./assets.ts";
import type { UiStage } from "./stage.ts";
import type { TurnedSurfaces } from "./turned-surfaces.ts";

/** What painters know of the stage while one picture is drawn. An export changes a view, never the stage. */
export interface View {
  readonly project: UiProject;
  readonly theme: UiTheme;
  /** Hard pixel edges in the whole picture. */
  readonly isPixel: boolean;
  /** Pixels of the surface for a canvas unit. A context does not scale shadows, so painters do. */
  readonly scale: number;
  /** The effect clock. */
  readonly seconds: number;
  /** For how long a play-test has shown the page, in seconds: what plays when it opens has a beginning only there. */
  readonly openFor: number;
  /** For widgets that are turned in space. */
  readonly surfaces: TurnedSurfaces;
  readonly playtestMode: boolean;
  readonly hoveredWidgetId: string | null;
  /** Leaves out the marks that only help editing. */
  readonly _suppressEditIndicators: boolean;
  /** Which part of a widget is drawn; empty for all of it. */
  readonly _captureFilter: "" | "graphics-only" | "text-only";
  /** Up while text or word art is drawn, so that a context that lets nothing else through gets the text alone. */
  _insideTextDraw: boolean;
  /** The image once it has loaded. */
  readonly getImage: (url: string) => HTMLImageElement | null;
  /** The effect once it has loaded. */
  readonly ensureAtlasEffect: (effectId: string) => AtlasEffect | null;
}

export const viewOf = (stage: UiStage, project: UiProject, scale: number, now: number): View => ({
  project,
  theme: styleThemeFor(project.artStyle),
  isPixel: project.renderStyle === "pixel" || project.pixelArtConfig?.enabled === true,
  scale,
  seconds: (now - stage.startTime) / 1000,
  openFor: Infinity,
  surfaces: stage.surfaces,
  playtestMode: stage.playtestMode,
  hoveredWidgetId: stage.hoveredWidgetId,
  _suppressEditIndicators: false,
  _captureFilter: "",
  _insideTextDraw: false,
  getImage: (url) => stage.getImage(url),
  ensureAtlasEffect: (effectId) => stage.ensureAtlasEffect(effectId),
});
