import { mock, pill, type Panel, type Scene } from "./mock.ts";

const LEFT: Panel = {
  title: "特效分类",
  badge: "12类",
  items: [
    "✦ 斩击 / 剑气",
    "✦ 魔法（9元素）",
    "✦ 法阵 / 光环",
    "✦ 状态与增益",
    "✦ 龙形 / 翅膀 / 弹道",
    "✨ 抽卡：1 / 5 / 10连",
  ],
};

const right = (speed: string, hue: string, glow: string): Panel => ({
  title: "参数与导出",
  badge: "实时",
  items: [
    ["播放速度：", speed],
    ["色相偏移：", hue],
    ["泛光强度：", glow],
    "✓ 1× 播放复审确认",
    "📦 下载素材包 (.zip)",
  ],
});
const PLAIN = right("1.00×", "0°", "80%");
const TUNED = right("1.35×", "+95°", "180%");

const SCENES: readonly (Scene & { readonly caption?: string })[] = [
  { pointer: [14, 28], lit: { L1: "is-amber" }, caption: "选择特效方向与表现形式" },
  { pointer: [46, 36], lit: { L6: "is-hi" } },
  { pointer: [52, 52], lit: { R4: "is-amber" }, caption: "▶ 实时图集播放 · 60 FPS · 支持5种背景色板" },
  {
    pointer: [82, 46],
    lit: { R1: "is-hi", R2: "is-hi", R3: "is-cyan" },
    caption: "⚡ 泛光 Bloom + 色相/饱和/倍速实时生效",
  },
  { pointer: [82, 82], lit: { R5: "is-hi" }, caption: "📦 已打包 Godot 2D + 离线网页 + 参数 JSON" },
];

const PROMPT =
  '<div class="tut-mock-prompt"><b>✦ 批量抽卡 · 提示词精修</b>' +
  "<p>青金色横斩剑气，带残影拖尾与火花粒子，单次完整过程</p>" +
  "<div><span>✓ 帮我完善描述</span><span>📎 参考图(最多4张)</span><span>生成 5 个特效 →</span></div></div>";

const slash = (tuned: boolean): string =>
  `<svg class="tut-mock-slash${tuned ? " is-tuned" : ""}" viewBox="0 0 240 180" aria-hidden="true">` +
  '<defs><linearGradient id="tut-slash" x1="0" y1="1" x2="1" y2="0"><stop offset="0" stop-color="#ef9a3c"/>' +
  '<stop offset=".55" stop-color="#ffdf9e"/><stop offset="1" stop-color="#43cdb0"/></linearGradient></defs>' +
  '<circle class="tut-guide" cx="120" cy="92" r="66"/>' +
  '<path class="tut-arc" d="M48 128C56 56 128 18 196 52" stroke="url(#tut-slash)"/>' +
  '<path class="tut-arc tut-thin" d="M62 136c10-62 72-94 130-72"/>' +
  '<circle class="tut-spark" cx="196" cy="52" r="5"/><circle class="tut-spark" cx="168" cy="34" r="3"/>' +
  '<circle class="tut-spark" cx="208" cy="78" r="3.5"/></svg>';

export function renderEffectsStep(step: number): string {
  const scene = SCENES[step];
  const centre = step === 1 ? PROMPT : slash(step === 3) + pill(scene?.caption);
  return mock(scene, LEFT, centre, step === 3 ? TUNED : PLAIN);
}
