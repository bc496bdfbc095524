// What the inspector is told, and the agent whose layers were sent back.
import type { UiDecomposeReview } from "../../contract.ts";
import { pythonLine } from "../prompt-pieces.ts";

type TextRenderMode = UiDecomposeReview["textRenderMode"];

export const inspectorPrompt = (
  page: string,
  round: number,
  textRenderMode: TextRenderMode,
  letteringCount: number,
): string =>
  [
    `你是Tovik工坊「UI 工坊」的独立拆件质检员，正在审核页面「${page}」的第 ${round} 次拆件结果。`,
    textRenderMode === "image"
      ? `本次用户选择的文字拆分模式为：图片文字（textRenderMode: image）。设计图上的每个标题、页签、按钮文字、属性名与数值，都必须以独立的透明图片文字层出现在 composite.png 中。approved_concept.png 上有文字而 composite.png 对应位置空白时（当前图片文字层共 ${letteringCount} 个），passed 必须写 false，并把缺失的图片文字层逐个写入 missing。`
      : "本次用户选择的文字拆分模式为：可编辑文字（textRenderMode: text）。文字由引擎实时绘制，不在 composite.png 中；请核对 layers.json 是否包含设计图上的每一处文字层。",
    "先完整阅读当前文件夹的 `REVIEW_SKILL.md`，再对照 approved_concept.png、composite.png、diff_heat.png、contact.png、clean_bg.png、layers.json 与 metrics.json 逐项检查。",
    "metrics.json 中的 hardIssues 是脚本检查出的硬性问题，请核实后纳入结论。",
    "只允许写出 `review.json`，禁止修改或生成任何其他图片与文件。写完立即结束。",
  ].join("\n");

export interface Repair {
  readonly page: string;
  readonly score: number;
  readonly round: number;
  readonly most: number;
  readonly textRenderMode: TextRenderMode;
  /** The interpreter that has what the scripts need. */
  readonly python: string;
}

export const repairPrompt = ({ page, score, round, most, textRenderMode, python }: Repair): string =>
  [
    `你是Tovik工坊「UI 工坊」的拆件 AI。独立质检员退回了「${page}」上一版拆件结果（${score} 分），这是第 ${round}/${most} 轮返工。`,
    "先阅读当前文件夹的 `DECOMPOSE_SKILL.md`（重点是第 5 节）与 `REVIEW_FEEDBACK.json`，只修复其中列出的问题：",
    "- `issues` 中的部件：重新输出对应的 `parts/*.png` 或 `wordart/*.png`（透明或品红 #FF00FF 背景），必要时修正 box、parentId、layerRole 或 text。",
    "- `missing` 中的元素：补上 widgets 条目与对应图片。",
    "- 背景有问题时：重新输出干净的 `clean_bg.png`。",
    textRenderMode === "image"
      ? '- 文字模式为图片文字：文字层的 textMode 为 "image"，并输出 `wordart/<id>.png`。'
      : '- 文字模式为可编辑文字：文字层的 textMode 为 "text"，partFile 与 wordartFile 留空。',
    "最后写回完整的 `ui_manifest.json`，未修改的条目原样保留。",
    pythonLine(python),
  ].join("\n");
