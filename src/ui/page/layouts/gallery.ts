/*
 * Draws the gallery of layouts: tabs, rows of filters and a grid of cards. filterLayouts narrows
 * the list stage by stage from the page state, and the tabs, rows and grid each take the stage
 * they need from its result. Clicks only write to the store; the lists are worked out again from
 * the state at the next drawing. layoutCount runs the same narrowing to give a line of totals.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { literal } from "lit-html/static.js";
import {
  LAYOUT_TOP_CATEGORIES,
  MAIN_LAYOUT_SCREEN_TYPES,
  SUBPAGE_LAYOUT_KINDS,
  UI_SCREEN_TYPES,
} from "../../model/ui-model.served.ts";
import { emptyView } from "../empty-view.ts";
import type { Page } from "../page.ts";
import { firstName, unseenSign } from "../signs.ts";
import type { PageState } from "../state.ts";
import { layoutCard } from "./card.ts";
import { factsOf, isPortrait, ownFirst, type LayoutFacts } from "./facts.ts";
import {
  chosen,
  controlChoices,
  filterRow,
  ofControl,
  ofOrientation,
  ORIENTATIONS,
  plainSign,
  type Choice,
  type FilterRow,
  type Fits,
} from "./filter-row.ts";

/**
 * State keys of the filters. Resetting, the guard of the gallery and the visibility of the reset
 * button all go by this list, so a filter missing here would not be reset and its change alone
 * would not redraw the gallery.
 */
const FILTERS = [
  "layoutTopFilter",
  "layoutScreenFilter",
  "layoutOrientFilter",
  "layoutControlFilter",
] as const;

/**
 * Leaves the search text as it is.
 */
const resetFilters = ({ store }: Page): void =>
  store.set(Object.fromEntries(FILTERS.map((filter) => [filter, "all"])));

/**
 * "custom-only" is no category but a question of ownership, so an own layout counts there and in
 * the tab of its category as well.
 */
const ofTab: Fits = ({ isOwn, category }, tab) => (tab === "custom-only" ? isOwn : category === tab);
const ofScreen: Fits = ({ layout }, screenType) => layout.screenType === screenType;
const ofKind: Fits = (facts, kind) => facts.kind === kind;

/** What each row of filters leaves; the next one counts and chooses within that. */
function filterLayouts(state: PageState) {
  // Lower case because allWords is. An empty query is part of any string, so it lets all layouts
  // through.
  const query = state.search.trim().toLowerCase();
  const { layoutTopFilter: tab } = state;
  const matched = state.layouts.map(factsOf).filter(({ allWords }) => allWords.includes(query));
  const inTab = chosen(matched, tab, ofTab);
  // Only these two tabs have a second row. For another tab the lookup gives undefined, and
  // layoutScreenFilter has no effect.
  const fits = { main: ofScreen, subpage: ofKind }[tab];
  const inScreen = fits ? chosen(inTab, state.layoutScreenFilter, fits) : inTab;
  const inOrientation = chosen(inScreen, state.layoutOrientFilter, ofOrientation);
  const shown = ownFirst(chosen(inOrientation, state.layoutControlFilter, ofControl));
  return { matched, inTab, inScreen, inOrientation, shown };
}

type Found = ReturnType<typeof filterLayouts>;

/**
 * With 12 layouts shown, 5 of them portrait, the line says 横屏 7 / 竖屏 5.
 */
export function layoutCount(state: PageState): string {
  const { shown } = filterLayouts(state);
  const portrait = shown.filter(isPortrait).length;
  return `${shown.length} 套布局 · 横屏 ${shown.length - portrait} / 竖屏 ${portrait}`;
}

/**
 * The guard's keys must cover whatever the drawing reads from the state. A further state value
 * used inside but not listed here would stay stale on screen until one of the others changed.
 */
export const layoutGallery = (state: PageState, page: Page): unknown =>
  guard([state.layouts, state.search, ...FILTERS.map((filter) => state[filter])], () => {
    const found = filterLayouts(state);
    return html`${tabsView(state, found, page)}
      <div class="filters">
        ${filterRows(state, found, page).map(filterRow)}
      </div>
      ${found.shown.length > 0 ? cardsView(found.shown, page) : noLayouts(state, page)}`;
  });

/**
 * Cards are keyed by layout id, so their elements follow them when the order changes. As factsOf
 * returns the same object for an unchanged layout, the inner guard skips such cards when a filter
 * changes.
 */
const cardsView = (shown: readonly LayoutFacts[], page: Page) =>
  html`<div class="card-grid">
    ${repeat(
      shown,
      ({ layout }) => layout.id,
      (facts) => guard([facts], () => layoutCard(facts, page)),
    )}
  </div>`;

/** The search may be what leaves nothing: who wants to see all layouts is rid of it too. */
const noLayouts = ({ layouts }: PageState, page: Page) =>
  emptyView(
    "当前筛选条件下暂无匹配的 UI 布局",
    "可切换其他「布局大类 / 细分分类 / 横竖屏模板 / 操作方式」筛选，或点击右上角「＋ 新建布局」自由设计专属布局骨架。",
    html`<button
      class="btn"
      data-layout-reset-filter="1"
      @click=${() => {
        resetFilters(page);
        page.store.set({ search: "" });
      }}
    >
      查看全部 ${layouts.length} 套布局
    </button>`,
  );

