/*
 * Holds the state of the drawing surface (document, page, selection, view, pointer and playtest)
 * and passes itself to the functions that draw, test for hits, handle input, play and export. The
 * constructor binds the input and starts a loop in which each frame draws from the current fields
 * and then asks for the next. Methods therefore mostly just change fields, and the change is seen
 * at the next frame. Pan and zoom tie the canvas element's pixels to canvas units, so fitting,
 * zooming and both conversions must use the same formula.
 */
import { clamp } from "../../common/model/numbers.ts";
import type { UiCustomFont, UiEffectBinding, UiPage, UiProject, UiWidget } from "../contract.ts";
import type { LayerMap } from "../model/ui-model.served.ts";
import {
  atlasFrom,
  imageFrom,
  loadFonts,
  renewAtlases,
  type AtlasEffect,
  type LoadedFont,
  type LoadedImage,
} from "./assets.ts";
import { artboardOf } from "./artboard.ts";
import { resolveCascadeJumpAtPoint, type CascadeJump } from "./cascade-jump.ts";
import { drawFrame, type ClickBurst } from "./frame.ts";
import type { Gesture } from "./gestures.ts";
import { hitTestResizeHandle, hitTestRotateHandle } from "./handles.ts";
import { hitTestWidgets, type HitOptions } from "./hits.ts";
import { bindInput } from "./input.ts";
import { preloadPageAssets } from "./page-assets.ts";
import { exportPagePsdBytes, exportPngDataUrl, type PagePsdOptions } from "./page-export.ts";
import { enterPlaytest, exitPlaytest, playtestBack, type PlaytestEntry } from "./playtest.ts";
import { centreOf } from "./projection.ts";
import { UiSoundPlayer } from "./sound-player.ts";
import { TurnedSurfaces } from "./turned-surfaces.ts";

export interface UiStageOptions {
  readonly soundPlayer?: UiSoundPlayer;
  readonly onSelectWidget?: (widget: UiWidget | null, from?: { readonly source: string }) => void;
  readonly onContextMenuWidget?: (
    widget: UiWidget | null,
    at: { readonly clientX: number; readonly clientY: number },
  ) => void;
  readonly onDoubleClickWidget?: (widget: UiWidget) => void;
  readonly onWidgetMutated?: (widget: UiWidget, isCommit: boolean) => void;
  readonly onPlaytestStackChange?: (stack: PlaytestEntry[]) => void;
  readonly onCursorCoords?: (x: number, y: number) => void;
  readonly onAltCascadeJump?: (targetPageId: string, trigger: UiWidget, jump: CascadeJump) => void;
}

/** What the stage needs beside its canvas; a page's own window has it all. */
export type StageHost = Pick<
  Window,
  "addEventListener" | "requestAnimationFrame" | "cancelAnimationFrame" | "devicePixelRatio"
>;

/**
 * Default for each callback, so that code using the stage can call them without a check.
 */
const nothing = () => {};

/** The canvas on which an interface is drawn, edited and played. It draws the page's own document, afresh each
 * frame, so that whatever the page changes shows without a call. */
export class UiStage {
  readonly canvas: HTMLCanvasElement;
  readonly ctx: CanvasRenderingContext2D;
  readonly soundPlayer: UiSoundPlayer;
  readonly callbacks: Required<Omit<UiStageOptions, "soundPlayer">>;

  project: UiProject | null = null;
  /**
   * May name a page that doesn't exist; getActivePage then falls back to the first one.
   */
  activePageId: string | null = null;
  selectedWidgetId: string | null = null;
  hoveredWidgetId: string | null = null;
  hoveredCascadeWidgetId: string | null = null;
  hoveredCascadeTargetName = "";
  hoveredPlaytestKey = "";

  /** Screen pixels for a canvas unit. */
  zoom = 1;
  /** Where the canvas begins on the screen. */
  panX = 0;
  panY = 0;

  showGrid = false;
  snapGrid = true;
  gridSize = 16;
  showSafeArea = true;
  /** A click selects the outermost group. */
  groupSelect = true;

  playtestMode = false;
  playtestStack: PlaytestEntry[] = [];
  /**
   * Effects in progress, each with its own place and start time; triggerPreviewEffect adds to
   * them.
   */
  activeClickBursts: ClickBurst[] = [];

  /**
   * The caches belong to this stage and are filled through getImage, loadProjectFonts and
   * ensureAtlasEffect.
   */
  readonly imageCache = new Map<string, LoadedImage>();
  readonly loadedFonts = new Map<string, LoadedFont>();
  readonly atlasCache = new Map<string, AtlasEffect>();
  readonly surfaces = new TurnedSurfaces();

