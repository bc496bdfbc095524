import { html, nothing, type TemplateResult } from "lit-html";
import type { Role } from "./store.ts";

export const STEPS = [
  ["prepare", "任务准备"],
  ["reference", "参考分析"],
  ["art", "美术生成"],
  ["parts", "拆件对齐"],
  ["self_check", "生成自检"],
  ["files", "文件校验"],
  ["motion", "动作校验"],
  ["seal", "文件封存"],
  ["preview", "预览就绪"],
] as const;

export const HINTS: Readonly<Record<string, string>> = {
  prepare: "保存参考图、名称与外形要求。",
  reference: "本机 AI 读取参考图，决定肤色、发型、服装与武器。",
  art: "按定好的外形绘制每个部件。",
  parts: "把部件放到骨骼的关节上。",
  self_check: "检查部件是否齐全、轮廓是否完整。",
  files: "逐个核对生成的文件。",
  motion: "逐个播放动作，确定画面范围。",
  seal: "封存文件，防止之后被意外改动。",
  preview: "等待你确认外观。",
};

/** How far a character is. */
export function progress(role: Role): TemplateResult {
  const at = STEPS.findIndex(([id]) => id === role.generationProgress.step);
  return html`<ol class="steps bare" aria-label=${`第 ${at + 1} 步，共 ${STEPS.length} 步`}>
    ${STEPS.map((_, index) => html`<li data-state=${index < at ? "done" : index === at ? "current" : nothing}></li>`)}
  </ol>`;
}
