"use strict";
// The showcase sounds that every account has, and the choice of a sample that fits what was asked for.

/** @typedef {{ id: string, name: string, category?: string, tags?: readonly string[] }} Sample */

/** @param {string} text */
const words = (text) =>
  text
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length > 0);

/** The sample whose id, name and tags share most with the keywords; earlier keywords count more.
 * @template {Sample} S
 * @param {readonly S[]} samples @param {readonly string[]} keywords @param {string} [fallbackCategory]
 * @returns {S | undefined} */
function pickSample(samples, keywords, fallbackCategory) {
  const wanted = keywords.map((keyword) => ({
    whole: keyword.toLowerCase().trim(),
    words: words(keyword),
  }));
  let best = { score: 0, sample: /** @type {S | undefined} */ (undefined) };
  for (const sample of samples) {
    const text = `${sample.id} ${sample.name} ${(sample.tags ?? []).join(" ")}`.toLowerCase();
    const own = new Set(words(text));
    const score = wanted.reduce((sum, { whole, words: parts }, index) => {
      const shared = parts.filter((part) => own.has(part)).length / Math.max(1, parts.length);
      return sum + ((whole !== "" && text.includes(whole) ? 1.5 : 0) + shared) / (index + 1);
    }, 0);
    if (score > best.score) best = { score, sample };
  }
  return best.sample ?? samples.find((sample) => sample.category === fallbackCategory) ?? samples[0];
}

/** @param {number} startMs @param {number} gainDb @param {object} [more] */
const common = (startMs, gainDb, more = {}) => {
  const { fx, ...fields } = /** @type {{ fx?: object }} */ (more);
  const effects = {
    highpassHz: 0,
    lowpassHz: 0,
    drive: 0,
    delayMs: 140,
    delayFeedback: 0.3,
    delayMix: 0,
    reverbSend: 0.25,
    ...fx,
  };
  const base = {
    startMs,
    gainDb,
    pan: 0,
    fadeInMs: 2,
    fadeOutMs: 60,
    reverse: false,
    muted: false,
    solo: false,
  };
  return { ...base, ...fields, fx: effects };
};

/** @param {string} name @param {string} synthType @param {number} durationMs @param {object} params @param {number} startMs
 * @param {number} gainDb @param {object} [more] */
const synth = (name, synthType, durationMs, params, startMs, gainDb, more) => ({
  name,
  kind: "synth",
  ...common(startMs, gainDb, more),
  synthType,
  durationMs,
  params,
});

/** @param {string} name @param {string} sampleId @param {number} startMs @param {number} gainDb @param {object} [more] */
const sample = (name, sampleId, startMs, gainDb, more) => ({
  name,
  kind: "sample",
  ...common(startMs, gainDb, more),
  sampleId,
  trimStartMs: 0,
  trimEndMs: 0,
  pitchSemitones: 0,
  speed: 1,
});

/** The peak says how loud a game plays it: a hit over steps, steps over buttons.
 * @param {number} targetPeakDb */
const room = (
  targetPeakDb,
  roomType = "tight_room",
  reverbWet = 0.06,
  reverbDecay = 0.4,
  compression = 0.28,
) => ({
  roomType,
  reverbWet,
  reverbDecay,
  compression,
  warmth: 0.12,
  targetPeakDb,
});

