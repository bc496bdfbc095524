import { dialogOf } from "../../../common/page/dialog-view.ts";
import type { UiLayoutCategory, UiProject } from "../../contract.ts";
import { SUBPAGE_LAYOUT_KINDS, UI_SCREEN_TYPE_BY_ID } from "../../model/ui-model.served.ts";
import { MAIN_PICKER_CATS, SUBPAGE_LAYOUT_CATS, type PickerCategory } from "../layout-categories.ts";
import type { Page } from "../page.ts";
import type { PageState } from "../state.ts";
import { factsOf, isPortrait, type LayoutFacts } from "./facts.ts";
import { chosen, ofControl, ofOrientation, type Fits } from "./filter-row.ts";

export const PICKER = "subpage-layout-picker-dialog";

export interface PickerOptions {
  /** Login pages when `isLoginPage`, else sub-pages. */
  readonly scope?: UiLayoutCategory;
  readonly title?: string;
  readonly subtitle?: string;
  readonly initialCat?: string;
  readonly initialOrient?: "landscape" | "portrait";
  /** "free" for none. */
  readonly selectedLayoutId?: string;
  readonly isLoginPage?: boolean;
  readonly wantPortrait?: boolean;
  readonly preferScreenType?: string;
  /** Called once with the choice, with nothing for a free composition; not at all when the picker is just closed. */
  readonly onSelect?: (layout: UiProject | undefined) => void;
}

export interface PickerContext {
  readonly scope: UiLayoutCategory;
  readonly title: string;
  readonly subtitle: string;
  readonly activeCat: string;
  readonly orientFilter: "all" | "landscape" | "portrait";
  readonly defaultOrient: "landscape" | "portrait";
  readonly ctrlFilter: string;
  readonly searchQuery: string;
  readonly selectedLayoutId: string;
  readonly hoverLayoutId: string;
  readonly wantPortrait: boolean;
  readonly preferScreenType: string;
  readonly onSelect: ((layout: UiProject | undefined) => void) | undefined;
}

export function openSubpageLayoutPickerDialog(options: PickerOptions, { store }: Page): void {
  const scope = options.scope ?? (options.isLoginPage ? "login" : "subpage");
  const defaultOrient = options.initialOrient ?? (options.wantPortrait ? "portrait" : "landscape");
  const selectedLayoutId = options.selectedLayoutId || "free";
  store.set({
    subpageLayoutPickerCtx: {
      scope,
      title: options.title ?? "选择子页面布局",
      subtitle:
        options.subtitle ??
        "按分类与横屏/竖屏模板筛选结构布局（每类横屏 5 套 · 竖屏 5 套），或选「自由构图」由 AI 自由排版",
      activeCat: scope === "login" ? "login" : (options.initialCat ?? "all"),
      orientFilter: defaultOrient,
      defaultOrient,
      ctrlFilter: "all",
      searchQuery: "",
      selectedLayoutId,
      hoverLayoutId: selectedLayoutId,
      wantPortrait: options.wantPortrait ?? false,
      preferScreenType: options.preferScreenType ?? "",
      onSelect: options.onSelect,
    },
  });
  store.showDialog(PICKER, "subpage-picker-search");
}

export function change({ store }: Page, changed: Partial<PickerContext>): void {
  const { subpageLayoutPickerCtx: context } = store.state;
  if (context) store.set({ subpageLayoutPickerCtx: { ...context, ...changed } });
}

export const resetFilters = (page: Page, { scope }: PickerContext): void =>
  change(page, {
    activeCat: scope === "login" ? "login" : "all",
    orientFilter: "all",
    ctrlFilter: "all",
    searchQuery: "",
  });

/** Ends the picker with a choice; a layout that is no longer there counts as none. */
export function commitPickerSelection(page: Page, layoutId: string): void {
  const { layouts, subpageLayoutPickerCtx: context } = page.store.state;
  const layout = layouts.find(({ id }) => id === layoutId);
  change(page, { selectedLayoutId: layout?.id ?? "free" });
  dialogOf(PICKER).close();
  context?.onSelect?.(layout);
}

export function makeOwn(page: Page, { scope }: PickerContext): void {
  dialogOf(PICKER).close();
  page.store.set({ layoutTopFilter: scope });
  page.layouts.openCreateLayoutDialog();
}