  /** What the pointer does just now. */
  dragState: Gesture | null = null;
  hoveredRotateHandle = false;
  spaceDown = false;
  altDown = false;

  rafId = 0;
  /**
   * On the same clock as the time that the browser passes to a frame.
   */
  readonly startTime = performance.now();
  readonly #host: StageHost;

  constructor(
    canvas: HTMLCanvasElement,
    { soundPlayer = new UiSoundPlayer(), ...callbacks }: UiStageOptions = {},
    host: StageHost = window,
  ) {
    const context = canvas.getContext("2d");
    // Thrown before any input is bound or a frame requested, so a failed stage leaves nothing
    // running.
    if (!context) throw new Error("无法显示画面，请重新打开工坊");
    this.canvas = canvas;
    this.ctx = context;
    this.soundPlayer = soundPlayer;
    this.callbacks = {
      onSelectWidget: nothing,
      onContextMenuWidget: nothing,
      onDoubleClickWidget: nothing,
      onWidgetMutated: nothing,
      onPlaytestStackChange: nothing,
      onCursorCoords: nothing,
      onAltCascadeJump: nothing,
      ...callbacks,
    };
    // Must be set before the first frame is requested, since #nextFrame reads it.
    this.#host = host;
    bindInput(this, host);
    this.#nextFrame();
  }

