import { type Fields, firstText, listOf } from "../../../common/fields.ts";
import { type UiImageSpec, renderDirective } from "../../model/image-spec.ts";
import { UI_SCREEN_TYPE_BY_ID, UI_SCREEN_TYPES } from "../../model/screens.ts";
import { numberOr } from "../../model/values.ts";
import { UI_WIDGET_MODULE_BY_ID } from "../../model/widget-modules.ts";
import { widgetsOfLayout } from "../chosen-layouts.ts";
import { labelsOf } from "../labelled-references.ts";
import { linesOf, onceOnly, styleOf, zonesOf } from "../prompt-pieces.ts";
import { styleReferences, type UiConceptParams } from "./params.ts";

export const PROPORTIONS = "【文字比例铁律】所有汉字与数字保持 1:1 自然字形，严禁横向挤压或纵向压扁";

export function designPrompt(params: UiConceptParams, layout: Fields | null, spec: UiImageSpec): string {
  const { name, screenType, moduleIds, referenceMapName, stylePrompt, prompt } = params;
  const screen = UI_SCREEN_TYPE_BY_ID.get(screenType) ?? UI_SCREEN_TYPES[0];
  const modules = (moduleIds?.length ? moduleIds : screen.defaultModules).flatMap((id) => {
    const module = UI_WIDGET_MODULE_BY_ID.get(id);
    return module ? [`${module.name}（${module.subpageTitle || module.name}）`] : [];
  });
  const references = styleReferences(params);
  // Without a picture there is none to follow.
  const isFree = params.artStyle === "custom" && references.length === 0 && !referenceMapName;
  const style = isFree ? { ...params, artStyle: "", artStyleLabel: "由界面主题与用户要求决定" } : params;
  return linesOf(
    "你正在为Tovik工坊「UI 工坊」设计一套完整、原创、具备商业游戏美术质感的 UI 界面设计图（主设计稿）。",
    "【绝对核心目标】严禁灰暗通用的线框图与扁平模板；要为这个游戏世界定制边框材质、专属标题匾、精细绘制的功能图标、层次分明的配色与讲究的构图，契合参考地图、所选画风与用户要求。",
    `界面名称：${name || "游戏 UI 界面"}`,
    `界面类型：${screen.name || "主界面"}（${screen.desc}）`,
    layout ? layoutLine(layout) : "",
    `目标适配分辨率与清晰度：${spec.promptDirective}`,
    `美术风格：${styleOf(style)}`,
    `渲染与上色要求：${renderDirective(style)}`,
    referenceMapName &&
      `绑定参考地图：「${referenceMapName}」。地图图片已作为 map_ref 附上，必须严格继承它的美术风格、笔触与材质、主辅色、光影氛围与世界元素，让设计图就像这个游戏里真实运行的界面。`,
    references.length > 0 &&
      `已附带用户提供的 ${references.length} 张提示词参考图（${labelsOf(references)}）：请与用户的提示词融合，借鉴其画风、边框与牌匾质感、配色光影与排版思路。`,
    modules.length > 0 &&
      `界面必须包含以下功能部件区域（请合理排布、各区块之间留出干净间距以便后续自动拆件）：${modules.join("、")}`,
    stylePrompt && `补充美术风格提示：${stylePrompt}`,
    prompt && `用户自定义界面设计与风格要求：${prompt}`,
    "设计图构图规范（确保后续可高质量自动拆件与替换文字）：",
    "1. 每个面板、标题匾、头像框、资源栏与底部或侧边功能图标按钮都完整绘制，边缘干净，互不杂乱重叠。",
    "2. 主城或战斗 HUD 中央保留清晰的游戏场景（或参考地图的氛围），界面部件环绕四周；标题登录页、背包与商城则展示完整的专属美术面板、装饰与按钮布局。",
    "3. 每个标题匾、页签、按钮与资源栏都写上契合世界观的端正清晰的简体中文游戏文字与示例数值（不留空牌匾，不出现乱码与错误英文）；后续会自动分离底板与文字。",
    `4. ${PROPORTIONS}；字号与所在的牌匾、按钮或卷轴相称。`,
    `使用内置生图工具生成一张完整的高清游戏 UI 设计图：比例 ${spec.ratioParam}，${spec.qualityName}，目标 ${spec.width}×${spec.height} 像素，保存或复制到当前工作目录为 \`concept.png\`。`,
    onceOnly("concept.png"),
  );
}

function layoutLine(layout: Fields): string {
  const canvas = {
    width: numberOr(layout.canvasWidth, 1280),
    height: numberOr(layout.canvasHeight, 720),
  };
  const zones = zonesOf(widgetsOfLayout(layout) ?? [], canvas, 20);
  return `【选定固定版式布局】「${firstText(layout.name)}」（共 ${listOf(layout.pages).length || 1} 页），严格保持以下功能部件的位置区块（附有 layout_guide 线框图时以其为准），并绘制成完整的商业级游戏美术成品：${zones}`;
}
