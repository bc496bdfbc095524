/*
 * Draws the picker dialog: categories, two rows of filters, a grid of layouts and a large preview.
 * Once the state holds a picker context, contentView gets the lists and the previewed layout from
 * picker.ts and hands them to the functions for the single parts. Those keep no choices
 * themselves: clicks, typing and pointing go back to the functions of picker.ts, and what is drawn
 * next follows from the context in the store.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { ref } from "lit-html/directives/ref.js";
import { repeat } from "lit-html/directives/repeat.js";
import { literal } from "lit-html/static.js";
import { closeButton, closeDialog } from "../../../common/page/dialog-view.ts";
import { glyph, icon } from "../../../common/page/icon.ts";
import type { UiProject } from "../../contract.ts";
import { LAYOUT_CONTROL_MODE_BY_ID } from "../../model/ui-model.served.ts";
import { emptyView } from "../empty-view.ts";
import type { Page, View } from "../page.ts";
import { signOf, unseenSign } from "../signs.ts";
import type { PageState } from "../state.ts";
import { Thumbnails } from "../thumbnails.ts";
import { renderLayoutBlueprintCanvas } from "../ui-style-preview.served.ts";
import type { PickerContext } from "./picker.ts";
import { isPortrait, type LayoutFacts } from "./facts.ts";
import { controlChoices, filterRow, ofControl, ofOrientation, ORIENTATIONS } from "./filter-row.ts";
import {
  change,
  commitPickerSelection,
  makeOwn,
  PICKER,
  pickerLists,
  previewedLayout,
  resetFilters,
  type Section,
} from "./picker.ts";

/**
 * Small drawings for the cards, without labels. The preview doesn't use them but draws the layout
 * anew in its own size.
 */
const thumbnails = new Thumbnails<UiProject>((canvas, layout) =>
  renderLayoutBlueprintCanvas(canvas, layout, { showLabels: false, width: 210, height: 108 }),
);

/**
 * The dialog element is there even without a context; only its content depends on one. The guard
 * compares by identity, so a context or list of layouts has to be replaced, not changed in place,
 * for the dialog to redraw.
 */
export const pickerView: View = (state, page) => {
  const { subpageLayoutPickerCtx: context, layouts } = state;
  return html`<dialog id=${PICKER} class="dialog layout-picker" aria-labelledby="picker-title">
    ${context ? guard([context, layouts], () => contentView(context, state, page)) : nothing}
  </dialog>`;
};

function contentView(context: PickerContext, state: PageState, page: Page): TemplateResult {
  const lists = pickerLists(state, context);
  // Searches all layouts, not the filtered ones, so the badge still names the selected layout when
  // the filters hide it. For an id that is not in the list, the badge falls back to free
  // composition.
  const selected = state.layouts.find(({ id }) => id === context.selectedLayoutId);
  const previewed = previewedLayout(state, context, lists.result);
  return html`<header class="dialog-heading">
      <h2 id="picker-title">${context.title}</h2>
      <span class="badge" data-tone="sky"
        ><span class="cut"
          >${selected ? html`${unseenSign("⊞")}当前已选：${selected.name}` : html`${unseenSign("✦")}当前：AI 自由构图（不锁定布局）`}</span
        ></span
      >
      <div class="search push">
        ${icon("search")}<input
          id="subpage-picker-search"
          class="input"
          type="search"
          autocomplete="off"
          placeholder="搜索布局名称、题材或玩法…"
          aria-label="搜索布局"
          .value=${context.searchQuery}
          @input=${(event: Event) => change(page, { searchQuery: (event.target as HTMLInputElement).value })}
        />
      </div>
      <button id="subpage-picker-new-custom-btn" class="btn quiet" @click=${() => makeOwn(page, context)}>
        ${glyph("＋", "plus", "")} 新建自定义布局
      </button>
      ${closeButton()}
    </header>
    <div class="picker-body">
      <nav id="subpage-picker-cats" class="picker-cats" aria-label="界面分类">
        <h3>界面分类</h3>
        ${lists.categories.map(
          ({ id, icon: sign, name, desc, count }) =>
            html`<button
              class="row"
              data-subpicker-cat=${id}
              aria-pressed=${id === lists.activeCat}
              title=${desc ?? nothing}
              @click=${() => change(page, { activeCat: id })}
            >
              <span class="cut grow">${signOf(id, sign, "small")}${name}</span><span class="count">${count}</span>
            </button>`,
        )}
      </nav>
      <section class="picker-list">
        <p class="note" title=${context.subtitle}>
          <span id="picker-hint">${hintOf(context, lists.result)}</span>
          <button
            id="subpage-picker-reset-btn"
            ?hidden=${!lists.isFiltered}
            @click=${() => resetFilters(page, context)}
          >
            重置筛选
          </button>
        </p>
        ${filterRows(context, lists, page)}
        <div id="subpage-picker-grid" class="picker-grid" role="listbox" aria-label="布局">
          ${gridView(context, lists.sections, previewed, page)}
        </div>
      </section>
      ${previewView(previewed, page)}
    </div>
    <footer class="dialog-foot">
      <button
        id="subpage-picker-free-btn"
        class="btn quiet first"
        @click=${() => commitPickerSelection(page, "free")}
      >
        ${glyph("✦", "spark", "")} 切回 AI 自由构图（不锁布局）
      </button>
      <button class="btn" @click=${closeDialog}>关闭</button>
    </footer>`;
}

