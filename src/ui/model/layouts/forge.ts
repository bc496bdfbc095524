import {
  button,
  card,
  column,
  iconButton,
  layoutsOf,
  portraitTop,
  primary,
  resourceBar,
  slotGrid,
  tabBar,
  title,
} from "./definition.ts";

export const forgeLayouts = layoutsOf({ screenType: "inventory", subpageKind: "forge" }, [
  {
    id: "layout-forge-gem-refine-tabs",
    name: "强化/镶嵌/洗练多页签 + 宝石 6 孔工作台",
    controlMode: "touch-landscape",
    genreTag: "宝石镶嵌洗练",
    aspectRatio: "16:9",
    description:
      "左半是工作台，六个宝石孔围着装备，共鸣写在装备下方；右半是宝石袋，选中一颗就能镶上，攒多了在袋子下面合成。",
    buildWidgets: (W, H) => [
      title([32, 18, 260, 52], "左上锻造标题", "神兵锻造"),
      tabBar("w_tabs", [312, 22, 580, 46], "顶部锻造方式页签", "装备强化|宝石镶嵌|词条洗练|套装重铸"),
      resourceBar("w_res", [W - 360, 22, 328, 44], "右上洗练石与金币栏", "洗练石 84|金币 62万", {
        moduleId: "currency-bar",
      }),
      card("w_equip_center", [164, 120, 324, 446], "左半中央装备台", "青霜古剑 +12", "sword", {
        iconScale: 1.45,
        subtitle: "五孔共鸣 · 暴击 +18%",
        badge: "5/6",
      }),
      ...column(
        136,
        144,
        [
          ["赤焰石", "gem"],
          ["星辉石", "spark"],
          ["惊雷石", "bolt"],
        ],
        ([gem, icon], y, i) =>
          iconButton(`w_gem_l_${i}`, [36, y, 108, 108], `装备左侧宝石孔 ${i + 1}`, gem, icon),
      ),
      ...column(
        136,
        144,
        [
          ["玄岩石", "shield"],
          ["生息石", "heart"],
          ["空孔", "crown"],
        ],
        ([gem, icon], y, i) =>
          iconButton(`w_gem_r_${i}`, [508, y, 108, 108], `装备右侧宝石孔 ${i + 1}`, gem, icon),
      ),
      slotGrid("w_gem_bag", [652, 92, W - 684, 478], "右半宝石袋", 4, 3, [
        "gem legendary Lv.6 ×2",
        "spark epic Lv.5 ×5",
        "bolt epic Lv.5 ×3",
        "heart rare Lv.4 ×9",
        "shield rare Lv.4 ×7",
        "crown legendary Lv.6 ×1",
      ]),
      button("w_synth", [652, H - 102, 280, 64], "宝石袋下方合成按钮", "合成高阶宝石", "gem"),
      primary("w_socket", [952, H - 102, W - 984, 64], "右下镶嵌按钮", "镶嵌所选宝石", "spark"),
    ],
  },
  {
    id: "layout-forge-portrait-gem-socket",
    name: "竖屏上半六孔宝石共鸣环绕 + 下半宝石合成背包页",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏宝石镶嵌合成",
    aspectRatio: "9:16",
    description:
      "装备居中，六个宝石孔贴着屏幕两边竖排，离下一级共鸣还差多少写在装备下面；下半屏是闲置宝石，底部一键镶好。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部镶嵌标题", "宝石镶嵌"),
      ...column(
        108,
        132,
        [
          ["赤焰 Lv.6", "gem"],
          ["惊雷 Lv.5", "bolt"],
          ["星辉 Lv.5", "spark"],
        ],
        ([gem, icon], y, i) => iconButton(`w_pg_l_${i}`, [28, y, 104, 112], `左侧宝石孔 ${i + 1}`, gem, icon),
      ),
      card("w_center_eq", [152, 100, W - 304, 404], "中央装备台", "青霜古剑 +15", "sword", {
        iconScale: 1.45,
        subtitle: "再升 2 级触发六星共鸣",
        badge: "6/6",
      }),
      ...column(
        108,
        132,
        [
          ["玄岩 Lv.4", "shield"],
          ["生息 Lv.5", "heart"],
          ["帝冕 Lv.6", "crown"],
        ],
        ([gem, icon], y, i) =>
          iconButton(`w_pg_r_${i}`, [W - 132, y, 104, 112], `右侧宝石孔 ${i + 1}`, gem, icon),
      ),
      slotGrid("w_gem_grid", [24, 532, W - 48, 584], "下半屏闲置宝石", 5, 3, [
        "gem legendary Lv.6 ×2",
        "bolt epic Lv.5 ×6",
        "heart epic Lv.5 ×4",
        "shield rare Lv.4 ×12",
      ]),
      button("w_merge_gem", [24, H - 132, 316, 82], "左下宝石合成按钮", "合成宝石", "gem"),
      primary("w_auto_inlay", [360, H - 132, W - 384, 82], "右下一键镶嵌按钮", "镶上最佳宝石", "spark"),
    ],
  },
]);
