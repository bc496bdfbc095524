import { type Fields, fieldsOf, listOf, textOf } from "../../common/fields.ts";
import { clamp } from "../../common/model/numbers.ts";
import type { UiDecomposeReview, UiPage, UiPageVersion, UiReviewIssue, UiWidget } from "../contract.ts";
import { dedupePageWidgetNames } from "./layer-names.ts";
import { buildWidgetMap, getWidgetAncestors } from "./layer-tree.ts";
import { normalizeSounds } from "./sounds.ts";
import { countWideCharacters, fitWidgetTextBoxForDirection } from "./text-layout.ts";
import {
  asText,
  copyOfRecord,
  DEEPEST,
  finiteOr,
  isRecord,
  now,
  numberOr,
  round,
  uid,
  withoutBlanks,
} from "./values.ts";
import { normalizeHistory, normalizeWidget, transitionOf } from "./widget.ts";

export interface Canvas {
  readonly canvasWidth: number;
  readonly canvasHeight: number;
}

/** A complete page from any value. `position` is its place in the project, whose canvas keeps labels in sight. */
export function normalizePage(value: unknown, position = 0, canvas?: Canvas): UiPage {
  const input = fieldsOf(value);
  const isMain = position === 0;
  const isSubpage = input.role === "subpage";
  const rawWidgets = listOf(input.widgets);
  const widgets = rawWidgets.map(normalizeWidget);
  assertNesting(widgets);
  dedupePageWidgetNames(widgets);
  turnNarrowLabels(widgets, rawWidgets, canvas);
  const sounds = normalizeSounds(input.sounds, ["open", "close"]);
  return {
    id: asText(input.id).slice(0, 64) || (isMain ? "page_main" : uid("page")),
    name: (asText(input.name) || (isMain ? "主界面" : `子页面 ${position}`)).slice(0, 64),
    kind: asText(input.kind) || (isMain ? "main-hud" : "subpage"),
    role: isSubpage ? "subpage" : "root",
    parentPageId: isSubpage ? asText(input.parentPageId) : "",
    displayMode: input.displayMode === "replace" ? "replace" : isSubpage ? "modal" : "root",
    transition: transitionOf(input.transition),
    dimBackdrop: isSubpage && input.dimBackdrop !== false,
    ...versionOf(input, widgets),
    backgroundHistory: normalizeHistory(input.backgroundHistory, "bgh", 10, ({ page }) =>
      isRecord(page) ? { page: versionOf(page, listOf(page.widgets).map(normalizeWidget)) } : {},
    ),
    sounds,
    updatedAt: asText(input.updatedAt) || now(),
  };
}

const versionOf = (input: Fields, widgets: UiWidget[]): UiPageVersion => ({
  backgroundUrl: textOf(input.backgroundUrl),
  conceptImageUrl: textOf(input.conceptImageUrl),
  backdropOpacity: clamp(finiteOr(input.backdropOpacity, input.backgroundUrl ? 1 : 0.72), 0, 1),
  widgets,
  pixelated: Boolean(input.pixelated),
  pixelBackup: copyOfRecord(input.pixelBackup),
  decomposeReview: normalizeDecomposeReview(input.decomposeReview),
});

function assertNesting(widgets: readonly UiWidget[]): void {
  const map = buildWidgetMap(widgets);
  if (widgets.some((widget) => getWidgetAncestors(widget, map).length > DEEPEST))
    throw new Error(`图层嵌套过深，最多 ${DEEPEST} 层`);
}

/** A short Chinese label in a narrow upright frame reads downwards, unless the document says otherwise or the frame
 * holds an icon, which the label then stands under. */
function turnNarrowLabels(widgets: readonly UiWidget[], raw: readonly unknown[], canvas?: Canvas): void {
  if (widgets.length < 2) return;
  const map = buildWidgetMap(widgets);
  for (const [index, widget] of widgets.entries()) {
    const { textDirection } = fieldsOf(raw[index]);
    const wasChosen = textDirection === "horizontal" || textDirection === "vertical";
    if (wasChosen || widget.type !== "text-label" || widget.textDirection === "vertical") continue;
    const frame = map.get(widget.parentId);
    if (!frame || frame.w > 76 || frame.h < 1.48 * frame.w) continue;
    const hasIcon = widgets.some(
      (sibling) =>
        sibling !== widget &&
        sibling.parentId === frame.id &&
        (sibling.type === "image" || sibling.layerRole === "icon" || sibling.iconUrl !== ""),
    );
    const text = withoutBlanks(widget.text);
    if (hasIcon || countWideCharacters(text) < 2 || Array.from(text).length > 8) continue;
    widget.textDirection = "vertical";
    fitWidgetTextBoxForDirection(widget, { ...canvas, reorient: true });
  }
}

export function normalizeDecomposeReview(value: unknown): UiDecomposeReview | null {
  if (!isRecord(value)) return null;
  const bounded = (field: string, most: number) => clamp(round(numberOr(value[field], 0)), 0, most);
  return {
    enabled: value.enabled !== false,
    passed: value.passed === true,
    score: bounded("score", 100),
    rounds: bounded("rounds", 5),
    fixRounds: bounded("fixRounds", 5),
    summary: asText(value.summary).slice(0, 400),
    textRenderMode: value.textRenderMode === "image" ? "image" : "text",
    issues: listOf(value.issues).filter(isRecord).slice(0, 60).map(normalizeIssue),
    checkedAt: asText(value.checkedAt),
  };
}

const normalizeIssue = ({ widgetId, severity, problem, fix }: Record<string, unknown>): UiReviewIssue => ({
  widgetId: asText(widgetId).slice(0, 64),
  severity: severity === "warn" ? "warn" : "error",
  problem: asText(problem).slice(0, 240),
  fix: asText(fix).slice(0, 240),
});
