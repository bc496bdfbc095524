/*
 * Draws one row of the layer list, and draws it again only when something it shows has changed. A
 * row is first reduced to a flat set of plain values, and guard compares these with the ones from
 * the last draw. The template is built from those values alone, so whatever a row is to show has
 * to pass through them. The actions are only named in data-act attributes; the row itself has no
 * handlers.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { glyph } from "../../../../common/page/icon.ts";
import type { UiWidget } from "../../../contract.ts";
import { LAYER_ROLE_META, widgetLayerRole } from "../../layer-roles.ts";
import type { LayerRow } from "./layer-rows.ts";

/**
 * The indent stops growing here, while aria-level gives the true depth: at depth 9 the style gets
 * 6 and aria-level 10.
 */
const DEEPEST = 6;

/** All that a row shows, in plain values: only when one of them changes is the row drawn anew. */
function factsOf(
  { widget, depth, isParent, hiddenBy, lockedBy }: LayerRow,
  isFolded: boolean,
  isSelected: boolean,
) {
  const role = widgetLayerRole(widget);
  const { id, visible, locked, reviewIssue, action, textDirection } = widget;
  // A page action without a target leads nowhere and gets no tag.
  const opensPage =
    (action.type === "open_page" || action.type === "replace_page") && action.targetPageId !== "";
  // Widgets are changed in place, so comparing the objects would miss a flipped lock or eye. That
  // is why strings and booleans are taken out here, and the layers above are replaced by their
  // labels. A value used in the template but missing here would leave the row outdated.
  return {
    id,
    depth,
    isParent,
    isFolded,
    isSelected,
    role,
    name: nameOf(widget),
    reviewIssue,
    isVertical: textDirection === "vertical" && (role === "text" || role === "wordart" || role === "button"),
    opensPage,
    hasEffects: widget.effects.length > 0,
    visible,
    locked,
    hiddenBy: hiddenBy && labelOf(hiddenBy),
    lockedBy: lockedBy && labelOf(lockedBy),
  };
}

/**
 * Ends with the id, so a row without name and text still shows something.
 */
const nameOf = ({ name, text, id }: UiWidget) => name || text || id;
/**
 * Can be empty when the layer has neither name nor text.
 */
export const labelOf = ({ name, text }: UiWidget) => name || text;

export function layerRowView(
  row: LayerRow,
  selectedId: string | undefined,
  collapsed: ReadonlySet<string>,
): unknown {
  const { id } = row.widget;
  const facts = factsOf(row, collapsed.has(id), id === selectedId);
  // guard compares the array item by item, which works because the facts come in the same order
  // and number each time.
  return guard(Object.values(facts), () => drawRow(facts));
}

/**
 * Takes no widget on purpose of the guard above: anything read from one here would not trigger a
 * new draw.
 */
function drawRow(facts: ReturnType<typeof factsOf>): TemplateResult {
  const { id, depth, isParent, isFolded, isSelected, role, name, reviewIssue, visible, locked } = facts;
  const { hiddenBy, lockedBy } = facts;
  const { sign, name: roleName } = LAYER_ROLE_META[role];
  // The label of a layer above may be an empty string, so the test is against undefined; a test
  // for truth would show a hidden layer as visible.
  const isShown = visible && hiddenBy === undefined;
  const isLocked = locked || lockedBy !== undefined;
  const marks = [
    isSelected && "selected",
    !isShown && "off",
    hiddenBy !== undefined && "off-by-parent",
    lockedBy !== undefined && "locked-by-parent",
    reviewIssue && "faulty",
  ];
  const fold = isFolded ? "展开子图层" : "收起子图层";
  // The buttons are out of the Tab order, so the list as a whole is one stop and the arrow keys go
  // through the rows. Only parents get aria-expanded, which the drag also reads to tell an open
  // parent from other rows.
  return html`<div
    class=${`row layer ${marks.filter(Boolean).join(" ")}`}
    role="treeitem"
    aria-selected=${isSelected}
    aria-expanded=${isParent ? !isFolded : nothing}
    aria-level=${depth + 1}
    data-layer=${id}
    style=${styleMap({ "--depth": String(Math.min(depth, DEEPEST)) })}
    title=${reviewIssue ? `质检问题：${reviewIssue}` : `${roleName} · ${name}（按住拖动可调整层级顺序或放入父图层）`}
  >
    <span class="layer-grip" title="按住拖动改变前后顺序或拖入其他图层设为子级">${glyph("⋮", "grip")}</span>
    ${
      isParent
        ? html`<button class="layer-fold" data-act="fold" tabindex="-1" title=${fold} aria-label=${fold}>
            ${isFolded ? glyph("▸", "right") : glyph("▾", "down")}
          </button>`
        : html`<i class="layer-fold"></i>`
    }
    <span class="role" title=${roleName}>${sign}</span>
    <span class="cut grow">${name}</span>
    ${reviewIssue ? html`<span class="layer-tag" data-tone="warn">${glyph("⚠", "warn")}</span>` : nothing}
    ${facts.isVertical ? html`<span class="layer-tag" title="竖排文字">${glyph("竖排", "text-v")}</span>` : nothing}
    ${facts.opensPage ? html`<span class="layer-tag" title="级联">${glyph("级联", "cascade")}</span>` : nothing}
    ${facts.hasEffects ? html`<span class="layer-tag" title="特效">${glyph("✨", "spark")}</span>` : nothing}
    <span class="row-tools">
      <button
        class=${`icon-btn small ${isLocked ? "on" : ""}`}
        data-act="lock"
        tabindex="-1"
        aria-label=${isLocked ? "解锁" : "锁定"}
        title=${lockTip(facts)}
      >
        ${isLocked ? glyph("🔒", "lock") : glyph("🔓", "unlock")}
      </button>
      <button
        class="icon-btn small"
        data-act="eye"
        tabindex="-1"
        aria-label=${isShown ? "隐藏" : "显示"}
        title=${eyeTip(facts)}
      >
        ${isShown ? glyph("👁", "eye") : glyph("◌", "eye-off")}
      </button>
    </span>
  </div>`;
}

/**
 * The layer above comes first, because as long as it is hidden this layer's own flag can't bring
 * it back.
 */
function eyeTip({ visible, hiddenBy, isParent }: ReturnType<typeof factsOf>): string {
  if (hiddenBy !== undefined) return `跟随父图层「${hiddenBy}」已隐藏（需先显示父图层）`;
  if (!visible) return "显示图层（子图层同步恢复）";
  return isParent ? "隐藏图层（子图层将同步隐藏）" : "隐藏图层";
}

/**
 * The same order as for the eye: the inherited lock is named before the layer's own.
 */
function lockTip({ locked, lockedBy, isParent }: ReturnType<typeof factsOf>): string {
  if (lockedBy !== undefined) return `跟随父图层「${lockedBy}」已锁定（需先解锁父图层）`;
  if (locked) return "解锁图层";
  return isParent ? "锁定图层（子图层将同步锁定，防误触）" : "锁定图层（防止误拖动，跟随父级时仍同步移动）";
}
