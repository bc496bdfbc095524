import { mock, type Panel, type Scene } from "./mock.ts";

const LEFT: Panel = {
  title: "跨工坊素材",
  badge: "4类",
  items: [
    "🧍 角色 / 木人桩",
    "✨ 特效工坊图集",
    "🔊 音频工坊配音",
    "🖼 竹院/赤枫/月祠背景",
    "⌨ 按键绑定 (A-Z/0-9)",
  ],
};
const RIGHT: Panel = {
  title: "受击与导出",
  badge: "30 FPS",
  items: [
    "💥 闪白 / 抖动 / 后仰",
    "⏸ 顿帧停顿 + 飘字扣血",
    "🎞 缓存播放流畅预合成",
    "📦 导出 Godot 对战包",
    "🌐 附带离线网页试玩",
  ],
};

const SCENES: readonly Scene[] = [
  { pointer: [14, 32], lit: { L1: "is-hi", L2: "is-amber", L3: "is-cyan" } },
  { pointer: [44, 40] },
  { pointer: [52, 78], lit: { R1: "is-amber", R2: "is-amber" } },
  { pointer: [76, 36], lit: { L5: "is-hi", R3: "is-cyan" } },
  { pointer: [85, 82], lit: { R4: "is-hi", R5: "is-hi" } },
];

const TRACKS = [
  ["character", "角色轨"],
  ["effect", "特效轨"],
  ["hit", "受击轨"],
  ["audio", "音频轨"],
] as const;

const TIMELINE =
  '<div class="tut-mock-timeline">' +
  TRACKS.map(([id, name]) => `<div><span>${name}</span><i class="tut-clip-${id}"></i></div>`).join("") +
  '<div class="tut-mock-time"><i></i></div></div>';

const stage = (step: number): string =>
  `<div class="tut-mock-stage${step >= 1 ? " is-near" : ""}${step >= 2 ? " is-hit" : ""}">` +
  '<span class="tut-fighter">⚔</span>' +
  (step >= 2 ? '<i class="tut-streak"></i>' : "") +
  `<span class="tut-dummy">🪵</span>${step >= 2 ? '<b class="tut-damage">-120 HP</b>' : ""}</div>`;

export const renderActionStep = (step: number): string =>
  mock(SCENES[step], LEFT, stage(step) + TIMELINE, RIGHT);
