import { mock, type Panel, type Scene } from "./mock.ts";

const LEFT: Panel = {
  title: "音频空间",
  badge: "48kHz",
  items: ["◈ 音效成品库", "♫ 背景音乐 BGM", "⚡ 模板精修台 PRO", "◉ 380+ CC0 模板库", "⊞ 自定义分类/标签"],
};
const RIGHT: Panel = {
  title: "合成与产出",
  badge: "DSP",
  items: [
    "🎹 11种物理合成器",
    "🎲 一键 4 组防疲劳变体",
    "🖼 以图生乐 / 18种乐器",
    "📦 导出 48kHz WAV",
    "🔗 同步至 UI/动作工坊",
  ],
};

const SCENES: readonly (Scene & { readonly layers?: readonly string[] })[] = [
  { pointer: [15, 25], lit: { L1: "is-amber", L4: "is-hi" } },
  { pointer: [48, 36], lit: { R1: "is-hi" }, layers: ["is-hi", "is-amber"] },
  { pointer: [52, 62], lit: { R2: "is-amber" }, layers: ["", "", "is-cyan"] },
  { pointer: [80, 40], lit: { L2: "is-cyan", L3: "is-hi", R3: "is-cyan" } },
  { pointer: [82, 84], lit: { R4: "is-hi", R5: "is-hi" } },
];

/** In percent of the band. */
const BARS = [26, 48, 72, 95, 64, 88, 100, 74, 52, 82, 92, 60, 44, 70, 86, 54, 38, 62, 42, 24];
const LAYERS = ["层1: 破空气浪 Whoosh", "层2: 钢刃物理共振", "层3: 竹院空间混响"];

function band(step: number): string {
  const mastering = step === 3;
  const title = mastering ? "⚡ 模板精修 · A/B 原声与母带对比" : "🎵 多轨物理合成 + 真实拟音叠层";
  const bars = BARS.map(
    (height, at) =>
      `<i data-height="${height}" data-period="${700 + (at % 5) * 160}" data-delay="${at * 50}"></i>`,
  );
  const layers = LAYERS.map((name, at) => `<span class="${SCENES[step]?.layers?.[at] ?? ""}">${name}</span>`);
  return (
    `<div class="tut-mock-sound-head"><b>${title}</b><span>48kHz · -1.2 dBFS</span></div>` +
    `<div class="tut-mock-wave${mastering ? " is-cool" : ""}">${bars.join("")}</div>` +
    `<div class="tut-mock-layers">${layers.join("")}</div>`
  );
}

export const renderAudioStep = (step: number): string => mock(SCENES[step], LEFT, band(step), RIGHT);
