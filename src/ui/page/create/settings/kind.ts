import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { optionsOf } from "../../../../common/page/form-fields.ts";
import { glyph, icon } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiProject } from "../../../contract.ts";
import {
  getLayoutOrientation,
  resolveUiImageSpec,
  UI_RESOLUTION_BY_ID,
  UI_SCREEN_TYPES,
} from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { firstName, signOf, unseenSign } from "../../signs.ts";
import type { PageState } from "../../state.ts";
import { composerView } from "../composer/composer-view.ts";
import { changeWizard } from "../draft.ts";
import {
  getSelectedWizardLayout,
  getSelectedWizardLoginLayout,
  layoutLabel,
  layoutSize,
  openWizardLoginLayoutPickerModal,
  openWizardMainLayoutPickerModal,
} from "../layout-choice.ts";
import { screenTypeChanges } from "../quick-start.ts";
import { wizardWantsLogin } from "../state.ts";

const OFFERED = new Set(["main-hud", "slg-sim-hud", "title-screen", "custom"]);

export function kindSection(state: PageState, page: Page): TemplateResult {
  const { wiz } = state;
  const layout = getSelectedWizardLayout(state);
  const fixed = `已使用固定版式「${layout?.name}」，点选界面类型可切回自由布局`;
  return html`<section class="q-kind">
    <header class="step-head">
      <b class="num">2</b>
      <h3>界面类型与屏幕方向</h3>
      ${layout ? html`<span class="note cut" title=${fixed}>${fixed}</span>` : nothing}
    </header>
    <div id="wiz-qs-screens" class="chips">
      ${UI_SCREEN_TYPES.filter(({ id }) => OFFERED.has(id) || id === wiz.screenType).map(
        ({ id, icon: sign, name, desc }) =>
          html`<button
            class="chip"
            data-qs-screen=${id}
            aria-pressed=${id === wiz.screenType && !layout}
            title=${`${name}：${desc}`}
            @click=${() => changeWizard(page, { ...screenTypeChanges(id), screenManual: true })}
          >
            ${signOf(id, sign, "small")}${firstName(name)}</button
          >`,
      )}
    </div>
    <div class="pair">
      ${orientationView(state, page)} ${mainLayoutView(state, page)}
    </div>
    ${loginView(state, page)} ${subpagesView(state, page)}
  </section>`;
}

const ORIENTATIONS = [
  { id: "landscape", sign: "▭", word: "横屏", ratio: "16:9" },
  { id: "portrait", sign: "▯", word: "竖屏", ratio: "9:16" },
] as const;

function orientationView({ wiz }: PageState, page: Page): TemplateResult {
  const shown = resolveUiImageSpec(wiz).isPortrait ? "portrait" : "landscape";
  return html`<div class="inline">
    <span>屏幕方向</span>
    <div id="wiz-qs-orient" class="segmented">
      ${ORIENTATIONS.map(({ id, sign, word, ratio }) => {
        const isShown = shown === id;
        const isOther = isShown && wiz.aspectRatio !== ratio;
        return html`<button
          data-qs-orient=${id}
          aria-pressed=${isShown}
          @click=${() => setOrientation(id, ratio, page)}
        >
          ${signOf(id, sign, "small")}${word}
          ${isOther ? UI_RESOLUTION_BY_ID.get(wiz.aspectRatio)?.short : ratio}
        </button>`;
      })}
    </div>
  </div>`;
}

/** Layouts of the other orientation can't stay. */
function setOrientation(orientation: "landscape" | "portrait", aspectRatio: string, page: Page): void {
  const { state } = page.store;
  const fits = (layoutId: string) => {
    const layout = state.layouts.find(({ id }) => id === layoutId);
    return layout && getLayoutOrientation(layout) === orientation ? layoutId : "free";
  };
  changeWizard(page, {
    orientManual: true,
    layoutId: fits(state.wiz.layoutId),
    loginLayoutId: fits(state.wiz.loginLayoutId),
    aspectRatio,
  });
}

interface LayoutPick {
  readonly name: "main" | "login";
  readonly label: string;
  readonly layout: UiProject | undefined;
  readonly text: string;
  readonly tip: string;
  readonly pick: () => void;
  readonly free: string;
  readonly clear: () => void;
}

/** The button that names a chosen layout, and the one that gives it up. */
const layoutPick = ({ name, label, layout, text, tip, pick, free, clear }: LayoutPick): TemplateResult =>
  html`<div class="inline grow">
    <span>${label}</span>
    <button
      id=${`wiz-pick-${name}-layout-btn`}
      class=${`btn pick ${layout ? "chosen" : ""}`}
      title=${tip}
      @click=${pick}
    >
      ${icon("grid", "small")}<span class="cut">${layout ? layoutLabel(layout) : text}</span
      >${icon("right", "small")}
    </button>
    <button
      id=${`wiz-clear-${name}-layout-btn`}
      class="icon-btn"
      title=${free}
      aria-label=${free}
      ?hidden=${!layout}
      @click=${clear}
    >
      ${glyph("✕", "close")}
    </button>
  </div>`;

