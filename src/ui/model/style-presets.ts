import { ART_STYLE_BY_ID, COLORING_BY_ID, SURFACE_MATERIAL_BY_ID } from "./art-styles.ts";
import { byId } from "./by-id.ts";
import { asText } from "./values.ts";

export const STYLE_PRESET_GROUPS = [
  { id: "all", name: "全部" },
  { id: "east", name: "东方" },
  { id: "fantasy", name: "奇幻" },
  { id: "scifi", name: "科幻" },
  { id: "casual", name: "休闲" },
  { id: "pixel", name: "像素" },
  { id: "art", name: "艺术" },
] as const;

export interface StylePreset {
  readonly id: string;
  readonly name: string;
  readonly group: string;
  readonly base: string;
  readonly pictureKind: "smooth" | "pixel";
  readonly pixelScale?: 2 | 3;
  readonly coloringStyle: string;
  readonly surfaceMaterial: string;
  readonly colorTone: string;
  /** The stripes of the preset's card. */
  readonly swatch: readonly [string, string, string];
  /** Lower case; a brief that holds them asks for this style. */
  readonly keywords: readonly string[];
  /** What the style looks like, without any scenery. */
  readonly hint: string;
}

const words = (list: string) => list.split(",");

/** In the order of the gallery, which also decides between equal matches. */
export const STYLE_PRESETS: readonly StylePreset[] = [
  {
    id: "xianxia",
    name: "国风仙侠",
    group: "east",
    base: "guofeng",
    pictureKind: "smooth",
    coloringStyle: "gongbi-wash",
    surfaceMaterial: "jade-gold",
    colorTone: "parchment-mist",
    swatch: ["#e9dcc0", "#4f8f86", "#c8a25a"],
    keywords: words("仙侠,修仙,宗门,国风,古风,仙门,灵山,仙境,中国风,古代,仙"),
    hint: "东方仙侠古典美学气韵：讲究灵秀飘逸的造型比例、传统云纹装饰韵律与柔和灵光层次，不绑定固定景物",
  },
  {
    id: "wuxia-ink",
    name: "水墨武侠",
    group: "east",
    base: "guofeng",
    pictureKind: "smooth",
    coloringStyle: "ink-wash",
    surfaceMaterial: "xuan-paper",
    colorTone: "ink-mono",
    swatch: ["#f2efe6", "#3a3a3a", "#b8352b"],
    keywords: words("武侠,江湖,水墨,侠客,门派,剑客,墨"),
    hint: "东方武侠写意气韵：苍劲洒脱的东方线条动势、虚实相生的黑白灰层次与克制朱砂点睛",
  },
  {
    id: "guochao",
    name: "国潮新中式",
    group: "east",
    base: "guofeng",
    pictureKind: "smooth",
    coloringStyle: "guochao-flat",
    surfaceMaterial: "jade-gold",
    colorTone: "emerald-gold",
    swatch: ["#c8312b", "#1f6f68", "#e8c26a"],
    keywords: words("国潮,新中式,朱红,祥云,宫廷,故宫,春节,年画,庙会"),
    hint: "国潮新中式装饰美学：朱红、青绿与鎏金高对比色彩构成，融合古典回纹与对称装饰图形语言",
  },
  {
    id: "shanshui",
    name: "青绿岩彩",
    group: "east",
    base: "guofeng",
    pictureKind: "smooth",
    coloringStyle: "mineral-color",
    surfaceMaterial: "mineral-silk",
    colorTone: "emerald-gold",
    swatch: ["#2d7f74", "#5aa8a0", "#d4b26a"],
    keywords: words("山水,青绿,千里江山,宋画,山海经,神话,昆仑,岩彩"),
    hint: "古典青绿重彩画风：石青、石绿、赭石与泥金交织的古画设色体系，工整细金线勾勒，典雅厚重",
  },
  {
    id: "wafuu",
    name: "和风浮世绘",
    group: "east",
    base: "guofeng",
    pictureKind: "smooth",
    coloringStyle: "graphic",
    surfaceMaterial: "xuan-paper",
    colorTone: "aged-scroll",
    swatch: ["#f1e4c8", "#2b4a6f", "#c94f3d"],
    keywords: words("和风,日式,浮世绘,神社,鸟居,武士,忍者,樱花,妖怪,日本,江户"),
    hint: "日式浮世绘版画美学：抑扬顿挫的墨线轮廓、平面色块叠印与靛蓝茜红古典设色",
  },
  {
    id: "epic-fantasy",
    name: "史诗魔幻",
    group: "fantasy",
    base: "western-fantasy",
    pictureKind: "smooth",
    coloringStyle: "brush",
    surfaceMaterial: "parchment-ink",
    colorTone: "sunset-warm",
    swatch: ["#d9a441", "#3b5b8c", "#7a4b2a"],
    keywords: words("魔幻,奇幻,史诗,城堡,巨龙,魔法,骑士,中世纪,王国,精灵,龙"),
    hint: "古典史诗奇幻原画美学：庄重宏大的体块比例、古典纹章雕饰细节与戏剧性体积光影",
  },
  {
    id: "dark-gothic",
    name: "暗黑哥特",
    group: "fantasy",
    base: "dark-fantasy",
    pictureKind: "smooth",
    coloringStyle: "antique-painterly",
    surfaceMaterial: "forged-iron",
    colorTone: "ink-teal",
    swatch: ["#2a2730", "#6b1f24", "#b08d57"],
    keywords: words("暗黑,哥特,地牢,恶魔,吸血鬼,地狱,亡灵,诅咒,深渊,魂系,熔岩"),
    hint: "暗黑哥特严肃幻想美学：锐利纵向尖拱几何比例、冷峻深沉暗调压底与高反差局部受光",
  },
  {
    id: "horror",
    name: "诡谲暗调",
    group: "fantasy",
    base: "dark-fantasy",
    pictureKind: "smooth",
    coloringStyle: "painterly",
    surfaceMaterial: "ancient-wood-stone",
    colorTone: "mystic-night",
    swatch: ["#1b1f22", "#4d5b52", "#8c1c1c"],
    keywords: words("恐怖,惊悚,鬼屋,废弃,医院,僵尸,克苏鲁,诡异,灵异,鬼"),
    hint: "低饱和诡谲悬疑画风：压抑克制的冷灰暗绿调子、强烈明暗衰减与粗粝做旧表面细节",
  },
  {
    id: "silhouette",
    name: "幽暗剪影",
    group: "fantasy",
    base: "metroidvania",
    pictureKind: "smooth",
    coloringStyle: "graphic",
    surfaceMaterial: "ancient-wood-stone",
    colorTone: "ink-teal",
    swatch: ["#0f1a2b", "#3fb6c8", "#e6d58a"],
    keywords: words("类银河,恶魔城,空洞骑士,洞穴,剪影,地下,荧光"),
    hint: "类银河手绘剪影美学：清晰的近中远景深色剪影分层、精致手绘弧线装饰与冷暖微光对比",
  },
  {
    id: "snow",
    name: "冷冽清透",
    group: "fantasy",
    base: "western-fantasy",
    pictureKind: "smooth",
    coloringStyle: "soft",
    surfaceMaterial: "jade-gold",
    colorTone: "default",
    swatch: ["#e8f3fb", "#8cc4e6", "#3f5f8a"],
    keywords: words("冰雪,雪原,冰川,极地,冬天,雪山,寒冷,冰"),
    hint: "清冽冷调幻想画风：高明度冰蓝与银白冷色体系、柔和漫射天光与晶莹通透的高光层次",
  },
  {
    id: "cyberpunk",
    name: "赛博朋克",
    group: "scifi",
    base: "cyber-pixel",
    pictureKind: "smooth",
    coloringStyle: "painterly",
    surfaceMaterial: "holo-alloy",
    colorTone: "mystic-night",
    swatch: ["#0d0b1f", "#ff3fa4", "#2de2e6"],
    keywords: words("赛博,朋克,霓虹,未来都市,雨夜,黑客,义体,cyber"),
    hint: "赛博朋克高反差视觉美学：深暗冷调基底配青色与品红高饱和霓虹边缘光、锐利斜切科技几何构成",
  },
  {
    id: "space-scifi",
    name: "硬核科幻",
    group: "scifi",
    base: "scifi",
    pictureKind: "smooth",
    coloringStyle: "painterly",
    surfaceMaterial: "holo-alloy",
    colorTone: "ink-teal",
    swatch: ["#0e1726", "#5fa8d3", "#f2a541"],
    keywords: words("科幻,太空,星际,飞船,星舰,宇宙,外星,空间站,未来"),
    hint: "硬核工业科幻概念美学：严谨模块化硬表面倒角比例、冷蓝与琥珀功能点缀色与精密光学细节",
  },
  {
    id: "mecha",
    name: "重工机甲",
    group: "scifi",
    base: "scifi",
    pictureKind: "smooth",
    coloringStyle: "graphic",
    surfaceMaterial: "forged-iron",
    colorTone: "sunset-warm",
    swatch: ["#3a3f45", "#e0a12b", "#c23b22"],
    keywords: words("机甲,高达,军事,战争,坦克,钢铁,要塞,射击"),
    hint: "重工业机械装甲美学：硬朗折线装甲分件、高辨识度警示色块与厚重金属磨损细节",
  },
  {
    id: "steampunk",
    name: "蒸汽朋克",
    group: "scifi",
    base: "steampunk",
    pictureKind: "smooth",
    coloringStyle: "antique-painterly",
    surfaceMaterial: "brass-leather",
    colorTone: "aged-scroll",
    swatch: ["#5a3b22", "#c08a3e", "#e8d3a2"],
    keywords: words("蒸汽,齿轮,维多利亚,钟楼,黄铜,工业革命,飞艇"),
    hint: "维多利亚古典机械美学：黄铜铆接结构、精密刻度机械装饰与温暖复古琥珀光感",
  },
  {
    id: "wasteland",
    name: "末日废土",
    group: "scifi",
    base: "steampunk",
    pictureKind: "smooth",
    coloringStyle: "brush",
    surfaceMaterial: "forged-iron",
    colorTone: "sunset-warm",
    swatch: ["#8a6b45", "#c9a06b", "#4c5a48"],
    keywords: words("废土,末日,末世,辐射,荒漠,荒野,生存,废墟"),
    hint: "粗粝废土生存美学：不对称拼装结构感、风化锈蚀暖褐沙黄调色板与粗犷有力笔触",
  },
  {
    id: "anime",
    name: "日系二次元",
    group: "casual",
    base: "cartoon",
    pictureKind: "smooth",
    coloringStyle: "cel",
    surfaceMaterial: "jelly-gloss",
    colorTone: "vibrant-day",
    swatch: ["#8fd3ff", "#ffd7e8", "#5a7bd8"],
    keywords: words("日系,动漫,二次元,番剧,校园,青春,新海诚,清新,少女"),
    hint: "日系二次元商业美术画风：纤细干净线稿、通透明亮的高饱和色彩与清透冷暖阴影关系",
  },
  {
    id: "q-cute",
    name: "Q版萌系",
    group: "casual",
    base: "cartoon",
    pictureKind: "smooth",
    coloringStyle: "cel",
    surfaceMaterial: "jelly-gloss",
    colorTone: "vibrant-day",
    swatch: ["#ffd36e", "#7fd18b", "#ff8fa3"],
    keywords: words("q版,萌系,可爱,卡通,休闲,糖果,儿童,消除,萌"),
    hint: "Q版圆润萌系画风：饱满圆角夸张造型比例、柔和粗轮廓线与明快糖果色系",
  },
  {
    id: "storybook",
    name: "童话绘本",
    group: "casual",
    base: "western-fantasy",
    pictureKind: "smooth",
    coloringStyle: "soft",
    surfaceMaterial: "parchment-ink",
    colorTone: "vibrant-day",
    swatch: ["#f6e7c8", "#9cc79a", "#e59a7c"],
    keywords: words("童话,绘本,森林,蘑菇,治愈,温馨,小动物"),
    hint: "温馨童话绘本插画风：质朴手绘造型、柔和低反差暖调色彩与梦幻柔光氛围",
  },
  {
    id: "cozy-farm",
    name: "温暖治愈",
    group: "casual",
    base: "pixel-cozy",
    pictureKind: "smooth",
    coloringStyle: "soft",
    surfaceMaterial: "clay-craft",
    colorTone: "vibrant-day",
    swatch: ["#b8de7a", "#f3d38a", "#7cb7d9"],
    keywords: words("田园,农场,种田,模拟经营,村庄,小镇,星露谷,牧场,经营"),
    hint: "温暖治愈生活感手绘画风：柔和自然色相、亲切圆润体块与温暖明亮漫射光影",
  },
  {
    id: "tropical",
    name: "明快盛夏",
    group: "casual",
    base: "cartoon",
    pictureKind: "smooth",
    coloringStyle: "cel",
    surfaceMaterial: "jelly-gloss",
    colorTone: "vibrant-day",
    swatch: ["#3cc6d8", "#f6d58e", "#ff8a5b"],
    keywords: words("海岛,热带,海滩,沙滩,海洋,夏日,度假,椰子,海盗"),
    hint: "高明度盛夏明快画风：碧青、暖金与珊瑚橙鲜活撞色、清澈硬边受光与轻快度假活力感",
  },
  {
    id: "flat-minimal",
    name: "扁平极简",
    group: "casual",
    base: "cartoon",
    pictureKind: "smooth",
    coloringStyle: "flat",
    surfaceMaterial: "auto",
    colorTone: "vibrant-day",
    swatch: ["#f4f1ea", "#5ab0a6", "#f08a5d"],
    keywords: words("扁平,极简,矢量,简约,几何,minimal"),
    hint: "现代极简几何矢量画风：高度提炼的几何图形、克制纯色搭配与干净呼吸感留白",
  },
  {
    id: "pixel-16",
    name: "复古粗像素",
    group: "pixel",
    base: "pixel-cozy",
    pictureKind: "pixel",
    pixelScale: 3,
    coloringStyle: "cel",
    surfaceMaterial: "crisp-pixel",
    colorTone: "vibrant-day",
    swatch: ["#5fcde4", "#99e550", "#d95763"],
    keywords: words("像素,16位,16bit,复古,红白机,8bit,8位,fc"),
    hint: "经典 16-bit 复古像素画风：清晰方形大颗粒点阵、精炼明快调色板与利落像素深色描边",
  },
  {
    id: "pixel-32",
    name: "精致细像素",
    group: "pixel",
    base: "pixel-cozy",
    pictureKind: "pixel",
    pixelScale: 2,
    coloringStyle: "soft",
    surfaceMaterial: "crisp-pixel",
    colorTone: "sunset-warm",
    swatch: ["#f4b860", "#6c9a8b", "#3e4a61"],
    keywords: words("精致像素,32位,32bit,hd像素,细像素,像素风"),
    hint: "精致 32-bit 现代像素画风：细腻像素体块层次、有序抖动光影过渡与丰富冷暖色彩",
  },
  {
    id: "pixel-dark",
    name: "暗调细像素",
    group: "pixel",
    base: "dark-fantasy",
    pictureKind: "pixel",
    pixelScale: 2,
    coloringStyle: "antique-painterly",
    surfaceMaterial: "crisp-pixel",
    colorTone: "ink-teal",
    swatch: ["#1d2230", "#5b6c8f", "#c0763a"],
    keywords: words("暗黑像素,像素地牢,像素恐怖,roguelike,肉鸽"),
    hint: "暗调写实细像素画风：低饱和冷暗像素基底、克制像素高光点缀与扎实立体体块感",
  },
  {
    id: "pixel-neon",
    name: "霓虹细像素",
    group: "pixel",
    base: "cyber-pixel",
    pictureKind: "pixel",
    pixelScale: 2,
    coloringStyle: "cel",
    surfaceMaterial: "crisp-pixel",
    colorTone: "mystic-night",
    swatch: ["#120f2d", "#ff4fd8", "#3df5ff"],
    keywords: words("霓虹像素,赛博像素,像素都市,蒸汽波,vaporwave"),
    hint: "霓虹电子细像素画风：深紫夜色像素底调、青粉高对比发光像素边线与复古电子质感",
  },
  {
    id: "watercolor",
    name: "唯美水彩",
    group: "art",
    base: "western-fantasy",
    pictureKind: "smooth",
    coloringStyle: "soft",
    surfaceMaterial: "xuan-paper",
    colorTone: "parchment-mist",
    swatch: ["#f3efe6", "#8fb9c9", "#e7a9a1"],
    keywords: words("水彩,唯美,淡雅,梦幻,柔和,插画"),
    hint: "唯美透明水彩艺术画风：自然水色晕染与湿画法柔和边缘、纸面颗粒呼吸感与清透光影",
  },
  {
    id: "oil-classic",
    name: "古典油画",
    group: "art",
    base: "western-fantasy",
    pictureKind: "smooth",
    coloringStyle: "brush",
    surfaceMaterial: "parchment-ink",
    colorTone: "sunset-warm",
    swatch: ["#5b3a1e", "#c49a5a", "#2e4a3e"],
    keywords: words("油画,古典,文艺复兴,巴洛克,印象派,名画"),
    hint: "古典架上油画艺术风：厚重可见的油彩堆叠笔触、伦勃朗式聚光阴影与沉稳古典色调",
  },
  {
    id: "comic",
    name: "美漫硬派",
    group: "art",
    base: "cartoon",
    pictureKind: "smooth",
    coloringStyle: "graphic",
    surfaceMaterial: "forged-iron",
    colorTone: "vibrant-day",
    swatch: ["#f7d038", "#e6261f", "#1d1d1d"],
    keywords: words("美漫,漫画,超级英雄,网点,波普,硬派"),
    hint: "硬派美式漫画艺术风：力道十足的粗黑墨线与黑影块面、高饱和撞色与半调网点肌理",
  },
  {
    id: "lowpoly",
    name: "低多边形",
    group: "art",
    base: "cartoon",
    pictureKind: "smooth",
    coloringStyle: "graphic",
    surfaceMaterial: "auto",
    colorTone: "vibrant-day",
    swatch: ["#7ec4cf", "#f2c57c", "#6a8d73"],
    keywords: words("低多边形,lowpoly,low poly,多边形,几何体"),
    hint: "Low Poly 低多边形几何艺术风：棱角分明的折面几何体块、干净平直面着色与柔和全局光",
  },
  {
    id: "clay",
    name: "黏土手作",
    group: "art",
    base: "cartoon",
    pictureKind: "smooth",
    coloringStyle: "soft",
    surfaceMaterial: "clay-craft",
    colorTone: "vibrant-day",
    swatch: ["#f2b880", "#9ad0c2", "#e98a8a"],
    keywords: words("黏土,粘土,手办,3d卡通,定格,毛毡,玩具,微缩"),
    hint: "定格动画黏土手作艺术风：圆润厚实的手捏微缩比例、柔和哑光漫反射与温暖手工艺质感",
  },
  {
    id: "realistic",
    name: "写实3A",
    group: "art",
    base: "western-fantasy",
    pictureKind: "smooth",
    coloringStyle: "painterly",
    surfaceMaterial: "ancient-wood-stone",
    colorTone: "default",
    swatch: ["#6d7b6a", "#b9a37e", "#3c4a57"],
    keywords: words("写实,真实,3a,次世代,电影感,逼真,实景"),
    hint: "次世代写实 3A 美术画风：严谨物理光影衰减、细腻写实表面受光层次与电影级空间感",
  },
];

