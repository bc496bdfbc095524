import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { optionsOf } from "../../../../common/page/form-fields.ts";
import { IMAGE_QUALITIES, resolveUiImageSpec, UI_RESOLUTIONS } from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { unseenSign } from "../../signs.ts";
import type { PageState } from "../../state.ts";
import { changeWizard } from "../draft.ts";
import { getSelectedWizardLayout } from "../layout-choice.ts";
import type { Wizard } from "../state.ts";

/** A layout has a size of its own. */
export function sizeView(state: PageState, page: Page): TemplateResult {
  const { wiz } = state;
  const layout = getSelectedWizardLayout(state);
  const spec = resolveUiImageSpec(wiz);
  const choose = (name: "aspectRatio" | "imageQuality") => (event: Event) =>
    changeWizard(page, { [name]: (event.target as HTMLSelectElement).value });
  return html`<h4>4. 适配分辨率与清晰度</h4>
    ${
      layout
        ? html`<p class="note">
            ${unseenSign("🔒")}已按布局「${layout.name}」自动适配（切换回自由布局可手动修改）
          </p>`
        : nothing
    }
    <div class="pair">
      <div class="field grow">
        <label for="wiz-res-select">屏幕适配比例</label
        ><select
          id="wiz-res-select"
          class="input"
          ?disabled=${layout !== undefined}
          @change=${choose("aspectRatio")}
        >
          ${optionsOf(UI_RESOLUTIONS, wiz.aspectRatio)}
        </select>
      </div>
      <div class="field grow">
        <label for="wiz-quality-select">清晰度 / 输出像素</label
        ><select
          id="wiz-quality-select"
          class="input"
          ?disabled=${layout !== undefined}
          @change=${choose("imageQuality")}
        >
          ${optionsOf(IMAGE_QUALITIES, wiz.imageQuality)}
        </select>
      </div>
    </div>
    ${wiz.aspectRatio === "custom" && !layout ? customView(wiz, page) : nothing}
    <div class="pair">
      <label class="check"
        ><input
          id="wiz-exact-size-toggle"
          type="checkbox"
          .checked=${live(wiz.enforceExactSize)}
          ?disabled=${layout !== undefined}
          @change=${(event: Event) =>
            changeWizard(page, { enforceExactSize: (event.target as HTMLInputElement).checked })}
        />严格对齐目标像素</label
      >
      <span class="note num push"
        >${spec.width}×${spec.height} px · 画布 ${spec.canvasWidth}×${spec.canvasHeight}</span
      >
    </div>`;
}

/** The fields keep what is typed, also while it is no size yet. */
function customView({ customWidth, customHeight }: Wizard, page: Page): TemplateResult {
  const side = (id: string, label: string, pixels: number, set: (pixels: number) => Partial<Wizard>) =>
    html`<div class="field grow">
      <label for=${id}>${label}</label
      ><input
        id=${id}
        class="input num"
        type="number"
        min="512"
        max="4096"
        step="8"
        value=${pixels}
        @input=${(event: Event) => changeWizard(page, set(Number((event.target as HTMLInputElement).value)))}
      />
    </div>`;
  return html`<div class="pair">
    ${side("wiz-custom-w", "宽 (px)", customWidth, (pixels) => ({ customWidth: pixels || 1920 }))}
    ${side("wiz-custom-h", "高 (px)", customHeight, (pixels) => ({ customHeight: pixels || 1080 }))}
  </div>`;
}
