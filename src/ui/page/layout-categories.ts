import {
  inferSubpageKindFromName,
  SUBPAGE_LAYOUT_KINDS,
  UI_SCREEN_TYPE_BY_ID,
} from "../model/ui-model.served.ts";

export interface PickerCategory {
  readonly id: string;
  readonly icon: string;
  readonly name: string;
  readonly desc?: string | undefined;
}

const descOf = (screenType: string) => UI_SCREEN_TYPE_BY_ID.get(screenType)?.desc;

/** How the layout picker divides main pages. */
export const MAIN_PICKER_CATS: readonly PickerCategory[] = [
  { id: "all", icon: "⌂", name: "全部主页布局" },
  { id: "main-hud", icon: "⌂", name: "主城 / 大厅界面", desc: descOf("main-hud") },
  { id: "slg-sim-hud", icon: "🗺", name: "策略 SLG / 模拟经营 / 肉鸽地图", desc: descOf("slg-sim-hud") },
  { id: "custom", icon: "✎", name: "自定义主页" },
];

/** How it divides sub-pages. */
export const SUBPAGE_LAYOUT_CATS: readonly PickerCategory[] = [
  { id: "all", icon: "📑", name: "全部子页布局" },
  ...SUBPAGE_LAYOUT_KINDS.map(({ id, icon, short, desc }) => ({ id, icon, name: short, desc })),
  { id: "custom", icon: "✎", name: "自定义子页面" },
];

/** The category that a page's name speaks of, for the picker to begin with. */
export const inferSubpageLayoutCatFromName = (label = "", fallbackKind = ""): string =>
  inferSubpageKindFromName(label, fallbackKind) || "all";
