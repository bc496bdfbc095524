/*
 * Draws the layer list of the active page with its filter chips, and answers clicks, the context
 * menu, arrow keys and presses on it. One draw computes the filter, the siblings and the rows, and
 * hands them to the bar, the list and the key handler. The handlers sit on the list element and
 * find their layer through the data attributes of the row that was hit. View state such as folds
 * and filters goes to the store, while visibility and locks are written to the widget and
 * committed to the document.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { glyph } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiPage, UiWidget } from "../../../contract.ts";
import {
  getHiddenAncestor,
  getLockedAncestor,
  isWidgetEffectivelyVisible,
} from "../../../model/ui-model.served.ts";
import { LAYER_FILTERS, matchesLayerFilter } from "../../layer-roles.ts";
import type { Page } from "../../page.ts";
import { hierarchyBarView } from "./hierarchy-bar.ts";
import { bindLayerDrag } from "./layer-drag.ts";
import { labelOf, layerRowView } from "./layer-row.ts";
import { filterOn, layerRows, siblingsOf, type LayerRow } from "./layer-rows.ts";
import { layerWindowView } from "./layer-window.ts";
import { reviewMark } from "./review.ts";

/** A press selects a layer and leaves the keys to the canvas. Who comes by the Tab key walks with the arrows. */
const keepFocus = (event: Event): void => event.preventDefault();

export function layersView(page: Page): unknown {
  const { state } = page.store;
  const shown = page.openDocument.getActivePage();
  if (!shown) return nothing;
  // The filter that really holds, not the chosen one: the chips and the rows must both work with
  // it, or they would disagree once the last issue is gone.
  const filter = filterOn(shown, state.layerRoleFilter);
  // Shared by the rows and the hierarchy bar, so both see the same order.
  const siblings = siblingsOf(shown);
  const rows = layerRows(shown, siblings, { filter, collapsed: state.collapsedLayerIds });
  const marks = html`<span id="layer-count" class="count">${shown.widgets.length}</span>${reviewMark(shown)}`;
  return layerWindowView(
    page,
    marks,
    html`${filterBar(page, shown, filter)} ${hierarchyBarView(page, shown, siblings)}
      <div
        id="widget-layer-list"
        class="layer-list"
        role="tree"
        aria-label="图层"
        tabindex="0"
        @click=${(event: Event) => press(page, event)}
        @contextmenu=${(event: Event) => openMenu(page, event)}
        @keydown=${(event: KeyboardEvent) => walk(page, rows, event)}
        @mousedown=${keepFocus}
        @pointerdown=${(event: PointerEvent) => bindLayerDrag(page, event)}
      >
        ${repeat(
          rows,
          ({ widget }) => widget.id,
          (row) => layerRowView(row, state.selectedWidgetId, state.collapsedLayerIds),
        )}
        ${rows.length === 0 && filter !== "all" ? html`<p class="note no-layers">该层级暂无图层</p>` : nothing}
        ${backgroundRow(shown)}
      </div>`,
  );
}

/**
 * It carries data-background in place of a layer id, so drags, the context menu and the arrow keys
 * pass it by. A click anywhere on it opens the dialog, with or without the button.
 */
const backgroundRow = ({ backgroundUrl }: UiPage): TemplateResult =>
  html`<div
    class="row layer page-background"
    data-background
    title="页面背景：点击重绘 / 上传 / 恢复历史版本或按底图重新拆件"
  >
    <i class="layer-fold"></i><span class="role">背</span
    ><span class="cut grow">页面背景${backgroundUrl ? nothing : "（未设置）"}</span><button class="btn small">编辑</button>
  </div>`;

// ---- presses ----

const layerIdOf = ({ target }: Event): string | undefined =>
  (target as Element).closest<HTMLElement>("[data-layer]")?.dataset.layer;

/**
 * One handler for the whole list. The background is tested first since it has no layer id; a click
 * on empty space finds no widget and does nothing.
 */
function press(page: Page, event: Event): void {
  const { store, openDocument, editor, tools } = page;
  const target = event.target as Element;
  if (target.closest("[data-background]")) {
    editor.selectWidget(undefined);
    return tools.openPageRegenDialog();
  }
  const shown = openDocument.getActivePage();
  const widget = shown?.widgets.find(({ id }) => id === layerIdOf(event));
  if (!shown || !widget) return;
  switch (target.closest<HTMLElement>("[data-act]")?.dataset.act) {
    case "fold":
      // The symmetric difference flips one id: it is added if missing and removed if present, in a
      // new set.
      return store.set({
        collapsedLayerIds: store.state.collapsedLayerIds.symmetricDifference(new Set([widget.id])),
      });
    case "eye":
      return toggleVisible(page, shown, widget);
    case "lock":
      return toggleLocked(page, shown, widget);
    default:
      return editor.selectWidget(widget.id);
  }
}

/**
 * Flips the layer's own flag, which says nothing about the layers above it. If it is visible
 * itself but hidden by a parent, hiding it too would show no effect, so the user is led to that
 * parent and nothing is changed. If it is hidden in both ways, its own flag is restored and the
 * toast says that the parent still hides it.
 */
