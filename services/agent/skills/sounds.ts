import type { Skill } from "../skill.ts";
import { titleOf } from "./title.ts";

type Params = Readonly<Record<string, number | string>>;

/** One voice of a design: a synthesiser with its length, start, level and settings. */
type Voice = readonly [type: string, durationMs: number, startMs: number, gainDb: number, params?: Params];

interface Theme {
  /** The category, as the workshop calls it. */
  readonly category: string;
  readonly words: RegExp;
  readonly idea: string;
  readonly room: string;
  readonly voices: readonly Voice[];
}

const THEMES: readonly Theme[] = [
  {
    category: "ui",
    words: /按钮|点击|界面|确认|取消|弹窗|提示|菜单|button|click|menu|\bui\b/i,
    idea: "清脆玉磬双音作反馈，尾部一点微光",
    room: "dry",
    voices: [
      ["ui_glass", 380, 0, 0, { pitchHz: 980, intervalRatio: 1.5 }],
      ["magic_shimmer", 320, 40, -17, { pitchHz: 1470, density: 10 }],
    ],
  },
  {
    category: "explosion",
    words: /雷|电|闪|thunder|lightning|electric/i,
    idea: "闪电鞭裂先到，低频爆裂跟上，火花散尽收尾",
    room: "canyon",
    voices: [
      ["thunder_blast", 1200, 0, 0, { intensity: 1.2, punch: 1, crackle: 1.2 }],
      ["electric_arc", 520, 0, -6, { mode: "crack" }],
      ["electric_arc", 800, 260, -14, { mode: "tail", intensity: 0.7 }],
    ],
  },
  {
    category: "explosion",
    words: /火|炎|爆|炸|焰|fire|explo|flame/i,
    idea: "气浪推开火焰，低频一沉，余烬噼啪",
    room: "tight_room",
    voices: [
      ["fire_burst", 1100, 0, 0, { intensity: 1.3, crackles: 1 }],
      ["sub_boom", 420, 10, -7, { startHz: 180, endHz: 50 }],
      ["whoosh", 480, 0, -9, { peakHz: 1500, bladeEdge: 0 }],
    ],
  },
  {
    category: "magic",
    words: /冰|霜|雪|寒|ice|frost/i,
    idea: "冰晶骤裂，碎屑上扬，寒气散开",
    room: "tight_room",
    voices: [
      ["modal_impact", 240, 0, 0, { material: "stone_crack", pitchHz: 900, strikeNoise: 1.5 }],
      ["modal_impact", 800, 4, -4, { material: "crystal", pitchHz: 1900, decay: 0.3, strikeNoise: 0.9 }],
      ["magic_shimmer", 900, 130, -14, { pitchHz: 2350, density: 22 }],
      ["wind_ambience", 1000, 60, -20, { centerHz: 2300 }],
    ],
  },
  {
    category: "slash",
    words: /剑|刀|斩|劈|挥|刃|枪|矛|sword|blade|slash|swing/i,
    idea: "破风起手，利刃掠过，一线金属余音",
    room: "tight_room",
    voices: [
      ["whoosh", 360, 0, 0, { peakHz: 4300, bladeEdge: 0.5 }],
      ["modal_impact", 560, 150, -13, { material: "steel_blade", pitchHz: 1450, strikeNoise: 0.05 }],
    ],
  },
  {
    category: "impact",
    words: /命中|打击|重击|撞|拳|砸|格挡|hit|punch|impact|block/i,
    idea: "瞬态贴脸，低频一拳，材质震响收住",
    room: "tight_room",
    voices: [
      ["modal_impact", 90, 0, 0, { material: "stone_crack", pitchHz: 1000, strikeNoise: 1.6 }],
      ["sub_boom", 180, 0, -9, { startHz: 240, endHz: 74, punch: 1.2 }],
      ["modal_impact", 320, 2, -2, { material: "heavy_armor", pitchHz: 270, strikeNoise: 1.2 }],
    ],
  },
  {
    category: "water",
    words: /水|雨|溪|浪|河|海|泉|water|splash|rain/i,
    idea: "水花先溅开，气泡上滑，水雾落定",
    room: "dry",
    voices: [
      ["water_splash", 700, 0, 0, { sprayHz: 3000 }],
      ["water_splash", 420, 180, -8, { sprayHz: 4600 }],
    ],
  },
  {
    category: "water",
    words: /风|氛围|环境|wind|ambien/i,
    idea: "两股气流交错，明暗缓慢起伏",
    room: "hall",
    voices: [
      ["wind_ambience", 3000, 0, 0, { centerHz: 620, lfoHz: 0.5 }],
      ["wind_ambience", 2600, 300, -8, { centerHz: 1500, lfoHz: 0.9 }],
    ],
  },
  {
    category: "footstep",
    words: /脚步|走|跑|落地|跳|step|walk|jump/i,
    idea: "鞋跟触地，重量落下，细砂收尾",
    room: "dry",
    voices: [
      ["modal_impact", 130, 0, 0, { material: "stone_crack", pitchHz: 430, decay: 0.4, strikeNoise: 0.5 }],
      ["modal_impact", 110, 74, -9, { material: "stone_crack", pitchHz: 620, decay: 0.3, strikeNoise: 0.6 }],
      ["sub_boom", 110, 0, -15, { startHz: 150, endHz: 84, punch: 0.3 }],
    ],
  },
  {
    category: "mechanism",
    words: /门|机关|锁|齿轮|宝箱|开关|door|lock|chest|switch/i,
    idea: "卡扣松开，机件咬合，沉实落位",
    room: "tight_room",
    voices: [
      ["modal_impact", 240, 0, -3, { material: "steel_blade", pitchHz: 1500, decay: 0.3 }],
      ["modal_impact", 460, 140, 0, { material: "wood_block", pitchHz: 210 }],
      ["sub_boom", 200, 150, -11, { startHz: 140, endHz: 66, punch: 0.5 }],
    ],
  },
  {
    category: "magic",
    words: /./s, // whatever else is wished for
    idea: "灵气收拢，微光绽开，余韵散入空中",
    room: "hall",
    voices: [
      ["whoosh", 700, 0, -4, { peakPosition: 0.8, peakHz: 2600, bladeEdge: 0.05, resonance: 4 }],
      ["magic_shimmer", 1000, 120, 0, { pitchHz: 528, density: 34 }],
    ],
  },
];

