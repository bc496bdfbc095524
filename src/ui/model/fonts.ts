import { byId } from "./by-id.ts";

export interface FontPreset {
  readonly id: string;
  readonly name: string;
  /** Empty follows the art style. */
  readonly family: string;
}

export const UI_FONT_PRESETS: readonly FontPreset[] = [
  { id: "theme", name: "跟随画风默认", family: "" },
  {
    id: "yahei",
    name: "微软雅黑（清晰通用 UI）",
    family: '"Microsoft YaHei UI", "Microsoft YaHei", "PingFang SC", sans-serif',
  },
  { id: "dengxian", name: "现代等线（清爽修长）", family: '"DengXian", "Microsoft YaHei UI", sans-serif' },
  { id: "kaiti", name: "古韵楷体（仙侠/国风）", family: '"KaiTi", "STKaiti", "BiauKai", serif' },
  { id: "xingkai", name: "潇洒行楷（书法/牌匾）", family: '"STXingkai", "FZShuTi", "KaiTi", serif' },
  { id: "lisu", name: "古风隶书（碑刻/主标题）", family: '"LiSu", "STLiti", "KaiTi", serif' },
  { id: "zhongsong", name: "华文中宋（端庄史诗）", family: '"STZhongsong", "SimSun", Georgia, serif' },
  { id: "simsun", name: "典雅宋体（古籍/奇幻）", family: '"SimSun", "Songti SC", Georgia, serif' },
  { id: "fangsong", name: "清雅仿宋（卷轴/判词）", family: '"FangSong", "STFangsong", serif' },
  { id: "simhei", name: "醒目黑体（战斗/数值）", family: '"SimHei", "Heiti SC", sans-serif' },
  { id: "youyuan", name: "圆润幼圆（卡通/Q版）", family: '"YouYuan", "Microsoft YaHei UI", sans-serif' },
  { id: "mono", name: "像素等宽（赛博/复古像素）", family: 'Consolas, "Cascadia Mono", monospace' },
  {
    id: "pixel-crisp",
    name: "像素硬边点阵（完美像素专用）",
    family: 'Consolas, "Cascadia Mono", "SimSun", monospace',
  },
  { id: "georgia", name: "奇幻衬线 (Georgia)", family: 'Georgia, "Times New Roman", serif' },
  { id: "impact", name: "硬派粗体 (Impact)", family: 'Impact, "Arial Black", "SimHei", sans-serif' },
];

export const UI_FONT_BY_ID = byId(UI_FONT_PRESETS);
