import type { Painting } from "../../common/stage/surface.ts";
import type { View } from "./view.ts";

/** The calls that put pixels on a canvas. */
const PAINTING_CALLS: ReadonlySet<string | symbol> = new Set([
  "fill",
  "stroke",
  "fillRect",
  "strokeRect",
  "drawImage",
  "fillText",
  "strokeText",
  "clearRect",
]);

/** A context that lets through only what is drawn as text. All else still takes effect, so the text stands where it
 * does in the whole picture. */
export const _createTextOnlyCtxProxy = (context: Painting, view: Pick<View, "_insideTextDraw">): Painting =>
  new Proxy(context, {
    get(target, name) {
      const value: unknown = Reflect.get(target, name, target);
      if (typeof value !== "function") return value;
      if (PAINTING_CALLS.has(name) && !view._insideTextDraw) return () => {};
      return value.bind(target) as unknown;
    },
    set: (target, name, value) => Reflect.set(target, name, value, target),
  });
