/*
 * Works out the rows of the naming preview, pairing a layer's name in the editor with the name
 * that the rule gives it. A call makes one namer and asks it in drawing order: the backgrounds
 * first, then the top widgets from low to high zIndex, each with its split parts or its first
 * child. The project and page are read and not changed.
 */
import type { UiPage, UiProject, UiWidget } from "../../../contract.ts";
import {
  createPsdLayerNamer,
  isComposite,
  type PsdNamingRule,
} from "../../../export/ui-psd-export.served.ts";

export interface PreviewRow {
  /**
   * A "child" is the first widget inside a group, a "sub" the plate or text half of a split
   * widget.
   */
  readonly kind: "bg" | "group" | "layer" | "child" | "sub";
  /** In the workshop and in the file. */
  readonly name: string;
  readonly exported: string;
}

/**
 * The loop checks this before a widget, which can add three rows. From 7 rows it may reach 10, so
 * the final slice is needed to hold the limit.
 */
const MOST = 8;

/**
 * Loose enough for the sample layers at the end, which lack most fields of a real widget.
 */
type Named = Pick<UiWidget, "id" | "name" | "text" | "type"> & Partial<UiWidget>;

/**
 * An empty name counts as missing, so the text and then the type step in.
 */
const nameOf = ({ name, text, type }: Named, otherwise: string) =>
  (name || text || type || otherwise).replace(/\s+/g, " ").trim();

/** The first layers of a page under the names that an export gives them. */
export function previewNames(
  rule: PsdNamingRule,
  project: UiProject | undefined,
  page: UiPage | undefined,
  isSplit: boolean,
): readonly PreviewRow[] {
  const namer = createPsdLayerNamer(rule, {
    pageName: page?.name || "主界面",
    projectName: project?.name || "UI工程",
  });
  // A missing or zero size becomes 1280 by 720, and a negative one is raised to 1.
  const width = Math.max(1, project?.canvasWidth || 1280);
  const height = Math.max(1, project?.canvasHeight || 720);
  const rows: PreviewRow[] = [];
  const system = (name: string, z: number) =>
    rows.push({ kind: "bg", name, exported: namer.nameSystemLayer(name, { width, height, z }) });
  /** A layer without others in it, in its parts where it is split. */
  const layer = (widget: Named) => {
    const name = nameOf(widget, "图层");
    const exported = namer.nameWidget(widget, { scopeKey: "root" });
    rows.push({ kind: "layer", name, exported });
    // A widget that fails one of these tests keeps its single row, as the sample "bag" does with
    // its empty text.
    if (!isSplit || !isComposite(widget) || !widget.text.trim() || widget.textMode === "none") return;
    const part = { widget, scopeKey: `sub:${widget.id}` };
    rows.push({ kind: "sub", name: `${name} · 底板`, exported: namer.nameSubLayer(exported, "plate", part) });
    const extraLabel = widget.text.trim();
    rows.push({
      kind: "sub",
      name: `${name} · 文字`,
      exported: namer.nameSubLayer(exported, "text", { ...part, extraLabel }),
    });
  };

  system("画布底色", -40);
  if (page?.backgroundUrl) system("界面背景图", -10);
  // toSorted leaves the page's own array alone, and widgets of equal zIndex keep their order.
  const widgets = (page?.widgets ?? []).toSorted((a, b) => (a.zIndex || 0) - (b.zIndex || 0));
  const ids = new Set(widgets.map(({ id }) => id));
  // A widget that names itself or an absent widget as its parent counts as top, so it still gets a
  // row.
  const top = widgets.filter(({ id, parentId }) => parentId === id || !ids.has(parentId));
  const childrenOf = ({ id }: UiWidget) => widgets.filter((one) => one.parentId === id && one.id !== id);
  // Where parents form a ring, A in B and B in A, nothing is top, and the whole list is walked
  // instead.
  for (const widget of top.length > 0 ? top : widgets) {
    if (rows.length >= MOST) break;
    const [child] = childrenOf(widget);
    if (!child) {
      layer(widget);
      continue;
    }
    const name = nameOf(widget, "图层");
    const exported = namer.nameWidget(widget, { isGroup: true, scopeKey: "root" });
    rows.push({ kind: "group", name, exported });
    const inside = namer.nameWidget(child, {
      isGroup: childrenOf(child).length > 0,
      parentName: exported,
      scopeKey: `grp:${widget.id}`,
    });
    rows.push({
      kind: "child",
      name: `${name} / ${nameOf(child, "子图层")}`,
      exported: `${exported} / ${inside}`,
    });
  }
  // The canvas row alone means there is neither a widget nor a background picture, so two samples
  // show the rule at work.
  if (rows.length <= 1) {
    layer({ id: "demo", type: "button", name: "开始游戏", text: "开始游戏", w: 240, h: 72, zIndex: 10 });
    layer({ id: "bag", type: "icon-button", name: "背包入口", text: "", w: 72, h: 72, zIndex: 12 });
  }
  return rows.slice(0, MOST);
}
