import { mock, pill, type Panel, type Scene } from "./mock.ts";

const LEFT: Panel = {
  title: "模板与角色",
  badge: "Spine 3.8",
  items: [
    "⚔ 模板库（系统/个人）",
    "🐎 骑乘组合预览",
    "✨ 创建角色（上传参考图）",
    "📁 生成角色库（批量整理）",
    "⚡ 并行任务 1 / 5",
  ],
};
const RIGHT: Panel = {
  title: "精修与验收",
  badge: "零模型",
  items: [
    "🧩 整形象部件编辑",
    "🗡 3步武器握点配置",
    "🎬 添加自定义动作",
    "✓ 一键验收角色",
    "📦 导出角色运行包",
  ],
};

const SCENES: readonly (Scene & { readonly caption?: string })[] = [
  { pointer: [15, 26], lit: { L1: "is-hi" }, caption: "预览原始 Spine 骨架、动作、皮肤与骨骼线" },
  { pointer: [48, 34], lit: { L3: "is-cyan" }, caption: "上传角色参考图 · 可选保留部分模板原件" },
  { pointer: [52, 55] },
  {
    pointer: [82, 42],
    lit: { R1: "is-hi", R2: "is-amber", R3: "is-cyan" },
    caption: "本地精修：拖拽部件 / 标定武器握点 / 自定义动作",
  },
  {
    pointer: [82, 84],
    lit: { R4: "is-hi", R5: "is-hi" },
    caption: "📦 一次导出 Spine 3.8 + Godot 4.3+ + 网页预览",
  },
];

const STAGES = [
  "任务准备",
  "参考分析",
  "美术生成",
  "拆件对齐",
  "生成自检",
  "文件校验",
  "动作校验",
  "文件封存",
  "预览就绪",
];
const CURRENT = 6;

const PIPELINE =
  '<div class="tut-mock-pipeline"><b>9 步全自动角色生成流水线</b><div>' +
  STAGES.map((name, at) => {
    const state = at < CURRENT ? "is-done" : at === CURRENT ? "is-current" : "";
    return `<span class="${state}">0${at + 1} ${name}</span>`;
  }).join("") +
  '</div><progress class="bar" max="100" value="78"></progress></div>';

const figure = (step: number): string =>
  `<svg class="tut-mock-figure${step === 0 || step === 3 ? " is-lime" : ""}" viewBox="0 0 200 190" aria-hidden="true">` +
  '<circle cx="100" cy="38" r="17"/><path d="M100 55v58M100 68 70 96M100 68l32 22M100 113l-20 48M100 113l22 48"/>' +
  '<g class="tut-joints"><circle cx="100" cy="68" r="3.5"/><circle cx="100" cy="113" r="3.5"/><circle cx="70" cy="96" r="3.5"/><circle cx="132" cy="90" r="3.5"/></g>' +
  (step >= 3
    ? '<g class="tut-weapon"><path d="m118 108 52-66"/><circle cx="132" cy="90" r="4"/><circle cx="124" cy="100" r="4"/></g>'
    : "") +
  (step === 3 ? '<rect class="tut-frame" x="74" y="12" width="52" height="50" rx="6"/>' : "") +
  "</svg>";

export function renderSkeletonStep(step: number): string {
  const scene = SCENES[step];
  return mock(scene, LEFT, step === 2 ? PIPELINE : figure(step) + pill(scene?.caption), RIGHT);
}