const TABS: readonly Choice[] = [
  { id: "all", sign: unseenSign("⊞"), name: "全部布局" },
  ...LAYOUT_TOP_CATEGORIES.map(({ icon, ...category }) => ({ ...category, sign: unseenSign(icon) })),
  { id: "custom-only", sign: unseenSign("✎"), name: "我的自定义" },
];

/**
 * The tab counts come from matched, so they follow the search but not the other filters.
 */
function tabsView(state: PageState, { matched }: Found, page: Page): TemplateResult {
  const { layoutTopFilter, layouts } = state;
  // Looks at all layouts rather than the matched ones, so the tab for own layouts doesn't come and
  // go while someone types.
  const hasOwn = layouts.some(({ isBuiltinLayout }) => !isBuiltinLayout);
  // The second row offers other choices in another tab, so its filter goes back to "all". Pressing
  // the current tab again changes nothing and keeps that filter.
  const choose = (layoutTopFilter: string) => {
    if (layoutTopFilter !== state.layoutTopFilter)
      page.store.set({ layoutTopFilter, layoutScreenFilter: "all" });
  };
  return html`<div class="lead">
      <p>
        <strong
          >${unseenSign("⊞")}纯结构布局骨架（登录页 · 主页面 · 子页面，全部 19 类均配备横屏 5 套 + 竖屏 5 套）</strong
        >
        内置登录页（10 套）、2 类主页面（20 套）与 16 类子页面（含即时战斗、回合战棋、背包、设置、商店等 160
        套）；上方筛选即刻定位，下方平铺展示不冗长。
      </p>
    </div>
    <div class="tabs" aria-label="布局大类">
      ${TABS.filter(({ id }) => id !== "custom-only" || hasOwn).map(
        ({ id, sign, name, desc }) =>
          html`<button
            data-layout-top=${id}
            aria-pressed=${layoutTopFilter === id}
            title=${desc ?? nothing}
            @click=${() => choose(id)}
          >
            ${sign}${name}<span class="count">${chosen(matched, id, ofTab).length}</span>
          </button>`,
      )}
      ${
        FILTERS.some((filter) => state[filter] !== "all")
          ? html`<button class="push" data-layout-reset-filter="1" @click=${() => resetFilters(page)}>
              重置筛选
            </button>`
          : nothing
      }
    </div>`;
}

/**
 * Each row counts within the stage before it: the second row in inTab, orientation in inScreen,
 * control mode in inOrientation. A number thus respects the rows above it but ignores those below,
 * so the grid may show fewer cards than the pressed button says.
 */
function filterRows(state: PageState, found: Found, { store }: Page): readonly FilterRow[] {
  const screens = {
    main: { label: "主页面分类", choices: MAIN_SCREENS, fits: ofScreen },
    subpage: { label: "子页面分类", choices: SUBPAGE_KINDS, fits: ofKind },
  }[state.layoutTopFilter];
  const ofScreens: FilterRow | undefined = screens && {
    ...screens,
    marker: literal`data-layout-screen`,
    choice: state.layoutScreenFilter,
    among: found.inTab,
    open: true,
    choose: (layoutScreenFilter) => store.set({ layoutScreenFilter }),
  };
  return [
    ...(ofScreens ? [ofScreens] : []),
    {
      label: "屏幕方向",
      marker: literal`data-layout-orient`,
      choices: ORIENTATIONS,
      choice: state.layoutOrientFilter,
      among: found.inScreen,
      fits: ofOrientation,
      choose: (layoutOrientFilter) => store.set({ layoutOrientFilter }),
    },
    {
      label: "操作方式",
      marker: literal`data-layout-ctrl`,
      choices: CONTROLS,
      choice: state.layoutControlFilter,
      among: found.inOrientation,
      fits: ofControl,
      choose: (layoutControlFilter) => store.set({ layoutControlFilter }),
    },
  ];
}

const CONTROLS = controlChoices("全部操作方式", plainSign);
/**
 * A main screen is offered only if it has a layout pack and is listed among the main layout
 * screens.
 */
const MAIN_SCREENS: readonly Choice[] = [
  { id: "all", name: "全部主页面" },
  ...UI_SCREEN_TYPES.filter(({ id, hasLayoutPack }) => hasLayoutPack && MAIN_LAYOUT_SCREEN_TYPES.has(id)).map(
    ({ id, icon, name, desc }) => ({ id, sign: unseenSign(icon), name: firstName(name), desc }),
  ),
];
const SUBPAGE_KINDS: readonly Choice[] = [
  { id: "all", name: "全部子页面" },
  ...SUBPAGE_LAYOUT_KINDS.map(({ id, icon, short, desc }) => ({
    id,
    sign: unseenSign(icon),
    name: short,
    desc,
  })),
];