export const STYLE_PRESET_BY_ID = byId(STYLE_PRESETS);

export interface StyleParams {
  readonly artStyle: string;
  readonly renderStyle: "smooth" | "pixel";
  readonly coloringStyle: string;
  readonly surfaceMaterial: string;
  readonly pixelScale: 2 | 3;
}

/** A preset in the terms of a project. */
export function stylePresetToUiParams(preset: StylePreset | null | undefined): StyleParams | undefined {
  if (!preset) return undefined;
  const { base, pictureKind, coloringStyle, surfaceMaterial, pixelScale } = preset;
  return {
    artStyle: ART_STYLE_BY_ID.has(base) ? base : "guofeng",
    renderStyle: pictureKind === "pixel" ? "pixel" : "smooth",
    coloringStyle: COLORING_BY_ID.has(coloringStyle) ? coloringStyle : "cel",
    surfaceMaterial: SURFACE_MATERIAL_BY_ID.has(surfaceMaterial) ? surfaceMaterial : "auto",
    pixelScale: Number(pixelScale) === 2 ? 2 : 3,
  };
}

interface KeywordRule {
  readonly id: string;
  readonly keywords?: readonly string[];
}

/** Longer keywords weigh more than their length: "暗黑像素" says more than "暗黑" and "像素". */
const scoreKeywords = (text: string, keywords: readonly string[] = []): number =>
  keywords
    .map((keyword) => keyword.toLowerCase())
    .filter((keyword) => keyword !== "" && text.includes(keyword))
    .reduce((score, keyword) => score + keyword.length ** 1.5, 0);