/**
 * For 161 results with 80 portrait ones under "all", the hint gives 81 landscape and 80 portrait.
 * With an orientation chosen, the results share it, so one total is enough.
 */
function hintOf({ orientFilter }: PickerContext, result: readonly LayoutFacts[]): string {
  const portrait = result.filter(isPortrait).length;
  return orientFilter === "all"
    ? `匹配 ${result.length} 套布局（横屏 ${result.length - portrait} · 竖屏 ${portrait}），悬停预览结构、点击即选`
    : `已按当前屏幕方向自动筛选${orientFilter === "portrait" ? "竖屏" : "横屏"}模板（共 ${result.length} 套），悬停预览结构、点击即选`;
}

/**
 * Here signOf gets the mode's id along with its character, whereas the gallery passes plainSign,
 * which ignores the id.
 */
const CONTROLS = controlChoices("全部", signOf);

/**
 * Orientation counts within the category, control mode within inBoth. Neither row is open, so a
 * choice that would leave nothing is disabled unless it is the current one.
 */
const filterRows = (
  { orientFilter, ctrlFilter }: PickerContext,
  { inCategory, inBoth }: ReturnType<typeof pickerLists>,
  page: Page,
) => [
  filterRow({
    id: "subpage-picker-orients",
    label: "屏幕方向",
    marker: literal`data-picker-orient`,
    choices: ORIENTATIONS,
    choice: orientFilter,
    among: inCategory,
    fits: ofOrientation,
    // The row hands back a plain string. The cast holds because the ids come from ORIENTATIONS; a
    // new id there must also be known to hintOf and countOf, which treat what isn't "all" as an
    // orientation.
    choose: (id) => change(page, { orientFilter: id as PickerContext["orientFilter"] }),
  }),
  filterRow({
    id: "subpage-picker-ctrls",
    label: "操作方式",
    marker: literal`data-picker-ctrl`,
    choices: CONTROLS,
    choice: ctrlFilter,
    among: inBoth,
    fits: ofControl,
    choose: (id) => change(page, { ctrlFilter: id }),
  }),
];

/**
 * The free card comes first whatever the filters leave, and it is highlighted when no layout is
 * previewed. Each layout card is guarded by its facts and two flags, so moving the pointer from
 * one card to the next builds only those two again. The highlight compares facts by identity, so
 * previewed has to be the same object as in the sections.
 */
function gridView(
  context: PickerContext,
  sections: readonly Section[],
  previewed: LayoutFacts | undefined,
  page: Page,
): TemplateResult {
  const isFree = context.selectedLayoutId === "free";
  // Serves pointer and focus alike, so the keyboard moves the preview too. The current id is read
  // from the store when the event comes, because a guarded card may keep a handler from an earlier
  // drawing, whose context is out of date. If the id is already set, nothing is written and
  // nothing redraws.
  const point = (hoverLayoutId: string) => () => {
    if (page.store.state.subpageLayoutPickerCtx?.hoverLayoutId !== hoverLayoutId)
      change(page, { hoverLayoutId });
  };
  return html`<button
      class=${`free finder ${previewed ? "" : "hovered"}`}
      role="option"
      data-subpicker-layout="free"
      aria-selected=${isFree}
      @pointerenter=${point("free")}
      @focus=${point("free")}
      @click=${() => commitPickerSelection(page, "free")}
    >
      ${glyph("✦", "spark", "")}<span class="grow"
        ><strong>不选固定布局（AI 自由构图）</strong
        ><span class="note cut">不锁定预设结构线框，完全依据你设定的屏幕方向、画风与提示词自由创作版式</span></span
      ><span class="badge" data-tone=${isFree ? "good" : nothing}
        >${isFree ? html`${unseenSign("✓")}当前已选` : "点击切回"}</span
      >
    </button>
    ${
      sections.length === 0
        ? emptyView(
            "当前筛选下没有匹配的布局模板",
            "可切换「横屏模板 / 竖屏模板 / 界面分类 / 操作方式」或清空搜索词重试。",
          )
        : nothing
    }
    ${sections.map(
      ({ id, icon: sign, name, layouts }) =>
        html`<h3>
            ${signOf(id, sign, "small")}${name}<span class="note">${countOf(id, layouts, context)}</span>
          </h3>
          ${repeat(
            layouts,
            ({ layout }) => layout.id,
            (facts) => {
              const { id } = facts.layout;
              const isSelected = id === context.selectedLayoutId;
              const isHovered = facts === previewed;
              return guard(
                [facts, isSelected, isHovered],
                () => html`<button
                class=${`layout finder ${isHovered ? "hovered" : ""}`}
                role="option"
                data-subpicker-layout=${id}
                aria-selected=${isSelected}
                title=${facts.layout.description || facts.layout.name}
                @pointerenter=${point(id)}
                @focus=${point(id)}
                @click=${() => commitPickerSelection(page, id)}
              >
                ${cardContent(facts)}
              </button>`,
              );
            },
          )}`,
    )}`;
}

