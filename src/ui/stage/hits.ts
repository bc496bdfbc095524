import type { UiPage, UiWidget } from "../contract.ts";
import type { LayerMap } from "../model/ui-model.served.ts";
import type { UiStage } from "./stage.ts";

export interface HitOptions {
  readonly skipLocked?: boolean;
  /** Tries widgets as they are drawn, the topmost first, where a plain test goes by `zIndex` alone. */
  readonly asDrawn?: boolean;
}

export interface CascadeJump {
  readonly widget: UiWidget;
  readonly targetPageId: string;
  readonly actionType: string;
}

export const hitTestWidgets = (
  _page: UiPage | null,
  _cx: number,
  _cy: number,
  _options: HitOptions = {},
): UiWidget | null => null;

export const hitTestResizeHandle = (
  _stage: UiStage,
  _widget: UiWidget,
  _cx: number,
  _cy: number,
  _byId?: LayerMap<UiWidget> | null,
): string => "";

export const hitTestRotateHandle = (
  _stage: UiStage,
  _widget: UiWidget,
  _cx: number,
  _cy: number,
  _byId?: LayerMap<UiWidget> | null,
): boolean => false;

export const resolveCascadeJumpAtPoint = (
  _stage: UiStage,
  _page: UiPage | null,
  _cx: number,
  _cy: number,
  _byId?: LayerMap<UiWidget> | null,
): CascadeJump | null => null;
