import type { UiPage, UiWidget } from "../contract.ts";
import {
  buildWidgetMap,
  getWidgetAncestors,
  isButton,
  isWidgetDescendantOf,
  type LayerMap,
} from "../model/ui-model.served.ts";
import { _has3dRotation } from "./projection.ts";

/** A turned widget with all that lies in it: they turn as one surface, which stands where its first member does. */
export interface TurnedGroup {
  readonly root: UiWidget;
  /** From back to front. The root is one of them and lies flat on the surface. */
  readonly members: readonly Drawn[];
}

export type Drawn = UiWidget | TurnedGroup;

export const isGroup = (drawn: Drawn): drawn is TurnedGroup => "members" in drawn;

/** What of a page is drawn, as one look at its layers finds it. */
export interface PageLayers {
  readonly byId: LayerMap<UiWidget>;
  /** From back to front. */
  readonly drawn: readonly Drawn[];
}

export function layersOf(page: UiPage): PageLayers {
  const byId = buildWidgetMap(page);
  const isVisible = visibility(byId);
  const widgets = page.widgets.filter(isVisible).toSorted((a, b) => (a.zIndex || 0) - (b.zIndex || 0));
  return { byId, drawn: widgets.some(_has3dRotation) ? grouped(widgets, byId) : widgets };
}

/** The buttons whose effects wait until their icon and caption are drawn too, by the last of these. Without that, a plate
 * with layers of its own would hide them. */
export function waitingEffects(drawn: readonly Drawn[]): ReadonlyMap<Drawn, readonly UiWidget[]> {
  const shining = drawn.filter(
    (one): one is UiWidget => !isGroup(one) && isButton(one) && one.effects?.some(({ behind }) => !behind),
  );
  const last = new Map<Drawn, UiWidget[]>();
  if (shining.length === 0) return last;
  const byId = buildWidgetMap(drawingOrder({ drawn }));
  for (const button of shining) {
    const isInside = (one: Drawn) => isWidgetDescendantOf(isGroup(one) ? one.root : one, button.id, byId);
    const at = drawn.findLastIndex(isInside);
    const layer = drawn[at];
    if (layer && at > drawn.indexOf(button)) last.set(layer, [...(last.get(layer) ?? []), button]);
  }
  return last;
}

/** The widgets of a page from back to front, those of a turned group in its place. */
export const drawingOrder = ({ drawn }: Pick<PageLayers, "drawn">): UiWidget[] =>
  drawn.flatMap((one) => (isGroup(one) ? drawingOrder({ drawn: one.members }) : [one]));

/** Tells whether a widget and all that it lies in are visible, looking at each layer once. */
function visibility(byId: LayerMap<UiWidget>): (widget: UiWidget) => boolean {
  const known = new Map<UiWidget, boolean>();
  const isVisible = (widget: UiWidget): boolean => {
    const answer = known.get(widget);
    if (answer !== undefined) return answer;
    known.set(widget, widget.visible !== false); // what a circle of parents comes back to
    const parent = byId.get(widget.parentId);
    const visible = widget.visible !== false && (!parent || isVisible(parent));
    known.set(widget, visible);
    return visible;
  };
  return isVisible;
}

/** Puts each turned widget and what lies in it together, at the place of the lowest of them, and so on inside. */
function grouped(widgets: readonly UiWidget[], byId: LayerMap<UiWidget>, within?: UiWidget): Drawn[] {
  const groups = new Map<UiWidget, [UiWidget, ...UiWidget[]]>();
  for (const widget of widgets) {
    const root = outermostTurned(widget, byId, within) ?? widget;
    const members = groups.get(root);
    if (members) members.push(widget);
    else groups.set(root, [widget]);
  }
  return Array.from(groups, ([root, members]) =>
    members.length === 1 ? members[0] : { root, members: grouped(members, byId, root) },
  );
}

/** Of a widget and what it lies in, up to the surface that it is drawn on. */
function outermostTurned(
  widget: UiWidget,
  byId: LayerMap<UiWidget>,
  within?: UiWidget,
): UiWidget | undefined {
  const layers = [widget, ...getWidgetAncestors(widget, byId)];
  const surface = within ? layers.indexOf(within) : -1;
  return layers.slice(0, surface < 0 ? undefined : surface).findLast(_has3dRotation);
}
