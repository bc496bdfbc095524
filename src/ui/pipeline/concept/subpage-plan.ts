// Which pages a game gets besides its main page: those of the chosen layout, else those that the design's buttons lead to.
import { type Fields, fieldsOf, firstText, listOf, numberOf, textOf } from "../../../common/fields.ts";
import type { UiWidget } from "../../contract.ts";
import { triggerNameOf } from "../../model/heirs.ts";
import { UI_WIDGET_MODULE_BY_ID } from "../../model/widget-modules.ts";
import type { SubpageSeed } from "../splitting/contract.ts";
import { widgetsOfLayout } from "../chosen-layouts.ts";
import type { ConceptMeta, UiSubpagePlanItem } from "./concept-job.ts";

export interface Planned {
  readonly mainPageId: string;
  readonly widgets: readonly UiWidget[];
  readonly subpageSeeds: readonly SubpageSeed[];
}

type Design = Pick<ConceptMeta, "params" | "layoutSnapshot" | "loginLayoutSnapshot">;

export function subpagePlan(design: Design, main: Planned): UiSubpagePlanItem[] {
  const { params, layoutSnapshot } = design;
  const ids = new PageIds(main.mainPageId);
  const { includeLoginPage, screenType, createSubpages } = params;
  const login = includeLoginPage && screenType !== "title-screen" ? [loginItem(design, ids)] : [];
  if (!createSubpages) return login;
  const layoutPages = listOf(layoutSnapshot?.pages).slice(1).map(fieldsOf);
  const others =
    layoutPages.length > 0
      ? layoutPages.map((page) => layoutItem(design, page, main, ids))
      : main.subpageSeeds.map((seed) => seedItem(design, seed, main, ids));
  return [...login, ...others];
}

/** Gives every page of a project an id of its own. */
class PageIds {
  readonly #used: Set<string>;

  constructor(mainPageId: string) {
    this.#used = new Set([mainPageId]);
  }

  take(id: string): boolean {
    if (this.#used.has(id)) return false;
    this.#used.add(id);
    return true;
  }

  makeSubId(raw: string): string {
    const base = `page_${(raw || "sub").replaceAll(/\W/g, "_").slice(0, 32)}`;
    let id = base;
    for (let number = 2; !this.take(id); number++) id = `${base}_${number}`;
    return id;
  }
}

const UNDRAWN = {
  conceptImageUrl: "",
  conceptDiskPath: "",
  width: 0,
  height: 0,
  status: "pending",
  error: "",
} as const;

const copiedWidgets = (layout: unknown) => structuredClone(widgetsOfLayout(layout)) ?? null;

function loginItem({ params, loginLayoutSnapshot }: Design, ids: PageIds): UiSubpagePlanItem {
  return {
    id: ids.take("page_login") ? "page_login" : ids.makeSubId("login"),
    isLoginPage: true,
    loginLayoutId: params.loginLayoutId || "free",
    loginLayoutName: firstText(params.loginLayoutName, loginLayoutSnapshot?.name) || "AI 自由发挥",
    moduleId: "title-screen",
    name: "登录启动页",
    subpageKind: "title-login",
    triggerWidgetId: "",
    triggerWidgetName: "启动入口",
    displayMode: "replace",
    layoutWidgets: copiedWidgets(loginLayoutSnapshot),
    ...UNDRAWN,
    prompt: params.loginPrompt.trim(),
  };
}

/** What was drawn in the place of a layout's widget: agents don't always tell which function theirs has. */
function drawnInPlaceOf(sketched: Fields, widgets: readonly UiWidget[]): UiWidget | undefined {
  const [x = 0, y = 0, w = 0, h = 0] = ["x", "y", "w", "h"].map((name) => numberOf(sketched[name]));
  /** How much of both places is common to them. */
  const common = (widget: UiWidget): number => {
    const across = Math.min(x + w, widget.x + widget.w) - Math.max(x, widget.x);
    const down = Math.min(y + h, widget.y + widget.h) - Math.max(y, widget.y);
    const both = Math.max(0, across) * Math.max(0, down);
    return both / (w * h + widget.w * widget.h - both);
  };
  return widgets
    .filter((widget) => widget.type !== "text-label" && common(widget) > 0.2)
    .toSorted((one, other) => common(other) - common(one))[0];
}

function layoutItem(
  { params, layoutSnapshot }: Design,
  page: Fields,
  { widgets }: Planned,
  ids: PageIds,
): UiSubpagePlanItem {
  const [pageId, name, kind] = [textOf(page.id), textOf(page.name), textOf(page.kind)];
  const sketched = (widgetsOfLayout(layoutSnapshot) ?? []).find(
    ({ action }) => fieldsOf(action).targetPageId === page.id,
  );
  const moduleId = textOf(sketched?.moduleId);
  const trigger =
    sketched &&
    (widgets.find((widget) => widget.id === sketched.id || (moduleId && widget.moduleId === moduleId)) ??
      drawnInPlaceOf(sketched, widgets));
  return {
    id: ids.makeSubId(pageId || name),
    origLayoutPageId: pageId,
    moduleId: moduleId || kind,
    name: name || "子页面",
    subpageKind: kind || "custom",
    triggerWidgetId: trigger?.id ?? "",
    triggerWidgetName: (trigger && triggerNameOf(trigger, widgets)) || name,
    displayMode:
      page.displayMode === "replace" || params.subpageDisplayMode === "replace" ? "replace" : "modal",
    layoutWidgets: copiedWidgets({ pages: [page] }),
    ...UNDRAWN,
    prompt: "",
  };
}

function seedItem(
  { params }: Design,
  seed: SubpageSeed,
  { widgets }: Planned,
  ids: PageIds,
): UiSubpagePlanItem {
  const { widget, moduleId, subpageTitle } = seed;
  const module = UI_WIDGET_MODULE_BY_ID.get(moduleId);
  return {
    id: ids.makeSubId(module?.subpageKind || moduleId || subpageTitle),
    moduleId,
    name: subpageTitle || module?.subpageTitle || widget.name || "子页面",
    subpageKind: module?.subpageKind ?? "custom",
    triggerWidgetId: widget.id,
    triggerWidgetName: triggerNameOf(widget, widgets),
    displayMode: params.subpageDisplayMode,
    layoutWidgets: null,
    ...UNDRAWN,
    prompt: "",
  };
}
