import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { glyph, icon } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import {
  ART_STYLE_BY_ID,
  COLORING_STYLES,
  formatUiStyleRecipeLabel,
  resolveUiImageSpec,
  STYLE_PRESET_GROUPS,
  STYLE_PRESETS,
  stylePresetSwatchCss,
  SURFACE_MATERIAL_BY_ID,
  SURFACE_MATERIALS,
  UI_SCREEN_TYPE_BY_ID,
  UI_WIDGET_MODULE_BY_ID,
  type StylePreset,
} from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import type { PageState } from "../../state.ts";
import { boundMap, changeWizard } from "../draft.ts";
import { getSelectedWizardLayout } from "../layout-choice.ts";
import { openRefMapPicker } from "../maps.ts";
import { activeUiQuickPreset, presetChanges } from "../quick-start.ts";
import { openMultiRefPickerForScope } from "../references/ref-images.ts";
import { wizardWantsLogin, type Wizard } from "../state.ts";

export function styleSection(state: PageState, page: Page): TemplateResult {
  const { wiz, sources } = state;
  const active = activeUiQuickPreset(wiz);
  const isMatched = !wiz.quickPresetManual && active !== undefined && active.id === wiz.qsAutoMatched;
  return html`<section class="q-style">
    <header class="step-head">
      <b class="num">3</b>
      <h3>选择画风、笔触与材质</h3>
      ${
        isMatched
          ? html`<span class="note match">${glyph("✓", "check")} 已按描述推荐「${active.name}」</span>`
          : nothing
      }
      <div id="wiz-qs-groups" class="tabs">
        ${STYLE_PRESET_GROUPS.map(
          ({ id, name }) =>
            html`<button
              data-qs-group=${id}
              aria-pressed=${wiz.qsGroup === id}
              @click=${() => changeWizard(page, { qsGroup: id })}
            >
              ${name}
            </button>`,
        )}
      </div>
    </header>
    <div id="wiz-qs-grid" class="presets">
      ${imagesCard(wiz, page)}${sources.maps.connected ? mapCard(state, page) : nothing}
      ${STYLE_PRESETS.filter(({ group }) => wiz.qsGroup === "all" || wiz.qsGroup === group).map((preset) =>
        presetCard(preset, preset === active, page),
      )}
    </div>
    ${craftView(wiz, page)} ${summaryView(state)}
  </section>`;
}

function imagesCard({ referenceImages }: Wizard, page: Page): TemplateResult {
  const [first] = referenceImages;
  return html`<button
    class="preset finder"
    data-qs-reference="images"
    aria-pressed=${first !== undefined}
    title="添加一张或多张参考图（也可在对话框直接按 Ctrl+V 粘贴截图）"
    @click=${() => openMultiRefPickerForScope("main", page)}
  >
    ${
      first ? html`<img src=${first.thumb} alt="" />` : html`<i class="swatch">${glyph("＋", "plus", "")}</i>`
    }<span class="cut"
      >参考图${first ? ` (${referenceImages.length})` : ""}<span class="unseen"
        >${first ? "点击继续添加多张" : "支持多张 / 粘贴"}</span
      ></span
    >
  </button>`;
}

function mapCard(state: PageState, page: Page): TemplateResult {
  const map = boundMap(state);
  return html`<button
    class="preset finder"
    data-qs-reference="map"
    aria-pressed=${state.wiz.referenceMapKey !== ""}
    title="从地图工坊「我的地图工程」选择一张地图，UI 与地图使用同一美工设定"
    @click=${() => openRefMapPicker(page)}
  >
    ${
      map?.previewUrl
        ? html`<img src=${map.previewUrl} alt="" />`
        : html`<i class="swatch">${icon("ws-map")}</i>`
    }<span class="cut"
      >${map?.name ?? html`同步地图画风<span class="unseen">与地图工坊一致</span>`}</span
    >
  </button>`;
}

const presetCard = (preset: StylePreset, isActive: boolean, page: Page): TemplateResult =>
  html`<button
    class="preset finder"
    data-qs-preset=${preset.id}
    aria-pressed=${isActive}
    title=${preset.hint}
    @click=${() => choosePreset(preset, page)}
  >
    <i class="swatch" style=${styleMap({ background: stylePresetSwatchCss(preset) })}
      >${preset.pictureKind === "pixel" ? html`<b class="badge solid">像素</b>` : nothing}</i
    ><span class="cut">${preset.name}</span>
  </button>`;

function choosePreset({ id, name }: StylePreset, page: Page): void {
  const hadMap = page.store.state.wiz.referenceMapKey !== "";
  changeWizard(page, { ...presetChanges(id), quickPresetManual: true, referenceMapKey: "" });
  if (hadMap) toast(`已取消参考地图绑定，改用「${name}」画风`);
}