/**
 * With 10 layouts, 5 of them portrait, "all" gives 横屏 5 套 · 竖屏 5 套 and "portrait" just 竖屏 5 套. The
 * custom section shows its total whatever the orientation.
 */
function countOf(section: string, layouts: readonly LayoutFacts[], { orientFilter }: PickerContext): string {
  if (section === "custom") return `${layouts.length} 套`;
  const portrait = layouts.filter(isPortrait).length;
  const parts = {
    landscape: `横屏 ${layouts.length - portrait} 套`,
    portrait: `竖屏 ${portrait} 套`,
  };
  return orientFilter === "all" ? `${parts.landscape} · ${parts.portrait}` : parts[orientFilter];
}

/** The blueprint shows the screen's shape; only who can't see it is told. */
function cardContent(facts: LayoutFacts): TemplateResult {
  const { layout, isOwn } = facts;
  // Undefined for a control mode that isn't in the catalogue; the card then leaves that part out.
  const mode = LAYOUT_CONTROL_MODE_BY_ID.get(layout.controlMode);
  return html`${thumbnails.of(layout)}<span class="unseen"
      >${isPortrait(facts) ? "▯ 竖屏" : "▭ 横屏"} · ${layout.aspectRatio || "16:9"}</span
    ><span class="cut">${layout.name}</span
    ><span class="note cut"
      >${mode ? html`${unseenSign(mode.icon)}${mode.short} · ` : nothing}${layout.genreTag || "纯结构骨架"}${
        isOwn ? " · 自定义" : ""
      }</span
    >`;
}

const MOST_OF_A_NAME = 14;

/** The layout that is pointed at, large enough to read its labels. */
function previewView(facts: LayoutFacts | undefined, page: Page): TemplateResult {
  // No facts means free composition: the texts change accordingly and the button commits "free"
  // instead of an id.
  const layout = facts?.layout;
  // lit calls a ref callback with undefined when the element goes away, hence the optional canvas.
  // A new draw function is made at each drawing, and lit would run it each time; the guard below
  // keeps the old one until the layout changes.
  const draw = (canvas?: Element) =>
    renderLayoutBlueprintCanvas(canvas as HTMLCanvasElement | undefined, layout, { width: 320, height: 196 });
  // The canvas is drawn before it stands on the page, whose language it can't know yet.
  return html`<aside class="picker-preview" aria-label="布局预览">
    ${guard([layout], () => html`<canvas lang="zh-CN" ${ref(draw)}></canvas>`)}
    <p class="badge num">${facts ? badgeOf(facts) : "自由比例"}</p>
    <h3>${layout?.name ?? html`${unseenSign("✦")}AI 自由构图（不锁定布局）`}</h3>
    <p class="note">
      ${layout ? descriptionOf(layout) : "不限制预设线框骨架，完全依据你的屏幕方向、画风设定与提示词由 AI 原创构图。"}
    </p>
    <button
      id="subpage-picker-apply-hover-btn"
      class="btn primary wide"
      @click=${() => commitPickerSelection(page, layout?.id ?? "free")}
    >
      ${glyph("✓", "check")} ${layout ? `选用「${shortened(layout.name)}」` : "使用 AI 自由构图"}
    </button>
  </aside>`;
}

const badgeOf = (facts: LayoutFacts) =>
  html`${isPortrait(facts) ? signOf("portrait", "▯", "small") : signOf("landscape", "▭", "small")}${
    isPortrait(facts) ? "竖屏模板" : "横屏模板"
  }
  · ${facts.layout.aspectRatio || "16:9"}`;

/**
 * The control mode and the number of blocks are added together or not at all, depending on whether
 * the mode is known.
 */
function descriptionOf({ description, controlMode, pages }: UiProject): string {
  const mode = LAYOUT_CONTROL_MODE_BY_ID.get(controlMode);
  // Counts the widgets of the first page only; a layout without pages gives 0.
  const blocks = pages[0]?.widgets.length ?? 0;
  return description + (mode ? `（操作方式：${mode.name}，共 ${blocks} 个区块部件）` : "");
}

/**
 * Array.from splits by code points, so a character made of two UTF-16 units isn't cut in half. A
 * name of 14 letters stays whole; one of 15 keeps its first 14 and gets an ellipsis.
 */
function shortened(name: string): string {
  const letters = Array.from(name);
  return letters.length > MOST_OF_A_NAME ? `${letters.slice(0, MOST_OF_A_NAME).join("")}…` : name;
}
