import { createBloomPass, createPartBloomPass } from "../../common/stage/action-effect-bloom.served.ts";
import { glows, type BloomSettings } from "../../common/model/glow.ts";
import {
  clearSurface,
  createSurface,
  pixelsAround,
  type Area,
  type Painting,
} from "../../common/stage/surface.ts";
import { STAGE } from "../model/action-model.served.ts";

export interface Look {
  /** A canvas filter. */
  readonly filter?: string;
  readonly bloom?: BloomSettings | undefined;
  /** Holds all that is drawn, as far as that is known: the rest of the stage is then left alone. */
  readonly area?: Area | undefined;
  /** How many pixels become one in what is drawn. */
  readonly pixelSize?: number | undefined;
  /** Whether the glow may be drawn coarsely. */
  readonly coarse?: boolean | undefined;
}

const wholeStage: Area = { x: 0, y: 0, ...STAGE };

/** Two surfaces of one size, for elements that fit on them. */
interface Layer {
  readonly element: Painting;
  readonly mask: Painting;
}

/** Sides of the smaller layers. An element is drawn on the smallest that holds it: every copy costs by its size. */
const sides = [192, 320, 480];

/** Draws elements with their tint, opacity, filter and glow, and keeps the surfaces that this takes. */
export class Compositor {
  readonly #layers = new Map<number, Layer>();
  readonly #paintBloom = createBloomPass();
  readonly paintPartBloom = createPartBloomPass();

  #layerFor({ width, height }: Area): Layer {
    const side = sides.find((one) => width <= one && height <= one) ?? STAGE.width;
    let layer = this.#layers.get(side);
    if (!layer) {
      const size = [side, Math.min(side, STAGE.height)] as const;
      layer = { element: createSurface(...size), mask: createSurface(...size) };
      this.#layers.set(side, layer);
    }
    return layer;
  }

  paintElement(
    target: Painting,
    item: { readonly opacity: number; readonly color: string },
    draw: (context: Painting) => void,
    { filter = "none", bloom, area: drawn = wholeStage, pixelSize, coarse }: Look = {},
  ): void {
    const { opacity, color } = item;
    if (opacity <= 0) return;
    const tinted = color !== "#ffffff";
    if (!tinted && filter === "none" && !glows(bloom) && opacity >= 1) {
      target.save();
      draw(target);
      target.restore();
      return;
    }
    const area = pixelsAround(drawn, 1, STAGE.width, STAGE.height, pixelSize);
    const { x, y, width, height } = area;
    if (width === 0 || height === 0) return; // off the stage
    const { element, mask } = this.#layerFor(area);
    clearSurface(element);
    element.save();
    element.translate(-x, -y);
    draw(element);
    element.restore();
    if (tinted) tint(element, mask, color);
    target.save();
    target.globalAlpha = opacity;
    target.filter = filter;
    target.drawImage(element.canvas, 0, 0, width, height, x, y, width, height);
    this.#paintBloom(target, element.canvas, bloom, filter, area, coarse);
    target.restore();
  }

  /** Lights up the dummy in white. */
  flashDummy(target: Painting, strength: number, drawn: Area, draw: (context: Painting) => void): void {
    const area = pixelsAround(drawn, 1, STAGE.width, STAGE.height);
    const { x, y, width, height } = area;
    if (strength <= 0 || width === 0 || height === 0) return;
    const { element } = this.#layerFor(area);
    clearSurface(element);
    element.save();
    element.translate(-x, -y);
    draw(element);
    element.restore();
    element.save();
    element.globalCompositeOperation = "source-in";
    element.fillStyle = "#ffffff";
    element.fillRect(0, 0, width, height);
    element.restore();
    target.save();
    target.globalAlpha = strength;
    target.drawImage(element.canvas, 0, 0, width, height, x, y, width, height);
    target.restore();
  }
}

/** Multiplies the drawn element by a colour and keeps its transparency. */
function tint(element: Painting, mask: Painting, color: string): void {
  clearSurface(mask);
  mask.drawImage(element.canvas, 0, 0);
  element.save();
  element.globalCompositeOperation = "multiply";
  element.fillStyle = color;
  element.fillRect(0, 0, element.canvas.width, element.canvas.height);
  element.globalCompositeOperation = "destination-in";
  element.drawImage(mask.canvas, 0, 0);
  element.restore();
}
