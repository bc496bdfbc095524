import { AUDIO_CATEGORY_LABELS } from "../../common/model/sound-categories.ts";

/** What a recipe may use and how sounds are sorted: fixed tables that the page shows and the agent is told. */

export interface Named {
  readonly id: string;
  readonly name: string;
}

export interface SynthEntry extends Named {
  readonly description: string;
  readonly defaults: { readonly durationMs: number; readonly params: Readonly<Record<string, unknown>> };
}

const synth = (
  id: string,
  name: string,
  description: string,
  durationMs: number,
  params: Readonly<Record<string, unknown>>,
): SynthEntry => ({ id, name, description, defaults: { durationMs, params } });

export const SYNTH_CATALOG: readonly SynthEntry[] = [
  synth("whoosh", "破空气浪 Whoosh", "立体声动态扫频气浪与多普勒声像", 440, {
    startHz: 240,
    peakHz: 3200,
    endHz: 300,
    peakPosition: 0.4,
    resonance: 2.1,
    bladeEdge: 0.3,
    panSweep: 0.65,
  }),
  synth("modal_impact", "物理模态共振", "钢刃、重甲、冰晶、青铜钟、木石真实物理共振", 520, {
    material: "steel_blade",
    pitchHz: 780,
    decay: 0.8,
    brightness: 0.9,
    strikeNoise: 0.4,
  }),
  synth("sub_boom", "电影次低音重击", "指数扫频低频冲击波与瞬态拳感", 560, {
    startHz: 185,
    endHz: 35,
    dropSec: 0.13,
    punch: 0.85,
  }),
  synth("fire_burst", "火焰爆燃粒子", "多频段火浪咆哮叠加随机火星噼啪", 720, {
    intensity: 0.95,
    crackles: 0.85,
  }),
  synth("magic_shimmer", "仙侠晶石微光", "多和声颗粒云与宽声场闪烁粒子", 780, { pitchHz: 528, density: 32 }),
  synth(
    "electric_arc",
    "高压电弧噼啪",
    "干脆清冽的 2.5~14kHz 高压电弧起手/放电/火花（支持 buildup/crack/tail 模式）",
    720,
    { intensity: 1.15, mode: "crack" },
  ),
  synth(
    "thunder_blast",
    "雷电爆炸主冲击",
    "干脆贴耳的闪电鞭裂 + 紧实低频爆裂 + 高频电火花，无发糊混响",
    1200,
    {
      intensity: 1.2,
      punch: 1.1,
      crackle: 1.15,
    },
  ),
  synth("water_splash", "水花气泡飞溅", "物理气泡上滑脉冲群与水雾飞溅", 520, { sprayHz: 3400 }),
  synth("bow_string", "物理波导拨弦", "Karplus-Strong 弓弦/古琴/剑意张力", 650, {
    pitchHz: 261.6,
    damping: 0.995,
  }),
  synth("wind_ambience", "氛围气流低鸣", "双调制立体声风息与能量背景", 880, { centerHz: 620, lfoHz: 1.2 }),
  synth("ui_glass", "现代玉磬交互音", "清脆玻璃/玉石微交互，绝非 8 位哔哔声", 360, {
    pitchHz: 960,
    intervalRatio: 1.5,
    secondTapSec: 0.055,
  }),
];

const named = (rows: Readonly<Record<string, string>>): readonly Named[] =>
  Object.entries(rows).map(([id, name]) => ({ id, name }));

export const ROOM_CATALOG = named({
  dry: "干声无混响",
  tight_room: "紧凑室内",
  bamboo_courtyard: "竹院室外",
  metal_chamber: "金铁密室",
  hall: "宽阔殿堂",
  canyon: "回响峡谷",
  cavern: "寒渊洞窟",
});

/** `all` stands for every category in a listing and is never a sound's own. */
export const CATEGORY_CATALOG = named({
  all: "全部分类",
  ...AUDIO_CATEGORY_LABELS,
});

export const BUILTIN_CATEGORY_IDS: ReadonlySet<string> = new Set(CATEGORY_CATALOG.map(({ id }) => id));

export const DEFAULT_AUDIO_TAGS: readonly string[] = [
  "斩击",
  "命中",
  "雷电",
  "冰霜",
  "魔法",
  "机关",
  "受击",
  "脚步",
  "连招",
  "交互",
];

/** Tags of showcase sounds that nobody has tagged yet. */
export const BUILTIN_DEFAULT_TAGS: Readonly<Record<string, readonly string[]>> = {
  "demo-sfx-slash": ["刀剑", "连招"],
  "demo-sfx-hit": ["打击", "连招"],
  "demo-sfx-step": ["脚步"],
  "demo-sfx-charge": ["法术"],
  "demo-sfx-thunder": ["雷电"],
  "demo-sfx-frost": ["冰霜"],
  "demo-sfx-ui": ["交互"],
};

/** The instruments of every score; the core's own catalogue may add to them. */
export const BASE_VALID_INSTRUMENTS: readonly string[] = (
  "piano epiano guzheng dizi strings cello acoustic_guitar brass synth_lead warm_pad bass drums taiko kalimba pipa " +
  "harp flute xiao erhu fiddle slow_strings brass_section choir timpani woodblock pad bell chime sub_bass percussion"
).split(" ");
