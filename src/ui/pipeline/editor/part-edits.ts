// How the picture of a widget can be changed, and what the agent is told that does it.
import { entryOf } from "../../../common/fields.ts";
import type { UiProject } from "../../contract.ts";
import { renderDirective } from "../../model/image-spec.ts";
import { linesOf, onceOnly, styleOf } from "../prompt-pieces.ts";

export interface PartEdit {
  readonly label: string;
  readonly directive: string;
}

const EDITS: Readonly<Record<string, PartEdit>> = {
  erase_all_text: {
    label: "抹除贴图全部文字",
    directive:
      "【核心任务：彻底抹除图内全部文字与数字】去掉 `widget_source.png` 里画着的每一处文字、数字、斜杠、进度数值与标签，并用周围的材质（木、纸、玉、牌匾）无缝补好，得到可反复使用的干净空白底板；外框、花饰与角饰、独立图标和全部颜色保持原样。",
  },
  erase_body_keep_title: {
    label: "抹除正文保留标题",
    directive:
      "【核心任务：仅删除正文内容文字，保留外框与顶部标题】`widget_source.png` 的外框、装饰和顶部标题匾连同标题文字保持原样；去掉下方正文区的全部示例文字、进度条与数字，补成干净均匀的空白纸面或面板底纹。",
  },
  replace_icon: {
    label: "局部替换图标",
    directive:
      "【核心任务：局部替换指定图标】严格按用户要求替换 `widget_source.png` 中点名的那个小图标，画风、描边粗细、光影与饱和度和周围一致；没有提到的区域一律不变。",
  },
};

const FREE: PartEdit = {
  label: "局部精修原图",
  directive:
    "【核心任务：局部精修部件原图】按用户要求修改 `widget_source.png` 的局部细节；外轮廓、尺寸比例与美术风格保持原样。",
};

export const partEdit = (mode: string): PartEdit => entryOf(EDITS, mode) ?? FREE;

export const partPrompt = (project: UiProject, name: string, { directive }: PartEdit, wish: string): string =>
  linesOf(
    `你正在为Tovik工坊「UI 工坊」对单个游戏 UI 部件贴图 \`widget_source.png\`（「${name}」）执行像素级局部精修。`,
    directive,
    wish && `用户的具体修改要求：${wish}`,
    `美术风格：${styleOf(project)}；渲染要求：${renderDirective(project)}`,
    "【严格输出规范】",
    "1. 完整保持 `widget_source.png` 的外轮廓、构图比例与视觉边界，主体不裁切、不缩放、不旋转。",
    "2. 背景完全透明（带 Alpha 的 PNG），或为均匀的纯品红色 `#FF00FF`，不混入任何场景背景。",
    "3. 把结果保存或复制为当前工作目录下的 `part_edited.png`。",
    onceOnly("part_edited.png", "内置生图或改图工具"),
  );
