import type { UiWidget } from "../contract.ts";
import { asNumber, numberOr, round } from "./values.ts";

// A page keeps its layers in one flat list. `parentId` makes it a tree, `zIndex` says what is in front. A link to a
// layer that is gone, or to the layer itself, makes a root.

/** What the tree reads and writes of a layer; also a widget that was never normalised has it. */
export type Layer = Partial<
  Pick<UiWidget, "name" | "parentId" | "zIndex" | "visible" | "locked" | "x" | "y">
> & {
  id?: string;
};

export type LayerMap<L extends Layer = Layer> = ReadonlyMap<string, L>;

/** Where layers come from: a page, its list, or the map that spares a loop over many layers from building it. */
export type Layers<L extends Layer = UiWidget> =
  | readonly L[]
  | { readonly widgets?: readonly L[] }
  | LayerMap<L>;

export type LayerRef<L extends Layer = UiWidget> = L | string | null | undefined;

const isMap = <L extends Layer>(layers: Layers<L>): layers is LayerMap<L> => layers instanceof Map;

export function layerList<L extends Layer>(layers: Layers<L> | null | undefined): readonly L[] {
  if (typeof layers !== "object" || layers === null || isMap(layers)) return [];
  const list = "widgets" in layers ? layers.widgets : layers;
  return Array.isArray(list) ? list : [];
}

/** Layers by id; of two with the same id, the later one. */
export const buildWidgetMap = <L extends Layer>(layers: Layers<L>): LayerMap<L> =>
  isMap(layers)
    ? layers
    : new Map(layerList(layers).flatMap((layer) => (layer?.id ? [[layer.id, layer]] : [])));

const find = <L extends Layer>(layer: LayerRef<L>, map: LayerMap<L>): L | undefined =>
  typeof layer === "string" ? map.get(layer) : (layer ?? undefined);

/** The nearest first. */
export function getWidgetAncestors<L extends Layer>(layer: LayerRef<L>, layers: Layers<L>): L[] {
  const map = buildWidgetMap(layers);
  const ancestors: L[] = [];
  let current = find(layer, map);
  if (!current?.id) return ancestors;
  const seen = new Set([current.id]);
  while (current?.parentId && !seen.has(current.parentId)) {
    seen.add(current.parentId);
    current = map.get(current.parentId);
    if (current) ancestors.push(current);
  }
  return ancestors;
}

/** Level by level, each in the order of the list. */
export function getWidgetDescendants<L extends Layer>(layer: LayerRef<L>, layers: Layers<L>): L[] {
  const root = typeof layer === "string" ? layer : layer?.id;
  if (!root) return [];
  const children = new Map<string, L[]>();
  for (const child of layerList(layers))
    if (child?.id && child.parentId && child.parentId !== child.id) append(children, child.parentId, child);

  const descendants: L[] = [];
  const seen = new Set([root]);
  const queue = [root];
  for (const id of queue)
    for (const child of children.get(id) ?? []) {
      const childId = child.id ?? "";
      if (seen.has(childId)) continue;
      seen.add(childId);
      descendants.push(child);
      queue.push(childId);
    }
  return descendants;
}

function append<T>(lists: Map<string, T[]>, key: string, value: T): void {
  const list = lists.get(key);
  if (list) list.push(value);
  else lists.set(key, [value]);
}

export const isWidgetDescendantOf = <L extends Layer>(
  layer: LayerRef<L>,
  ancestorId: string,
  layers: Layers<L>,
): boolean => ancestorId !== "" && getWidgetAncestors(layer, layers).some(({ id }) => id === ancestorId);

export const getHiddenAncestor = <L extends Layer>(layer: LayerRef<L>, layers: Layers<L>): L | null =>
  getWidgetAncestors(layer, layers).find(({ visible }) => visible === false) ?? null;

export const getLockedAncestor = <L extends Layer>(layer: LayerRef<L>, layers: Layers<L>): L | null =>
  getWidgetAncestors(layer, layers).find(({ locked }) => locked === true) ?? null;

export function isWidgetEffectivelyVisible<L extends Layer>(layer: LayerRef<L>, layers: Layers<L>): boolean {
  const map = buildWidgetMap(layers);
  const found = find(layer, map);
  return found !== undefined && found.visible !== false && !getHiddenAncestor(found, map);
}

export function isWidgetEffectivelyLocked<L extends Layer>(layer: LayerRef<L>, layers: Layers<L>): boolean {
  const map = buildWidgetMap(layers);
  const found = find(layer, map);
  return found !== undefined && (found.locked === true || getLockedAncestor(found, map) !== null);
}

/** Moves a layer with everything in it, locked layers too, so that a group keeps its shape. */
export function translateWidgetWithDescendants<L extends Layer>(
  layers: Layers<L>,
  layer: LayerRef<L>,
  dx: number,
  dy: number,
  { includeChildren = true }: { readonly includeChildren?: boolean } = {},
): L[] {
  const found = find(layer, buildWidgetMap(layers));
  const byX = round(numberOr(dx, 0));
  const byY = round(numberOr(dy, 0));
  if (!found || (byX === 0 && byY === 0)) return [];
  const moved = [found, ...(includeChildren ? getWidgetDescendants(found, layers) : [])];
  for (const one of moved) {
    one.x = round((asNumber(one.x) || 0) + byX);
    one.y = round((asNumber(one.y) || 0) + byY);
  }
  return moved;
}