export interface Section {
  readonly id: string;
  readonly icon: string;
  readonly name: string;
  readonly layouts: readonly LayoutFacts[];
}

const fitsCategory: Fits = ({ category: scope, kind, layout, isOwn }, category) => {
  if (category === "all" || category === "login") return true;
  if (category === "custom") return isOwn;
  return (scope === "subpage" ? kind : layout.screenType) === category;
};

const LOGIN_CATS: readonly PickerCategory[] = [
  { id: "login", icon: "✦", name: "登录页 / 标题启动" },
  { id: "custom", icon: "✎", name: "自定义登录页" },
];
const CATEGORIES = { login: LOGIN_CATS, main: MAIN_PICKER_CATS, subpage: SUBPAGE_LAYOUT_CATS };

/** What the picker shows: each row of filters counts within what the others leave. */
export function pickerLists({ layouts }: PageState, context: PickerContext) {
  const { scope, orientFilter, ctrlFilter, wantPortrait } = context;
  const query = context.searchQuery.trim().toLowerCase();
  const found = layouts
    .map(factsOf)
    .filter(({ category, words }) => category === scope && words.includes(query));
  const inOrientation = chosen(found, orientFilter, ofOrientation);
  const categories = CATEGORIES[scope]
    .filter(({ id }) => id !== "custom" || inOrientation.some(({ isOwn }) => isOwn))
    .map((category) => ({
      ...category,
      count: inOrientation.filter((facts) => fitsCategory(facts, category.id)).length,
    }));
  const activeCat = categories.some(({ id }) => id === context.activeCat)
    ? context.activeCat
    : (categories[0]?.id ?? "all");
  const inCategory = found.filter((facts) => fitsCategory(facts, activeCat));
  const inBoth = chosen(inCategory, orientFilter, ofOrientation);
  const asWanted = (facts: LayoutFacts) => isPortrait(facts) === wantPortrait;
  const result = chosen(inBoth, ctrlFilter, ofControl);
  const ordered = [...result.filter(asWanted), ...result.filter((facts) => !asWanted(facts))];
  return {
    categories,
    activeCat,
    inCategory,
    inBoth,
    result: ordered,
    sections: sectionsOf(ordered, context),
    isFiltered:
      (activeCat !== "all" && activeCat !== "login") ||
      orientFilter !== context.defaultOrient ||
      ctrlFilter !== "all" ||
      query !== "",
  };
}

/** The account's own layouts stand together, before the built-in ones in their groups. */
function sectionsOf(result: readonly LayoutFacts[], context: PickerContext): readonly Section[] {
  const builtIn = result.filter(({ isOwn }) => !isOwn);
  const sections: readonly Section[] = [
    { id: "custom", icon: "✎", name: "我的自定义布局", layouts: result.filter(({ isOwn }) => isOwn) },
    ...groupsOf(context).map((group) => ({
      ...group,
      layouts: builtIn.filter((facts) => fitsCategory(facts, group.id)),
    })),
  ];
  return sections.filter(({ layouts }) => layouts.length > 0);
}

function groupsOf({ scope, preferScreenType }: PickerContext): readonly Omit<Section, "layouts">[] {
  if (scope === "login") return [{ id: "login", icon: "✦", name: "登录页 / 标题启动界面" }];
  if (scope === "subpage") return SUBPAGE_LAYOUT_KINDS;
  const screens = ["main-hud", "slg-sim-hud"].flatMap((id) => UI_SCREEN_TYPE_BY_ID.get(id) ?? []);
  return preferScreenType === "slg-sim-hud" ? screens.toReversed() : screens;
}

/** The layout in the preview: the one pointed at, else the chosen one, else the first. */
export function previewedLayout(
  { layouts }: PageState,
  { hoverLayoutId, selectedLayoutId }: PickerContext,
  result: readonly LayoutFacts[],
): LayoutFacts | undefined {
  if (hoverLayoutId === "free") return undefined;
  const pointed = result.find(({ layout }) => layout.id === hoverLayoutId);
  const selected = layouts.find(({ id }) => id === selectedLayoutId);
  return pointed ?? (selected && factsOf(selected)) ?? result[0];
}
