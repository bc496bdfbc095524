import type { IconKey } from "../icons.ts";
import {
  _iconDockCol,
  button,
  card,
  cards,
  close,
  column,
  currencies,
  grid,
  iconButton,
  layoutsOf,
  panel,
  portraitTop,
  primary,
  primaryIf,
  progressBar,
  resourceBar,
  slotGrid,
  tabBar,
  title,
  type Box,
} from "./definition.ts";

type Equipment = readonly (readonly [label: string, icon: IconKey])[];

/** Three pieces of equipment below each other, on one side of whoever wears them. */
const worn = (prefix: string, side: "左" | "右", [x, startY, w, h]: Box, step: number, pieces: Equipment) =>
  column(startY, step, pieces, ([label, icon], y, i) =>
    iconButton(`${prefix}_${i}`, [x, y, w, h], `立绘${side}侧${label}槽`, label, icon),
  );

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
    id: "layout-char-equip-ring-stats",
    name: "中央立绘六槽环抱 + 左属性右培养三栏",
    controlMode: "kb-mouse",
    genreTag: "端游角色面板",
    aspectRatio: "16:9",
    description:
      "角色站在正中，六件装备左右环抱；左栏是现在有多强，右栏是接下来怎么变强，突破按钮就在这条思路的尽头。",
    buildWidgets: (W, H) => [
      title([32, 20, 300, 56], "左上角色标题", "角色 · 霜刃"),
      currencies([W - 496, 24, 464, 44], "右上培养资源栏", "经验书 128|金币 64万|晋升石 18"),
      card("w_stats", [32, 92, 320, H - 200], "左栏属性总览", "战力 18,640", "star", {
        subtitle: "生命 24,860　攻击 3,120\n防御 1,480　速度 132\n暴击 38%　暴伤 186%\n命中 24%　抵抗 12%",
        badge: "+420",
      }),
      progressBar("w_level", [32, H - 88, 320, 54], "左栏底部等级进度条", "Lv.68　经验 82%", {
        subtitle: "好感 7 级　64%",
      }),
      card("w_stage", [464, 92, 352, H - 212], "中央角色立绘", "霜刃 · 艾莉娅", "hero", {
        iconScale: 1.55,
        subtitle: "冰 · 双剑 · 主力输出",
        badge: "六星",
      }),
      ...worn("w_ceq_l", "左", [372, 124, 80, 96], 144, [
        ["主武器", "sword"],
        ["胸甲", "shield"],
        ["长靴", "compass"],
      ]),
      ...worn("w_ceq_r", "右", [828, 124, 80, 96], 144, [
        ["头冠", "crown"],
        ["戒指", "gem"],
        ["圣物", "spark"],
      ]),
      tabBar("w_tabs", [928, 92, 320, 48], "右栏培养方式页签", "晋升|天赋|铭刻|时装"),
      card("w_set", [928, 156, 320, H - 276], "右栏套装加成卡", "凛冬誓约 4/6", "gem", {
        subtitle: "两件　冰伤 +15%\n四件　冻结后攻速 +20%\n六件　再穿两件激活",
        badge: "四件",
      }),
      button("w_auto", [464, H - 104, 352, 70], "立绘下方一键换装按钮", "穿上最强一套", "shield"),
      primary("w_ascend", [928, H - 104, 320, 70], "右下晋升按钮", "晋升至七星", "crown"),
    ],
  },
  {
    id: "layout-char-roster-cards",
    name: "上方八英雄大格 + 底部编队条总览",
    controlMode: "point-click",
    genreTag: "英雄总览编队",
    aspectRatio: "16:9",
    description:
      "八张大格占去上面三分之二，按职业筛；点谁，谁就落进底部编队条，队伍满意了，右下两个按钮一个代劳，一个存下。",
    buildWidgets: (W) => [
      title([32, 20, 220, 56], "左上英雄标题", "英雄殿"),
      tabBar("w_classes", [272, 24, 572, 48], "标题右侧职业筛选页签", "全部|战士|守卫|法师|射手|医者"),
      currencies([W - 384, 24, 352, 44], "右上收集与战力栏", "收集 32/48|总战力 286万"),
      slotGrid("w_roster", [32, 92, W - 64, 440], "通栏英雄大格", 4, 2, [
        "sword legendary 赤炎剑圣 Lv.80",
        "shield legendary 磐石领主 Lv.80",
        "bolt epic 风暴使者 Lv.72",
        "heart epic 晨露修女 Lv.70",
        "compass epic 林间游侠 Lv.68",
        "spark rare 见习星术师 Lv.45",
        "skull rare 守墓人 Lv.42",
        "flag common 城门卫兵 Lv.20",
      ]),
      panel(
        "w_team",
        [32, 548, W - 344, 140],
        "左下当前编队条",
        "当前编队：前排 2 人，后排 3 人，按站位并排五个头像",
      ),
      button("w_auto", [W - 292, 548, 260, 62], "右下自动编队按钮", "帮我编队", "users"),
      primary("w_save", [W - 292, 626, 260, 62], "右下保存编队按钮", "保存编队", "flag"),
    ],
  },
  {
    id: "layout-char-portrait-hero",
    name: "竖屏全身立绘 + 下方一线到底养成",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏角色养成",
    aspectRatio: "9:16",
    description:
      "先看人，再看数：立绘占去半屏，下面依次是培养方式、成长幅度、需要的材料，拇指一路滑到底就是突破。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 108, 54], "顶部角色名标题", "云游琴师 · 闻笙"),
      iconButton("w_back", [W - 74, 26, 50, 50], "右上返回按钮", "返回", "back"),
      card("w_stage", [24, 94, W - 48, 660], "上半屏全身立绘", "闻笙 ★★★★", "hero", {
        iconScale: 1.6,
        subtitle: "木 · 辅助 · 为全队续航\n「曲终之前，谁都不许倒下。」",
        badge: "SSR",
      }),
      tabBar("w_tabs", [24, 770, W - 48, 52], "立绘下方培养方式页签", "升级|突破|技能|命盘|羁绊"),
      progressBar("w_growth", [24, 838, W - 48, 54], "中部成长幅度条", "Lv.60 → 70　生命 +1,860", {
        subtitle: "治疗 +12%　攻击 +240",
      }),
      slotGrid("w_mats", [24, 908, W - 48, 226], "下部突破材料条", 4, 1, [
        "scroll epic 琴谱 6/6",
        "gem rare 木灵石 24/20",
        "heart rare 青露 12/8",
        "coin common 12万",
      ]),
      button("w_levelup", [24, H - 126, 240, 84], "左下连升十级按钮", "升 10 级", "bolt"),
      primary("w_break", [280, H - 126, W - 304, 84], "右下突破按钮", "突破", "crown", { fontSize: 20 }),
    ],
  },
  {
    id: "layout-char-constellation-awaken",
    name: "左立绘 + 中央之字星轨 + 右觉醒详情",
    controlMode: "point-click",
    genreTag: "星轨命座觉醒",
    aspectRatio: "16:9",
    description:
      "六颗星左右错开，连成一条往下走的星轨，亮到哪颗一看便知；正要点亮的那颗发着光，右栏写清它带来什么。",
    buildWidgets: (W, H) => [
      title([32, 18, 300, 54], "左上觉醒标题", "星轨觉醒"),
      close([W - 76, 18, 48, 48]),
      card("w_stage", [32, 92, 460, H - 124], "左侧角色立绘", "摇光 · 白榆", "hero", {
        iconScale: 1.6,
        subtitle: "已点亮 3 / 6 颗\n再点一颗，换上新的立绘",
        badge: "三星",
      }),
      ...column(92, 98, ["启明", "追风", "照夜", "破晓", "逐月", "归墟"], (star, y, i) =>
        button(
          `w_const_${i + 1}`,
          [524 + 24 * (i % 2), y, 248, 82],
          `中央星轨第 ${i + 1} 颗`,
          `${i < 3 ? "★" : "☆"} ${star}`,
          i < 3 ? "star" : "spark",
          primaryIf(i === 3),
        ),
      ),
      card("w_detail", [812, 92, W - 844, 436], "右栏选中星辰详情", "第四颗 · 破晓", "spark", {
        iconScale: 1.2,
        subtitle: "大招命中后，全队攻击 +25%，持续 8 秒\n技能等级上限 +3\n解锁语音「天快亮了」",
        badge: "待点亮",
      }),
      resourceBar("w_mats", [812, 544, W - 844, 48], "右栏觉醒材料栏", "白榆星屑 1/1|金币 12万"),
      primary("w_awaken", [812, H - 104, W - 844, 72], "右下点亮按钮", "点亮破晓", "star"),
    ],
  },
  {
    id: "layout-char-team-formation-5",
    name: "五人站位大卡 + 底部候选条拖放编队",
    controlMode: "drag-drop",
    genreTag: "五人拖放编队",
    aspectRatio: "16:9",
    description:
      "五个站位从前排到后排一字排开，候选英雄就在脚下，往上一拖就上阵；队长光环守在右下，告诉你这样站值不值。",
    buildWidgets: (W) => [
      title([32, 18, 260, 54], "左上编队标题", "出战编队"),
      tabBar("w_presets", [312, 22, W - 412, 46], "标题右侧预设队伍页签", "主力队|刷图队|首领队|竞技队"),
      close([W - 76, 18, 48, 48]),
      ...cards(
        "w_form_slot",
        [32, 88, 230, 372],
        5,
        16,
        "站位",
        [
          ["铁壁 老秦", "shield", "Lv.80\n承伤 +30%", "前排"],
          ["断岳 阿蛮", "sword", "Lv.76\n破甲 18%", "前排"],
          ["惊蛰 小满", "bolt", "Lv.72\n连锁三人", "后排"],
          ["观星 玉衡", "spark", "Lv.68\n能量 +2", "后排"],
          ["回春 半夏", "heart", "Lv.64\n每回合治疗", "后排"],
        ],
        { iconScale: 1.3 },
      ),
      slotGrid("w_bench", [32, 480, 968, 208], "左下候选英雄条", 8, 1, [
        "compass epic 追影 Lv.70",
        "crown legendary 明凰 Lv.66",
        "potion rare 药叟 Lv.60",
        "skull rare 夜行 Lv.58",
        "flag rare 旗手 Lv.52",
        "anvil common 铁匠 Lv.40",
      ]),
      card("w_aura", [1016, 480, W - 1050, 142], "右下队长光环卡", "队长光环 前排防御 +20%", "hero", {
        iconScale: 1.5,
      }),
      primary("w_auto", [1016, 634, W - 1050, 54], "右下一键编队按钮", "一键编队", "users"),
    ],
  },
  {
    id: "layout-char-portrait-paperdoll-6slot",
    name: "竖屏五人速切 + 六槽环抱纸娃娃",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏换装养成",
    aspectRatio: "9:16",
    description:
      "最上一行是上阵的五个人，点名字就换人换装；立绘和六件装备占上半屏，下半屏是属性与升级，换完马上看得到涨了多少。",
    buildWidgets: (W, H) => [
      tabBar("w_heroes", [24, 24, W - 108, 52], "顶部上阵英雄切换条", "凌川|阿蛮|半夏|玉衡|小满"),
      close([W - 74, 26, 50, 50]),
      card("w_stage", [128, 96, W - 256, 500], "上半屏角色立绘", "凌川 Lv.72", "hero", {
        iconScale: 1.5,
        subtitle: "战力 42,860　还能再升 8 级",
        badge: "队长",
      }),
      ...worn("w_pce_l", "左", [24, 108, 88, 108], 136, [
        ["长枪", "sword"],
        ["战甲", "shield"],
        ["护手", "anvil"],
      ]),
      ...worn("w_pce_r", "右", [W - 112, 108, 88, 108], 136, [
        ["头盔", "crown"],
        ["玉坠", "gem"],
        ["符印", "spark"],
      ]),
      tabBar("w_tabs", [24, 616, W - 48, 52], "中部培养方式页签", "升级|进阶|装备|天赋"),
      card("w_stats", [24, 684, W - 48, 450], "下半屏属性对比卡", "升到 Lv.73", "star", {
        iconScale: 1.2,
        subtitle: "攻击 4,260 → 4,318\n生命 31,400 → 31,960\n防御 1,920 → 1,946\n需要经验书 ×12、金币 8,400",
        badge: "可升",
      }),
      button("w_equip", [24, H - 126, 240, 84], "左下一键换装按钮", "一键换装", "shield"),
      primary("w_levelup", [280, H - 126, W - 304, 84], "右下升级按钮", "升级", "bolt", { fontSize: 20 }),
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
      ...portraitTop(W, H, "顶部图鉴标题", "英雄图鉴 38/52"),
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
  {
    id: "layout-char-portrait-ascend-break",
    name: "竖屏全面屏立绘 + 前后对比突破页",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏境界突破",
    aspectRatio: "9:19.5",
    description:
      "一页只做一件大事：上面是他，中间是突破前后的差距，下面是要付的代价，最后一个整行按钮把决心按下去。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部突破标题", "境界突破"),
      card("w_stage", [24, 112, W - 48, 740], "上半屏角色立绘", "沈渊 · 元婴六重", "hero", {
        iconScale: 1.6,
        subtitle: "天劫将至，护法已就位",
        badge: "圆满",
      }),
      card("w_compare", [24, 868, W - 48, 254], "中部突破前后对比卡", "六重 → 七重", "crown", {
        subtitle: "攻击 8,420 → 10,260\n气血 62,000 → 78,400\n新神通「千江月」",
        badge: "+22%",
      }),
      slotGrid("w_mats", [24, 1138, W - 48, 220], "下部突破材料条", 4, 1, [
        "potion legendary 渡劫丹 1/1",
        "gem epic 灵髓 8/6",
        "scroll rare 心得 40/30",
        "coin common 120万",
      ]),
      primary("w_break", [44, H - 178, W - 88, 96], "底部整行突破按钮", "引动天劫，突破", "bolt", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-char-portrait-star-awaken",
    name: "竖屏经脉星图 + 单点觉醒养成页",
    controlMode: "point-click",
    genreTag: "竖屏经脉星图",
    aspectRatio: "9:16",
    description:
      "人体经脉铺成一张大星图，穴位由下往上一颗颗点亮；图占去大半屏，放大缩小都从容，底部只问一句：点不点。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部经脉标题", "任督二脉"),
      currencies([24, 94, W - 48, 48], "标题下方真气与丹药栏", "真气 36,400|通脉丹 12|铜钱 82万"),
      panel(
        "w_meridians",
        [24, 158, W - 48, 720],
        "中央经脉星图",
        "人形经脉图：三十六处穴位由丹田往上连成两脉\n已通 21 处发亮，下一处「膻中」闪烁，其余暗着",
      ),
      card("w_effect", [24, 894, W - 48, 240], "下部穴位效果卡", "膻中 · 通则气海倍增", "hero", {
        iconScale: 1.5,
        subtitle: "内力上限 +1,200\n真气回复 +8%",
        badge: "下一处",
      }),
      primary("w_awaken", [44, H - 126, W - 88, 84], "底部整行打通按钮", "打通膻中穴", "spark", {
        fontSize: 20,
      }),
    ],
  },
]);
