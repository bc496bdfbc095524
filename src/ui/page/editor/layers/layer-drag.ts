/*
 * Turns a press on a row of the layer list into a selection or a drag. The press becomes a drag
 * once the pointer has gone far enough; from then on each move, each scrolled frame and each
 * parent that opens works out anew what a drop would do at the last pointer position. That result,
 * a Drop, feeds the row marks and the hint beside the pointer, and the last one is carried out on
 * release. Nothing in the layers changes before that, though parents opened on the way stay open.
 */
import { clamp } from "../../../../common/model/numbers.ts";
import { followPointer } from "../../../../common/page/follow-pointer.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiPage, UiWidget } from "../../../contract.ts";
import { isWidgetDescendantOf } from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { shortLabel } from "./hierarchy-bar.ts";
import { filterOn } from "./layer-rows.ts";
import { moveLayer, type LayerTarget } from "./regroup.ts";

/**
 * In pixels of straight distance from the press: a shift of 2 by 2 is about 2.8 and still a click,
 * 3 by 0 starts a drag.
 */
const DEAD_ZONE = 3;
/**
 * How long the pointer must keep aiming into the same rolled-up parent before it opens.
 */
const EXPAND_MS = 420;
/** Where the list scrolls by itself, and how fast at most. */
const EDGE = { band: 28, step: 9 };
/** How far beside the list a drop still counts. */
const NEAR = { x: 36, y: 24 };

interface Drop {
  /** What happens, beside the pointer. */
  readonly hint: string;
  /** Nothing for a place where nothing can be dropped. */
  readonly to?: LayerTarget;
  /** What happened, in the toast. */
  readonly summary?: string;
  readonly row?: HTMLElement | undefined;
  /**
   * "refused" comes without a target in `to`, so a release there changes nothing.
   */
  readonly mark?: "before" | "after" | "inside" | "refused";
}

/**
 * The id is escaped since it stands inside a quoted selector, where a quote or backslash would
 * break the query.
 */
const rowOf = (list: HTMLElement, id: string) =>
  list.querySelector<HTMLElement>(`[data-layer="${CSS.escape(id)}"]`) ?? undefined;

/** A press on a row selects it, or drags it to another place in the tree. */
export function bindLayerDrag(page: Page, press: PointerEvent): void {
  // Read now, because currentTarget is reset once the event has been dispatched, and the drag
  // starts later.
  const list = press.currentTarget as HTMLElement;
  const target = press.target as Element;
  const id = target.closest<HTMLElement>("[data-layer]")?.dataset.layer;
  // Fold, lock and eye are buttons inside the row. They keep their own click and start no drag.
  if (!id || target.closest("button")) return;
  let drag: LayerDrag | undefined;
  followPointer(press, {
    move(event) {
      const far = Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) >= DEAD_ZONE;
      // Once made, the drag stays, even if the pointer comes back to within the dead zone.
      if (far) drag ??= new LayerDrag(page, list, id);
      drag?.move(event);
    },
    end(cancelled) {
      drag?.end(cancelled);
      if (!drag && !cancelled) page.editor.selectWidget(id); // the list has caught the click
    },
  });
}

/** The list is drawn anew under it: it keeps ids, and finds rows and layers again. */
class LayerDrag {
  readonly #page: Page;
  readonly #list: HTMLElement;
  readonly #id: string;
  readonly #ghost = document.createElement("div");
  /**
   * The pointer's last place in the viewport. Scrolling and opening a parent aim again from it
   * without a new event.
   */
  #at = { x: 0, y: 0 };
  /**
   * What a release would do now; undefined until the first aim.
   */
  #drop: Drop | undefined;
  #frame = 0;
  /**
   * The parent that waits to open, or that has just been opened by the timer.
   */
  #expanding: { readonly id: string; readonly timer: ReturnType<typeof setTimeout> } | undefined;

  constructor(page: Page, list: HTMLElement, id: string) {
    this.#page = page;
    this.#list = list;
    this.#id = id;
    const { text = "", name = "" } = this.#widget(id) ?? {};
    const [label, hint] = [document.createElement("b"), document.createElement("span")];
    label.textContent = `⋮ ${shortLabel(text || name || "图层", 14)}`;
    this.#ghost.className = "layer-ghost";
    this.#ghost.append(label, hint);
    document.body.append(this.#ghost);
    list.classList.add("dragging");
    // The first frame comes after the caller's first move, so #at already holds a real place by
    // then.
    this.#frame = requestAnimationFrame(() => this.#scroll());
  }

  #widget(id: string): UiWidget | undefined {
    return this.#page.openDocument.getActivePage()?.widgets.find((one) => one.id === id);
  }

