// What the user reads while a game's interface is designed.

/** The line of a job that shows a finished design, and of one that rests there. */
export const STAGES = {
  preparing: "正在准备参数、布局与参考图，即将生成 UI 设计图…",
  redrawing: "正在重新生成全新 UI 设计图…",
  drawing: (provider: string, label: string) => `正在由 ${provider} 绘制 ${label} 自定义风格 UI 设计图…`,
  drawn: (size: string) => `UI 设计图已生成（${size}），请确认效果后再自动拆件、布局并生成子页面`,
  uploaded: (size: string) => `已载入 UI 设计图（${size}），请确认后自动拆件与生成子页面`,
  builtAtOnce: "已确认设计图并直接创建 UI 工程",

  confirmed: "已确认 UI 设计图，正在由 AI 拆件并提取独立贴图…",
  splitting: "正在分析已确认的主界面设计图，拆解部件并提取透明贴图…",

  drawingPage: (name: string, place: number, total: number) =>
    `正在绘制同风格子界面设计图 (${place}/${total})：${name}…`,
  drawingPageAgain: (name: string, place: number, total: number) =>
    `子界面「${name}」首次未产出独立新图，正在自动补绘 (${place}/${total})…`,
  redrawingPage: (name: string, waiting: number) => `正在重绘子界面「${name}」${andWaiting(waiting)}…`,
  pagesDrawn: (ready: number, total: number) =>
    `已生成 ${ready}/${total} 张同风格子界面设计图，请逐一确认或单独重绘后再执行拆件`,

  assemblingPages: (count: number) => `正在装配 ${count} 个已确认子界面…`,
  splittingPages: (count: number) => `已确认 ${count} 张子界面设计图，正在逐一拆件抠图并完成级联绑定…`,
  splittingPage: (kind: string, name: string, place: number, total: number) =>
    `正在拆件${kind} (${place}/${total})：${name}…`,
  finished: (widgets: number, pages: number) =>
    `全部拆件与同风格子界面装配完成（主界面 ${widgets} 部件 + ${pages} 个同风格级联子界面）`,

  resumed: {
    pages: (count: number) => `已从断点续跑：继续拆件剩余子界面（共 ${count} 页）…`,
    drawing: (name: string, waiting: number) => `已从断点续跑：继续绘制「${name}」${andWaiting(waiting)}…`,
    allDrawn: (ready: number, total: number) =>
      `全部 ${ready}/${total} 张子界面设计图均已就绪，请逐一确认后再拆件`,
    split: "已从断点续跑：继续拆解已确认的主界面设计图…",
    saving: "已从断点续跑：正在保存 UI 工程…",
    designReady: "主界面设计图已就绪，请确认后继续拆件与绘制子界面",
    design: "已从断点续跑：重新开始生成主界面设计图…",
  },
} as const;

function andWaiting(count: number): string {
  return count > 0 ? `（另有 ${count} 页排队中）` : "";
}

/** What the user can do when a design can't be taken apart. */
export const ADVICE = { designLeft: "设计图已保留，可继续制作或跳过拆件直接打开" } as const;

/** What a step is called that failed without a message. */
export const FAILURES = {
  upload: "载入 UI 设计图失败",
  design: "UI 设计图生成失败",
  mainPage: "主界面拆件与子界面设计生成失败",
  page: "子界面设计图生成失败",
  redrawnPages: "子界面重绘失败",
  resumedPages: "断点续跑子界面绘制失败",
  pages: "子界面拆件与级联装配失败",
} as const;

export const REFUSALS = {
  unknown: "未找到对应的 UI 设计任务",
  unknownForRedraw: "未找到可重新生成的 UI 设计任务",
  atWork: "该设计任务仍在排队或运行中",
  atWorkForRedraw: "该设计任务正在排队或运行中，请先等待或停止",
  atWorkForPages: "该任务正在排队或运行中",
  atOtherWork: "该任务正在执行其他步骤，请稍候完成后再重绘子界面",
  noDesign: "找不到已确认的设计图文件，请先重新生成设计图",
  noPlan: "该任务没有待确认的子界面列表",
  noPage: "未找到指定的子界面",
  pageAtWork: "该子界面正在重绘中，请等待本页绘制完成后再上传替换",
  noMainPage: "主界面拆件数据缺失，请重新确认主界面设计图",
  noDrawing: "本机 AI 已结束但未产出 concept.png，请检查模型生图能力后重试",
  noPageDrawing: (name: string) =>
    `AI 未产出子界面「${name}」的独立新设计图（已自动拦截主图顶替），请点击「重绘此页」重试`,
} as const;
