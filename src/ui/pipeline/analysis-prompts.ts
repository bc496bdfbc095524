// What the agent is told that improves a brief. It answers in JSON and draws nothing.
import { type Fields, firstText } from "../../common/fields.ts";
import { STYLE_PRESETS } from "../../common/model/style-presets.ts";
import { COLORING_STYLES, SURFACE_MATERIALS } from "../model/art-styles.ts";
import { buildBuiltinLayouts } from "../model/layouts/library.ts";
import { UI_RESOLUTIONS } from "../model/resolutions.ts";
import { UI_SCREEN_TYPES } from "../model/screens.ts";
import { UI_WIDGET_MODULES } from "../model/widget-modules.ts";
import { styleOf } from "./prompt-pieces.ts";

export type Scope = "main" | "login" | "subpage";

type Entries = readonly { readonly id: string; readonly name: string }[];

const listed = (entries: Entries): string => entries.map(({ id, name }) => `${id}(${name})`).join("、");

/** Made once: it goes through all built-in layouts. */
let loginLayouts: string | undefined;
const loginLayoutLine = (): string =>
  (loginLayouts ??= [
    "free(AI自由发挥构图)",
    ...buildBuiltinLayouts()
      .filter(({ screenType }) => screenType === "title-screen")
      .map(({ id, name, aspectRatio }) => `${id}(${name}·${aspectRatio})`),
  ].join("、"));

export const analysisPrompt = (scope: Scope, wish: Fields, references: number): string =>
  PROMPTS[scope](wish, references).join("\n");

const PROMPTS: Readonly<Record<Scope, (wish: Fields, references: number) => readonly string[]>> = {
  main: mainPrompt,
  login: loginPrompt,
  subpage: subpagePrompt,
};

const ratioOf = ({ aspectRatio }: Fields): string => firstText(aspectRatio) || "16:9";

function mainPrompt(wish: Fields, references: number): readonly string[] {
  const { prompt, referenceMapName, screenType } = wish;
  const map = firstText(referenceMapName);
  const ratios = UI_RESOLUTIONS.filter(({ custom }) => !custom).map(({ id }) => id);
  return [
    "你是Tovik工坊「UI 工坊」的专业游戏界面主美与智能 UI 参数分析专家。",
    "请结合附带的参考图（多张时综合提炼）与用户描述，同时完成两件事：(A) 提炼一段可直接生成商业级、可拆件游戏 UI 设计图的中文提示词 `optimizedPrompt`，110~240 字，不用 Markdown 列表符号；(B) 一次选好最匹配的生成参数 `recommendedParams`：界面类型、画风预设、画面类型、笔触上色、表面材质、屏幕比例、清晰度、推荐功能部件 `moduleIds`、是否包含登录页，以及建议的工程名称。",
    "",
    "【核心规则】",
    "1. 融合多张参考图与用户意图：边框与牌匾材质、按钮形状、纹样、笔触质感、主辅色与构图层次取自参考图；用户写了文字时，主题以文字为准。",
    "2. 为高质量分层拆件优化：面板、牌匾、头像框、资源栏与功能图标按钮轮廓清晰、彼此分开、间距干净；标题与按钮使用端正的简体中文，保持 1:1 自然字形，不得挤压。",
    `3. 严格从以下枚举 id 中选择：\`screenType\`：${listed(UI_SCREEN_TYPES)}；\`stylePresetId\`：${listed(STYLE_PRESETS)}；\`pictureKind\`：smooth 或 pixel，选 pixel 时 \`pixelScale\` 为 2（细）或 3（粗）；\`coloringStyle\`（smooth 时必填）：${listed(COLORING_STYLES.filter(({ id }) => id !== "auto"))}；\`surfaceMaterial\`：${listed(SURFACE_MATERIALS)}；\`aspectRatio\`（横屏优先 16:9 或 19.5:9，竖屏 9:16）：${ratios.join("/")}；\`imageQuality\`：1k / 2k / 4k（通常 2k）；\`moduleIds\` 选 4 到 8 个合适的：${listed(UI_WIDGET_MODULES)}；\`includeLoginPage\`：只有用户明确要求登录页或启动页时为 true（可另写一句 \`loginPrompt\`），否则为 false；\`uiName\`：4 到 12 个字、贴合题材的中文工程名。`,
    "",
    "【当前用户输入上下文】",
    `- 用户原始描述：${firstText(prompt) || "（请仅根据附带的参考图分析界面类型、画风、材质与构图，写出完整的 UI 提示词）"}`,
    `- 附带参考图数量：${references} 张${map && `（含参考地图「${map}」）`}`,
    `- 当前界面类型：${firstText(screenType) || "main-hud"}；当前画风：${styleOf(wish)}；当前比例：${ratioOf(wish)}`,
    "",
    "【输出格式 · 极其重要】",
    "不调用生图工具，不新建或修改文件，不运行脚本；只输出一个严格合法的 JSON 对象，不附带任何其他内容：",
    JSON.stringify(
      {
        optimizedPrompt: "……",
        recommendedParams: {
          screenType: "main-hud",
          stylePresetId: "xianxia",
          pictureKind: "smooth",
          pixelScale: 3,
          coloringStyle: "gongbi-wash",
          surfaceMaterial: "jade-gold",
          aspectRatio: "16:9",
          imageQuality: "2k",
          moduleIds: [
            "player-avatar",
            "currency-bar",
            "quest-tracker",
            "btn-character",
            "btn-inventory",
            "btn-shop",
          ],
          includeLoginPage: false,
          loginPrompt: "",
          uiName: "云海仙门",
        },
        summary: "一句话说明视觉风格与所选的核心参数",
      },
      null,
      2,
    ),
  ];
}