  move({ clientX, clientY }: PointerEvent): void {
    this.#at = { x: clientX, y: clientY };
    // The ghost sits a little off the pointer and is held back at the window's edges. In a window
    // 1000 wide, a pointer at 900 would put it at 914, but it stops at 780.
    const x = Math.min(clientX + 14, innerWidth - 220);
    const y = Math.min(clientY + 12, innerHeight - 40);
    this.#ghost.style.translate = `${x}px ${y}px`;
    this.#aim();
  }

  /**
   * Works out the drop and then paints it. Old marks are cleared first, since the pointer may have
   * moved to another row and a redraw may have brought new elements.
   */
  #aim(): void {
    const drop = this.#dropAt();
    this.#clearMarks();
    this.#drop = drop;
    const source = rowOf(this.#list, this.#id);
    if (source) source.dataset.dragged = "";
    if (drop.row && drop.mark) drop.row.dataset.drop = drop.mark;
    this.#ghost.classList.toggle("refused", drop.mark === "refused");
    const hint = this.#ghost.lastElementChild;
    if (hint) hint.textContent = drop.hint;
    // Only aiming inside a layer can open it; any other place stops the wait.
    this.#expandSoon(drop.to?.position === "inside" ? drop.to.targetId : undefined);
  }

  #clearMarks(): void {
    for (const row of this.#list.querySelectorAll<HTMLElement>("[data-drop], [data-dragged]")) {
      delete row.dataset.drop;
      delete row.dataset.dragged;
    }
  }

  #dropAt(): Drop {
    const page = this.#page.openDocument.getActivePage();
    const { left, right, top, bottom } = this.#list.getBoundingClientRect();
    const { x, y } = this.#at;
    const isNear = x >= left - NEAR.x && x <= right + NEAR.x && y >= top - NEAR.y && y <= bottom + NEAR.y;
    if (!page || !this.#widget(this.#id) || !isNear) return { hint: "移回列表内松手生效" };
    // The point is pulled into the list, so a pointer slightly beside it still hits the row at its
    // height. With the left edge at 100, a pointer at 70 is near enough and is looked up at 108.
    const under = document
      .elementFromPoint(clamp(x, left + 8, right - 8), clamp(y, top + 4, bottom - 4))
      ?.closest<HTMLElement>(".layer");
    const row = under && this.#list.contains(under) ? under : undefined;
    // The background row has no layer id, so it gives no target and falls through to the bottom of
    // the top level below.
    const target = page.widgets.find(({ id }) => id === row?.dataset.layer);
    if (row && target) return this.#dropOn(page, row, target);

    const first = this.#list.querySelector<HTMLElement>("[data-layer]");
    // Above the first row, or within its first 4 pixels if no row was hit, the layer goes to the
    // very front.
    if (!row && first && y < first.getBoundingClientRect().top + 4)
      return {
        to: { targetId: "", position: "root-top" },
        hint: "↑ 移至最顶层（最前景）",
        summary: "已移至最顶层",
        row: first,
        mark: "before",
      };
    return {
      to: { targetId: "", position: "root-bottom" },
      hint: "↰ 移出为顶层 · 最底层",
      summary: "已移至顶层最底端",
      row: this.#list.querySelector<HTMLElement>("[data-background]") ?? undefined,
      mark: "before",
    };
  }

  #dropOn(page: UiPage, row: HTMLElement, target: UiWidget): Drop {
    if (target.id === this.#id) return { hint: "拖动到其他图层以调整层级" };
    const { top, height } = row.getBoundingClientRect();
    // A filtered list shows no tree, so nothing can be dropped inside a row there.
    const isFlat = filterOn(page, this.#page.store.state.layerRoleFilter) !== "all";
    const position = positionAt((this.#at.y - top) / height, row, isFlat);
    // The parent that the layer would get. Checking it and not the target also catches a drop
    // beside one of the layer's own children.
    const parentId = position === "inside" ? target.id : target.parentId;
    if (parentId === this.#id || isWidgetDescendantOf(parentId, this.#id, page))
      return { hint: "⚠ 不能放入自身子图层内", row, mark: "refused" };
    const name = shortLabel(target.name || target.text || "目标图层", 12);
    const isIn = (widget: UiWidget | undefined) => page.widgets.some(({ id }) => id === widget?.parentId);
    // True only when a layer that lies in a parent would land beside a top-level one; the words
    // then speak of leaving the group.
    const leaves = position !== "inside" && isIn(this.#widget(this.#id)) && !isIn(target);
    return { ...sayOf(position, name, leaves), to: { targetId: target.id, position }, row, mark: position };
  }

  /** A rolled-up parent opens under a pointer that stays on it. */
  #expandSoon(id: string | undefined): void {
    // The same parent keeps its running timer, otherwise each small move would start the wait
    // again.
    if (id === this.#expanding?.id) return;
    clearTimeout(this.#expanding?.timer);
    this.#expanding = undefined;
    const { store } = this.#page;
    if (!id || !store.state.collapsedLayerIds.has(id)) return;
    const expand = () => {
      // A new set goes into the store; the old one is left as it is.
      store.set({ collapsedLayerIds: store.state.collapsedLayerIds.difference(new Set([id])) });
      store.draw();
      // The rows have shifted under a pointer that may be still, so the drop is worked out again.
      this.#aim();
    };
    this.#expanding = { id, timer: setTimeout(expand, EXPAND_MS) };
  }

  /** Once a frame, the faster the nearer the pointer is to an edge. */
  #scroll(): void {
    const { top, bottom } = this.#list.getBoundingClientRect();
    const { y } = this.#at;
    // Depth is how far the pointer has gone into the edge band: 0 gives no movement, 14 of 28
    // gives 4.5, rounded up to 5 pixels a frame, and 28 or more gives 9.
    const speed = (depth: number) => Math.ceil((clamp(depth, 0, EDGE.band) / EDGE.band) * EDGE.step);
    // The lower band scrolls down and the upper one up. In a list so low that the bands overlap,
    // the two pull against each other. Outside the list's height nothing scrolls.
    const by = y >= top && y <= bottom ? speed(y - (bottom - EDGE.band)) - speed(top + EDGE.band - y) : 0;
    const before = this.#list.scrollTop;
    this.#list.scrollTop += by;
    // At either end scrollTop stays as it was, and then there is nothing new to aim at.
    if (this.#list.scrollTop !== before) this.#aim();
    this.#frame = requestAnimationFrame(() => this.#scroll());
  }

  /**
   * The frame, the timer, the ghost and the marks go in every case, also on cancel; otherwise the
   * scroll loop would ask for frames forever. Only then is the move made.
   */
  end(cancelled: boolean): void {
    cancelAnimationFrame(this.#frame);
    clearTimeout(this.#expanding?.timer);
    this.#ghost.remove();
    this.#list.classList.remove("dragging");
    this.#clearMarks();
    const { to, summary } = this.#drop ?? {};
    if (cancelled || !to) return;
    if (moveLayer(this.#page, this.#id, to, "不能将父图层拖入其自身的子图层中")) toast(`✓ ${summary}`);
  }
}

/** What a height within a row means, from 0 at its top to 1. */
function positionAt(height: number, row: HTMLElement, isFlat: boolean): "before" | "after" | "inside" {
  // Without "inside" the row is split in two halves. In the tree, a row 40 pixels high means
  // "before" down to 10.8, "inside" down to 29.2 and "after" below that.
  if (isFlat) return height < 0.5 ? "before" : "after";
  if (height < 0.27) return "before";
  if (height <= 0.73) return "inside";
  // Under an open parent comes its first child, so its lower edge means inside it and not behind
  // the whole group.
  return row.ariaExpanded === "true" ? "inside" : "after";
}

function sayOf(
  position: "before" | "after" | "inside",
  name: string,
  leaves: boolean,
): { hint: string; summary: string } {
  if (position === "inside") return { hint: `↳ 设为「${name}」子图层`, summary: `已设为「${name}」的子图层` };
  const [arrow, side] = position === "before" ? ["↑", "上方"] : ["↓", "下方"];
  // Leaving a group takes precedence in the words over the plain change of order.
  return leaves
    ? { hint: `↰ 移出为顶层 · 排在「${name}」${side}`, summary: `已移出为顶层并排在「${name}」${side}` }
    : { hint: `${arrow} 排在「${name}」${side}`, summary: `已移至「${name}」${side}` };
}
