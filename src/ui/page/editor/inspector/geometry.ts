import { html, nothing, type TemplateResult } from "lit-html";
import { clamp } from "../../../../common/model/numbers.ts";
import { glyph } from "../../../../common/page/icon.ts";
import type { UiWidget } from "../../../contract.ts";
import {
  getWidgetDescendants,
  recalcPageLayerZIndices,
  translateWidgetWithDescendants,
} from "../../../model/ui-model.served.ts";
import { LAYER_ROLE_META } from "../../layer-roles.ts";
import type { Page } from "../../page.ts";
import { resolveLayerIssue } from "../layers/review.ts";
import { choices, numberField, selectField, sliderField } from "./fields.ts";
import { mutateSel, refuseLocked } from "./selected.ts";

const ROLES = [
  { id: "", name: "自动" },
  ...Object.entries(LAYER_ROLE_META).map(([id, { name }]) => ({ id, name })),
];

export function geometryGroup(page: Page, widget: UiWidget): TemplateResult {
  const { openDocument } = page;
  const record = () => openDocument.pushUndoSnapshot();
  const place = (field: "x" | "y", label: string) =>
    numberField({
      id: `insp-${field}`,
      label,
      value: Math.round(widget[field]),
      input: (typed) => moveTo(page, field, Math.round(Number(typed)) || 0),
      change: record,
    });
  const size = (field: "w" | "h", label: string) =>
    numberField({
      id: `insp-${field}`,
      label,
      value: Math.round(widget[field]),
      min: 24,
      input(typed) {
        if (refuseLocked(page, "调整尺寸")) return false;
        return mutateSel(page, (one) => (one[field] = Math.max(24, Math.round(Number(typed)) || 64)), false);
      },
      change: record,
    });
  return html`<details class="group" open>
    <summary>位置、尺寸与层级</summary>
    <div class="two">
      ${place("x", "X")} ${place("y", "Y")} ${size("w", "宽")} ${size("h", "高")}
      ${numberField({
        id: "insp-z",
        label: "层级 Z",
        value: Math.round(widget.zIndex) || 1,
        input: (typed) => mutateSel(page, (one) => (one.zIndex = Number(typed) || 1), false),
        change: record,
      })}
    </div>
    ${sliderField({
      id: "insp-opacity",
      label: "不透明度",
      value: widget.opacity || 1,
      min: 0.1,
      max: 1,
      step: 0.05,
      read: (value) => String(Math.round(value * 100) / 100),
      input: (opacity) => mutateSel(page, (one) => (one.opacity = clamp(opacity || 1, 0.1, 1)), false),
      change: record,
    })}
    ${selectField("insp-layer-role", "图层类型", choices(ROLES, widget.layerRole), (role) =>
      mutateSel(page, (one) => (one.layerRole = role as UiWidget["layerRole"])),
    )}
    ${parentField(page, widget)}
    ${
      widget.reviewIssue
        ? html`<div id="insp-review-issue" class="banner" data-tone="warn">
            <span class="grow">⚠ 质检问题：${widget.reviewIssue}</span>
            <button class="btn small" @click=${() => resolveLayerIssue(page)}>${glyph("✓", "check")} 已修正</button>
          </div>`
        : nothing
    }
  </details>`;
}

/** A layer takes what is in it along. */
function moveTo(page: Page, field: "x" | "y", to: number): unknown {
  const shown = page.openDocument.getActivePage();
  if (!shown || refuseLocked(page, "移动")) return false;
  return mutateSel(
    page,
    (widget) => {
      const by = to - widget[field];
      translateWidgetWithDescendants(shown, widget, field === "x" ? by : 0, field === "y" ? by : 0);
    },
    false,
  );
}

function parentField(page: Page, widget: UiWidget): TemplateResult {
  const { store, openDocument } = page;
  const widgets = openDocument.getActivePage()?.widgets ?? [];
  const inside = new Set<UiWidget>([widget, ...getWidgetDescendants(widget, widgets)]);
  const candidates = widgets.filter((one) => !inside.has(one));
  const parent = candidates.find(({ id }) => id === widget.parentId);
  const items = [
    { id: "", name: "（顶层，无父图层）" },
    ...candidates.map(({ id, name, text }) => ({ id, name: name || text || id })),
  ];
  return selectField("insp-layer-parent", "所属父图层", choices(items, parent?.id ?? ""), (parentId) => {
    const { collapsedLayerIds } = store.state;
    store.set({ collapsedLayerIds: collapsedLayerIds.difference(new Set([parentId])) });
    mutateSel(page, (one) => {
      one.parentId = parentId === one.id ? "" : parentId;
      recalcPageLayerZIndices(widgets);
    });
  });
}
