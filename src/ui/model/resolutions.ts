import { clamp } from "../../common/model/numbers.ts";
import { byId } from "./by-id.ts";
import { asNumber } from "./values.ts";

export interface Inset {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

export interface UiResolution {
  readonly id: string;
  readonly name: string;
  readonly short: string;
  readonly desc: string;
  /** The terms of the ratio; the custom one has none. */
  readonly w?: number;
  readonly h?: number;
  readonly orientation: string;
  /** In pixels of the output image. */
  readonly safeInset: Inset;
  readonly custom?: true;
}

const inset = (top: number, right: number, bottom: number, left: number): Inset => ({
  top,
  right,
  bottom,
  left,
});

export const UI_RESOLUTIONS: readonly UiResolution[] = [
  {
    id: "16:9",
    name: "16:9 横屏标准",
    short: "16:9 横屏",
    desc: "端游 / 主机 / 通用横屏手游 (1920×1080)",
    w: 16,
    h: 9,
    orientation: "16:9 横屏游戏界面",
    safeInset: inset(24, 32, 24, 32),
  },
  {
    id: "19.5:9",
    name: "19.5:9 横屏全面屏",
    short: "19.5:9 手游横",
    desc: "主流刘海/挖孔全面屏手游 (2340×1080)",
    w: 19.5,
    h: 9,
    orientation: "19.5:9 横屏全面屏手游界面",
    safeInset: inset(22, 78, 26, 78),
  },
  {
    id: "21:9",
    name: "21:9 超宽带鱼屏",
    short: "21:9 超宽",
    desc: "超宽电影感 PC 端游界面 (2560×1080)",
    w: 21,
    h: 9,
    orientation: "21:9 超宽横屏界面",
    safeInset: inset(24, 96, 24, 96),
  },
  {
    id: "4:3",
    name: "4:3 平板 / 经典横版",
    short: "4:3 平板",
    desc: "iPad / 策略 / 复古 RPG 界面 (1600×1200)",
    w: 4,
    h: 3,
    orientation: "4:3 经典横版界面",
    safeInset: inset(24, 28, 24, 28),
  },
  {
    id: "9:16",
    name: "9:16 竖屏手游",
    short: "9:16 竖屏",
    desc: "竖屏卡牌 / 放置 / 仙侠手游 (1080×1920)",
    w: 9,
    h: 16,
    orientation: "9:16 竖屏手游界面",
    safeInset: inset(64, 24, 56, 24),
  },
  {
    id: "9:19.5",
    name: "9:19.5 竖屏全面屏",
    short: "9:19.5 全面竖",
    desc: "全面屏竖版手游安全区适配 (1080×2340)",
    w: 9,
    h: 19.5,
    orientation: "9:19.5 竖屏全面屏手游界面",
    safeInset: inset(96, 24, 72, 24),
  },
  {
    id: "1:1",
    name: "1:1 方形弹窗 / 卡片",
    short: "1:1 方形",
    desc: "独立弹窗、系统对话框或组件板 (1024×1024)",
    w: 1,
    h: 1,
    orientation: "1:1 方形界面布局",
    safeInset: inset(24, 24, 24, 24),
  },
  {
    id: "custom",
    name: "自定义像素尺寸",
    short: "自定义",
    desc: "自由指定适配宽度与高度 (512 ~ 4096 px)",
    orientation: "自定义画幅界面",
    safeInset: inset(24, 24, 24, 24),
    custom: true,
  },
];

export const UI_RESOLUTION_BY_ID = byId(UI_RESOLUTIONS);

export interface ImageQuality {
  readonly id: string;
  readonly name: string;
  readonly short: string;
  /** The size that the agent's image tool takes. */
  readonly apiParam: string;
  readonly desc: string;
  readonly prompt: string;
}

export const IMAGE_QUALITIES: readonly ImageQuality[] = [
  {
    id: "1k",
    name: "1K 标准高清",
    short: "1K 标清",
    apiParam: "1K",
    desc: "生成更快，适合快速原型与布局验证",
    prompt: "1K 标准高清游戏 UI 界面，边框结构清晰、图标辨识度高、配色干净",
  },
  {
    id: "2k",
    name: "2K 商用高清",
    short: "2K 超清",
    apiParam: "2K",
    desc: "推荐默认，商用手游/端游锐利材质与精美雕花",
    prompt: "2K 商用级高清游戏 UI 美术品质，金属/玉石/木纹/玻璃材质与图标细节锐利饱满，边缘干净无模糊",
  },
  {
    id: "4k",
    name: "4K 极清原画",
    short: "4K 极清",
    apiParam: "4K",
    desc: "极致雕花质感与微细节，适合精品大屏与高清切图",
    prompt: "4K 超高清精细游戏 UI 美术品质，边框浮雕、按钮光泽与图标纹理极致清晰，杜绝模糊与压缩噪点",
  },
];

export const IMAGE_QUALITY_BY_ID = byId(IMAGE_QUALITIES);

type Size = readonly [width: number, height: number];

/** Output pixels by quality and ratio. */
export const PRESET_UI_DIMENSIONS: Readonly<Record<string, Readonly<Record<string, Size>>>> = {
  "1k": {
    "16:9": [1280, 720],
    "19.5:9": [1560, 720],
    "21:9": [1680, 720],
    "4:3": [1200, 900],
    "9:16": [720, 1280],
    "9:19.5": [720, 1560],
    "1:1": [1024, 1024],
  },
  "2k": {
    "16:9": [1920, 1080],
    "19.5:9": [2340, 1080],
    "21:9": [2560, 1080],
    "4:3": [1600, 1200],
    "9:16": [1080, 1920],
    "9:19.5": [1080, 2340],
    "1:1": [1536, 1536],
  },
  "4k": {
    "16:9": [3840, 2160],
    "19.5:9": [3510, 1620],
    "21:9": [3840, 1648],
    "4:3": [2560, 1920],
    "9:16": [2160, 3840],
    "9:19.5": [1620, 3510],
    "1:1": [2048, 2048],
  },
};

const MIN = 512;
const MAX = 4096;

/** A side of a custom size: a multiple of 8 between 512 and 4096. */
export function clampDim(value: unknown, fallback: number): number {
  const pixels = Math.round(asNumber(value));
  if (!Number.isFinite(pixels) || pixels <= 0) return fallback;
  return clamp(Math.round(clamp(pixels, MIN, MAX) / 8) * 8, MIN, MAX);
}