function mainLayoutView(state: PageState, page: Page): TemplateResult {
  const layout = getSelectedWizardLayout(state);
  const isTitle = state.wiz.screenType === "title-screen";
  const tip = isTitle
    ? "点击打开弹窗筛选登录页横屏/竖屏模板（各 5 套）"
    : "点击打开弹窗按主页分类与横屏/竖屏模板筛选（子页面不做选择）";
  return layoutPick({
    name: "main",
    label: isTitle ? "登录页布局" : "主页布局",
    layout,
    text: isTitle ? "自由布局（点击选择登录页模板）" : "自由布局（点击选择主页模板）",
    tip: layout ? `当前已选：${layout.name}（${layoutSize(layout)}），点击弹窗更换` : tip,
    pick: () => openWizardMainLayoutPickerModal(page),
    free: "恢复自由布局",
    clear: () => changeWizard(page, { layoutId: "free" }),
  });
}

function loginView(state: PageState, page: Page): TemplateResult {
  const { wiz } = state;
  const isTitle = wiz.screenType === "title-screen";
  const isWanted = wizardWantsLogin(wiz);
  return html`<div id="wiz-login-box" class="login">
    <p class="inline">
      <label class="check"
        ><input
          id="wiz-include-login"
          type="checkbox"
          .checked=${live(isWanted)}
          ?disabled=${isTitle}
          @change=${(event: Event) =>
            changeWizard(page, { includeLoginPage: (event.target as HTMLInputElement).checked })}
        /><span>${unseenSign("🔑")}包含登录页</span></label
      >
      ${
        isTitle
          ? html`<span class="note"
              >当前已选「标题启动 / 登录选服」，可直接点击上方「登录页布局」挑选模板</span
            >`
          : nothing
      }
    </p>
    ${isWanted ? html`${composerView("login", page)}${loginLayoutView(state, page)}` : nothing}
  </div>`;
}

function loginLayoutView(state: PageState, page: Page): TemplateResult {
  const layout = getSelectedWizardLoginLayout(state);
  return layoutPick({
    name: "login",
    label: "登录页布局",
    layout,
    text: "AI 自由发挥（点击选择登录页模板）",
    tip: layout
      ? `当前已选登录页布局：${layout.name}，点击弹窗更换`
      : "默认由 AI 跟随整体画风创建；点击打开弹窗筛选横屏 5 套 / 竖屏 5 套登录页模板",
    pick: () => openWizardLoginLayoutPickerModal(page),
    free: "恢复 AI 自由发挥",
    clear() {
      changeWizard(page, { loginLayoutId: "free" });
      toast("配套登录页已恢复为「AI 自由发挥」");
    },
  });
}

export const DISPLAY_MODES = [
  { id: "modal", name: "弹窗叠加（居中模态框）" },
  { id: "replace", name: "全屏二级页面切换" },
] as const;

export const setDisplayMode = (event: Event, page: Page): void =>
  changeWizard(page, {
    subpageDisplayMode: (event.target as HTMLSelectElement).value === "replace" ? "replace" : "modal",
  });

function subpagesView({ wiz }: PageState, page: Page): TemplateResult {
  const { createSubpages, subpageDisplayMode } = wiz;
  const choose = (wanted: boolean) => {
    changeWizard(page, { createSubpages: wanted });
    if (wanted) toast("⚠ 已切换为同步生成子页面：将会使用内置固定模版批量绘制各功能子页面", { ms: 3800 });
  };
  return html`<div id="wiz-subpages-mode-box" class="subpages">
    <p class="inline">
      <span>${unseenSign("📑")}子页面生成方式</span
      ><span class="note"
        >${createSubpages ? html`${unseenSign("⚠")}固定模版批量生成` : "推荐：主界面内按需添加"}</span
      >
    </p>
    <div class="segmented wide" role="radiogroup" aria-label="子页面生成方式">
      <button
        role="radio"
        class=${createSubpages ? "" : "active"}
        aria-checked=${!createSubpages}
        data-qs-subpages="off"
        @click=${() => choose(false)}
      >
        ${unseenSign("✦")}不生成子页面（仅生成主界面）<span class="badge" data-tone="good">推荐</span>
      </button>
      <button
        role="radio"
        class=${createSubpages ? "active" : ""}
        aria-checked=${createSubpages}
        data-qs-subpages="on"
        @click=${() => choose(true)}
      >
        ${unseenSign("📑")}同步生成子页面<span class="badge">固定模版</span>
      </button>
    </div>
    ${
      createSubpages
        ? html`<div class="pair note">
            <span>${unseenSign("⚠")}提示：同步生成子页面将会使用固定模版生成</span>
            <label class="inline push"
              ><span>同步子页面默认展示方式</span
              ><select id="wiz-qs-subpage-mode" class="input" @change=${(event: Event) => setDisplayMode(event, page)}>
                ${optionsOf(DISPLAY_MODES, subpageDisplayMode)}
              </select></label
            >
          </div>`
        : nothing
    }
  </div>`;
}
