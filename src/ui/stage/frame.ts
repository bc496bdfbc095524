import { clamp } from "../../common/model/numbers.ts";
import type { UiPage } from "../contract.ts";
import { artboardOf, dimReferenceMap, drawBaseGradient, drawReferenceMap } from "./artboard.ts";
import { layersOf } from "./drawing-order.ts";
import { _renderEffect, playTime, type StageEffect } from "./effects.ts";
import { _drawGrid, _drawSafeArea, _drawWorkbenchDots } from "./guides.ts";
import { _drawSelectionOverlay } from "./overlay.ts";
import { _renderPage } from "./page.ts";
import type { PlaytestEntry } from "./playtest.ts";
import type { UiStage } from "./stage.ts";
import { dropShadow } from "./text.ts";
import { viewOf, type View } from "./view.ts";

/** An effect played once, where its widget stood then. */
export interface ClickBurst {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  readonly fx: StageEffect;
  /** On the clock of the display frames. */
  readonly startedAt: number;
}

type Context = CanvasRenderingContext2D;

/** Draws the workbench with all that lies on it. A hidden stage draws nothing. */
export function drawFrame(stage: UiStage, now: number, devicePixelRatio: number): void {
  const { canvas, ctx: context, project, zoom, panX, panY } = stage;
  const room = canvas.parentElement;
  if (!room?.clientWidth || !room.clientHeight) return;
  const { clientWidth: width, clientHeight: height } = room;
  const ratio = Math.min(2, devicePixelRatio || 1);
  const size = { width: Math.round(width * ratio), height: Math.round(height * ratio) };
  if (canvas.width !== size.width || canvas.height !== size.height) Object.assign(canvas, size);
  else context.reset(); // what a failed frame left, such as a clip, must not stay
  context.scale(ratio, ratio);

  context.fillStyle = "#090e0e";
  context.fillRect(0, 0, width, height);
  _drawWorkbenchDots(context, width, height, panX, panY);
  if (!project) return;

  const view = viewOf(stage, project, ratio * zoom, now);
  const { w, h } = artboardOf(project);
  context.translate(panX, panY);
  context.scale(zoom, zoom);
  context.imageSmoothingEnabled = !view.isPixel;
  context.save();
  dropShadow(context, view, "rgba(0,0,0,0.62)", 32, 10);
  context.fillStyle = view.theme.bg;
  context.fillRect(0, 0, w, h);
  context.restore();

  context.save();
  clipToPixels(context, w, h);
  drawBaseGradient(context, view);
  if (drawReferenceMap(context, view)) dimReferenceMap(context, view);
  const { playtestMode, playtestStack } = stage;
  const page = stage.getActivePage();
  const layers = page && !(playtestMode && playtestStack.length > 0) ? layersOf(page) : undefined;
  if (page && layers) {
    drawParentBelow(context, page, stage, view);
    _renderPage(context, page, view, { layers });
  } else drawPlaytest(context, stage, view, now);
  drawBursts(context, stage, view, now);
  if (!playtestMode) {
    if (stage.showGrid) _drawGrid(context, w, h, stage.gridSize, zoom);
    if (stage.showSafeArea) _drawSafeArea(context, w, h, zoom);
    if (page && layers) _drawSelectionOverlay(context, page, stage, layers.byId);
  }
  context.restore();

  context.strokeStyle = playtestMode ? "rgba(201, 235, 134, 0.72)" : "rgba(118, 200, 232, 0.45)";
  context.lineWidth = 1.5 / zoom;
  context.strokeRect(0, 0, w, h);
}

/** Clips to the artboard along whole pixels: an edge within a pixel would slow down all that is drawn inside. */
function clipToPixels(context: Context, width: number, height: number): void {
  const transform = context.getTransform();
  const [left, top] = [Math.round(transform.e), Math.round(transform.f)];
  const right = Math.round(transform.e + width * transform.a);
  const bottom = Math.round(transform.f + height * transform.d);
  context.resetTransform();
  context.beginPath();
  context.rect(left, top, right - left, bottom - top);
  context.clip();
  context.setTransform(transform);
}

/** A modal page is edited over a faint view of the page that it opens on. */
function drawParentBelow(context: Context, page: UiPage, stage: UiStage, view: View): void {
  if (page.role !== "subpage" || page.displayMode !== "modal") return;
  const parent = stage.getPageById(page.parentPageId);
  if (!parent) return;
  context.save();
  context.globalAlpha = 0.45;
  _renderPage(context, parent, view, { previewOnly: true });
  context.restore();
}

/** All open pages, each coming in with its transition. */
function drawPlaytest(context: Context, stage: UiStage, view: View, now: number): void {
  const { playtestStack } = stage;
  for (const entry of playtestStack) {
    const page = stage.getPageById(entry.pageId);
    if (!page) continue;
    context.save();
    enter(context, entry, view, now);
    const openFor = Math.max(0, now - entry.enterTime) / 1000;
    _renderPage(context, page, { ...view, openFor }, { isTopPlaytest: entry === playtestStack.at(-1) });
    context.restore();
  }
}

function enter(
  context: Context,
  { enterTime, transition }: PlaytestEntry,
  { project }: View,
  now: number,
): void {
  // A frame may carry an earlier time than the click before it.
  const progress = clamp((now - enterTime) / 200, 0, 1);
  if (progress === 1 || transition === "none") return;
  const arrived = 1 - (1 - progress) ** 3;
  const { w, h } = artboardOf(project);
  context.globalAlpha = arrived;
  if (transition === "slide-right") context.translate((1 - arrived) * 64, 0);
  if (transition === "slide-up") context.translate(0, (1 - arrived) * 56);
  if (transition !== "scale-fade") return;
  const scale = 0.93 + 0.07 * arrived;
  context.translate(w / 2, h / 2);
  context.scale(scale, scale);
  context.translate(-w / 2, -h / 2);
}

function drawBursts(context: Context, stage: UiStage, view: View, now: number): void {
  const ageOf = ({ startedAt }: ClickBurst) => Math.max(0, now - startedAt);
  stage.activeClickBursts = stage.activeClickBursts.filter(
    (burst) => ageOf(burst) < playTime(burst.fx, view) * 1000 + 200,
  );
  for (const burst of stage.activeClickBursts) {
    const { x, y, w, h, fx } = burst;
    _renderEffect(context, fx, x, y, w, h, ageOf(burst) / 1000, view, false);
  }
}