/** A number from 0 to 1 that belongs to a text, so that another wish gives another sound and the same the same. */
export function chanceOf(text: string, salt: number): number {
  let hash = 2166136261 ^ salt;
  for (const character of text) hash = Math.imul(hash ^ (character.codePointAt(0) ?? 0), 16777619);
  return ((hash ^ (hash >>> 13)) >>> 0) / 2 ** 32;
}

const after = (prompt: string, mark: string): string => prompt.slice(prompt.lastIndexOf(mark) + mark.length);

/** Designs layered sounds for the audio workshop. */
export const sounds: Skill = {
  fits: (prompt) => prompt.includes("【可用现代物理建模合成器】"),
  async work(job) {
    const { prompt } = job;
    const wish = after(prompt, "【用户需求】").trim();
    await job.say("我先确定起手、主体与尾音各由哪一层承担。");
    const current = /【当前已有配方[^】]*】\n(.+)\n/.exec(prompt)?.[1];
    return JSON.stringify(
      current ? refine(JSON.parse(current), wish, prompt) : designSound(wish, prompt),
      null,
      2,
    );
  },
};

function themeOf(wish: string): Theme {
  const theme = THEMES.find(({ words }) => words.test(wish));
  if (!theme) throw new Error("no theme");
  return theme;
}

/** A recipe for a wish. `prompt` may offer samples, one a line. */
export function designSound(wish: string, prompt = "") {
  const theme = themeOf(wish);
  const shift = 2 ** ((chanceOf(wish, 1) - 0.5) * 0.6);
  const layers = theme.voices.map(([synthType, durationMs, startMs, gainDb, params = {}], index) => ({
    id: `l${index + 1}`,
    name: NAMES[synthType] ?? synthType,
    kind: "synth",
    synthType,
    durationMs,
    startMs,
    gainDb,
    pan: index === 0 ? 0 : Math.round((chanceOf(wish, index + 7) - 0.5) * 60) / 100,
    fadeInMs: 2,
    fadeOutMs: Math.round(durationMs * 0.25),
    params: Object.fromEntries(
      Object.entries(params).map(([name, value]) => [
        name,
        typeof value === "number" && name.endsWith("Hz") ? Math.round(value * shift) : value,
      ]),
    ),
  }));
  return {
    notes: `${theme.idea}。`,
    recipe: {
      name: titleOf(wish, 12) || "新音效",
      category: theme.category,
      description: `${theme.idea}，用于「${wish.slice(0, 60)}」`,
      master: { roomType: theme.room, reverbWet: theme.room === "dry" ? 0 : 0.07, reverbDecay: 0.5 },
      layers: [...layers, ...sampleFor(prompt, wish, theme.category)],
    },
  };
}

const NAMES: Readonly<Record<string, string>> = {
  whoosh: "气流",
  modal_impact: "材质共振",
  sub_boom: "低频",
  fire_burst: "火焰",
  magic_shimmer: "微光",
  electric_arc: "电弧",
  thunder_blast: "雷击",
  water_splash: "水花",
  wind_ambience: "风息",
  ui_glass: "玉磬",
};

interface Sample {
  readonly id: string;
  readonly name: string;
  readonly category: string;
}

/** The samples that the workshop offers, one a line. */
const samplesIn = (prompt: string): Sample[] =>
  [...prompt.matchAll(/^([a-z0-9-]+) \| (.+) \| ([\w-]+) \| [\d.]+s$/gm)].map(
    ([, id = "", name = "", category = ""]) => ({ id, name, category }),
  );

