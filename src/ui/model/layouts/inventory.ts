import {
  button,
  card,
  column,
  iconButton,
  layoutsOf,
  primary,
  resourceBar,
  slotGrid,
  tabBar,
  title,
} from "./definition.ts";

export const inventoryLayouts = layoutsOf({ screenType: "inventory", subpageKind: "inventory" }, [
  {
    id: "layout-inv-paperdoll-split",
    name: "左纸娃娃立绘 6 装备槽 + 右网格背包双栏",
    controlMode: "drag-drop",
    genreTag: "经典RPG背包",
    aspectRatio: "16:9",
    description:
      "左栏是角色纸娃娃，六个装备槽贴在两侧，右栏是分类页签和道具网格；道具拖过中线就能穿上，锻造入口守在右下角。",
    buildWidgets: (W, H) => [
      title([48, 20, 320, 56], "左上背包标题", "行囊与装备"),
      resourceBar("w_res", [W - 460, 24, 412, 44], "右上负重与货币栏", "负重 42/100|金币 86,400|灵晶 1,280", {
        moduleId: "currency-bar",
      }),
      card("w_doll_bg", [140, 98, 280, 492], "左侧角色纸娃娃立绘台", "青衫剑客 Lv.60", "hero", {
        moduleId: "btn-character",
        iconScale: 1.4,
        subtitle: "攻击 4,820 · 防御 2,160",
      }),
      ...column(
        132,
        118,
        [
          ["武器", "sword"],
          ["衣甲", "shield"],
          ["战靴", "compass"],
        ],
        ([slot, icon], y, i) => iconButton(`w_eq_l_${i}`, [52, y, 76, 86], `左侧${slot}槽`, slot, icon),
      ),
      ...column(
        132,
        118,
        [
          ["头冠", "crown"],
          ["玉佩", "gem"],
          ["法宝", "spark"],
        ],
        ([slot, icon], y, i) => iconButton(`w_eq_r_${i}`, [432, y, 76, 86], `右侧${slot}槽`, slot, icon),
      ),
      tabBar("w_tabs", [544, 96, W - 592, 44], "右栏物品分类页签", "全部|武器|防具|丹药|材料|任务物"),
      slotGrid("w_grid", [544, 152, W - 592, 438], "右栏道具网格", 6, 4, [
        "sword legendary +12",
        "gem epic ×18",
        "heart rare ×45",
        "scroll epic ×3",
        "shield rare +8",
      ]),
      primary("w_forge", [W - 268, H - 96, 220, 56], "右下锻造入口", "前往锻造", "sword", {
        moduleId: "btn-forge",
      }),
      button("w_sort", [544, H - 96, 210, 56], "网格下方整理按钮", "整理分解", "bag"),
    ],
  },
  {
    id: "layout-inv-portrait-stacked",
    name: "竖屏单手上半纸娃娃 + 下半网格背包叠层",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏装备背包",
    aspectRatio: "9:16",
    description:
      "上半屏看人，角色居中，六个装备槽分列两边；下半屏取物，页签、网格和两个大按钮都落在拇指够得到的地方。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 48, 56], "顶部战力标题", "行囊 · 战力 18.6万"),
      ...column(
        108,
        116,
        [
          ["武器", "sword"],
          ["铠甲", "shield"],
          ["护腿", "compass"],
        ],
        ([slot, icon], y, i) => iconButton(`w_peq_l_${i}`, [36, y, 84, 94], `左侧${slot}槽`, slot, icon),
      ),
      card("w_hero", [144, 102, W - 288, 344], "中央角色立绘台", "青衫剑客 Lv.60", "hero", {
        moduleId: "btn-character",
        iconScale: 1.4,
        subtitle: "攻击 4,820 · 防御 2,160",
      }),
      ...column(
        108,
        116,
        [
          ["头饰", "crown"],
          ["项链", "gem"],
          ["灵戒", "spark"],
        ],
        ([slot, icon], y, i) => iconButton(`w_peq_r_${i}`, [W - 120, y, 84, 94], `右侧${slot}槽`, slot, icon),
      ),
      tabBar("w_tabs", [24, 472, W - 48, 46], "中部物品分类页签", "全部|装备|宝石|丹药|材料"),
      slotGrid("w_grid", [24, 532, W - 48, H - 656], "下半屏道具网格", 5, 4, [
        "sword legendary +15",
        "gem epic ×12",
        "heart rare ×99",
      ]),
      button("w_forge", [24, H - 104, 220, 68], "左下熔炼强化入口", "熔炼强化", "sword", {
        moduleId: "btn-forge",
      }),
      primary("w_auto_eq", [264, H - 104, W - 288, 68], "右下一键换装按钮", "一键穿戴最强", "spark"),
    ],
  },
]);
