// What the agent is told that draws a line of lettering or an icon.
import type { UiProject } from "../../contract.ts";
import { renderDirective } from "../../model/image-spec.ts";
import { linesOf, onceOnly, styleOf } from "../prompt-pieces.ts";

export interface ElementWish {
  readonly project: UiProject;
  readonly subject: string;
  /** What it should look like, in the user's words. */
  readonly wish: string;
  readonly styleHint: string;
}

const GROUND = "背景为均匀的纯品红色 `#FF00FF`（或完全透明）";

export const wordArtPrompt = ({ project, subject, wish, styleHint }: ElementWish): string =>
  linesOf(
    "你正在为Tovik工坊「UI 工坊」制作一组独立透明底的游戏艺术图片文字（WordArt / 标题美术字），用来直接替代 UI 组件上的普通字体文字。",
    `唯一需要呈现的文字：「${subject}」。每个字都必须完全正确：不多字、不漏字、不写错字，不添加英文或乱码。`,
    ...styleLines(project),
    project.referenceMapName &&
      `绑定参考地图：${project.referenceMapName}。请沿用参考图与主界面设计图的材质与配色（如金箔描边、玉石质感、水墨笔触、发光像素）。`,
    wish
      ? `文字材质与造型要求：${wish}`
      : "文字要有强烈的游戏视觉冲击力：带质感的描边、立体高光与轻盈的艺术笔触，与界面风格一致。",
    styleHint && `补充风格提示：${styleHint}`,
    "绘制规范：",
    "1. 只画这一行横排文字本身，居中、完整，四周留出干净的空白；不画边框面板，不画背景图。",
    `2. ${GROUND}，没有渐变，没有大块杂乱光斑，没有多余的装饰框。`,
    "使用内置生图工具，把结果保存或复制为当前工作目录下的 `wordart_raw.png`。",
    onceOnly("wordart_raw.png"),
  );

export const iconPrompt = ({ project, subject, wish, styleHint }: ElementWish): string =>
  linesOf(
    "你正在为Tovik工坊「UI 工坊」单独重新绘制一个高质量游戏 UI 图标，必须与整套界面设计图和参考地图保持完全统一的美术风格。",
    `目标图标名称：${subject}`,
    `图标内容与造型要求：${wish || `${subject}游戏界面功能图标，造型辨识度高、轮廓清晰、居中完整`}`,
    ...styleLines(project),
    project.referenceMapName &&
      `绑定的参考地图：${project.referenceMapName}。参考地图与主界面设计图已附上，请严格沿用其色彩倾向、材质笔触与世界观。`,
    styleHint && `补充风格提示：${styleHint}`,
    "绘制规范：",
    "1. 只画一个独立完整的图标，居中，四周留出安全边距，边缘不被裁切。",
    `2. ${GROUND}，没有渐变、阴影噪点或多余边框。`,
    "3. 图中没有任何文字、数字、字母或水印。",
    "使用内置生图工具，把结果保存或复制为当前工作目录下的 `icon_raw.png`。",
    onceOnly("icon_raw.png"),
  );

const styleLines = (project: UiProject): readonly string[] => [
  `目标美术风格：${styleOf(project)}`,
  `渲染与上色要求：${renderDirective(project)}`,
];
