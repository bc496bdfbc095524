import { mock, pill, type Panel, type Scene } from "./mock.ts";

const LEFT: Panel = {
  title: "地图工具",
  badge: "2D/3D",
  items: [
    "✦ 生成地图 (6大类型)",
    "🖌 无限地形 / 3D雕刻",
    "⬌ 八向无限扩图",
    "♣ 摆件库 / 4向动态",
    "▶ WASD 试玩跑图",
  ],
};
const RIGHT: Panel = {
  title: "光影与导出",
  badge: "HD-2D",
  items: [
    "⛰ 升维 3D / 动态水面",
    "◐ 6套全局实时阴影",
    "🌦 昼夜 0-24h + 5种天气",
    "🩺 地图可玩性体检",
    "📦 导出 Godot / 主题包",
  ],
};

const SCENES: readonly (Scene & { readonly caption: string })[] = [
  { pointer: [14, 28], lit: { L1: "is-cyan" }, caption: "31套画风预设 · 支持参考 UI 工坊设计图" },
  {
    pointer: [46, 38],
    lit: { L2: "is-hi", R1: "is-hi" },
    caption: "TileMap 接壤平滑过渡 · 一键升维 HD-2D 3D地形",
  },
  {
    pointer: [56, 58],
    lit: { L3: "is-amber", L4: "is-hi", R2: "is-amber", R3: "is-cyan" },
    caption: "八向无接缝扩图 + 局部重绘 + 全局实时阴影",
  },
  {
    pointer: [82, 42],
    lit: { L5: "is-cyan", R4: "is-hi" },
    caption: "地图体检 + 碰撞/单向平台/传送门实机跑图",
  },
  { pointer: [82, 84], lit: { R5: "is-hi" }, caption: "📦 导出 Godot 4.3+ 所见即所得包 / 高清全景图" },
];

/** Row by row: what stands on the tile and from which step on. */
const TILES = [
  ["🌲", 1],
  ["🏯", 0],
  ["⛰", 2],
  ["🏮", 2],
  ["🌊", 0],
  ["🌉", 2],
] as const;

function board(step: number): string {
  const tiles = TILES.map(([sign, from], at) => {
    const solid = from === 0 || step >= 2;
    const kind = `${solid ? "is-solid" : ""}${sign === "🌊" ? " is-water" : ""}`;
    return `<span class="${kind}" data-tile="${at}">${step >= from ? sign : "＋"}</span>`;
  });
  return (
    `<div class="tut-mock-board">${tiles.join("")}` +
    `${step === 3 ? '<b class="tut-runner">🏃 WASD 试玩中</b>' : ""}${pill(SCENES[step]?.caption)}</div>`
  );
}

export const renderMapStep = (step: number): string => mock(SCENES[step], LEFT, board(step), RIGHT);