/** The rule whose keywords say most about the text; of equals, the earlier one. */
function bestRule<Rule extends KeywordRule>(text: unknown, rules: readonly Rule[]): Rule | undefined {
  const words = asText(text).toLowerCase();
  let best: Rule | undefined;
  let bestScore = 0;
  for (const rule of rules) {
    const score = scoreKeywords(words, rule.keywords);
    if (score <= bestScore) continue;
    best = rule;
    bestScore = score;
  }
  return best;
}

export const matchStylePresetByText = (text: unknown): StylePreset | undefined =>
  bestRule(text, STYLE_PRESETS);

export const matchKeywordRule = (text: unknown, rules?: readonly KeywordRule[] | null): string =>
  bestRule(text, rules ?? [])?.id ?? "";

/** A brief with a last line that names the preset and says what it looks like. */
export function composeStyleHint(preset: StylePreset | null | undefined, userText: unknown = ""): string {
  const brief = asText(userText).trim();
  if (!preset) return brief;
  const hint = `〔画风预设:${preset.id}〕画风要点：${preset.name}——${preset.hint}`;
  return brief ? `${brief}\n${hint}` : hint;
}

/** The user's own part of a brief, and the preset that its last line names. */
export function splitStyleHint(value: unknown): { text: string; presetId: string } {
  const text = asText(value);
  // Without the blanks before it: with them, the search would take quadratic time on a text full of blanks.
  const tag = /〔画风预设:([a-z0-9-]+)〕/.exec(text);
  if (!tag) return { text, presetId: "" };
  const presetId = tag[1] ?? "";
  return {
    text: text.slice(0, tag.index).trim(),
    presetId: STYLE_PRESET_BY_ID.has(presetId) ? presetId : "",
  };
}

/** The stripes of a preset's card. */
export function stylePresetSwatchCss(
  preset: Partial<Pick<StylePreset, "swatch">> | null | undefined,
): string {
  const [a, b, c] = preset?.swatch ?? ["#333", "#555", "#777"];
  return `linear-gradient(135deg, ${a} 0 38%, ${b} 38% 70%, ${c} 70% 100%)`;
}
