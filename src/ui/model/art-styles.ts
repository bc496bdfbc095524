import { byId } from "./by-id.ts";

// The words for a design's art direction. Row orders are fixed: pages show them as they stand, and some readers
// fall back to a row by its place. Ids are shared with the map workshop.

export interface ArtStyle {
  readonly id: string;
  readonly name: string;
  readonly desc: string;
  /** How the style shapes frames and icons; a prompt carries it where no material says more. */
  readonly uiCue: string;
}

export const ART_STYLES: readonly ArtStyle[] = [
  {
    id: "custom",
    name: "参考图自由锁风",
    desc: "完全跟随参考地图或参考图的画风、笔触、材质与色板",
    uiCue: "严格沿用参考图边框纹理、材质色彩与图标造型",
  },
  {
    id: "guofeng",
    name: "国风手绘",
    desc: "东方古典手绘气韵，可自由搭配工笔、水墨、岩彩、厚涂与宣纸/玉石/古木材质",
    uiCue: "古典框线比例、传统回纹云纹雕饰与古韵标题排版",
  },
  {
    id: "cartoon",
    name: "卡通Q版",
    desc: "明亮圆润的卡通手绘表现，适合休闲、二次元与轻快冒险题材",
    uiCue: "圆润倒角边框按钮、明快配色、柔和体积高光与趣味图标",
  },
  {
    id: "dark-fantasy",
    name: "暗黑奇幻",
    desc: "深沉高对比暗调幻想美学，可搭配锻铁、做旧石雕与厚涂笔触",
    uiCue: "硬朗哥特尖拱或厚重金属石雕框体、暗金铆钉与高反差发光核心",
  },
  {
    id: "cyber-pixel",
    name: "赛博霓虹",
    desc: "高对比青粉霓虹冷暖光效与锐利科技线条感",
    uiCue: "锐利斜切角发光框线、青粉撞色扫描线与电子终端徽章",
  },
  {
    id: "pixel-cozy",
    name: "复古像素",
    desc: "经典 16/32-bit 方形像素点阵表现与干净调色板",
    uiCue: "16/32-bit 方形像素点阵边框、清晰像素描边与像素图标",
  },
  {
    id: "western-fantasy",
    name: "奇幻绘本",
    desc: "西式古典奇幻插画美学，可搭配羊皮纸水彩或史诗油画笔触",
    uiCue: "烫金纹章边框、雕花角饰与古典衬线标题排版",
  },
  {
    id: "metroidvania",
    name: "幽暗剪影",
    desc: "高层次剪影与冷暖局部光源对比的手绘艺术表现",
    uiCue: "纤细暗夜银线雕花边框、冷暖微光焦点与高辨识度剪影图标",
  },
  {
    id: "comic-action",
    name: "美漫硬派",
    desc: "强轮廓墨线、高反差色块归纳与硬朗漫画张力",
    uiCue: "粗黑手绘斜切边框、高反差撞色与半调网点力量感按钮",
  },
  {
    id: "steampunk",
    name: "蒸汽机械",
    desc: "黄铜铆钉、古典机械结构与暖调复古工业质感",
    uiCue: "黄铜铆钉与精密刻度仪表框、复古皮革衬底与暖琥珀光晕",
  },
  {
    id: "scifi",
    name: "硬核科幻",
    desc: "精密硬表面工业切角、冷冽合金与全息光学质感",
    uiCue: "半透明全息投影面板、精密工业切角蓝图线与冷蓝/琥珀战术图标",
  },
];

export const ART_STYLE_BY_ID = byId(ART_STYLES);

export const PICTURE_KINDS = [
  { id: "smooth", name: "高清手绘", desc: "高分辨率手绘/插画 UI 质感，可自由组合笔触技法与表面材质" },
  { id: "pixel", name: "像素风", desc: "方形像素颗粒、有限调色板，图标与边框严格像素对齐" },
] as const;

/** A choice that adds a clause to prompts. */
export interface PromptChoice {
  readonly id: string;
  readonly name: string;
  readonly short: string;
  readonly desc: string;
  readonly prompt: string;
}