  /**
   * Asks for the next frame only after the current one has been drawn, and does so in a finally
   * block: an error in render still reaches the browser, but doesn't end the loop.
   */
  #nextFrame(): void {
    this.rafId = this.#host.requestAnimationFrame((now) => {
      try {
        this.render(now);
      } finally {
        this.#nextFrame();
      }
    });
  }

  /**
   * Each request overwrites rafId, so this cancels the latest one.
   */
  destroy(): void {
    this.#host.cancelAnimationFrame(this.rafId);
  }

  /**
   * Reads the pixel ratio for each frame, so a change of it, as when the window moves to another
   * screen, needs no event.
   */
  render(now = performance.now()): void {
    drawFrame(this, now, this.#host.devicePixelRatio);
  }

  /** Shows the page's own object, which the stage never copies. */
  setProject(
    project: UiProject,
    activePageId: string | null = null,
    { preserveView = false }: { readonly preserveView?: boolean } = {},
  ): void {
    this.project = project;
    // An empty id counts as none: the order is the page asked for, the document's active page, its
    // first page, then null.
    this.activePageId = activePageId || project.activePageId || project.pages[0]?.id || null;
    this.loadProjectFonts(project.customFonts);
    // Needs this.project to be set already, as fitToView does nothing without a document. With
    // preserveView, zoom and pan stay as they were, which suits replacing a document that is being
    // edited.
    if (!preserveView) this.fitToView();
  }

  /**
   * Drops the selection and reports that even if the page is the same or nothing was selected.
   * Zoom and pan are left alone.
   */
  setActivePage(pageId: string | null): void {
    this.activePageId = pageId;
    this.selectedWidgetId = null;
    this.callbacks.onSelectWidget(null);
  }

  /**
   * Unlike setActivePage, this doesn't call onSelectWidget, so a caller can set the selection from
   * within its own handler without an echo.
   */
  setSelectedWidget(widgetId: string | null | undefined): void {
    this.selectedWidgetId = widgetId || null;
  }

  getActivePage(): UiPage | null {
    return this.getPageById(this.activePageId) ?? this.project?.pages[0] ?? null;
  }

  getPageById(id: string | null): UiPage | null {
    return this.project?.pages.find((page) => page.id === id) ?? null;
  }

  /** A pointer's place on the canvas element and in canvas units. */
  screenToCanvas(clientX: number, clientY: number): { sx: number; sy: number; x: number; y: number } {
    // Read at each call, because scrolling or layout may have moved the element. With left 20,
    // panX 100 and zoom 2, a clientX of 220 gives sx 200 and x 50.
    const { left, top } = this.canvas.getBoundingClientRect();
    const [sx, sy] = [clientX - left, clientY - top];
    return { sx, sy, x: (sx - this.panX) / this.zoom, y: (sy - this.panY) / this.zoom };
  }

  /** A widget's unturned box on the canvas element. */
  canvasToViewportRect({ x, y, w, h }: Pick<UiWidget, "x" | "y" | "w" | "h">) {
    // Reverses screenToCanvas up to sx and sy: with panX 100 and zoom 2, an x of 50 gives left
    // 200. The element's own place in the window is not added.
    const { zoom, panX, panY } = this;
    return { left: panX + x * zoom, top: panY + y * zoom, width: w * zoom, height: h * zoom };
  }

  /**
   * Sets zoom and pan so that the artboard sits in the middle of the parent element's room,
   * replacing any view the user had chosen.
   */
  fitToView(): void {
    if (!this.project) return;
    const room = this.canvas.parentElement?.getBoundingClientRect();
    // A parent that is missing or has no size yet counts as 960 by 600; a very small one counts as
    // at least 320 by 240, which keeps the sizes below positive.
    const width = Math.max(320, room?.width || 960);
    const height = Math.max(240, room?.height || 600);
    const artboard = artboardOf(this.project);
    // Taking off 96 leaves a margin of 48 on both sides of the tighter direction. The limit of 1.4
    // keeps a small artboard from being blown up.
    const scale = Math.min((width - 96) / artboard.w, (height - 96) / artboard.h, 1.4);
    // Rounded to thousandths before the pan is worked out from it, so that both agree. At the
    // lower limit of 0.2 a large artboard may exceed the room, and the pan is then negative.
    this.zoom = Math.max(0.2, Math.round(scale * 1000) / 1000);
    this.panX = Math.round((width - artboard.w * this.zoom) / 2);
    this.panY = Math.round((height - artboard.h * this.zoom) / 2);
  }

  /** What lies under the pivot, a point of the canvas element, stays there. */
  setZoom(nextZoom: number, pivotScreenX: number | null = null, pivotScreenY: number | null = null): void {
    // Zero and anything that is no number become 1 before the limits apply.
    const zoom = clamp(Number(nextZoom) || 1, 0.2, 3);
    const { width, height } = this.canvas.getBoundingClientRect();
    // Without a pivot, the middle of the canvas element stays in place.
    const [x, y] = [pivotScreenX ?? width / 2, pivotScreenY ?? height / 2];
    // The inner quotient is the canvas unit under the pivot, found with the old zoom, so this.zoom
    // may change only after both pans. From zoom 1 and panX 0 to zoom 2 around 300, panX becomes
    // -300, and unit 300 is still drawn at 300.
    this.panX = x - ((x - this.panX) / this.zoom) * zoom;
    this.panY = y - ((y - this.panY) / this.zoom) * zoom;
    this.zoom = zoom;
  }

  loadProjectFonts(customFonts: readonly UiCustomFont[] = []): void {
    loadFonts(this.loadedFonts, customFonts);
  }

  /** The image once it has loaded; the first call starts that. */
  getImage(url: string): HTMLImageElement | null {
    return imageFrom(this.imageCache, url);
  }

  /** The effect once it has loaded; the first call starts that. */
  ensureAtlasEffect(effectId: string): AtlasEffect | null {
    return atlasFrom(this.atlasCache, effectId);
  }

  /** Shows effects as they are now, after they may have been edited. */
  renewEffects(): Promise<void> {
    return renewAtlases(this.atlasCache);
  }

  /** Plays an effect once where the widget stands now. */
  triggerPreviewEffect(widget: UiWidget | null | undefined, fx: UiEffectBinding | null | undefined): void {
    // Does nothing without a widget or an effect, so callers may pass a lookup's result directly.
    if (!widget || !fx) return;
    const { w, h } = widget;
    // Centre and size are taken down now, so the effect stays where it began even if the widget
    // moves.
    this.activeClickBursts.push({ ...centreOf(widget), w, h, fx, startedAt: performance.now() });
  }

  /**
   * Works in canvas units alone; the two handle tests below also receive the stage.
   */
  hitTestWidgets(page: UiPage | null, cx: number, cy: number, options?: HitOptions): UiWidget | null {
    return hitTestWidgets(page, cx, cy, options);
  }

  hitTestResizeHandle(widget: UiWidget, cx: number, cy: number, byId?: LayerMap<UiWidget> | null): string {
    return hitTestResizeHandle(this, widget, cx, cy, byId);
  }

  hitTestRotateHandle(widget: UiWidget, cx: number, cy: number, byId?: LayerMap<UiWidget> | null): boolean {
    return hitTestRotateHandle(this, widget, cx, cy, byId);
  }

  resolveCascadeJumpAtPoint(page: UiPage | null, cx: number, cy: number): CascadeJump | null {
    return resolveCascadeJumpAtPoint(this, page, cx, cy);
  }

  enterPlaytest(startPageId: string | null = null): void {
    enterPlaytest(this, startPageId);
  }

  exitPlaytest(): void {
    exitPlaytest(this);
  }

  playtestBack(): boolean {
    return playtestBack(this);
  }

  exportPngDataUrl(): string {
    return exportPngDataUrl(this);
  }

  preloadPageAssets(page: UiPage | null): Promise<void> {
    return preloadPageAssets(this, page);
  }

  exportPagePsdBytes(page?: UiPage | null, options?: PagePsdOptions): Promise<Uint8Array<ArrayBuffer>> {
    return exportPagePsdBytes(this, page, options);
  }
}