/** Common to the shorter answers. */
const answerOnly = (example: object): readonly string[] => [
  "【输出纪律】不调用生图工具，不读写文件，不运行脚本；只输出一个严格合法的 JSON 对象：",
  JSON.stringify(example, null, 2),
];

function loginPrompt(wish: Fields, references: number): readonly string[] {
  const { prompt, loginPrompt: draft } = wish;
  return [
    "你是Tovik工坊「UI 工坊」的专业游戏界面主美与登录启动页设计总监。",
    '请结合参考图（可能有多张）与用户意图：(A) 提炼一段高质量全屏商业游戏登录启动页（Title / Login Screen）的中文提示词 `optimizedPrompt`，90~200 字，写明主视觉远景氛围、游戏标题徽标牌匾的质感、开始游戏主按钮、选服、公告与设置入口的排布和光影细节；强调全屏启动页不画弹窗遮罩，右上角不画关闭标记，所有汉字保持端正的 1:1 字形；(B) 从可选的登录页布局中推荐最合适的 `loginLayoutId`（"free" 表示自由创意构图）。',
    `可选 loginLayoutId：${loginLayoutLine()}`,
    `- 主界面整体描述：${firstText(prompt) || "（未填）"}`,
    `- 用户当前登录页草稿：${firstText(draft) || "（请根据参考图与主界面风格创作）"}`,
    `- 当前画风与比例：${styleOf(wish)} · ${ratioOf(wish)}`,
    `- 附带参考图数量：${references} 张`,
    ...answerOnly({
      optimizedPrompt: "……",
      recommendedParams: { loginLayoutId: "free" },
      summary: "一句话说明构图与氛围",
    }),
  ];
}

function subpagePrompt(wish: Fields, references: number): readonly string[] {
  const { prompt, subpageName, layoutName } = wish;
  const layout = firstText(layoutName);
  return [
    "你是Tovik工坊「UI 工坊」的专业游戏界面主美与二级子页面构图总监。",
    '请结合子页面参考图（可能有多张布局或构图参考，以及主界面的风格参考）与用户意图：(A) 提炼一段能生成辨识度高、可拆件的二级游戏页面的中文提示词 `optimizedPrompt`，100~220 字：不做呆板的居中方框，遵循参考图的布局分区，以及立绘、道具格、页签与详情区的层次，沿用主界面的材质与色调，底板、按钮与图标轮廓清晰、间距干净，中文保持 1:1 字形；(B) 推荐展示形态 `displayMode`："replace" 适合全屏二级页面（角色养成、经脉、世界地图、商城、大型背包），"modal" 适合浮层弹窗（轻量设置、确认）。',
    `- 目标子页面名称：${firstText(subpageName) || "二级子页面"}`,
    layout
      ? `- 用户已选子页面布局：「${layout}」`
      : "- 子页面布局：自由构图（优先参考所附子页面参考图与描述）",
    `- 用户当前草稿：${firstText(prompt) || "（请根据参考图与子页面名称提炼）"}`,
    `- 所属工程画风与比例：${styleOf(wish)} · ${ratioOf(wish)}`,
    `- 附带参考图数量：${references} 张`,
    ...answerOnly({
      optimizedPrompt: "……",
      recommendedParams: { displayMode: "replace", uiName: "建议的子页面名称" },
      summary: "一句话说明构图与层次",
    }),
  ];
}