/** Which layer a click selects: first the whole group, then whatever is inside it. */
export function resolveGroupSelectTarget<L extends Layer>(
  hit: L | null | undefined,
  layers: Layers<L>,
  { selectedWidgetId = "", groupSelect = true }: { selectedWidgetId?: string; groupSelect?: boolean } = {},
): L | null {
  if (!hit) return null;
  const map = buildWidgetMap(layers);
  const groups = groupSelect
    ? getWidgetAncestors(hit, map).filter(
        (group) => isWidgetEffectivelyVisible(group, map) && !isWidgetEffectivelyLocked(group, map),
      )
    : [];
  const top = groups.at(-1);
  if (!top) return hit;
  const openGroup = groups.find(({ id }) => id === selectedWidgetId);
  if (openGroup) return openGroup;
  return isWidgetDescendantOf(selectedWidgetId, top.id ?? "", map) ? hit : top;
}

/** The layers in each parent, the topmost first; roots under "". */
type Children<L extends Layer = Layer> = Map<string, L[]>;

const byHeight = (a: Layer, b: Layer) => (b.zIndex || 0) - (a.zIndex || 0);

/** `onCycle` is told of each layer that lies in itself, which then counts as a root. */
function childrenOf<L extends Layer>(list: readonly L[], onCycle?: (layer: L) => void): Children<L> {
  const map = buildWidgetMap(list);
  const children: Children<L> = new Map();
  for (const layer of list) {
    if (!layer?.id) continue;
    let parent = parentIn(map, layer);
    if (parent && isWidgetDescendantOf(parent, layer.id, map)) {
      onCycle?.(layer);
      parent = "";
    }
    append(children, parent, layer);
  }
  for (const siblings of children.values()) siblings.sort(byHeight);
  return children;
}

const parentIn = (map: LayerMap, { id, parentId }: Layer): string =>
  parentId && parentId !== id && map.has(parentId) ? parentId : "";

/** Numbers all layers as the tree stacks them, each parent right under what it holds. Breaks links that go in a
 * circle. */
export function recalcPageLayerZIndices<L extends Layer>(
  layers: Layers<L>,
  { children }: { readonly children?: ReadonlyMap<string, readonly L[]> } = {},
): readonly L[] {
  const list = layerList<L>(layers);
  const tree =
    children ??
    childrenOf(list, (layer) => {
      layer.parentId = "";
    });
  const numbered = new Set<string>();
  let next = 10;
  const numberAll = (parent: string): void => {
    for (const layer of (tree.get(parent) ?? []).toReversed()) {
      if (!layer.id || numbered.has(layer.id)) continue;
      numbered.add(layer.id);
      layer.zIndex = next++;
      numberAll(layer.id);
    }
  };
  numberAll("");
  const left = list
    .filter((layer) => layer?.id && !numbered.has(layer.id))
    .toSorted((a, b) => byHeight(b, a));
  for (const layer of left) {
    layer.parentId = "";
    layer.zIndex = next++;
  }
  return list;
}

export type LayerPosition = "before" | "after" | "inside" | "root-top" | "root-bottom";

export type LayerMove<L extends Layer = UiWidget> =
  | { readonly moved: true; readonly parentId: string; readonly dragged: L }
  | {
      readonly moved: false;
      readonly reason: "empty" | "not_found" | "self" | "target_not_found" | "cycle";
    };

/** Hangs a layer elsewhere in the tree and restacks the page. "before" is right above the target, "after" below. */
export function moveWidgetInLayerTree<L extends Layer>(
  layers: Layers<L>,
  widgetId: string,
  {
    targetId = "",
    position = "inside",
  }: { readonly targetId?: string; readonly position?: LayerPosition } = {},
): LayerMove<L> {
  const list = layerList<L>(layers);
  const map = buildWidgetMap(list);
  const refused = (reason: (LayerMove & { moved: false })["reason"]) => ({ moved: false, reason }) as const;
  if (list.length === 0 || !widgetId) return refused("empty");
  const dragged = map.get(widgetId);
  if (!dragged) return refused("not_found");
  if (targetId === widgetId) return refused("self");
  const toRoot = position === "root-top" || position === "root-bottom";
  const target = map.get(targetId);
  if (!toRoot && !target) return refused("target_not_found");

  const parentId = toRoot || !target ? "" : position === "inside" ? targetId : parentIn(map, target);
  if (parentId && (parentId === widgetId || isWidgetDescendantOf(parentId, widgetId, map)))
    return refused("cycle");

  const children = childrenOf(list);
  for (const [parent, siblings] of children) {
    const at = siblings.indexOf(dragged);
    if (at >= 0) siblings.splice(at, 1);
    if (parent && siblings.length === 0) children.delete(parent);
  }
  dragged.parentId = parentId;
  const siblings = children.get(parentId) ?? [];
  children.set(parentId, siblings);
  siblings.splice(placeAmong(siblings, target, position), 0, dragged);
  recalcPageLayerZIndices(list, { children });
  return { moved: true, parentId, dragged };
}

function placeAmong<L extends Layer>(siblings: readonly L[], target: L | undefined, position: LayerPosition) {
  if (position === "root-bottom") return siblings.length;
  const at = target ? siblings.indexOf(target) : -1;
  if (at < 0 || position === "inside" || position === "root-top") return 0;
  return position === "after" ? at + 1 : at;
}

/** Degrees for `rotX`, `rotY` and `rotZ`. */
export const UI_3D_VIEW_PRESETS = Object.freeze({
  side: Object.freeze({ x: 3.5, y: 28, z: 0 }),
  action: Object.freeze({ x: 20, y: 34, z: 0 }),
  iso: Object.freeze({ x: 42, y: 45, z: 0 }),
  top: Object.freeze({ x: 65, y: 0, z: 0 }),
});
