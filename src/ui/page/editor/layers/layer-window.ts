/*
 * Keeps, places and draws the floating window around the layer list. The store holds what the user
 * wants, and placedLayerWindow fits that to the canvas at each draw, so a canvas that shrinks for
 * a while doesn't overwrite the wish. Moving and resizing write to the store on each pointer move
 * and are saved once at the end. Opening and rolling up are saved at once and followed by a refit
 * of the canvas.
 */
import { html, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { clamp } from "../../../../common/model/numbers.ts";
import { followPointer } from "../../../../common/page/follow-pointer.ts";
import { glyph } from "../../../../common/page/icon.ts";
import type { Page } from "../../page.ts";
import { loadJson, saveJson } from "../../stored.ts";

/** The floating list of layers: what the user made of it, in pixels from the canvas's corner. */
export interface LayerWindow {
  readonly open: boolean;
  readonly collapsed: boolean;
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

const KEY = "tovik-ui-layer-float-v1";
/**
 * The smallest size in pixels that resizing and fitting work with.
 */
const LEAST = { w: 220, h: 160 };
const MARGIN = 4;
/**
 * The height that counts for a rolled-up window, so it can be placed lower than an open one.
 */
const HEAD = 38;
/** What the buttons for the zoom take at the lower edge. */
const ZOOM = 48;

/**
 * Each field is checked by itself, so one damaged value doesn't cost the others. With nothing
 * stored the window is open, not rolled up, 270 by 420 at 12, 56.
 */
export function loadLayerFloatPrefs(): LayerWindow {
  const stored = loadJson(KEY);
  const number = (name: string, otherwise: number) => {
    const value = stored[name];
    // Strings, null and NaN fall back to the default, as they would spoil the arithmetic of the
    // placing.
    return typeof value === "number" && Number.isFinite(value) ? value : otherwise;
  };
  return {
    open: stored.open !== false,
    collapsed: stored.collapsed === true,
    x: number("x", 12),
    y: number("y", 56),
    w: number("w", 270),
    h: number("h", 420),
  };
}

function change({ store }: Page, changed: Partial<LayerWindow>): void {
  store.set({ layerWindow: { ...store.state.layerWindow, ...changed } });
}

const saveLayerFloatPrefs = ({ store }: Page) => saveJson(KEY, store.state.layerWindow);

/** Shows or hides more of the canvas. */
function changeAndKeep(page: Page, changed: Partial<Pick<LayerWindow, "open" | "collapsed">>): void {
  // The save reads the store, so the change has to come first.
  change(page, changed);
  saveLayerFloatPrefs(page);
  page.editor.refit();
}

/** For the button that shows and hides it. It opens whole. */
export const toggleLayerWindow = (page: Page): void => {
  const { open } = page.store.state.layerWindow;
  changeAndKeep(page, open ? { open: false } : { open: true, collapsed: false });
};

/** Until the user has a say in it, a small canvas isn't covered with a list. */
export function rollUpOnSmallCanvas(page: Page): void {
  const { w } = page.store.state.layerWindow;
  // Any stored field counts as the user's say.
  const isKept = Object.keys(loadJson(KEY)).length > 0;
  const room = document.getElementById("ui-canvas")?.clientWidth;
  // Goes through change alone and saves nothing, otherwise this automatic choice would count as
  // the user's at the next call. At a width of 270 the limit is 675: a canvas of 600 rolls the
  // list up, one of 700 opens it. A missing or zero width leaves it as it is.
  if (room && !isKept) change(page, { collapsed: room < 2.5 * w });
}

/** The window as it fits on the canvas now, which may be smaller than it was. */
export function placedLayerWindow(wanted: LayerWindow): LayerWindow {
  const room = document.getElementById("ui-canvas")?.getBoundingClientRect();
  // Without a canvas, or while it has no size, 800 by 600 stands in.
  const [roomW, roomH] = [room?.width || 800, room?.height || 600];
  // The order matters: the height depends on the fitted y, and x on the fitted width. On a canvas
  // of 800 by 600, a window 270 wide wanted at x 700 ends up at 526, and at y 56 it may be up to
  // 496 high.
  const w = clamp(wanted.w, LEAST.w, roomW - 2 * MARGIN);
  const y = clamp(wanted.y, MARGIN, roomH - (wanted.collapsed ? HEAD : LEAST.h) - MARGIN);
  const h = clamp(wanted.h, LEAST.h, roomH - y - ZOOM);
  return { ...wanted, w, h, y, x: clamp(wanted.x, MARGIN, roomW - w - MARGIN) };
}

/** The larger part of a canvas of that width that the list leaves free. */
export function roomBeside(layerWindow: LayerWindow, width: number): { start: number; room: number } {
  const { open, collapsed, x, w } = placedLayerWindow(layerWindow);
  // A closed or rolled-up list takes no room, so the whole width is free.
  if (!open || collapsed) return { start: 0, room: width };
  // With a width of 1000, x 12 and w 270, 718 pixels are free after the list and 12 before it, so
  // the result starts at 282. On a tie the left part is taken.
  const after = width - x - w;
  return after > x ? { start: x + w, room: after } : { start: 0, room: x };
}

/** What the canvas does with them isn't meant by somebody who works in the list. */
const CANVAS_KEYS = new Set(["Delete", "Enter", " ", "ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"]);

const isOnButton = ({ target }: Event) => (target as Element).closest("button") !== null;

export function layerWindowView(page: Page, marks: unknown, body: unknown): TemplateResult {
  const placed = placedLayerWindow(page.store.state.layerWindow);
  const { open, collapsed, x, y, w, h } = placed;
  // The shift is measured from the press and added to the place at that time, so redraws during
  // the drag don't add up.
  const drag = (press: PointerEvent) => {
    if (isOnButton(press)) return;
    followPointer(press, {
      move({ clientX, clientY }) {
        const [dx, dy] = [clientX - press.clientX, clientY - press.clientY];
        const to = placedLayerWindow({ ...placed, x: x + dx, y: y + dy });
        // Only the corner is stored. The fitted size stays out, or a drag on a small canvas would
        // shrink the wanted size for good.
        change(page, { x: to.x, y: to.y });
      },
      end: () => saveLayerFloatPrefs(page),
    });
  };
  const resize = (press: PointerEvent) =>
    followPointer(press, {
      move({ clientX, clientY }) {
        // Only the lower limits apply here; the upper ones come with the placing at the next draw.
        const width = Math.max(LEAST.w, w + clientX - press.clientX);
        const height = Math.max(LEAST.h, h + clientY - press.clientY);
        // The shown corner is stored along with the size, so the window grows from where it is
        // seen. Rolled up, its height is automatic, and the wanted one is kept for when it opens.
        change(page, { x, y, w: width, ...(!collapsed && { h: height }) });
      },
      end: () => saveLayerFloatPrefs(page),
    });
  // A closed window stays in the document and is only hidden, whereas a rolled-up one doesn't draw
  // its body at all. The keys named above stop at this element, so handlers further up don't get
  // them, while the list inside has already had its turn.
  return html`<section
    id="layer-float"
    class=${`layer-float ${collapsed ? "collapsed" : ""}`}
    aria-label="当前页图层"
    ?hidden=${!open}
    style=${styleMap({ left: `${x}px`, top: `${y}px`, width: `${w}px`, height: collapsed ? "auto" : `${h}px` })}
    @keydown=${(event: KeyboardEvent) => CANVAS_KEYS.has(event.key) && event.stopPropagation()}
  >
    <header
      class="panel-head"
      title="拖动标题栏移动图层浮窗"
      @pointerdown=${drag}
      @dblclick=${(event: Event) => isOnButton(event) || changeAndKeep(page, { collapsed: !collapsed })}
    >
      ${glyph("⋮⋮", "grip")}
      <h2>当前页图层</h2>
      ${marks}
      <button
        id="layer-float-collapse"
        class="icon-btn small push"
        title=${collapsed ? "展开图层列表" : "收起图层列表"}
        aria-label=${collapsed ? "展开图层列表" : "收起图层列表"}
        @click=${() => changeAndKeep(page, { collapsed: !collapsed })}
      >
        ${collapsed ? glyph("▢", "down") : glyph("—", "minus")}
      </button>
      <button
        id="layer-float-close"
        class="icon-btn small"
        title="关闭图层浮窗（顶部「▤ 图层」可重新打开）"
        aria-label="关闭图层浮窗"
        @click=${() => changeAndKeep(page, { open: false })}
      >
        ${glyph("✕", "close")}
      </button>
    </header>
    ${collapsed ? undefined : body}
    <i class="layer-float-size" @pointerdown=${resize}></i>
  </section>`;
}