export const COLORING_STYLES: readonly PromptChoice[] = [
  {
    id: "auto",
    name: "跟随参考图",
    short: "随参考图",
    desc: "自动继承参考地图或参考图的笔触与上色技法",
    prompt: "笔触与上色技法严格跟随参考图",
  },
  {
    id: "gongbi-wash",
    name: "工笔淡彩",
    short: "工笔淡彩",
    desc: "细墨勾线 + 透明水色轻晕染，清雅通透",
    prompt:
      "工笔淡彩与透明水色晕染笔触：细腻克制的深褐/墨色细线勾勒边框与图标结构，色彩以透明水色轻盈层叠晕染，清雅通透不油腻",
  },
  {
    id: "ink-wash",
    name: "水墨写意",
    short: "水墨写意",
    desc: "泼墨晕染、枯笔飞白、浓淡干湿墨韵",
    prompt:
      "传统水墨写意笔触：运用苍劲毛笔枯笔飞白、浓淡墨韵晕染与呼吸感留白塑造面板与牌匾，仅在焦点处克制点染色彩",
  },
  {
    id: "mineral-color",
    name: "青绿岩彩重彩",
    short: "岩彩重彩",
    desc: "石青石绿重彩层叠 + 细金墨勾勒",
    prompt: "传统矿物岩彩重彩笔触：饱满沉着的石青、石绿、朱砂矿物色层罩染，搭配精致细墨与泥金勾线，典雅华贵",
  },
  {
    id: "antique-painterly",
    name: "复古做旧厚涂",
    short: "复古厚涂",
    desc: "克制半写实体积厚涂 + 深色收线 + 局部亮光",
    prompt:
      "复古半写实厚涂笔触：扎实内敛的体积塑形笔触，边缘微收沉稳深色勾线，克制大面积泛光，突出按钮与核心徽章高光",
  },
  {
    id: "guochao-flat",
    name: "国潮装饰平涂",
    short: "装饰平涂",
    desc: "高对比色块碰撞 + 利落装饰线稿",
    prompt: "装饰插画平涂笔触：清晰匀整的装饰勾线配高对比度色块平涂碰撞，强化图形辨识度与平面构成美感",
  },
  {
    id: "cel",
    name: "赛璐璐清线",
    short: "赛璐璐",
    desc: "干净勾线 + 硬边明暗分层，清爽利落",
    prompt: "赛璐璐清线分色笔触：干净利落的轮廓线，固有色与亮暗面明确分层，硬边阴影与高光清晰明快",
  },
  {
    id: "soft",
    name: "柔和绘本水彩",
    short: "绘本水彩",
    desc: "湿画法柔和渐变过渡，温润细腻",
    prompt: "柔和绘本水彩笔触：明暗与色彩平滑自然过渡，阴影边界柔和通透，质感温润细腻",
  },
  {
    id: "painterly",
    name: "唯美写实厚涂",
    short: "写实厚涂",
    desc: "弱化线稿、扎实块面笔触塑造立体质感",
    prompt: "半写实唯美厚涂笔触：弱化外轮廓线稿依赖，以丰富冷暖色彩与扎实块面笔触直接塑造立体浮雕体积与光影",
  },
  {
    id: "brush",
    name: "油画实色笔触",
    short: "油画笔触",
    desc: "可见画笔/刮刀肌理、笔触顺应结构转折",
    prompt: "油画与水粉实色笔触：保留清晰可见的画笔涂绘肌理，笔触走向贴合边框与图标结构转折，富有手绘艺术感",
  },
  {
    id: "flat",
    name: "极简矢量平涂",
    short: "极简平涂",
    desc: "纯净几何色块、无多余噪点，现代克制",
    prompt: "极简矢量平涂笔触：干净利落的纯色块填充，边界锐利明确，弱化复杂噪点与厚重阴影",
  },
  {
    id: "graphic",
    name: "版画色彩归纳",
    short: "版画归纳",
    desc: "强剪影大色块归纳、克制色阶张力",
    prompt: "版画色彩归纳笔触：简化细碎颜色变化，以克制色阶与大色块组织界面主次层次，突出强造型张力",
  },
];

export const COLORING_BY_ID = byId(COLORING_STYLES);