interface Craft {
  readonly id: string;
  readonly name: string;
  readonly desc: string;
  readonly isActive: boolean;
  readonly changes: () => Partial<Wizard>;
}

const GRAINS = [
  { pixelScale: 3, name: "16-bit 粗像素", desc: "经典 16-bit 方形粗像素颗粒" },
  { pixelScale: 2, name: "32-bit 细像素", desc: "精致 32-bit 细腻像素边框与图标" },
] as const;

/** The pixel material goes with pixel pictures alone. */
function craftView(wiz: Wizard, page: Page): TemplateResult {
  const { surfaceMaterial: material, coloringStyle, renderStyle, pixelScale } = wiz;
  const isPixel = renderStyle === "pixel";
  const hasMap = wiz.referenceMapKey !== "";
  const ownMaterial = activeUiQuickPreset(wiz)?.surfaceMaterial ?? "auto";
  const brushes: readonly Craft[] = [
    ...COLORING_STYLES.filter(({ id }) => id !== "auto").map(({ id, short, desc }) => ({
      id,
      name: short,
      desc,
      isActive: !isPixel && (coloringStyle || "cel") === id,
      changes: () => ({
        renderStyle: "smooth" as const,
        coloringStyle: id,
        ...(material === "crisp-pixel" && { surfaceMaterial: ownMaterial }),
      }),
    })),
    ...GRAINS.map(({ pixelScale: scale, name, desc }) => ({
      id: `pixel-${scale}`,
      name,
      desc,
      isActive: isPixel && pixelScale === scale,
      changes: () => ({
        renderStyle: "pixel" as const,
        pixelScale: scale,
        ...((!material || material === "auto") && { surfaceMaterial: "crisp-pixel" }),
      }),
    })),
  ];
  const materials: readonly Craft[] = SURFACE_MATERIALS.map(({ id, short, desc }) => ({
    id,
    name: short,
    desc,
    isActive: (material || "auto") === id,
    changes: () => ({ surfaceMaterial: SURFACE_MATERIAL_BY_ID.has(id) ? id : "auto" }),
  }));
  const chips = (crafts: readonly Craft[]) =>
    html`<div class="chips">
      ${crafts.map(
        ({ id, name, desc, isActive, changes }) =>
          html`<button
            class="chip"
            data-qs-craft=${id}
            aria-pressed=${isActive && !hasMap}
            title=${desc}
            @click=${() => changeWizard(page, { ...changes(), quickPresetManual: true })}
          >
            ${name}
          </button>`,
      )}
    </div>`;
  return html`<div id="wiz-qs-craft-box" class=${`craft ${hasMap ? "is-off" : ""}`}>
    <span>笔触技法</span>${chips(brushes)}<span>材质质感</span>${chips(materials)}
  </div>`;
}

/** All that was chosen, in one line. */
function summaryView(state: PageState): TemplateResult {
  const { wiz } = state;
  const { width, height } = resolveUiImageSpec(wiz);
  const layout = getSelectedWizardLayout(state);
  const subpages = [...wiz.selectedModules].filter(
    (id) => UI_WIDGET_MODULE_BY_ID.get(id)?.supportsSubpage,
  ).length;
  const screen = layout
    ? `版式「${layout.name}」`
    : (UI_SCREEN_TYPE_BY_ID.get(wiz.screenType)?.name ?? "主界面");
  return html`<p class="now">
    <span>当前设定</span
    ><strong class="cut" title=${`${styleLabel(state)} · ${screen}`}
      >${styleLabel(state)} · ${screen}${wizardWantsLogin(wiz) ? " + 登录页" : ""}</strong
    ><span class="badge num" title="分辨率、清晰度、功能部件与子页面可在下方「高级设置」中调整"
      >${width}×${height}${wiz.createSubpages && !layout ? ` · 自动级联 ${subpages} 个子页面` : ""}</span
    >
  </p>`;
}

function styleLabel(state: PageState): string {
  const { wiz } = state;
  const preset = activeUiQuickPreset(wiz);
  if (preset) return formatUiStyleRecipeLabel({ ...wiz, artStyleLabel: preset.name });
  const map = boundMap(state);
  if (map) return `同步地图「${map.name}」`;
  if (wiz.referenceImages.length > 0) return "跟随参考图";
  return formatUiStyleRecipeLabel({
    ...wiz,
    artStyleLabel: ART_STYLE_BY_ID.get(wiz.artStyle)?.name ?? wiz.artStyle,
  });
}
