/*
 * Draws two small marks over a widget's upper corners, the badge at the right and then the arrow
 * at the left. The two are independent: a widget may get both, one or neither.
 */
import type { Painting } from "../../common/stage/surface.ts";
import type { UiWidget } from "../contract.ts";
import { estimateTextEmUnits } from "../model/ui-model.served.ts";
import { roundRectPath } from "./rounded-rectangle.ts";
import { _drawCrispText } from "./text.ts";
import type { View } from "./view.ts";

/** What hangs in the upper corners of a widget: its badge, and in the editor a mark that it leads to a page. */
export function _drawBadgeAndCascade(context: Painting, widget: UiWidget, view: View): void {
  const { x, y, w, badge, action } = widget;
  const { theme } = view;
  if (badge) {
    const fontSize = 10;
    const letters = estimateTextEmUnits(badge) * (view.project.globalTextScale || 1);
    // The pill grows to the left from a fixed right edge: 1 em of text gives 18 and is raised to
    // 28, 3 em give 38.
    const width = Math.max(28, Math.ceil(letters * fontSize) + 8);
    const right = x + w + 2;
    roundRectPath(context, right - width, y - 4, width, 18, 9);
    context.fillStyle = theme.danger;
    context.fill();
    context.strokeStyle = "#fff";
    context.lineWidth = 1.2;
    context.stroke();
    const { fontFamily } = theme;
    _drawCrispText(context, badge, right - width / 2, y + 5, view, { fontSize, color: "#fff", fontFamily });
  }
  // Holds the target's id rather than true, so an empty id leaves the mark out too.
  const leads = (action?.type === "open_page" || action?.type === "replace_page") && action.targetPageId;
  if (!leads || view.playtestMode || view._suppressEditIndicators) return;
  roundRectPath(context, x + 2, y + 2, 18, 16, 4);
  context.fillStyle = "rgba(118, 200, 232, 0.9)";
  context.fill();
  _drawCrispText(context, "↳", x + 11, y + 10, view, {
    fontSize: 11,
    color: "#081820",
    fontFamily: "sans-serif",
  });
}
