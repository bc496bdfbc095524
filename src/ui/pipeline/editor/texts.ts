// What the user reads of the editor's jobs: their names, their lines as they go on, and why one can't be done.

export const SPLIT_PAGE = {
  noPage: "未找到目标页面，已拒绝跨页拆件",
  noDesign: "当前页面没有可拆件的设计底图，请先生成或上传页面视觉图",
  name: (page: string) => `页面拆件 · ${page}`,
  preparing: (page: string) => `正在准备重新拆件「${page}」…`,
  splitting: (page: string) => `正在由 AI 识别「${page}」部件并提取透明贴图…`,
  done: (page: string, widgets: number, review: string) =>
    `页面「${page}」重新拆件完成（共 ${widgets} 个实图部件）${review}`,
  advice: "已保留原页面图层，请稍后重试",
  failure: "页面重新拆件失败",
} as const;

export const WORD_ART = {
  noPage: "未找到目标页面，已拒绝跨页修改图片文字",
  noPicture: "本机 AI 已完成但未输出 wordart_raw.png，请重试",
  name: (text: string) => `图片文字 · ${text}`,
  preparing: (text: string) => `正在准备生成图片文字「${text}」…`,
  drawing: (provider: string, text: string) => `正在由 ${provider} 生成同风格图片文字「${text}」…`,
  cutting: "正在自动抠除背景并裁切紧致边距…",
  done: (text: string) => `图片文字「${text}」已生成并完成透明抠图`,
  failure: "图片文字生成失败",
} as const;

export const ICON = {
  noPage: "未找到目标页面，已拒绝跨页重绘图标",
  noPicture: "本机 AI 已完成但未输出 icon_raw.png，请检查模型生图能力后重试",
  name: (icon: string) => `重绘图标 · ${icon}`,
  preparing: (icon: string) => `正在准备重新生成图标「${icon}」…`,
  drawing: (provider: string, icon: string) => `正在由 ${provider} 按同美工设定重绘「${icon}」…`,
  cutting: "正在自动透明抠图、去边并对齐画质…",
  done: (icon: string) => `图标「${icon}」已重新生成并抠图完成`,
  failure: "单图标重新生成失败",
} as const;

export const SCREEN = {
  noPage: "未找到目标页面，已拒绝跨页覆盖其他页面",
  noPicture: "本机 AI 已结束但未在任务目录产出 screen.png",
  name: (page: string) => `生成页面效果 · ${page}`,
  preparing: (page: string) => `正在准备生成页面效果「${page}」…`,
  drawing: (provider: string, label: string) => `正在由 ${provider} 重绘 ${label} 页面视觉效果…`,
  finishing: "正在校准画幅尺寸与清晰度…",
  splitting: (page: string) => `正在按新效果图自动拆件并替换「${page}」旧部件…`,
  doneWithLayers: (size: string, widgets: number, review: string) =>
    `页面已重绘并自动拆件替换完成（${size} · ${widgets} 个实图部件）${review}`,
  done: (size: string, failure: string) => `页面视觉效果已重绘并应用（${size}）。${failure}`,
  advice: "新画面已用作底图，可稍后按当前底图拆件",
  failure: "页面重绘失败",
} as const;

export const EDIT_PART = {
  noPage: "未找到目标页面，已拒绝跨页精修部件",
  noWidget: "未找到目标部件",
  noPicture: "本机 AI 未产出修改后的新贴图（已拦截未改动原图），请重试",
  name: (mode: string, widget: string) => `${mode} · ${widget}`,
  preparing: (mode: string, widget: string) => `正在准备对「${widget}」执行${mode}…`,
  drawing: (provider: string, mode: string, widget: string) =>
    `正在由 ${provider} 对「${widget}」执行${mode}…`,
  cutting: "正在自动去底抠图并保持原比例…",
  done: (mode: string, widget: string) => `部件「${widget}」已完成${mode}并自动保存`,
  failure: "部件原图精修失败",
} as const;

export const SPLIT_WIDGET = {
  noPage: "未找到目标页面，已拒绝跨页细拆部件",
  noWidget: "未找到需要细拆的部件",
  noManifest: "AI 未输出有效的原子拆件清单 sub_manifest.json，请重试",
  name: (widget: string) => `细拆部件 · ${widget}`,
  preparing: (widget: string) => `正在准备对「${widget}」进行原子级精细拆件…`,
  splitting: (provider: string, widget: string) => `正在由 ${provider} 将「${widget}」细拆为独立原子部件…`,
  building: (parts: number) => `正在按精确坐标提取并装配 ${parts} 个原子子部件…`,
  done: (widget: string, parts: number) => `部件「${widget}」已细拆为 ${parts} 个独立原子部件`,
  failure: "部件精细拆解失败",
} as const;

/** Of a job that needs the picture of a widget. */
export const NO_SOURCE = "该部件没有可编辑或细拆的原图素材";