function toggleVisible({ store, openDocument, editor }: Page, shown: UiPage, widget: UiWidget): void {
  const above = getHiddenAncestor(widget, shown);
  if (above && widget.visible) {
    toast(`父图层「${labelOf(above)}」当前已隐藏，请先点击父图层的眼睛图标恢复显示`, { tone: "warn" });
    return editor.revealWidgetInLayerList(above.id, { center: false });
  }
  widget.visible = !widget.visible;
  if (above) toast(`已恢复自身显示标记，但父图层「${labelOf(above)}」仍处于隐藏状态`);
  // After the flip, because the selected layer may have vanished along with this one, being inside
  // it. Its text editor must not stay open over nothing.
  if (!isWidgetEffectivelyVisible(store.state.selectedWidgetId, shown)) editor.closeInlineTextEditor();
  openDocument.commitEdit();
}

/**
 * Follows the same pattern as visibility, with the flag the other way round: an unlocked layer
 * under a locked parent is left alone, a locked one may lose its own lock while the parent's still
 * holds.
 */
function toggleLocked({ openDocument, editor }: Page, shown: UiPage, widget: UiWidget): void {
  const above = getLockedAncestor(widget, shown);
  if (above && !widget.locked) {
    toast(`父图层「${labelOf(above)}」当前已锁定，请先解锁父图层`, { tone: "warn" });
    return editor.revealWidgetInLayerList(above.id, { center: false });
  }
  widget.locked = !widget.locked;
  if (above) toast(`已解除自身锁定标记，但父图层「${labelOf(above)}」仍处于锁定状态`);
  openDocument.commitEdit();
}

function openMenu({ store, editor }: Page, event: Event): void {
  const id = layerIdOf(event);
  // Outside a layer's row the browser's own menu is left to appear.
  if (!id) return;
  event.preventDefault();
  editor.selectWidget(id);
  store.set({ quickbarOpen: true });
}

/** The arrow keys go from row to row. */
function walk({ store, editor }: Page, rows: readonly LayerRow[], event: KeyboardEvent): void {
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  // Other keys keep their normal effect, as preventDefault comes only after this.
  if (!step) return;
  event.preventDefault();
  // The selected layer may be missing from the rows, when it is folded away or filtered out. The
  // walk then starts at the first row. Past either end there is no next row and the selection
  // stays.
  const at = rows.findIndex(({ widget }) => widget.id === store.state.selectedWidgetId);
  const next = rows[at < 0 ? 0 : at + step];
  if (!next) return;
  editor.selectWidget(next.widget.id);
  editor.revealWidgetInLayerList(next.widget.id, { center: false });
}

// ---- filters ----

function filterBar({ store }: Page, shown: UiPage, filter: string): TemplateResult {
  const { collapsedLayerIds } = store.state;
  const ids = new Set(shown.widgets.map(({ id }) => id));
  // Only ids that another layer on this page names as its parent. A layer that names itself or a
  // missing one makes no parent, in line with how the tree is built.
  const parents = new Set(
    shown.widgets.flatMap(({ id, parentId }) => (parentId !== id && ids.has(parentId) ? [parentId] : [])),
  );
  // With 5 parents of which 2 are rolled up this is 3. Rolled-up ids that aren't parents on this
  // page don't affect it.
  const expanded = parents.difference(collapsedLayerIds).size;
  // A single open parent is enough to make the button roll up; it opens all only when every one is
  // rolled up. Without parents the button is disabled and keeps its first label.
  const collapses = expanded > 0 || parents.size === 0;
  // Folds show only in the tree, so the filter goes back to "all". Ids in the set that don't
  // belong to these parents are kept.
  const foldAll = () =>
    store.set({
      layerRoleFilter: "all",
      collapsedLayerIds: collapses ? collapsedLayerIds.union(parents) : collapsedLayerIds.difference(parents),
    });
  const tip = collapses
    ? `一键将当前页所有展开的父级节点全部收起（当前展开 ${expanded} 组）`
    : `当前 ${parents.size} 组父级节点已全部收起，点击可一键展开`;
  // The issue chip disappears when its count is 0; the other chips stay even when empty.
  return html`<div id="layer-role-filter" class="chips">
    ${LAYER_FILTERS.map(({ id, label }) => {
      const count = shown.widgets.filter((widget) => matchesLayerFilter(widget, id)).length;
      if (id === "issue" && count === 0) return nothing;
      return html`<button
        class="chip"
        aria-pressed=${id === filter}
        @click=${() => store.set({ layerRoleFilter: id })}
      >
        ${label} <span class="count">${count}</span>
      </button>`;
    })}
    <button
      id="layer-collapse-all"
      class="chip"
      ?disabled=${parents.size === 0}
      title=${parents.size === 0 ? "当前页暂无展开的父级组合节点" : tip}
      @click=${foldAll}
    >
      ${collapses ? html`${glyph("▴", "up")} 一键收缩` : html`${glyph("▾", "down")} 全部展开`}
    </button>
  </div>`;
}
