import {
  _iconDockCol,
  button,
  card,
  close,
  layoutsOf,
  panel,
  portraitTop,
  primary,
  primaryIf,
  row,
  skillBar,
  slotGrid,
  tabBar,
  title,
} from "./definition.ts";

export const skillsLayouts = layoutsOf({ screenType: "inventory", subpageKind: "skills" }, [
  {
    id: "layout-skills-ultimate-awakening",
    name: "横屏奥义神通演示大视窗 + 三专精符文插槽页",
    controlMode: "touch-landscape",
    genreTag: "技能演示与符文",
    aspectRatio: "16:9",
    description:
      "左缘四个招式随点随换，中央视窗当场演示，演示窗下方并排三枚专精符文，右栏写清升级前后的差别并给出升级按钮。",
    buildWidgets: (W, H) => [
      ..._iconDockCol(
        [
          ["btn-skills", "普攻剑式", "sword"],
          ["btn-skills", "一技·流云", "bolt"],
          ["btn-skills", "二技·护罡", "shield"],
          ["btn-skills", "终极·天剑", "crown"],
        ],
        28,
        88,
        92,
        98,
        16,
      ),
      title([28, 18, 340, 52], "左上功法标题", "奥义神通"),
      close([W - 80, 18, 50, 50]),
      panel("w_preview", [144, 88, 672, 428], "中央招式演示视窗", "终极·天剑 演示：御剑升空，万剑齐落"),
      ...row(
        144,
        228,
        [
          ["剑意·破甲", "sword"],
          ["灵息·回蓝", "spark"],
          ["雷纹·连锁", "bolt"],
        ],
        ([rune, icon], x, i) =>
          button(
            `w_rune_${i + 1}`,
            [x, 536, 216, 152],
            `视窗下方符文槽 ${i + 1}`,
            rune,
            icon,
            primaryIf(i === 0),
          ),
      ),
      card("w_stat", [840, 88, W - 872, 500], "右栏升级数值对比", "天剑 Lv.9 → Lv.10", "crown", {
        subtitle: "伤害 620% → 680%\n冷却 32 秒 → 30 秒\n消耗 灵力 240",
        badge: "终极",
      }),
      primary("w_up", [840, H - 102, W - 872, 70], "右下升级招式按钮", "升级招式", "spark"),
    ],
  },
  {
    id: "layout-skills-portrait-wheel-loadout",
    name: "竖屏上半四主动+四被动装配盘 + 下半功法库页",
    controlMode: "drag-drop",
    genreTag: "竖屏技能轮盘装配",
    aspectRatio: "9:16",
    description:
      "四个主动技和四部心法叠在上方随时可见，下面是按用途分页的功法库；从库里往上一拖就完成装配，拿不准就用推荐套路。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部装配标题", "功法装配"),
      skillBar("w_active_slots", [24, 98, W - 48, 132], "上方四个主动技能位"),
      slotGrid("w_passive_slots", [24, 248, W - 48, 156], "上方四个被动心法位", 4, 1, [
        "book legendary 太玄经",
        "heart epic 回春诀",
        "bolt epic 疾风步",
        "shield rare 金钟罩",
      ]),
      tabBar("w_tabs", [24, 424, W - 48, 48], "中部功法分类页签", "全部功法|单体爆发|群体清场|生存辅助"),
      slotGrid("w_list_grid", [24, 490, W - 48, 636], "下半屏功法库", 4, 3, [
        "sword legendary Lv.12",
        "spark legendary Lv.10",
        "bolt epic Lv.9",
        "potion rare Lv.8",
      ]),
      primary("w_rec", [48, H - 122, W - 96, 78], "底部推荐套路按钮", "应用推荐套路", "crown"),
    ],
  },
]);
