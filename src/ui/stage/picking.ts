import type { UiPage, UiWidget } from "../contract.ts";
import {
  buildWidgetMap,
  getWidgetAncestors,
  isWidgetDescendantOf,
  isWidgetEffectivelyLocked,
  isWidgetEffectivelyVisible,
  resolveGroupSelectTarget,
  type LayerMap,
} from "../model/ui-model.served.ts";
import { hitTestWidgets, isInside } from "./hits.ts";
import type { Point } from "./projection.ts";
import type { UiStage } from "./stage.ts";

/** What the pointer finds at a point of the active page. */
export interface Aim {
  readonly page: UiPage;
  readonly byId: LayerMap<UiWidget>;
  readonly point: Point;
  /** The topmost widget there, whatever group it is in. */
  readonly hit: UiWidget | null;
  /** The selection, as far as it counts here. */
  readonly selected: UiWidget | undefined;
}

/** Locked widgets can't be edited, but a menu opens on them too. */
export function aimAt(stage: UiStage, point: Point, { skipLocked }: { skipLocked: boolean }): Aim | null {
  const page = stage.getActivePage();
  if (!page) return null;
  const byId = buildWidgetMap(page);
  const hit = hitTestWidgets(page, point.x, point.y, { skipLocked, asDrawn: true });
  const selected = byId.get(stage.selectedWidgetId ?? "");
  const counts =
    isWidgetEffectivelyVisible(selected, byId) && !(skipLocked && isWidgetEffectivelyLocked(selected, byId));
  return { page, byId, point, hit, selected: counts ? selected : undefined };
}

const isHitIn = ({ hit, byId }: Aim, group: UiWidget): boolean =>
  hit === group || isWidgetDescendantOf(hit, group.id, byId);

/** Whether a press takes hold of the selection: on anything in it, or in its box where nothing is drawn. */
export const isOverSelection = (aim: Aim): boolean =>
  aim.selected !== undefined && (aim.hit ? isHitIn(aim, aim.selected) : isInside(aim.selected, aim.point));

/** What a click selects where it does not keep the selection. */
export const groupAt = ({ selectedWidgetId, groupSelect }: UiStage, { hit, byId }: Aim): UiWidget | null =>
  resolveGroupSelectTarget(hit, byId, { selectedWidgetId: selectedWidgetId ?? "", groupSelect });

export const menuTargetAt = (stage: UiStage, aim: Aim): UiWidget | null =>
  aim.selected && isHitIn(aim, aim.selected) ? aim.selected : groupAt(stage, aim);

/** The layer right below the selection that holds what was hit; nothing when the selection doesn't hold it. */
export function nextInside({ selectedWidgetId }: UiStage, { hit, byId }: Aim): UiWidget | null {
  const way = hit ? [hit, ...getWidgetAncestors(hit, byId)] : [];
  return way[way.findIndex(({ id }) => id === selectedWidgetId) - 1] ?? null;
}
