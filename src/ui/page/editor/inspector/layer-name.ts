import { html, type TemplateResult } from "lit-html";
import { fieldValue } from "../../../../common/page/field-value.ts";
import type { UiWidget } from "../../../contract.ts";
import type { Page } from "../../page.ts";
import { commitSelectedWidgetLayerName } from "./selected.ts";

/** Names the selected layer, in the inspector and in the quick bar. */
export function layerNameField(page: Page, widget: UiWidget, id: string, hint: string): TemplateResult {
  const press = (event: KeyboardEvent) => {
    const field = event.currentTarget as HTMLInputElement;
    if (event.isComposing || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    if (event.key === "Escape") field.value = page.openDocument.getSelectedWidget()?.name ?? "";
    field.blur();
  };
  const change = (event: Event) =>
    commitSelectedWidgetLayerName(page, (event.currentTarget as HTMLInputElement).value);
  return html`<input
    id=${id}
    class="input"
    maxlength="64"
    aria-label="图层名称"
    placeholder=${hint}
    title="图层名称（默认按拆件命名，同页自动加后缀防重名，导出 PSD 图层名完全一致）"
    @keydown=${press}
    @change=${change}
    ${fieldValue(widget.name)}
  />`;
}
