import type { UiPage, UiWidget } from "../contract.ts";
import type { LayerMap } from "../model/ui-model.served.ts";
import type { UiStage } from "./stage.ts";

/** Draws in canvas units, above the page and inside the artboard. */
export function _drawSelectionOverlay(
  _context: CanvasRenderingContext2D,
  _page: UiPage,
  _stage: UiStage,
  _byId: LayerMap<UiWidget>,
): void {}
