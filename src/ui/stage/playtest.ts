import { background } from "../../common/background.ts";
import { clamp } from "../../common/model/numbers.ts";
import type { UiPage, UiSoundBinding, UiWidget } from "../contract.ts";
import { buildWidgetMap, pageBehind } from "../model/ui-model.served.ts";
import { artboardOf } from "./artboard.ts";
import { hitTestWidgets } from "./hits.ts";
import { _resolvePlaytestInteractiveTarget, hasAction, isInteractive } from "./interaction.ts";
import { _unprojectPointForWidget } from "./projection.ts";
import type { UiStage } from "./stage.ts";

/** An open page of a play-test; the last one is on top. */
export interface PlaytestEntry {
  readonly pageId: string;
  /** On the clock of the display frames. */
  readonly enterTime: number;
  readonly transition: string;
}

const entryOf = (pageId: string, transition: string): PlaytestEntry => ({
  pageId,
  enterTime: performance.now(),
  transition,
});

function setStack(stage: UiStage, stack: PlaytestEntry[]): void {
  stage.playtestStack = stack;
  stage.hoveredWidgetId = null; // another page may have a widget of the same id
  stage.callbacks.onPlaytestStackChange([...stack]);
}

const play = (stage: UiStage, sound: UiSoundBinding | null | undefined) =>
  background("play a sound", stage.soundPlayer.playBinding(sound));

export function enterPlaytest(stage: UiStage, startPageId: string | null): void {
  stage.playtestMode = true;
  stage.selectedWidgetId = null;
  stage.hoveredPlaytestKey = "";
  const rootId = startPageId || stage.project?.pages[0]?.id || stage.activePageId;
  // What plays once has to be there in time.
  const layers = stage.project?.pages.flatMap(({ widgets }) => widgets) ?? [];
  for (const { kind, effectId } of layers.flatMap(({ effects }) => effects))
    if (kind === "atlas") stage.ensureAtlasEffect(effectId);
  play(stage, stage.getPageById(rootId)?.sounds.open);
  setStack(stage, rootId ? [entryOf(rootId, "fade")] : []);
}

export function exitPlaytest(stage: UiStage): void {
  stage.playtestMode = false;
  stage.hoveredPlaytestKey = "";
  setStack(stage, []);
}

/** Closes the page on top and answers whether there was another one to show. */
export function playtestBack(stage: UiStage): boolean {
  const top = stage.getPageById(stage.playtestStack.at(-1)?.pageId ?? null);
  const below = stage.playtestStack.slice(0, -1);
  // A sub-page that fills the screen took the place of the page that it was opened from.
  if (below.length === 0 && top?.role === "subpage") {
    const behind = pageBehind(stage.project?.pages ?? [], top);
    if (behind) below.push(entryOf(behind.id, "fade"));
  }
  if (!stage.playtestMode || below.length === 0) return false;
  play(stage, top?.sounds.close ?? stage.project?.globalSounds.close);
  setStack(stage, below);
  return true;
}

/** The page on top, and the widget there that answers for what lies at the point. */
function playedAt(stage: UiStage, cx: number, cy: number): { page: UiPage | null; target: UiWidget | null } {
  const page = stage.getPageById(stage.playtestStack.at(-1)?.pageId ?? null);
  const hit = hitTestWidgets(page, cx, cy, { asDrawn: true });
  return { page, target: _resolvePlaytestInteractiveTarget(page, hit) };
}

export function _handlePlaytestHover(stage: UiStage, cx: number, cy: number): void {
  const { page, target } = playedAt(stage, cx, cy);
  stage.hoveredWidgetId = target?.id ?? null;
  const answers = target !== null && (hasAction(target) || isInteractive(target));
  stage.canvas.style.cursor = answers ? "pointer" : "default";
  const key = page && target ? `${page.id}:${target.id}` : "";
  if (key === stage.hoveredPlaytestKey) return;
  stage.hoveredPlaytestKey = key;
  if (target)
    play(stage, target.sounds.hover ?? (isInteractive(target) ? stage.project?.globalSounds.hover : null));
}

export function _handlePlaytestClick(stage: UiStage, cx: number, cy: number): void {
  const { page, target } = playedAt(stage, cx, cy);
  if (!page || !stage.project) return;
  if (!target) {
    const { w, h } = artboardOf(stage.project);
    const isOutside = cx < 0.08 * w || cx > 0.92 * w || cy < 0.06 * h || cy > 0.94 * h;
    if (page.role === "subpage" && page.displayMode === "modal" && isOutside) playtestBack(stage);
    return;
  }
  if (target.type === "tab-bar") switchTab(target, page, cx, cy);
  play(stage, target.sounds.click ?? stage.project.globalSounds.click);
  for (const effect of target.effects)
    if (effect.trigger === "click") stage.triggerPreviewEffect(target, effect);
  follow(stage, target);
}

/** The chosen tab stays in the document. */
function switchTab(bar: UiWidget, page: UiPage, cx: number, cy: number): void {
  const given = bar.props.tabs;
  const tabs: readonly unknown[] =
    Array.isArray(given) && given.length > 0 ? given : bar.text.split("|").filter(Boolean);
  if (tabs.length === 0) return;
  const x = _unprojectPointForWidget(bar, cx, cy, buildWidgetMap(page))?.x ?? cx;
  const at = Math.floor(((x - bar.x) / Math.max(1, bar.w)) * tabs.length);
  bar.props = { ...bar.props, tabs, activeIndex: clamp(at, 0, tabs.length - 1) };
}

function follow(stage: UiStage, { action }: UiWidget): void {
  if (action.type === "close_page" || action.type === "back") return void playtestBack(stage);
  const page = stage.getPageById(action.targetPageId);
  if (!page || (action.type !== "open_page" && action.type !== "replace_page")) return;
  const opens = action.type === "open_page";
  const entry = entryOf(page.id, action.transition || page.transition || (opens ? "scale-fade" : "fade"));
  play(stage, page.sounds.open ?? stage.project?.globalSounds.open);
  setStack(stage, opens ? [...stage.playtestStack, entry] : [entry]);
}
