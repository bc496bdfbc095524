export type Params = Readonly<Record<string, number | string>>;

/** One voice of a design: a synthesiser with its length, start, level and settings. */
export type Voice = readonly [
  type: string,
  durationMs: number,
  startMs: number,
  gainDb: number,
  params?: Params,
];

export interface Theme {
  /** The category, as the workshop calls it. */
  readonly category: string;
  readonly words: string;
  readonly idea: string;
  readonly room: string;
  readonly voices: readonly Voice[];
  /** The library's sample that gives it texture. */
  readonly sample?: string;
  /** How a cloud service is told of it. */
  readonly english: string;
  /** It goes on and on: games loop it. */
  readonly lasts?: boolean;
}

const theme = (
  category: string,
  words: string,
  idea: string,
  room: string,
  english: string,
  voices: readonly Voice[],
  more: Pick<Theme, "sample" | "lasts"> = {},
): Theme => ({ category, words, idea, room, english, voices, ...more });

/** What sounds are made of. `throat`, `rustle`, `scrape` and `blip` are voices that only the engine's own callers know. */
export const THEMES: readonly Theme[] = [
  theme(
    "ui",
    "按钮 点击 界面 确认 选中 弹窗 提示 菜单 面板 解锁 玉磬 button click confirm menu ui",
    "清脆玉磬双音作反馈，尾部一点微光",
    "dry",
    "crisp jade-like interface confirmation chime",
    [
      ["ui_glass", 380, 0, 0, { pitchHz: 980, intervalRatio: 1.5 }],
      ["magic_shimmer", 320, 40, -17, { pitchHz: 1470, density: 10 }],
    ],
  ),
  theme("ui", "悬停 划过 hover", "一声极短的轻点", "dry", "ultra-short crisp interface hover tick", [
    ["ui_glass", 90, 0, 0, { pitchHz: 1560, intervalRatio: 1, secondTapSec: 0 }],
  ]),
  theme(
    "ui",
    "取消 关闭 返回 收起 错误 cancel close error",
    "两音下行，轻轻收住",
    "dry",
    "short soft interface close cue, gentle downward tone",
    [["ui_glass", 340, 0, 0, { pitchHz: 880, intervalRatio: 0.667, secondTapSec: 0.07 }]],
  ),
  theme(
    "ui",
    "奖励 升级 胜利 通关 成就 完成 reward victory success",
    "三音上行，落在最亮的一声",
    "dry",
    "bright rising reward chime with a warm shimmer",
    [
      ["ui_glass", 380, 0, -3, { pitchHz: 784, intervalRatio: 1.25, secondTapSec: 0.11 }],
      ["ui_glass", 620, 220, 0, { pitchHz: 1175, intervalRatio: 1.335, secondTapSec: 0.11 }],
      ["magic_shimmer", 700, 240, -14, { pitchHz: 1175, density: 18 }],
    ],
  ),
  theme(
    "explosion",
    "雷 雷电 雷声 雷鸣 雷击 惊雷 打雷 闪电 电弧 电流 电击 放电 霹雳 thunder lightning electric",
    "闪电鞭裂先到，低频爆裂跟上，火花散尽收尾",
    "canyon",
    "crackling lightning bolt with a close thunderclap",
    [
      ["thunder_blast", 1200, 0, 0, { intensity: 1.2, punch: 1, crackle: 1.2 }],
      ["electric_arc", 520, 0, -6, { mode: "crack" }],
      ["electric_arc", 800, 260, -14, { mode: "tail", intensity: 0.7 }],
    ],
    { sample: "惊雷" },
  ),
  theme(
    "explosion",
    "火 火焰 火球 烈焰 火系 燃烧 喷火 火浪 熔岩 fire flame fireball burn",
    "气浪推开火焰，低频一沉，余烬噼啪",
    "tight_room",
    "roaring fire burst with crackling embers",
    [
      ["fire_burst", 1100, 0, 0, { intensity: 1.3, crackles: 1 }],
      ["sub_boom", 420, 10, -7, { startHz: 180, endHz: 50 }],
      ["whoosh", 480, 0, -9, { peakHz: 1500, bladeEdge: 0 }],
    ],
    { sample: "烈焰" },
  ),
  theme(
    "explosion",
    "爆炸 爆破 爆裂 炸弹 炸药 炸 炮弹 大炮 开炮 炮 火炮 explosion bomb blast cannon",
    "冲击贴耳，低频翻滚，碎片散落",
    "canyon",
    "heavy explosion with a tight sub boom and falling debris",
    [
      ["thunder_blast", 1300, 0, 0, { intensity: 1.3, punch: 1.3, crackle: 0.4 }],
      ["fire_burst", 1100, 20, -6, { intensity: 1.2 }],
      ["sub_boom", 800, 0, -5, { startHz: 150, endHz: 42, dropSec: 0.14 }],
    ],
    { sample: "爆炸" },
  ),
  theme(
    "magic",
    "冰 霜 冰霜 寒冰 冰冻 冻结 凝结 冰晶 冰锥 冰箭 ice frost freeze",
    "冰晶骤裂，碎屑上扬，寒气散开",
    "tight_room",
    "crystalline ice shatter with a cold airy tail",
    [
      ["modal_impact", 240, 0, 0, { material: "stone_crack", pitchHz: 900, strikeNoise: 1.5 }],
      ["modal_impact", 800, 4, -4, { material: "crystal", pitchHz: 1900, decay: 0.3, strikeNoise: 0.9 }],
      ["magic_shimmer", 900, 130, -14, { pitchHz: 2350, density: 22 }],
      ["wind_ambience", 1000, 60, -20, { centerHz: 2300 }],
    ],
    { sample: "寒冰" },
  ),
  theme(
    "slash",
    "剑 刀 斩 劈 刃 长剑 利剑 出鞘 剑斩 剑气 剑鸣 宝剑 飞剑 重剑 拔剑 挥剑 刀光 大刀 挥刀 匕首 连斩 斩击 劈砍 挥砍 砍下 砍 挥斩 利刃 长枪 突刺 破空 sword blade slash dagger spear",
    "破风起手，利刃掠过，一线金属余音",
    "tight_room",
    "razor-sharp steel sword slash with a fast air whoosh",
    [
      ["whoosh", 360, 0, 0, { peakHz: 4300, bladeEdge: 0.5 }],
      ["modal_impact", 560, 150, -13, { material: "steel_blade", pitchHz: 1450, strikeNoise: 0.05 }],
    ],
    { sample: "快挥" },
  ),
  theme(
    "impact",
    "命中 打击 重击 撞击 冲击 碰撞 拳 拳头 出拳 格挡 砸 踢 飞踢 打中 hit punch impact kick block",
    "瞬态贴脸，低频一拳，材质震响收住",
    "tight_room",
    "tight heavy combat hit with a punchy low transient",
    [
      ["modal_impact", 90, 0, 0, { material: "stone_crack", pitchHz: 1000, strikeNoise: 1.6 }],
      ["sub_boom", 180, 0, -9, { startHz: 240, endHz: 74, punch: 1.2 }],
      ["modal_impact", 320, 2, -2, { material: "heavy_armor", pitchHz: 270, strikeNoise: 1.2 }],
    ],
    { sample: "出拳" },
  ),
  theme(
    "impact",
    "陨石 巨石 落石 碎石 岩石 石头 重砸 坠落 崩裂 崩塌 坍塌 塌方 地震 rock stone meteor rubble",
    "呼啸坠下，沉重落地，碎石滚散",
    "canyon",
    "massive boulder impact with deep sub weight and scattering stone debris",
    [
      ["whoosh", 900, 0, -6, { startHz: 900, peakHz: 1700, endHz: 160, peakPosition: 0.85, bladeEdge: 0 }],
      ["sub_boom", 900, 760, 0, { startHz: 140, endHz: 36, dropSec: 0.16, punch: 1.3 }],
      ["modal_impact", 700, 765, -3, { material: "stone_crack", pitchHz: 210, strikeNoise: 1.6 }],
      ["modal_impact", 240, 930, -9, { material: "stone_crack", pitchHz: 430, strikeNoise: 1 }],
      ["modal_impact", 220, 1080, -12, { material: "stone_crack", pitchHz: 620, strikeNoise: 1 }],
    ],
    { sample: "岩石" },
  ),
  theme(
    "impact",
    "玻璃 瓶子 水晶 镜子 glass bottle",
    "脆响炸开，碎片叮当落下",
    "tight_room",
    "glass shattering with bright falling shards",
    [
      ["modal_impact", 800, 0, 0, { material: "crystal", pitchHz: 2900, strikeNoise: 1.2 }],
      ["modal_impact", 600, 55, -4, { material: "crystal", pitchHz: 3700, strikeNoise: 0.8 }],
      ["modal_impact", 500, 150, -8, { material: "crystal", pitchHz: 2300, strikeNoise: 0.5 }],
    ],
    { sample: "玻璃" },
  ),
  theme(
    "impact",
    "木头 木箱 木桶 木板 敲门 木棍 wood wooden crate knock",
    "木质短促，空腔一闷",
    "tight_room",
    "dry wooden knock with a short hollow body",
    [
      ["modal_impact", 260, 0, 0, { material: "wood_block", pitchHz: 300, strikeNoise: 0.8 }],
      ["modal_impact", 240, 170, -2, { material: "wood_block", pitchHz: 270, strikeNoise: 0.8 }],
    ],
    { sample: "木" },
  ),
  theme(
    "other",
    "钟声 铜钟 寺钟 大钟 敲钟 铜锣 锣 风铃 铃铛 bell gong",
    "一记铜响，泛音慢慢散开",
    "hall",
    "resonant bronze bell strike with a long decay",
    [["modal_impact", 2600, 0, 0, { material: "bronze_bell", pitchHz: 260, decay: 2.4, strikeNoise: 0.3 }]],
    { sample: "钟" },
  ),
  theme(
    "equipment",
    "金币 铜钱 银币 硬币 钱币 银两 钱袋 coin gold loot",
    "几枚钱币先后相碰，清亮落定",
    "dry",
    "bright coins clinking into a leather purse",
    [
      ["modal_impact", 520, 0, 0, { material: "steel_blade", pitchHz: 2600, decay: 0.7, strikeNoise: 0.2 }],
      ["modal_impact", 480, 60, -2, { material: "steel_blade", pitchHz: 3300, decay: 0.7, strikeNoise: 0.2 }],
      [
        "modal_impact",
        460,
        130,
        -4,
        { material: "steel_blade", pitchHz: 2900, decay: 0.6, strikeNoise: 0.2 },
      ],
    ],
    { sample: "金币" },
  ),
  theme(
    "equipment",
    "拾取 捡起 装备 道具 背包 卷轴 书页 翻书 纸张 布料 衣服 披风 穿戴 pickup item equip cloth paper",
    "布革一动，扣件轻响",
    "dry",
    "soft cloth and leather handling with a small buckle click",
    [
      ["rustle", 420, 0, 0, { lowHz: 500, highHz: 6000, peakSec: 0.08, secondSec: 0.22, coarse: 0.3 }],
      ["modal_impact", 160, 190, -6, { material: "steel_blade", pitchHz: 2100, decay: 0.2 }],
    ],
    { sample: "背包" },
  ),
  theme(
    "equipment",
    "药水 药剂 喝 喝下 饮下 potion drink",
    "瓶塞一响，几口吞下",
    "dry",
    "cork pop and quick potion gulps",
    [
      ["modal_impact", 200, 0, -4, { material: "crystal", pitchHz: 1500, decay: 0.25 }],
      ["water_splash", 480, 130, 0, { sprayHz: 1900, intensity: 0.6 }],
    ],
    { sample: "药剂" },
  ),
  theme(
    "equipment",
    "弓 弓箭 射箭 放箭 弓弦 箭 箭矢 弩 bow arrow",
    "弓弦一震，箭羽破风",
    "dry",
    "bowstring twang with a whistling arrow",
    [
      ["bow_string", 420, 0, 0, { pitchHz: 128, damping: 0.975 }],
      ["whoosh", 230, 12, -5, { peakHz: 5600, peakPosition: 0.2, bladeEdge: 0.1 }],
    ],
    { sample: "弓弦" },
  ),
  theme(
    "hurt",
    "狗 狗叫 猫 猫叫 马嘶 野兽 猛兽 怪物 怪兽 巨兽 兽 狼 熊 老虎 狮子 龙 巨龙 龙吟 僵尸 丧尸 尸鬼 哥布林 史莱姆 低吼 吼叫 吼声 咆哮 嘶吼 growl roar monster beast dragon zombie",
    "喉音压低滚动，气息粗重",
    "tight_room",
    "deep guttural beast growl with rough breath",
    [
      [
        "throat",
        1300,
        0,
        0,
        { pitchHz: 62, glide: 0.8, rough: 1.2, size: 0.7, breath: 0.35, vowel: 2.4, toVowel: 0.3 },
      ],
      ["throat", 1300, 0, -7, { pitchHz: 32, glide: 0.8, rough: 1.5, size: 0.56, breath: 0.6 }],
    ],
    { sample: "野兽" },
  ),
  theme(
    "hurt",
    "死亡 阵亡 受伤 受击 惨叫 闷哼 尖叫 痛苦 痛呼 呼喊 喝声 呐喊 scream hurt pain shout",
    "气息一滞，短促痛呼",
    "dry",
    "short strained voice grunt of pain",
    [["throat", 420, 0, 0, { pitchHz: 135, glide: 0.72, rough: 0.5, breath: 0.4, attack: 0.012 }]],
    { sample: "男声" },
  ),
  theme(
    "water",
    "水花 落水 溅水 水滴 滴水 水面 入水 水球 水 气泡 water splash drop bubble",
    "水花先溅开，气泡上滑，水雾落定",
    "dry",
    "water splash with rising bubbles",
    [
      ["water_splash", 700, 0, 0, { sprayHz: 3000 }],
      ["water_splash", 420, 180, -8, { sprayHz: 4600 }],
    ],
    { sample: "水花" },
  ),
  theme(
    "water",
    "下雨 雨声 雨 大雨 骤雨 暴雨 溪流 小溪 流水 河流 河水 瀑布 海浪 波浪 大海 泉水 rain stream river waterfall wave ocean",
    "水声连绵，远近两层交错",
    "dry",
    "continuous natural water ambience, near and far layers",
    [
      ["water_splash", 2400, 0, 0, { sprayHz: 3300, intensity: 0.9 }],
      ["wind_ambience", 2800, 0, -7, { centerHz: 2600, lfoHz: 0.4 }],
    ],
    { sample: "溪流", lasts: true },
  ),
  theme(
    "water",
    "风 风声 山风 寒风 微风 狂风 风雪 竹林 森林 旷野 环境 氛围 环境音 氛围音 wind forest ambience ambient",
    "两股气流交错，明暗缓慢起伏",
    "hall",
    "gentle outdoor wind ambience, slowly shifting",
    [
      ["wind_ambience", 3000, 0, 0, { centerHz: 620, lfoHz: 0.5 }],
      ["wind_ambience", 2600, 300, -8, { centerHz: 1500, lfoHz: 0.9 }],
    ],
    { sample: "山风", lasts: true },
  ),
  theme(
    "other",
    "篝火 火堆 炉火 火把 campfire torch",
    "火苗低响，木柴不时噼啪",
    "dry",
    "steady campfire crackle",
    [["fire_burst", 2800, 0, 0, { intensity: 0.4, crackles: 1.6 }]],
    { sample: "篝火", lasts: true },
  ),
  theme(
    "footstep",
    "脚步 马蹄 走路 行走 奔跑 跑步 跑动 跑 走 踩 踏 落地 跳跃 起跳 跃起 轻功 footstep step walk run jump land",
    "鞋跟触地，重量落下，细砂收尾",
    "dry",
    "close dry footstep foley",
    [
      ["modal_impact", 130, 0, 0, { material: "stone_crack", pitchHz: 430, decay: 0.4, strikeNoise: 0.5 }],
      ["modal_impact", 110, 74, -9, { material: "stone_crack", pitchHz: 620, decay: 0.3, strikeNoise: 0.6 }],
      ["sub_boom", 110, 0, -15, { startHz: 150, endHz: 84, punch: 0.3 }],
    ],
    { sample: "石板" },
  ),
  theme(
    "mechanism",
    "门 木门 石门 铁门 大门 城门 房门 开门 关门 推门 door gate",
    "门轴先响，门扇沉沉落位",
    "tight_room",
    "heavy door creaking open and settling",
    [
      ["scrape", 1100, 0, 0, { material: "wood_block", pitchHz: 420, rateHz: 60, rough: 0.7 }],
      ["modal_impact", 460, 1040, -2, { material: "wood_block", pitchHz: 190 }],
      ["sub_boom", 240, 1045, -10, { startHz: 120, endHz: 56, punch: 0.5 }],
    ],
    { sample: "木门" },
  ),
  theme(
    "mechanism",
    "宝箱 箱子 机关 锁 开锁 锁芯 齿轮 开关 拉杆 陷阱 铁链 chest lock mechanism gear lever trap",
    "卡扣松开，机件咬合，沉实落位",
    "tight_room",
    "latch click and mechanism settling with a solid thunk",
    [
      ["modal_impact", 240, 0, -3, { material: "steel_blade", pitchHz: 1500, decay: 0.3 }],
      ["modal_impact", 460, 140, 0, { material: "wood_block", pitchHz: 210 }],
      ["sub_boom", 200, 150, -11, { startHz: 140, endHz: 66, punch: 0.5 }],
    ],
    { sample: "锁芯" },
  ),
  theme(
    "mechanism",
    "科技 科幻 电子 机器人 机械 启动 开机 扫描 robot device machine",
    "电流升起，机件到位，一声提示",
    "dry",
    "sci-fi device powering up with a clean confirmation tone",
    [
      ["sub_boom", 700, 0, -2, { startHz: 60, endHz: 240, dropSec: 0.5, punch: 0 }],
      ["electric_arc", 700, 0, -10, { mode: "buildup", intensity: 0.7 }],
      ["ui_glass", 320, 640, -3, { pitchHz: 1175, intervalRatio: 1.335 }],
    ],
  ),
  theme("other", "鸟 鸟鸣 鸟叫 虫鸣 bird", "几声短哨，高低相应", "dry", "clear short bird chirps", [
    ["whoosh", 130, 0, 0, { startHz: 2600, peakHz: 5200, endHz: 3100, resonance: 12, bladeEdge: 0 }],
    ["whoosh", 110, 190, -3, { startHz: 3000, peakHz: 5600, endHz: 3600, resonance: 12, bladeEdge: 0 }],
    ["whoosh", 160, 420, -1, { startHz: 4800, peakHz: 4200, endHz: 2700, resonance: 12, bladeEdge: 0 }],
  ]),
  theme(
    "explosion",
    "激光 光束 能量炮 枪声 开枪 子弹 机甲 laser beam gunshot gun",
    "能量骤放，尾迹扫过",
    "dry",
    "sci-fi energy shot with a fast falling sweep",
    [
      ["electric_arc", 300, 0, 0, { mode: "crack", intensity: 1.4 }],
      ["sub_boom", 260, 0, -4, { startHz: 560, endHz: 70, dropSec: 0.07, punch: 1.3 }],
      ["whoosh", 380, 20, -7, { startHz: 5200, peakHz: 6200, endHz: 500, peakPosition: 0.1 }],
    ],
  ),
  theme(
    "other",
    "战鼓 大鼓 鼓声 鼓点 鼓 心跳 drum heartbeat",
    "鼓面一沉，余震收住",
    "hall",
    "deep war drum hit with a short resonant tail",
    [
      ["sub_boom", 620, 0, 0, { startHz: 130, endHz: 70, dropSec: 0.05, punch: 0.7 }],
      ["modal_impact", 160, 0, -9, { material: "wood_block", pitchHz: 286 }],
    ],
    { sample: "战鼓" },
  ),
  theme(
    "other",
    "古琴 古筝 琵琶 琴弦 拨弦 琴声 guqin guzheng pipa string",
    "一弦拨响，余音自然落下",
    "hall",
    "single plucked silk-string note with a natural decay",
    [["bow_string", 1800, 0, 0, { pitchHz: 220, damping: 0.998 }]],
    { sample: "古琴" },
  ),
  theme(
    "magic",
    "治疗 治愈 回血 恢复 圣光 祝福 heal holy bless",
    "柔光上升，暖音托住",
    "hall",
    "warm healing shimmer with soft rising chimes",
    [
      ["magic_shimmer", 1300, 0, 0, { pitchHz: 528, density: 26 }],
      ["bow_string", 900, 0, -14, { pitchHz: 264, damping: 0.996 }],
    ],
    { sample: "治愈" },
  ),
  theme(
    "magic",
    "魔法 法术 灵力 灵气 施法 咒语 蓄力 传送 法阵 护盾 光芒 仙术 magic spell portal charge shield",
    "灵气收拢，微光绽开，余韵散入空中",
    "hall",
    "arcane energy gathering into a luminous release",
    [
      ["whoosh", 700, 0, -4, { peakPosition: 0.8, peakHz: 2600, bladeEdge: 0.05, resonance: 4 }],
      ["magic_shimmer", 1000, 120, 0, { pitchHz: 528, density: 34 }],
    ],
  ),
];

/** For a wish that names nothing known: a soft stroke that fits most moments. */
export const UNKNOWN: Theme = theme(
  "other",
  "",
  "气流轻扫，一声短促落点",
  "tight_room",
  "short clean game sound effect",
  [
    ["whoosh", 380, 0, -3, { peakHz: 2200, bladeEdge: 0 }],
    ["modal_impact", 260, 190, 0, { material: "wood_block", pitchHz: 340, strikeNoise: 0.5 }],
  ],
);

/** How loud a game plays a category as it is, as the highest peak. */
export const PEAKS: Readonly<Record<string, number>> = {
  impact: -1,
  explosion: -3,
  hurt: -6,
  mechanism: -6,
  slash: -8,
  water: -8,
  magic: -10,
  equipment: -10,
  footstep: -10,
  ui: -12,
};
