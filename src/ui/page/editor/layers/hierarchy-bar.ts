/*
 * Draws the bar that changes the order and parent of the selected layer. The selected widget is
 * looked up among the siblings that share its parent, and the two arrow buttons move it past its
 * neighbour there. The select and the button beside it put it into another layer or back at the
 * top level. Each change goes through moveLayer or moveToTop, and success is reported in a toast
 * only when that call returns something truthy.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { cut } from "../../../../common/model/cut.ts";
import { glyph } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiPage, UiWidget } from "../../../contract.ts";
import { getWidgetDescendants } from "../../../model/ui-model.served.ts";
import { labelOf, LINK_WIDGET_TYPE_GROUPS, resolveWidgetTypeGroupId } from "../../layer-roles.ts";
import type { Page } from "../../page.ts";
import type { Siblings } from "./layer-rows.ts";
import { moveLayer, moveToTop } from "./regroup.ts";

const CYCLE = "不能将父图层放入其自身的子图层中";

/** Order and parent of the selected layer. */
export function hierarchyBarView(page: Page, shown: UiPage, siblings: Siblings): unknown {
  const widget = page.openDocument.getSelectedWidget();
  if (!widget) return nothing;
  // A parentId that is the layer's own id, or that names no layer on the page, counts as top
  // level. This has to agree with the "" key under which siblingsOf files such layers, or the
  // lookup below finds the wrong list.
  const parent = shown.widgets.find(({ id }) => id === widget.parentId && id !== widget.id);
  const beside = siblings.get(parent?.id ?? "") ?? [];
  // indexOf compares objects, so the siblings must hold the very widgets of the open page. A
  // result of -1 disables both arrows.
  const at = beside.indexOf(widget);
  // Lists run from the front to the back, so going up means "before" the previous entry. At either
  // end the neighbour is undefined and the handler does nothing.
  const step = (neighbour: UiWidget | undefined, position: "before" | "after") => () =>
    neighbour && moveLayer(page, widget.id, { targetId: neighbour.id, position }, CYCLE);
  const leave = (say: string) => moveToTop(page, widget.id) && toast(say);
  const choose = (event: Event) => {
    const list = event.target as HTMLSelectElement;
    const target = shown.widgets.find(({ id }) => id === list.value);
    const label = labelOf(widget);
    // The top-level option has the value "", which matches no layer and so lands here.
    if (!target) leave(`✓ 已将「${label}」移出为顶层独立图层`);
    else if (moveLayer(page, widget.id, { targetId: target.id, position: "inside" }, CYCLE))
      toast(`✓ 已将「${label}」组合到「${target.name || "目标父节点"}」下`);
  };
  // The options use live, which compares with the state in the DOM and not with the last drawn
  // value. The user's own choice changes the DOM, so after a refused move a plain binding would
  // see no difference and leave the wrong option selected.
  return html`<div id="layer-hierarchy-bar" class="hierarchy-bar">
    <button
      id="layer-move-up-btn"
      class="icon-btn small"
      title="同级上移一层（更靠前景）"
      aria-label="上移一层"
      ?disabled=${at <= 0}
      @click=${step(beside[at - 1], "before")}
    >
      ${glyph("↑", "up")}
    </button>
    <button
      id="layer-move-down-btn"
      class="icon-btn small"
      title="同级下移一层（更靠底层）"
      aria-label="下移一层"
      ?disabled=${at < 0 || at === beside.length - 1}
      @click=${step(beside[at + 1], "after")}
    >
      ${glyph("↓", "down")}
    </button>
    <select
      id="layer-quick-parent-select"
      class="input"
      aria-label="父节点"
      title="选择目标父节点将当前图层组合为子级，或切回顶层独立节点"
      @change=${choose}
    >
      <option value="" .selected=${live(!parent)}>组合：顶层独立节点</option>
      ${parentChoices(shown, widget).map(
        ({ name, candidates }): TemplateResult =>
          html`<optgroup label=${`${name} (${candidates.length})`}>
            ${candidates.map(
              (one) =>
                html`<option value=${one.id} .selected=${live(one === parent)}>
                  ↳ ${shortLabel(one.name || one.text || one.id, 18)}
                </option>`,
            )}
          </optgroup>`,
      )}
    </select>
    ${
      parent
        ? html`<button
            id="layer-unparent-btn"
            class="btn small"
            title="将当前子图层移出父节点组合，恢复为顶层独立图层"
            @click=${() => leave(`✓ 已将「${labelOf(widget)}」移出组合，恢复为顶层独立图层`)}
          >
            ↰ 移出
          </button>`
        : nothing
    }
  </div>`;
}

/**
 * Line breaks go before the cut, so they don't use up any of the allowed length.
 */
export const shortLabel = (text: string, most: number): string => cut(text.replace(/[\r\n]+/g, ""), most);

/** The layers that can hold this one, by kind, the frontmost first. */
function parentChoices(shown: UiPage, widget: UiWidget) {
  // The layer itself and everything below it are left out, because choosing one of them would
  // close a circle.
  const inside = new Set(getWidgetDescendants(widget, shown));
  const others = shown.widgets
    .filter((one) => one !== widget && !inside.has(one))
    .toSorted((a, b) => (b.zIndex || 0) - (a.zIndex || 0));
  // Grouping keeps the order of its input, so each group is still sorted from the front to the
  // back.
  const groups = Map.groupBy(others, resolveWidgetTypeGroupId);
  // The order of the groups comes from the table, not from the layers. A kind without candidates
  // gets no optgroup.
  return LINK_WIDGET_TYPE_GROUPS.flatMap(({ id, name }) => {
    const candidates = groups.get(id);
    return candidates ? [{ name, candidates }] : [];
  });
}
