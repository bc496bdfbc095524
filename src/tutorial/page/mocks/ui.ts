import { mock, type Panel, type Scene } from "./mock.ts";

const LEFT: Panel = {
  title: "页面与级联",
  badge: "10页",
  items: [
    "🏠 主城大厅 (主界面)",
    "↳ 背包仓库 (弹窗子页)",
    "↳ 角色养成 (级联跳转)",
    "↳ 商城祈愿 (同风格)",
    "🗺 已同步地图画风",
  ],
};
const RIGHT: Panel = {
  title: "精修与联动",
  badge: "原子拆",
  items: [
    "✦ 单图标重绘/变体",
    "🧹 去字/原子级细拆",
    "✨ 挂载特效 & 音效",
    "▶ 实时交互试玩",
    "📦 导出 Godot 4.3+",
  ],
};

const SCENES: readonly (Scene & { readonly middle?: string })[] = [
  { pointer: [15, 28], lit: { L1: "is-cyan" }, middle: "40套布局骨架 × 31套一键画风预设" },
  { pointer: [46, 36], lit: { L2: "is-hi", L3: "is-hi" }, middle: "4步向导：确认主图 → 锁风格生成级联子页" },
  {
    pointer: [54, 54],
    lit: { R1: "is-hi", R2: "is-amber" },
    middle: "✂ 智能拆件：底板/图标/按钮/可编辑文字分离",
  },
  { pointer: [82, 44], lit: { R3: "is-cyan", R4: "is-hi" } },
  { pointer: [82, 84], lit: { R5: "is-hi" }, middle: "📦 导出 Godot 4.3+ 全页面 .tscn + 导航脚本" },
];

const POPUP =
  '<div class="tut-mock-popup"><div><b>🎒 行囊背包 · 交互试玩弹润过场</b><span>✕</span></div>' +
  '<div class="tut-slots"><i>⚔</i><i>🛡</i><i>🧪</i><i>📜</i></div><p>✨ 已触发悬停特效 + 🔊 玉磬点击音效</p></div>';

function screen(step: number): string {
  const buttons = ["角色", "背包", "商城", "任务", "设置"].map(
    (name) => `<span class="${name === "背包" && step >= 2 ? "is-hi" : ""}">${name}</span>`,
  );
  return (
    `<div class="tut-mock-game"><div class="tut-top"><span class="tut-player${step === 2 ? " is-lifted" : ""}">` +
    "👤 Lv.60 凌云剑客</span><span>🪙 128,400</span><span>💎 6,850</span></div>" +
    `<div class="tut-middle">${SCENES[step]?.middle ?? ""}</div><div class="tut-nav">${buttons.join("")}</div>` +
    `${step === 3 ? POPUP : ""}</div>`
  );
}

export const renderUiStep = (step: number): string => mock(SCENES[step], LEFT, screen(step), RIGHT);
