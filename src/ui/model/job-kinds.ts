// The workshop's AI jobs: one row says what each kind is called, what it does and how it begins.
import type { UiJobKind } from "../contract.ts";

type StepRow = readonly [id: string, title: string, description: string];

interface JobRow {
  /** What its details call it. */
  readonly title: string;
  /** What it does, in order, as the user reads it. */
  readonly steps: readonly [StepRow, ...StepRow[]];
}

interface EditorJobRow extends JobRow {
  /** What the editor calls it, beside the others. */
  readonly label: string;
  /** The operation that starts it, which its record names. */
  readonly method: string;
  /** Where pages ask for it, under /api/ai. */
  readonly route: string;
  /** What its record says of the user's wish, to begin it anew. */
  readonly wishes: readonly string[];
}

/** The jobs that belong to an open document. */
export const EDITOR_JOBS = {
  screen: {
    title: "重绘页面效果",
    label: "重绘页效",
    method: "startGenerateScreenJob",
    route: "generate-screen",
    wishes: ["prompt"],
    steps: [
      ["prepare", "准备参数与参考图", "同步参考地图画风、适配分辨率、清晰度与功能部件清单"],
      ["generate", "AI 重绘页面效果", "由本机 AI 生成匹配画风与比例的高清页面视觉效果图"],
      ["postprocess", "画质对齐与像素规整", "执行分辨率对齐与像素网格校准（如启用）"],
      ["decompose", "自动拆件替换旧部件", "按新效果图自动拆解实图部件，替换原有占位面板并保留级联跳转"],
      ["save", "写入页面并保存工程", "自动写入重绘后的底图与新部件到工程文件并留存历史版本"],
    ],
  },
  split_page: {
    title: "页面拆件",
    label: "页面拆件",
    method: "startSplitPageJob",
    route: "split-page",
    wishes: [],
    steps: [
      ["prepare", "读取当前页面设计图", "加载本页效果图与美术设定作为拆件基准"],
      ["decompose", "AI 识别拆件与提取贴图", "按设计图拆解独立 UI 部件、图标与透明贴图"],
      ["layout", "更新页面部件布局", "将拆件还原为可编辑标题、字体与图标的画布部件"],
    ],
  },
  edit_part: {
    title: "精修部件原图",
    label: "部件精修",
    method: "startEditWidgetArtJob",
    route: "edit-widget-art",
    wishes: ["mode", "prompt"],
    steps: [
      ["prepare", "读取部件原图与上下文", "提取当前部件贴图、页面风格与局部精修指令"],
      ["generate", "AI 精修原图 / 抹除文字", "保持原画风、外形与边界不变，执行去字或局部换图"],
      ["postprocess", "透明抠图与画质规整", "自动去底并保留原部件比例，不破坏布局"],
      ["save", "替换部件原图并留存历史", "写入新部件贴图并保留旧版本随时可回退"],
    ],
  },
  split_widget: {
    title: "细拆原子部件",
    label: "细拆部件",
    method: "startSplitWidgetJob",
    route: "split-widget",
    wishes: ["prompt"],
    steps: [
      ["prepare", "提取复合部件原图", "加载该复合部件的高清贴图与所在画布坐标区域"],
      ["decompose", "AI 原子级精细拆件", "拆出空白无字底板、独立图标、独立按钮与独立可删改文字"],
      ["layout", "原位替换并装配层级", "按精确相对坐标替换原合并块，保持视觉还原与可编辑性"],
    ],
  },
  icon: {
    title: "单图标重绘",
    label: "重生图标",
    method: "startRegenIconJob",
    route: "regen-icon",
    wishes: ["widgetName", "iconPrompt", "styleHint"],
    steps: [
      ["prepare", "锁定画风与图标语义", "提取参考地图、当前界面画风与图标描述作为锚点"],
      ["generate", "AI 重绘单个图标", "按同一美工设定生成独立高清图标"],
      ["cutout", "透明抠图与边缘修整", "自动去底抠图、裁边与像素规整"],
      ["save", "替换图标并留存历史", "更新界面上的对应图标并保留旧版本历史"],
    ],
  },
  wordart: {
    title: "图片文字",
    label: "图片文字",
    method: "startRegenWordartJob",
    route: "regen-wordart",
    wishes: ["text", "prompt", "styleHint"],
    steps: [
      ["prepare", "锁定界面风格与文案", "提取参考地图、主界面设计图与目标标题文字"],
      ["generate", "AI 生成艺术图片文字", "按同一美工设定生成透明底游戏艺术美术字"],
      ["cutout", "透明抠图与裁边", "自动去除纯色底、裁切安全边距并对齐画质"],
      ["save", "替换组件图片文字", "写入图片文字贴图并切换为图片文字替代模式"],
    ],
  },
} as const satisfies Readonly<Record<Exclude<UiJobKind, "concept">, EditorJobRow>>;

export type EditorJob = (typeof EDITOR_JOBS)[keyof typeof EDITOR_JOBS];
export type EditorMethod = EditorJob["method"];
export type EditorRoute = EditorJob["route"];

const JOBS: Readonly<Record<UiJobKind, JobRow>> = {
  concept: {
    title: "设计 UI · 拆件",
    steps: [
      ["prepare", "准备参数与参考图", "同步参考地图美工设定、布局、目标分辨率与功能部件清单"],
      ["concept", "AI 绘制主界面设计图", "生成主界面原创风格设计图，等待用户确认"],
      ["decompose", "主界面拆件与布局", "提取主界面独立贴图并装配可编辑布局"],
      [
        "subpages_concept",
        "AI 绘制子界面设计图列表",
        "严格锁定主界面风格与参考地图，逐一生成子界面设计图并等待确认",
      ],
      ["subpages_decompose", "子界面拆件与级联装配", "将已确认的子界面逐一拆件抠图并完成双向级联绑定"],
      ["save", "保存并进入编辑", "写入完整主界面与全部同风格子界面到工程"],
    ],
  },
  ...EDITOR_JOBS,
};

/** What all rows say of one thing. */
const column = <Kind extends string, Row, Name extends keyof Row>(
  rows: Readonly<Record<Kind, Row>>,
  name: Name,
): Readonly<Record<Kind, Row[Name]>> =>
  Object.fromEntries(Object.entries<Row>(rows).map(([kind, row]) => [kind, row[name]])) as Record<
    Kind,
    Row[Name]
  >;

export const UI_JOB_STEPS = column(JOBS, "steps");
export const TASK_KIND_LABELS = column(JOBS, "title");
export const EDITOR_JOB_KIND_LABEL = column(EDITOR_JOBS, "label");
