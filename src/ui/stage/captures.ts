import { createSurface, pixelsAround, type Area, type Painting } from "../../common/stage/surface.ts";
import type { UiEffectBinding, UiPage, UiWidget } from "../contract.ts";
import { cropRgbaToCanvasBounds, type PsdCrop } from "../export/ui-psd-export.served.ts";
import { drawingOrder, isGroup, layersOf, type Drawn } from "./drawing-order.ts";
import { draw } from "./page.ts";
import { _has3dRotation } from "./projection.ts";
import type { View } from "./view.ts";

/** Draws a page's parts one by one, each exactly where the page shows it. */
export class Captures {
  readonly #view: View;
  readonly #canvas: Area;
  readonly #scratch: Painting;
  readonly #places: ReadonlyMap<string, Drawn>;
  readonly #blanks: ReadonlyMap<string, UiWidget>;

  constructor(page: UiPage, view: View, width: number, height: number) {
    this.#view = view;
    this.#canvas = { x: 0, y: 0, width, height };
    this.#scratch = createSurface(width, height, true);
    // Hidden widgets are drawn too, as if all were visible.
    const shown = { ...page, widgets: page.widgets.map((widget) => ({ ...widget, visible: true })) };
    this.#places = new Map([...placesOn(shown), ...placesOn(page)]);
    this.#blanks = new Map(page.widgets.map((widget) => [widget.id, blank(widget)]));
  }

  /** An area of the canvas with something drawn on it, pixel by pixel. It is drawn in its place: a few pixels to the
   * side, curves would get other edges. */
  pixels(paint: (context: Painting) => void, { x, y, width, height } = this.#canvas): Uint8ClampedArray {
    this.#scratch.reset();
    this.#scratch.imageSmoothingEnabled = !this.#view.isPixel;
    paint(this.#scratch);
    return this.#scratch.getImageData(x, y, width, height).data;
  }

  /** What can be seen of something drawn within an area of the canvas. */
  capture(paint: (context: Painting) => void, area = this.#canvas): PsdCrop {
    const { width, height } = this.#canvas;
    return cropRgbaToCanvasBounds(
      this.pixels(paint, area),
      area.width,
      area.height,
      area.x,
      area.y,
      width,
      height,
    );
  }

  /** A widget without its effects and its opacity. */
  captureWidgetPass(widget: UiWidget, mode: View["_captureFilter"]): PsdCrop {
    const margin = Math.max(48, Math.round(0.28 * Math.max(widget.w, widget.h)));
    const plain = { ...widget, effects: [], opacity: 1 };
    return this.#captureWidget(plain, margin, { ...this.#view, _captureFilter: mode });
  }

  /** One effect of a widget, for a layer that has its opacity and its blending. */
  captureEffectLayer(widget: UiWidget, fx: UiEffectBinding): PsdCrop {
    const side = Math.max(widget.w, widget.h) * Math.max(0.5, fx.scale || 1);
    const margin = Math.max(96, Math.round(0.9 * side));
    const effects: UiEffectBinding[] = [{ ...fx, opacity: 1, blend: "source-over" }];
    return this.#captureWidget({ ...blank(widget), effects }, margin, this.#view, fx);
  }

  #captureWidget(
    widget: UiWidget,
    margin: number,
    view: View,
    { offsetX = 0, offsetY = 0 }: Partial<UiEffectBinding> = {},
  ): PsdCrop {
    const place = this.#places.get(widget.id) ?? widget;
    const paint = (context: Painting) => draw(context, this.#alone(place, widget), view);
    if (isGroup(place) || _has3dRotation(widget)) return this.capture(paint);
    const { x, y, w, h } = widget;
    const box = { x: x + offsetX, y: y + offsetY, width: w, height: h };
    const area = pixelsAround(box, margin, this.#canvas.width, this.#canvas.height);
    return this.capture(paint, { ...area, width: Math.max(1, area.width), height: Math.max(1, area.height) });
  }

  /** A turned group keeps its size when one of its widgets is drawn by itself. */
  #alone(place: Drawn, widget: UiWidget): Drawn {
    const swap = (one: UiWidget) => (one.id === widget.id ? widget : (this.#blanks.get(one.id) ?? one));
    if (!isGroup(place)) return swap(place);
    return { root: swap(place.root), members: place.members.map((member) => this.#alone(member, widget)) };
  }
}

/** For each widget what it is drawn with: itself, or the outermost turned group that it lies in. */
const placesOn = (page: UiPage): (readonly [string, Drawn])[] =>
  layersOf(page).drawn.flatMap((place) =>
    drawingOrder({ drawn: [place] }).map(({ id }) => [id, place] as const),
  );

/** Takes the room of a widget and draws nothing, as long as the marks for editing are left out. */
const blank = (widget: UiWidget): UiWidget => ({ ...widget, type: "effect-layer", effects: [], opacity: 1 });
