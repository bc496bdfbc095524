// Where the layers of a page lie, what lies over what, and what has to be cut out of the design for them: arithmetic on
// the agent's list, without files or tools.
import { randomUUID } from "node:crypto";
import type { Fields } from "../../../common/fields.ts";
import { clamp } from "../../../common/model/numbers.ts";
import { isValidId } from "../../host/paths.ts";
import { asNumber } from "../../model/values.ts";
import { UI_WIDGET_MODULE_BY_ID, type WidgetModule } from "../../model/widget-modules.ts";

/** Left, top, width and height, in shares of the design. */
export type Box = readonly [x: number, y: number, w: number, h: number];

export interface PlannedLayer {
  /** Its place in the list. */
  readonly index: number;
  readonly entry: Fields;
  readonly module: WidgetModule | undefined;
  readonly id: string;
  /** As it was written, which need not be a widget's type. */
  readonly type: string;
  /** It consists of text and has no picture of its own. */
  readonly isText: boolean;
  readonly box: Box;
  readonly zIndex: number;
  readonly parentId: string;
}

export const isTextEntry = ({ type, layerRole, noImage }: Fields): boolean =>
  type === "text-label" || hasTextRole(layerRole) || noImage === true;

const hasTextRole = (role: unknown): boolean => role === "text" || role === "wordart";

export function planLayers(entries: readonly Fields[]): PlannedLayer[] {
  const taken = new Set<string>();
  return entries.map((entry, index) => {
    const { id: given, moduleId, layerRole, zIndex, parentId } = entry;
    const id = isValidId(given) && !taken.has(given) ? given : `w-${index + 1}-${randomUUID().slice(0, 4)}`;
    taken.add(id);
    const type = hasTextRole(layerRole)
      ? "text-label"
      : typeof entry.type === "string"
        ? entry.type
        : "panel";
    const order = asNumber(zIndex);
    return {
      index,
      entry,
      module: typeof moduleId === "string" ? UI_WIDGET_MODULE_BY_ID.get(moduleId) : undefined,
      id,
      type,
      isText: isTextEntry(entry),
      box: boxOf(entry.box, index),
      zIndex: Number.isFinite(order) ? order : bandOf(type) + index + 1,
      parentId: typeof parentId === "string" ? parentId : "",
    };
  });
}

/** The box within the design; without one, a cell of a grid. */
function boxOf(given: unknown, index: number): Box {
  const grid: Box = [0.1 + (index % 4) * 0.2, 0.12 + Math.floor(index / 4) * 0.2, 0.18, 0.14];
  const [x = 0, y = 0, w = 0, h = 0] = fourNumbers(given) ?? grid;
  const within = (value: number, usual: number, least: number, most: number) =>
    clamp(Number.isFinite(value) ? value : usual, least, most);
  const [left, top] = [within(x, 0.1, 0, 0.985), within(y, 0.1, 0, 0.985)];
  return [left, top, within(w, 0.15, 0.012, 1 - left), within(h, 0.1, 0.012, 1 - top)];
}

export const fourNumbers = (value: unknown): readonly number[] | undefined =>
  Array.isArray(value) && value.length === 4 ? value.map(asNumber) : undefined;

const MIDDLE: ReadonlySet<string> = new Set([
  "card",
  "slot-grid",
  "progress-bar",
  "quest-tracker",
  "chat-box",
]);

/** Layers without an order of their own: plates lie below, texts on top. */
function bandOf(type: string): number {
  if (type === "panel") return 0;
  if (type === "text-label") return 300;
  return MIDDLE.has(type) ? 100 : 200;
}

/** What is taken out of the design for a layer whose picture the agent didn't make. */
export interface CropOrder {
  readonly id: string;
  readonly dst: string;
  readonly box: Box;
  readonly cutout: boolean;
  readonly maxSize: number;
  readonly square: boolean;
  readonly eraseBoxes: readonly Box[];
  readonly pixel: number;
}

const CUT_OUT: ReadonlySet<string> = new Set(["icon-button", "button", "title-banner", "avatar", "image"]);
const SMALL: ReadonlySet<string> = new Set(["icon-button", "avatar", "image"]);
const SQUARE: ReadonlySet<string> = new Set(["icon-button", "avatar"]);

/** The orders for some layers of a page. A crop never shows what lies over the layer. */
export function cropOrders(
  layers: readonly PlannedLayer[],
  wanted: readonly PlannedLayer[],
  {
    dst,
    pixel,
    ratio,
  }: {
    readonly dst: (layer: PlannedLayer) => string;
    /** The grain of pixel art, or 0. */
    readonly pixel: number;
    /** The design's width by its height. */
    readonly ratio: number;
  },
): CropOrder[] {
  const ancestors = ancestorsOf(layers);
  // The picture of a longer layer would be squashed where it is drawn whole, and stretched where it fills its box.
  const isSquare = ([, , w, h]: Box) => Math.abs(Math.log((w / h) * ratio)) < 0.05;
  return wanted.map((layer) => ({
    id: String(layer.index),
    dst: dst(layer),
    box: layer.box,
    cutout: CUT_OUT.has(layer.type),
    maxSize: SMALL.has(layer.type) ? 256 : 768,
    square: SQUARE.has(layer.type) && isSquare(layer.box),
    eraseBoxes: layers
      .filter(
        (other) =>
          other !== layer && (other.zIndex > layer.zIndex || ancestors.get(other)?.has(layer.id) === true),
      )
      .map((above) => coveredBy(layer, above))
      .filter((box) => box !== undefined),
    pixel,
  }));
}

/** How far up a chain of parents is followed, which may be a circle. */
const DEEPEST = 24;

/** The ids that lie under each layer, from its parent on. */
function ancestorsOf(layers: readonly PlannedLayer[]): ReadonlyMap<PlannedLayer, ReadonlySet<string>> {
  const parents = new Map(layers.map(({ id, parentId }) => [id, parentId]));
  return new Map(
    layers.map((layer) => {
      const found = new Set<string>();
      for (let id = layer.parentId; parents.has(id) && found.size < DEEPEST; id = parents.get(id) ?? "") {
        if (found.has(id)) break;
        found.add(id);
      }
      return [layer, found];
    }),
  );
}

/** The part of a layer's box that another covers, in shares of that box. What covers nearly all of it belongs to it. */
function coveredBy({ box: [x, y, w, h] }: PlannedLayer, other: PlannedLayer): Box | undefined {
  const [left, top] = [Math.max(x, other.box[0]), Math.max(y, other.box[1])];
  const across = Math.min(x + w, other.box[0] + other.box[2]) - left;
  const down = Math.min(y + h, other.box[1] + other.box[3]) - top;
  if (across <= 0.002 || down <= 0.002) return undefined;
  if (!other.isText && across * down >= 0.88 * Math.max(w * h, 1e-6)) return undefined;
  return [share((left - x) / w), share((top - y) / h), share(across / w), share(down / h)];
}

/** With four decimals. */
export const share = (value: number): number => Math.round(value * 1e4) / 1e4;

/** What has to go for a clean background. A layer as large as the page is the background itself. */
export const foregroundBoxes = (layers: readonly PlannedLayer[]): Box[] =>
  layers.flatMap(({ box }) => (box[2] * box[3] < 0.92 ? [box] : []));
