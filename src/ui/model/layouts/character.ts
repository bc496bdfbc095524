import {
  _iconDockCol,
  button,
  card,
  close,
  grid,
  layoutsOf,
  primary,
  progressBar,
  resourceBar,
  slotGrid,
  tabBar,
  title,
} from "./definition.ts";

export const characterLayouts = layoutsOf({ screenType: "inventory", subpageKind: "character" }, [
  {
    id: "layout-inv-character-ascend",
    name: "左角色切换列 + 中立绘 + 右突破养成面板",
    controlMode: "touch-landscape",
    genreTag: "角色养成突破",
    aspectRatio: "16:9",
    description:
      "左缘一列头像换人，中间是全身立绘，右栏自上而下讲完一次突破：选培养方向、看成长、点材料、按下突破。",
    buildWidgets: (W, H) => [
      ..._iconDockCol(
        [
          ["btn-character", "剑仙", "hero"],
          ["btn-skills", "灵医", "heart"],
          ["btn-forge", "狂战", "sword"],
          ["btn-gacha", "星术", "spark"],
        ],
        24,
        90,
        74,
        84,
        14,
      ),
      resourceBar("w_res", [W - 448, 20, 420, 44], "右上养成资源栏", "修为丹 340|金币 58.2万|突破石 24", {
        moduleId: "currency-bar",
      }),
      card("w_stage", [120, 84, 520, H - 116], "中央角色全身立绘", "凌霄剑仙 ★★★★★", "hero", {
        iconScale: 1.5,
        subtitle: "单体爆发 · 破甲",
      }),
      tabBar("w_tabs", [668, 84, W - 696, 44], "右栏培养方向页签", "属性升级|境界突破|命座觉醒|专属武器"),
      progressBar("w_stats", [668, 144, W - 696, 120], "右栏等级与成长条", "Lv.80 → Lv.90 · 攻击 +420", {
        moduleId: "hp-mp-bar",
        subtitle: "生命 +2,600 · 防御 +180",
      }),
      slotGrid(
        "w_mats",
        [668, 282, W - 696, 224],
        "右栏突破材料格",
        4,
        2,
        ["gem legendary 12/10", "spark epic 24/20", "scroll rare 40/30", "coin common 5万"],
        { moduleId: "btn-inventory" },
      ),
      button("w_lvlup", [668, H - 96, 240, 64], "右栏连升十级按钮", "升 10 级", "bolt"),
      primary("w_ascend", [928, H - 96, W - 956, 64], "右下境界突破按钮", "境界突破", "crown"),
    ],
  },
  {
    id: "layout-char-portrait-roster-grid",
    name: "竖屏 3×3 英雄图鉴半身卡片墙 + 阵营筛选编队页",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏英雄图鉴列表",
    aspectRatio: "9:16",
    description:
      "九张半身卡铺满一屏，阵营页签在上方筛选，卡角直接写明上阵与升星，底部左边领图鉴奖励，右边进编队。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 108, 54], "顶部图鉴标题", "英雄图鉴 38/52"),
      close([W - 74, 26, 50, 50]),
      tabBar("w_factions", [24, 94, W - 48, 48], "顶部阵营筛选页签", "全部|剑宗|灵族|魔域|星界|神庭"),
      ...grid(
        3,
        [24, 228],
        [162, 326],
        [
          ["凌霄剑仙", "sword"],
          ["昭明女帝", "crown"],
          ["玄甲守将", "shield"],
          ["青囊灵医", "heart"],
          ["奔雷游侠", "bolt"],
          ["星轨术士", "spark"],
          ["踏雪斥候", "compass"],
          ["赤旗先锋", "flag"],
          ["摇光乐师", "star"],
        ],
        ([hero, icon], x, y, i) =>
          card(`w_proster_${i + 1}`, [x, y, 216, 306], `英雄卡 ${i + 1} ${hero}`, hero, icon, {
            subtitle: `Lv.${200 - 10 * i} · ★${i < 3 ? 5 : 4}`,
            badge: i < 5 ? "上阵中" : i === 5 ? "可升星!" : "SSR",
          }),
      ),
      button("w_codex_gem", [24, H - 114, 316, 74], "左下图鉴奖励按钮", "图鉴奖励", "gem"),
      primary("w_form_btn", [360, H - 114, W - 384, 74], "右下编队按钮", "进入编队", "users"),
    ],
  },
]);
