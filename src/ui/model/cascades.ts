import type { UiPage, UiWidget, UiWidgetAction } from "../contract.ts";
import { buildWidgetMap, getWidgetAncestors, isWidgetDescendantOf } from "./layer-tree.ts";
import { asText, isRecord } from "./values.ts";
import { isButton } from "./widget.ts";

// Pages are linked by the actions of their widgets. A design that was taken apart by AI arrives with loose ends: a
// login page that leads nowhere, captions that float beside the button they belong to.

/** Documents as they arrive here: mostly normalised, but a bare `{ pages }` will do. */
type LinkedWidget = Partial<UiWidget>;
type LinkedPage = Partial<Omit<UiPage, "widgets">> & { widgets?: LinkedWidget[] };
export interface LinkedProject {
  pages?: LinkedPage[];
}

const START_ID =
  /(?:^|_)(?:w_start|w_enter|w_play|login_w_start|w_m[12]|btn_enter|btn_start|btn_play)(?:_bg|_btn)?$/;
const NO_START = /设置|公告|邮件|排行|商店|皮肤|退出|返回|账号|换区|选服|客服|修复/;
const START =
  /开始|进入|启程|踏入|继续游戏|继续旅程|继续上次|新游戏|读取选中|启动游戏|登录游戏|闯关|冒险|start|play|enter/i;

const words = (...widgets: readonly LinkedWidget[]) =>
  widgets
    .flatMap(({ text, name }) => [text, name])
    .filter(Boolean)
    .join(" ");

/** Whether a widget of a login page is what enters the game. Given the page's widgets, its labels count too. */
export function isLoginStartTriggerWidget(
  widget: LinkedWidget | null | undefined,
  pageWidgets: readonly LinkedWidget[] = [],
): boolean {
  const type = widget?.type;
  if (!widget || (!isButton(widget) && type !== "card")) return false;
  const labels = widget.id ? pageWidgets.filter(({ parentId }) => parentId === widget.id) : [];
  const said = words(widget, ...labels);
  if (NO_START.test(said)) return false;
  if (START_ID.test(asText(widget.id).toLowerCase())) return true;
  return (type !== "card" && widget.variant === "primary") || START.test(said);
}

export const startAction = (mainPageId: string): UiWidgetAction => ({
  type: "replace_page",
  targetPageId: mainPageId,
  mode: "replace",
  transition: "fade",
});

const hasAction = ({ action }: LinkedWidget) => Boolean(action?.type) && action?.type !== "none";

const isSameAction = (a: LinkedWidget, b: LinkedWidget) =>
  (a.action?.type || "none") === (b.action?.type || "none") &&
  (a.action?.targetPageId || "") === (b.action?.targetPageId || "");

export interface CascadeRepair {
  /** Works on a copy. */
  readonly clone?: boolean;
  /** Gives the pieces of a button its action, for readers that don't look at parents. */
  readonly propagateActionToCompanions?: boolean;
}

/** Leads a login page into the game and hangs loose captions and plates on their buttons. */
export function normalizeProjectCascadesAndButtons<P>(
  project: P,
  { clone = true, propagateActionToCompanions = false }: CascadeRepair = {},
): P {
  if (!isRecord(project)) return project;
  const repaired = (clone ? structuredClone(project) : project) as P & LinkedProject;
  const pages = recordsOf(repaired.pages);
  const main = mainPageOf(pages);
  const pageIds = new Set(pages.map(({ id }) => id));
  for (const page of pages) {
    const widgets = recordsOf(page.widgets);
    if (widgets.length === 0) continue;
    if (page !== main && isLogin(page) && main?.id) wireLogin(widgets, main.id);
    attachCompanions(widgets, pageIds);
    if (propagateActionToCompanions) propagateActions(widgets);
  }
  return repaired;
}

const recordsOf = <T>(list: T[] | undefined): T[] => (Array.isArray(list) ? list.filter(isRecord) : []);

const isLogin = ({ id, kind }: LinkedPage) => id === "page_login" || kind === "title-screen";

const mainPageOf = (pages: readonly LinkedPage[]): LinkedPage | undefined =>
  pages.find((page) => page.role !== "subpage" && !isLogin(page)) ??
  pages.find(({ id }) => id === "page_main") ??
  pages[1] ??
  pages[0];

/** The page that closing another one leads back to: its parent, else the first that isn't a sub-page. */
export function pageBehind(
  pages: readonly UiPage[],
  { id, parentPageId }: Pick<UiPage, "id" | "parentPageId">,
): UiPage | undefined {
  const behind =
    pages.find((page) => page.id === parentPageId) ??
    pages.find((page) => page.id !== id && page.role !== "subpage") ??
    pages[0];
  return behind?.id === id ? undefined : behind;
}

function wireLogin(widgets: readonly LinkedWidget[], mainPageId: string): void {
  const leads = ({ action }: LinkedWidget) =>
    (action?.type === "open_page" || action?.type === "replace_page") && action.targetPageId === mainPageId;
  if (widgets.some(leads)) return;
  const start =
    widgets.find((widget) => isLoginStartTriggerWidget(widget, widgets)) ??
    widgets.find(
      (widget) =>
        widget.type === "button" && !/设置|公告|账号|换区|返回|关闭/.test(`${widget.id} ${words(widget)}`),
    );
  if (start) start.action = startAction(mainPageId);
}