/** A sample of the same category for texture, when the workshop offers one. */
function sampleFor(prompt: string, wish: string, category: string) {
  const offered = samplesIn(prompt).filter((sample) => sample.category === category);
  const sample = offered[Math.floor(chanceOf(wish, 3) * offered.length)];
  if (!sample) return [];
  const fx = { highpassHz: 400, reverbSend: 0.1 };
  return [
    { id: "texture", name: sample.name, kind: "sample", sampleId: sample.id, startMs: 10, gainDb: -8, fx },
  ];
}

interface Layer {
  readonly kind?: string;
  readonly gainDb?: number;
  readonly durationMs?: number;
  readonly pitchSemitones?: number;
  readonly fx?: Readonly<Record<string, number>>;
  readonly params?: Params;
}

interface Recipe {
  readonly master?: Readonly<Record<string, unknown>>;
  readonly layers?: readonly Layer[];
}

interface Move {
  readonly words: RegExp;
  readonly done: string;
  readonly semitones?: number;
  readonly length?: number;
  readonly fx?: Readonly<Record<string, number>>;
  readonly master?: Readonly<Record<string, unknown>>;
}

/** What a wish for another sound can speak of. */
const MOVES: readonly Move[] = [
  {
    words: /低|沉|厚|重|闷|deep|low|heav|dark/i,
    done: "压低了音色",
    semitones: -7,
    fx: { lowpassHz: 1800, highpassHz: 0 },
  },
  {
    words: /亮|尖|高|脆|锐|bright|sharp|crisp/i,
    done: "提亮了音色",
    semitones: 5,
    fx: { highpassHz: 500, lowpassHz: 0 },
  },
  { words: /短|干脆|利落|short|tight/i, done: "收短了声音", length: 0.6 },
  { words: /长|悠|long/i, done: "拉长了声音", length: 1.6 },
  {
    words: /空旷|混响|远|空灵|space|reverb|far/i,
    done: "放进了更大的空间",
    master: { roomType: "hall", reverbWet: 0.28 },
  },
  { words: /干声|贴近|更近|dry|close/i, done: "收掉了混响", master: { roomType: "dry", reverbWet: 0 } },
];

/** Moves what the wish speaks of, or adds the layer that it asks for, and leaves the rest alone. */
function refine(recipe: Recipe, wish: string, prompt: string) {
  const layers = recipe.layers ?? [];
  const [, more] = /(?:加|添|叠)[上入]?一?[层个声](.+)/.exec(wish) ?? [];
  if (more) {
    const layer = layerFor(prompt, more, layers.length + 1);
    return {
      notes: `加了一层「${layer.name}」，其余图层不变。`,
      recipe: { ...recipe, layers: [...layers, layer] },
    };
  }
  const moves = MOVES.filter(({ words }) => words.test(wish));
  const asked = moves.length > 0 ? moves : MOVES.slice(1, 2);
  // The first layer strikes, the others carry what follows.
  const tailOnly = /尾|余音|余韵|tail/i.test(wish) && layers.length > 1;
  return {
    notes: `${tailOnly ? "只动了尾音：" : ""}${asked.map(({ done }) => done).join("，")}。`,
    recipe: {
      ...recipe,
      master: Object.assign({}, recipe.master, ...asked.map(({ master }) => master)),
      layers: layers.map((layer, index) => {
        if (tailOnly && index === 0) return layer;
        const next = asked.reduce(moved, layer);
        return tailOnly ? { ...next, gainDb: (next.gainDb ?? 0) + 5 } : next; // else hardly anybody hears it
      }),
    },
  };
}

function moved(layer: Layer, { semitones = 0, length = 1, fx }: Move): Layer {
  const ratio = 2 ** (semitones / 12);
  const params = Object.entries(layer.params ?? {}).map(([name, value]) => [
    name,
    typeof value === "number" && name.endsWith("Hz") ? Math.round(value * ratio) : value,
  ]);
  return {
    ...layer,
    fx: { ...layer.fx, ...fx },
    ...(layer.durationMs && { durationMs: Math.round(layer.durationMs * length) }),
    ...(layer.kind === "sample"
      ? { pitchSemitones: (layer.pitchSemitones ?? 0) + semitones }
      : { params: Object.fromEntries(params) }),
  };
}

/** One more layer: the offered sample whose name says most of what is asked, or a voice that fits it. */
function layerFor(prompt: string, what: string, number: number) {
  const common = { id: `added-${number}`, startMs: 60, gainDb: -5 };
  const told = ({ name }: Sample) =>
    [...new Set(what)].filter((character) => name.includes(character)).length;
  const [best] = samplesIn(prompt).sort((one, other) => told(other) - told(one));
  if (best && told(best) > 0)
    return { ...common, name: best.name, kind: "sample", sampleId: best.id, fx: { reverbSend: 0.1 } };
  const [synthType, durationMs, , , params = {}] = themeOf(what).voices[0] ?? ["whoosh", 400, 0, 0];
  return { ...common, name: NAMES[synthType] ?? synthType, kind: "synth", synthType, durationMs, params };
}