export const SURFACE_MATERIALS: readonly PromptChoice[] = [
  {
    id: "auto",
    name: "随画风自然匹配",
    short: "自动材质",
    desc: "按所选画风自动匹配合适 UI 材质",
    prompt: "",
  },
  {
    id: "xuan-paper",
    name: "宣纸水色肌理",
    short: "宣纸水色",
    desc: "温润宣纸/古绢底板肌理，水色柔和渗透",
    prompt: "UI 表面材质：温润手工宣纸与古绢纤维底板肌理，色彩柔和渗透纸面，杜绝廉价塑料反光",
  },
  {
    id: "jade-gold",
    name: "温润玉石鎏金",
    short: "玉石鎏金",
    desc: "通透青白玉/翠玉镶板配精细鎏金雕花框",
    prompt: "UI 表面材质：温润通透的玉石翡翠次表面柔光镶板，搭配精致拉丝鎏金与青铜雕花边框",
  },
  {
    id: "ancient-wood-stone",
    name: "古木玄石做旧",
    short: "古木玄石",
    desc: "沉稳乌木檀木底框、苍古玄石与做旧青铜包角",
    prompt: "UI 表面材质：沉稳檀木/乌木纹理框体、苍古玄石底板与微斑驳做旧青铜包角，厚重内敛",
  },
  {
    id: "mineral-silk",
    name: "绢本矿物岩彩",
    short: "矿物岩彩",
    desc: "古典熟绢底纹配天然矿物颜料颗粒与泥金边框",
    prompt: "UI 表面材质：古典熟绢底纹面板叠加石青石绿天然矿物结晶颗粒肌理与温润泥金描边",
  },
  {
    id: "parchment-ink",
    name: "羊皮古卷火漆",
    short: "羊皮古卷",
    desc: "做旧暖褐羊皮纸面板、墨线纹章与火漆铜扣",
    prompt: "UI 表面材质：做旧暖黄羊皮古卷底板，配深褐墨迹纹章、黄铜包角与火漆印章细节",
  },
  {
    id: "forged-iron",
    name: "锻铁黑石铆钉",
    short: "锻铁黑石",
    desc: "冷锻锤纹黑铁框、錾刻深石与暗金铆钉",
    prompt: "UI 表面材质：冷锻锤纹黑铁外框、粗粝錾刻深色石材底板与暗金铆钉重金属质感",
  },
  {
    id: "brass-leather",
    name: "黄铜机械皮革",
    short: "黄铜皮革",
    desc: "抛光黄铜倒角框、红铜铆接与压纹熟牛皮底衬",
    prompt: "UI 表面材质：拉丝抛光黄铜机械外框、红铜铆接倒角、压纹熟牛皮内衬与暖色玻璃表盘",
  },
  {
    id: "holo-alloy",
    name: "冷冽合金全息",
    short: "合金全息",
    desc: "精密哑光钛合金切角、深色磨砂玻璃与全息光效",
    prompt: "UI 表面材质：精密喷砂哑光钛合金切角框、深色半透磨砂玻璃面板与清透自发光全息导光条",
  },
  {
    id: "jelly-gloss",
    name: "果冻珐琅高光",
    short: "果冻珐琅",
    desc: "饱满圆润倒角按钮、清透珐琅与糖果弹性高光",
    prompt: "UI 表面材质：饱满圆润倒角的珐琅与果冻半透高光按钮面板，表面光滑清透富有弹性立体感",
  },
  {
    id: "clay-craft",
    name: "手作黏土木艺",
    short: "黏土手作",
    desc: "温暖手捏陶土、彩绘木牌与毛毡漫反射质感",
    prompt: "UI 表面材质：温暖哑光手捏陶土、圆角彩绘木牌与毛毡手作肌理，柔和漫反射触感",
  },
  {
    id: "crisp-pixel",
    name: "纯净像素块面",
    short: "纯净像素",
    desc: "无照片噪点的干净锐利像素点阵块面",
    prompt: "UI 表面材质：干净纯粹的方形像素色块与有序点阵高光暗部，严禁叠加非像素写实杂色纹理",
  },
];

export const SURFACE_MATERIAL_BY_ID = byId(SURFACE_MATERIALS);

/** Every pixel scale but 2 reads as 3. */
export const PIXEL_GRAINS = [
  { id: 3, name: "粗像素", desc: "复古 16-bit，经典清晰大颗粒" },
  { id: 2, name: "细像素", desc: "精致 32-bit，细腻像素图标与边框" },
] as const;