const boxOf = ({ x, y, w, h }: LinkedWidget) => {
  const left = x || 0;
  const top = y || 0;
  const width = w || 0;
  const height = h || 0;
  return { left, top, width, height, centre: left + width / 2 };
};

function attachCompanions(widgets: readonly LinkedWidget[], pageIds: ReadonlySet<unknown>): void {
  const isFree = ({ visible, parentId }: LinkedWidget) => visible !== false && !parentId;
  const leadsSomewhere = (widget: LinkedWidget) =>
    hasAction(widget) && (!widget.action?.targetPageId || pageIds.has(widget.action.targetPageId));
  const triggers = widgets.filter(
    (widget) =>
      isFree(widget) && widget.type !== "text-label" && (isButton(widget) || leadsSomewhere(widget)),
  );
  const map = buildWidgetMap(widgets);
  const inOrder = [...triggers.filter(hasAction), ...triggers.filter((widget) => !hasAction(widget))];
  for (const trigger of inOrder) {
    if (!trigger.id) continue;
    for (const widget of widgets) {
      const isCandidate =
        widget !== trigger &&
        isFree(widget) &&
        !isButton(widget) &&
        (!hasAction(widget) || isSameAction(widget, trigger));
      if (isCandidate && belongsTo(trigger, widget) && !isWidgetDescendantOf(trigger, widget.id ?? "", map))
        widget.parentId = trigger.id;
    }
  }
}

/** Whether a label, plate or badge lies on a button or right under it. */
function belongsTo(trigger: LinkedWidget, widget: LinkedWidget): boolean {
  const button = boxOf(trigger);
  const piece = boxOf(widget);
  const width = Math.max(16, button.width);
  const height = Math.max(16, button.height);
  const bottom = button.top + height;
  const isLabel = widget.type === "text-label";
  const isPlate =
    (widget.type === "panel" || widget.type === "image") &&
    piece.width <= Math.max(1.38 * width, 120) &&
    piece.height <= Math.max(58, 0.62 * height);
  if (!isLabel && !isPlate) return false;
  const reach = Math.max(26, Math.min(0.44 * width, 56));
  if (Math.abs(piece.centre - button.centre) > reach) return false;
  if (piece.top >= button.top + 0.42 * height && piece.top <= bottom + 24) return true;
  return (
    isLabel &&
    piece.top >= button.top - 6 &&
    piece.top + Math.max(8, piece.height) <= bottom + 10 &&
    piece.left >= button.left - 12 &&
    piece.left + piece.width <= button.left + width + 12
  );
}

function propagateActions(widgets: readonly LinkedWidget[]): void {
  const map = buildWidgetMap(widgets);
  for (const widget of widgets) {
    if (!widget.parentId || hasAction(widget)) continue;
    const action = getWidgetAncestors(widget, map).find(hasAction)?.action;
    if (action) widget.action = { ...action };
  }
}

export interface UiCascadeGraph {
  readonly nodes: readonly {
    readonly id: string;
    readonly name: string;
    readonly role: string;
    readonly parentPageId: string;
    readonly displayMode: string;
    readonly widgetCount: number;
  }[];
  readonly edges: readonly UiCascadeEdge[];
}

export interface UiCascadeEdge {
  readonly fromPageId: string;
  readonly toPageId: string;
  readonly widgetId: string;
  readonly widgetName: string;
  readonly actionType: string;
  readonly mode: string;
  readonly transition: string;
  /** Leads back to the parent page. */
  readonly reverse: boolean;
}

/** A project's pages and the links between them. */
export function computeCascadeGraph(project: LinkedProject | null | undefined): UiCascadeGraph {
  const pages = recordsOf(project?.pages);
  const ids = new Set(pages.map(({ id }) => id));
  return {
    nodes: pages.map((page) => ({
      id: page.id ?? "",
      name: page.name ?? "",
      role: page.role ?? "",
      parentPageId: page.parentPageId ?? "",
      displayMode: page.displayMode ?? "",
      widgetCount: recordsOf(page.widgets).length,
    })),
    edges: pages.flatMap((page) =>
      recordsOf(page.widgets).flatMap((widget): UiCascadeEdge[] => {
        const { type = "none", targetPageId = "", mode, transition } = widget.action ?? {};
        const reverse = type === "close_page" || type === "back";
        const forward = type === "open_page" || type === "replace_page";
        const toPageId = (reverse && page.parentPageId) || (forward && targetPageId);
        if (!toPageId || !ids.has(toPageId)) return [];
        return [
          {
            fromPageId: page.id ?? "",
            toPageId,
            widgetId: widget.id ?? "",
            widgetName: widget.text || widget.name || "",
            actionType: type,
            mode: (reverse ? page.displayMode : mode) || "modal",
            transition: transition || "scale-fade",
            reverse,
          },
        ];
      }),
    ),
  };
}
