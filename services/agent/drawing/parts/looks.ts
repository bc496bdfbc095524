// What an art style means for the parts: their outline, their material, their letters and their icons.
import { brightness, channels, darker, lighter, mix, saturate } from "../scenery/colour.ts";
import type { Form } from "./outline.ts";
import type { Material } from "./plates.ts";

// Without a generic name at the end: with one, resvg takes its default font at once.
const SONG = "'Noto Serif CJK SC', 'Source Han Serif SC', 'Songti SC', STZhongsong, KaiTi, SimSun";
const HEI = "'Noto Sans CJK SC', 'Source Han Sans SC', 'Microsoft YaHei', 'PingFang SC'";

export interface Look {
  /** Ids and words of the styles that look so, parted by "|". */
  readonly words: string;
  readonly material: Material;
  /** Outlines of large plates, of buttons, tabs and bars, and of titles. */
  readonly panel: Form;
  readonly button: Form;
  readonly title: Form;
  /** The corner's share of a plate's short side. */
  readonly corner: number;
  readonly icons: "relief" | "flat" | "comic" | "neon" | "wash" | "pixel";
  readonly font: string;
}

const made = (
  material: Material,
  panel: Form,
  button: Form,
  title: Form,
  corner: number,
  icons: Look["icons"],
  font: string,
) => ({ material, panel, button, title, corner, icons, font });

const LOOKS = {
  jade: {
    words:
      "guofeng|xianxia|shanshui|guochao|国风|仙侠|修仙|古风|中式|国潮|青绿|山水|宫廷|玉|鎏金|檀木|玄石|岩彩|熟绢",
    ...made("gilded", "fret", "scoop", "scoop", 0.13, "relief", SONG),
  },
  ink: {
    words: "wuxia-ink|ink|水墨|武侠|江湖|写意|wafuu|和风|浮世绘|宣纸",
    ...made("brushed", "torn", "torn", "torn", 0.2, "wash", SONG),
  },
  candy: {
    words: "cartoon|q-cute|cute|anime|tropical|卡通|q版|萌|二次元|可爱|糖果|果冻|休闲|盛夏|珐琅",
    ...made("candy", "round", "round", "round", 0.3, "relief", HEI),
  },
  gothic: {
    words: "dark-fantasy|dark-gothic|gothic|horror|暗黑|哥特|恐怖|地牢|诡|惊悚|锻铁|黑铁|铆钉",
    ...made("iron", "cut", "spear", "spear", 0.14, "relief", SONG),
  },
  neon: {
    words: "cyber-pixel|cyberpunk|cyber|neon|赛博|霓虹|朋克|电子|黑客",
    ...made("neon", "wing", "wing", "wing", 0.16, "neon", HEI),
  },
  pixel: {
    words: "pixel-cozy|pixel|pixel-16|pixel-32|pixel-dark|pixel-neon|像素|点阵|复古像素|8-bit|16-bit",
    ...made("pixels", "stairs", "stairs", "stairs", 0.05, "pixel", HEI),
  },
  royal: {
    words:
      "western-fantasy|epic-fantasy|oil-classic|realistic|snow|史诗|魔幻|奇幻|骑士|王国|油画|写实|纹章|西幻|羊皮|火漆",
    ...made("royal", "scoop", "spear", "spear", 0.1, "relief", SONG),
  },
  silver: {
    words: "metroidvania|silhouette|剪影|银河|幽暗|洞穴|暗夜",
    ...made("silver", "scoop", "round", "round", 0.12, "wash", SONG),
  },
  comic: {
    words: "comic-action|comic|美漫|漫画|硬派|波普|热血",
    ...made("inked", "round", "slant", "slant", 0.06, "comic", HEI),
  },
  brass: {
    words: "steampunk|wasteland|蒸汽|黄铜|机械|废土|齿轮|末日",
    ...made("brass", "cut", "cut", "cut", 0.12, "relief", SONG),
  },
  holo: {
    words: "scifi|space-scifi|mecha|sci-fi|科幻|太空|星际|机甲|全息|未来|战术|合金|导光",
    ...made("holo", "cut", "wing", "cut", 0.1, "flat", HEI),
  },
  wood: {
    words: "cozy-farm|storybook|clay|watercolor|田园|农场|治愈|温暖|黏土|手作|绘本|童话|木|水彩|陶土|毛毡",
    ...made("wood", "round", "round", "round", 0.16, "relief", HEI),
  },
  plain: {
    words: "flat-minimal|lowpoly|flat|扁平|极简|简约|现代|低多边形|矢量",
    ...made("flat", "round", "round", "round", 0.12, "flat", HEI),
  },
} satisfies Record<string, Look>;

/** The look whose words say most of the style, if any does. */
function lookIn(style: string): Look | undefined {
  const said = style.toLowerCase();
  let best: { look?: Look; length: number } = { length: 0 };
  for (const look of Object.values(LOOKS))
    for (const word of look.words.split("|"))
      if (word.length > best.length && said.includes(word)) best = { look, length: word.length };
  return best.look;
}

export const hasLook = (style: string): boolean => lookIn(style) !== undefined;

export const lookOf = (style: string): Look => lookIn(style) ?? LOOKS.plain;

export interface Palette {
  readonly ground: string;
  readonly panel: string;
  readonly accent: string;
  readonly text: string;
  readonly line?: string;
  readonly second?: string | undefined;
  readonly life?: string;
  readonly mana?: string;
}

function contrast(a: string, b: string) {
  const light = [a, b].map((colour) => {
    const [red, green, blue] = channels(colour).map((c) =>
      c <= 10 ? c / 3294 : ((c / 255 + 0.055) / 1.055) ** 2.4,
    );
    return 0.2126 * (red ?? 0) + 0.7152 * (green ?? 0) + 0.0722 * (blue ?? 0) + 0.05;
  });
  return Math.max(...light) / Math.min(...light);
}

/** The colour, moved towards white or black until it reads well on the ground. */
export function readable(colour: string, ground: string, least = 5) {
  const far = contrast("#ffffff", ground) > contrast("#14100c", ground) ? "#ffffff" : "#14100c";
  for (let share = 0; share < 1; share += 0.12) {
    const tried = mix(colour, far, share);
    if (contrast(tried, ground) >= least) return tried;
  }
  return far;
}

export type Tones = ReturnType<typeof tonesOf>;

/** Every colour of the parts. */
export function tonesOf({ ground, panel, accent, text, line, second, life, mana }: Palette) {
  const light = brightness(panel) > 0.55;
  const face = mix(panel, panel, 0);
  return {
    light,
    ground,
    face,
    /** Grooves and wells in plates. */
    well: light ? mix(face, darker(accent, 0.5), 0.2) : darker(face, 0.5),
    edge: line ?? (contrast(accent, face) < 1.6 ? mix(accent, light ? "#2a1a10" : "#ffffff", 0.4) : accent),
    accent,
    second: second ?? saturate(mix(accent, light ? "#2f7f8f" : "#6bc4d6", 0.75), 1.1),
    life: life ?? "#dd4a4a",
    mana: mana ?? "#3f9be0",
    text: readable(text, face, 7),
    title: readable(light ? darker(accent, 0.35) : lighter(accent, 0.35), face),
    muted: readable(mix(text, face, 0.35), face, 4.5),
    onAccent: readable(brightness(accent) > 0.56 ? darker(accent, 0.82) : "#ffffff", accent, 3),
    dark: "#120e14",
  };
}
