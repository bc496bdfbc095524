import { createBloomPass, createPartBloomPass, glows, type BloomSettings } from "../../common/stage/bloom.ts";
import { clearSurface, createSurface, type Painting } from "../../common/stage/surface.ts";
import { STAGE } from "../model/action-model.served.ts";

/** Draws elements with their tint, opacity, filter and glow, and keeps the surfaces that this takes. */
export class Compositor {
  readonly #element = createSurface(STAGE.width, STAGE.height);
  readonly #mask = createSurface(STAGE.width, STAGE.height);
  readonly #paintBloom = createBloomPass();
  readonly paintPartBloom = createPartBloomPass();

  paint(
    target: Painting,
    element: { readonly opacity: number; readonly color: string },
    draw: (context: Painting) => void,
    filter = "none",
    bloom?: BloomSettings,
  ): void {
    const { opacity, color } = element;
    if (opacity <= 0) return;
    const tinted = color !== "#ffffff";
    if (!tinted && filter === "none" && !glows(bloom) && opacity >= 1) {
      target.save();
      draw(target);
      target.restore();
      return;
    }
    const layer = this.#element;
    clearSurface(layer);
    layer.save();
    draw(layer);
    layer.restore();
    if (tinted) this.#tint(color);
    target.save();
    target.globalAlpha = opacity;
    target.filter = filter;
    target.drawImage(layer.canvas, 0, 0);
    this.#paintBloom(target, layer.canvas, bloom, filter);
    target.restore();
  }

  /** Multiplies the drawn element by a colour and keeps its transparency. */
  #tint(color: string): void {
    const layer = this.#element;
    clearSurface(this.#mask);
    this.#mask.drawImage(layer.canvas, 0, 0);
    layer.save();
    layer.globalCompositeOperation = "multiply";
    layer.fillStyle = color;
    layer.fillRect(0, 0, STAGE.width, STAGE.height);
    layer.globalCompositeOperation = "destination-in";
    layer.drawImage(this.#mask.canvas, 0, 0);
    layer.restore();
  }

  /** Lights up a drawing in white. */
  flash(target: Painting, strength: number, draw: (context: Painting) => void): void {
    if (strength <= 0) return;
    const mask = this.#mask;
    clearSurface(mask);
    mask.save();
    draw(mask);
    mask.restore();
    mask.save();
    mask.globalCompositeOperation = "source-in";
    mask.fillStyle = "#ffffff";
    mask.fillRect(0, 0, STAGE.width, STAGE.height);
    mask.restore();
    target.save();
    target.globalAlpha = strength;
    target.drawImage(mask.canvas, 0, 0);
    target.restore();
  }
}
