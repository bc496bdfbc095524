// What the user reads while a design is split, and what a review finds.

/** The name of a page that has none. */
export const PAGE = "主界面";

/** Lines of a job and its log. */
export const STAGES = {
  continued: (page: string, hasBackground: boolean, missing: number, declared: number) =>
    `页面「${page}」首次拆件未补齐空白底板（洁净背景=${hasBackground ? "有" : "缺"}，缺失 ${missing}/${declared} 个素材），正在自动续传补全…`,
  cropped: (page: string, count: number, madeBackground: boolean) =>
    `页面「${page}」已对 ${count} 个兜底裁剪部件自动擦除子元素/文字层${madeBackground ? "并自动生成无前景洁净底图" : ""}（避免重影双层）。`,
  reviewing: (page: string, round: number) => `质检员正在审核「${page}」拆件结果（第 ${round} 次审核）…`,
  repairing: (page: string, score: number, round: number, most: number) =>
    `质检未通过（${score} 分），正在按审核意见返工「${page}」（第 ${round}/${most} 轮）…`,
  passed: (page: string, score: number, repairs: number) =>
    `「${page}」拆件质检通过（${score} 分${repairs > 0 ? `，返工 ${repairs} 轮` : ""}）`,
  notPassed: (page: string, score: number, issues: number, repairs: number) =>
    `「${page}」质检仍有 ${issues} 项问题（${score} 分，已返工 ${repairs} 轮），已在图层中标红，可手动修改`,
} as const;

export const FAILURES = {
  noLayers: (reason: string, advice: string) => `AI 未完成拆件（${reason}），${advice}`,
  interrupted: "执行中断",
  manifestMissing: "没有产出 ui_manifest.json",
  unreadable: "图层清单无法读取",
  emptyList: "图层清单里没有图层",
} as const;

type Finding = readonly [problem: string, fix: string];

export const FINDINGS = {
  background: [
    "洁净背景缺失或与原设计图相同（前景 UI 未从背景中移除）",
    "重新输出移除全部前景 UI 与文字的 clean_bg.png",
  ],
  noLettering: (name: string): Finding => [
    `选择了「图片文字」模式，但文字层「${name}」未提取出有效图片文字贴图`,
    "对照 approved_concept.png 修正该文字层的 box（紧贴文字笔画，不含外框）并输出透明底 wordart/<id>.png",
  ],
  unreadable: (name: string, error: string): Finding => [`「${name}」${error}`, "重新产出该部件独立 PNG"],
  empty: (name: string): Finding => [`「${name}」图层几乎全透明（空图层）`, "按 box 重新提取该元素"],
  notCutOut: (name: string): Finding => [
    `「${name}」未抠图，仍是带底色的整块矩形`,
    "输出透明或品红底的独立素材",
  ],
  outside: (name: string): Finding => [`「${name}」位置超出画布`, "修正 box 坐标"],
  missing: (name: string) => `漏拆：${name || "未命名元素"}`,
  ground: (problem: string) => `背景：${problem || "背景未清理干净"}`,
  notInspected: "质检员未返回结论，按脚本硬检查判定",
  failed: "质检执行失败：",
} as const;