const SHOWCASE = [
  {
    id: "demo-sfx-slash",
    name: "流光剑斩",
    category: "slash",
    description: "快剑横斩：破风、刃鸣与一线金属余音",
    master: room(-9),
    layers: [
      synth(
        "破风",
        "whoosh",
        380,
        {
          startHz: 260,
          peakHz: 4600,
          endHz: 380,
          peakPosition: 0.42,
          resonance: 2.2,
          bladeEdge: 0.5,
          panSweep: 0.6,
        },
        0,
        0,
      ),
      synth(
        "刃鸣",
        "modal_impact",
        620,
        { material: "steel_blade", pitchHz: 1480, decay: 0.8, brightness: 1.1, strikeNoise: 0.1 },
        140,
        -11,
        { fadeInMs: 14, fadeOutMs: 320 },
      ),
      sample("利刃质感", "slash-katana", 20, -6, { pan: 0.1, fx: { highpassHz: 900 } }),
    ],
  },
  {
    id: "demo-sfx-hit",
    name: "重击命中",
    category: "impact",
    description: "拳脚与钝器的扎实命中，低频干净收住",
    master: room(-1, "tight_room", 0.05, 0.3, 0.4),
    layers: [
      synth(
        "脆裂瞬态",
        "modal_impact",
        90,
        { material: "stone_crack", pitchHz: 980, decay: 0.5, brightness: 1.2, strikeNoise: 1.6 },
        0,
        0,
        { fx: { highpassHz: 700, drive: 0.25 } },
      ),
      synth("低频冲击", "sub_boom", 180, { startHz: 240, endHz: 72, dropSec: 0.05, punch: 1.3 }, 0, -9, {
        fx: { highpassHz: 58 },
      }),
      synth(
        "甲片震响",
        "modal_impact",
        320,
        { material: "heavy_armor", pitchHz: 260, decay: 0.5, brightness: 1.1, strikeNoise: 1.2 },
        2,
        -2,
        { fx: { highpassHz: 220 } },
      ),
      sample("拳击瞬态", "impact-punch-heavy", 0, -1, { fx: { highpassHz: 150, drive: 0.2 } }),
    ],
  },
  {
    id: "demo-sfx-step",
    name: "石板轻步",
    category: "footstep",
    description: "靴底落在石板上的一步，带一点砂粒",
    master: room(-9, "tight_room", 0.03, 0.22, 0.2),
    layers: [
      synth(
        "鞋跟",
        "modal_impact",
        120,
        { material: "stone_crack", pitchHz: 430, decay: 0.4, brightness: 0.6, strikeNoise: 0.45 },
        0,
        -1,
        { fx: { highpassHz: 140, lowpassHz: 6500 } },
      ),
      synth(
        "前掌",
        "modal_impact",
        110,
        { material: "stone_crack", pitchHz: 620, decay: 0.3, brightness: 0.5, strikeNoise: 0.6 },
        74,
        -9,
        { fx: { highpassHz: 260, lowpassHz: 7500 } },
      ),
      synth("落脚重量", "sub_boom", 110, { startHz: 150, endHz: 82, dropSec: 0.03, punch: 0.35 }, 0, -15, {
        fx: { highpassHz: 75 },
      }),
      sample("砂粒", "footstep-gravel-a", 16, -6, { fx: { highpassHz: 500 } }),
    ],
  },
  {
    id: "demo-sfx-charge",
    name: "灵力蓄势",
    category: "magic",
    description: "灵气向掌心收拢，结尾一点微光",
    master: room(-12, "hall", 0.12, 0.9, 0.12),
    layers: [
      synth(
        "气流收拢",
        "whoosh",
        1250,
        {
          startHz: 130,
          peakHz: 3000,
          endHz: 900,
          peakPosition: 0.9,
          resonance: 4,
          bladeEdge: 0.1,
          panSweep: -0.4,
        },
        0,
        -1,
        { fadeInMs: 300, fadeOutMs: 90 },
      ),
      synth("灵力汇聚", "magic_shimmer", 1180, { pitchHz: 528, density: 40 }, 0, -5, {
        reverse: true,
        fadeInMs: 300,
        fadeOutMs: 20,
      }),
      synth("能量低鸣", "wind_ambience", 1250, { centerHz: 260, lfoHz: 5 }, 0, -12, {
        fadeInMs: 700,
        fadeOutMs: 120,
      }),
      synth("掌心微光", "magic_shimmer", 900, { pitchHz: 1056, density: 28 }, 1150, -8, { fadeOutMs: 500 }),
    ],
  },
  {
    id: "demo-sfx-thunder",
    name: "九天惊雷",
    category: "explosion",
    description: "贴耳的鞭裂、紧实的低频与散落的电火花",
    master: room(-4, "canyon", 0.06, 1.1, 0.35),
    layers: [
      synth("雷击主体", "thunder_blast", 1700, { intensity: 1.2, punch: 1.1, crackle: 1.1 }, 0, 0, {
        fadeOutMs: 800,
      }),
      synth("电弧劈裂", "electric_arc", 560, { intensity: 1.2, mode: "crack" }, 0, -6, { pan: -0.2 }),
      synth("残余火花", "electric_arc", 900, { intensity: 0.8, mode: "tail" }, 320, -14, {
        pan: 0.35,
        fadeOutMs: 300,
      }),
    ],
  },
  {
    id: "demo-sfx-frost",
    name: "寒霜凝裂",
    category: "magic",
    description: "冰晶迸裂，碎屑落下，寒气散开",
    master: room(-7, "tight_room", 0.12, 0.8, 0.18),
    layers: [
      synth(
        "裂响",
        "modal_impact",
        260,
        { material: "stone_crack", pitchHz: 900, decay: 0.7, brightness: 1.2, strikeNoise: 1.5 },
        0,
        0,
        { fx: { highpassHz: 260, drive: 0.2 } },
      ),
      synth(
        "冰晶",
        "modal_impact",
        800,
        { material: "crystal", pitchHz: 1900, decay: 0.3, brightness: 1, strikeNoise: 0.9 },
        4,
        -4,
        { fadeOutMs: 500 },
      ),
      sample("碎屑", "magic-ice-shatter", 70, -13, { pan: 0.2, fadeOutMs: 600, fx: { highpassHz: 1500 } }),
      synth("落屑", "magic_shimmer", 1000, { pitchHz: 2350, density: 22 }, 130, -15, {
        pan: -0.2,
        fadeOutMs: 600,
        fx: { highpassHz: 1800 },
      }),
      synth("寒气", "wind_ambience", 1100, { centerHz: 2300, lfoHz: 1.5 }, 60, -20),
    ],
  },
  {
    id: "demo-sfx-ui",
    name: "玉磬确认",
    category: "ui",
    description: "两声清脆的玉磬，用于确认与选中",
    master: room(-12, "dry", 0, 0.2, 0.1),
    layers: [
      synth("玉磬", "ui_glass", 420, { pitchHz: 960, intervalRatio: 1.5, secondTapSec: 0.062 }, 0, 0, {
        fadeOutMs: 160,
      }),
      synth("微光", "magic_shimmer", 340, { pitchHz: 1440, density: 9 }, 50, -19, { fadeOutMs: 180 }),
    ],
  },
];

/** The showcase as complete recipes. A sample that the library lacks leaves its layer out.
 * @param {readonly Sample[]} samples */
function buildPresets(samples) {
  const known = new Map((samples ?? []).map((entry) => [entry.id, entry.name]));
  return SHOWCASE.map(({ layers, ...recipe }) => ({
    ...recipe,
    tags: [],
    layers: layers.flatMap((layer, index) => {
      const placed = { id: `layer-${index + 1}`, ...layer };
      if (!("sampleId" in layer)) return [placed];
      const sampleName = known.get(layer.sampleId);
      return sampleName === undefined ? [] : [{ ...placed, sampleName }];
    }),
  }));
}

module.exports = { buildPresets, pickSample };
