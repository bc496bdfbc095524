import { fieldsOf } from "../../common/fields.ts";
import { layerList, type Layer, type Layers } from "./layer-tree.ts";
import { asText } from "./values.ts";
import { UI_WIDGET_MODULE_BY_ID } from "./widget-modules.ts";

// Layers carry readable names into the editor's list and into layered exports. A layer without one is named after
// its text, its module, its role or its type.

const LONGEST = 64;

/** By layer role and by widget type; both have a `button`. */
const FALLBACK_NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    frame: "面板外框",
    plate: "空白底板",
    icon: "独立图标",
    button: "交互按钮",
    progress: "状态进度条",
    wordart: "艺术字图层",
    text: "文字图层",
    decoration: "装饰纹样",
    panel: "界面底板",
    "title-banner": "标题牌匾",
    "icon-button": "图标按钮",
    avatar: "角色头像框",
    "resource-bar": "货币资源栏",
    "progress-bar": "状态进度条",
    "tab-bar": "分类页签栏",
    "slot-grid": "道具格子组",
    card: "内容卡片",
    minimap: "小地图框",
    "chat-box": "聊天信息框",
    "quest-tracker": "任务追踪栏",
    "skill-bar": "技能快捷栏",
    joystick: "虚拟摇杆",
    "effect-layer": "特效图层",
    "text-label": "文字图层",
    image: "图标素材",
    "toggle-row": "开关设置项",
  }),
);

/** What stands in for a name that nobody gave: "图层 3", "Layer-12". */
const PLACEHOLDER =
  /^(?:组件|部件|图层|未命名|未命名部件|未命名图层|子件|element|widget|layer|part)\s*[-_#]?\s*\d*$/i;

/** The text of a label that was never edited. */
const FRESH_TEXT = "双击编辑文字";

const clean = (text: unknown): string => asText(text).replaceAll(/\s+/g, " ").trim();

/** Trimmed once more: a name cut at a blank would change the next time it is read. */
const cut = (name: string, length = LONGEST): string => name.slice(0, length).trim();

const endsIn = (name: string, endings: readonly string[], otherwise: string): string =>
  endings.some((ending) => name.endsWith(ending)) ? name : name + otherwise;

function nameFromText(text: string, type: string, layerRole: unknown): string {
  const short = cut(text.replaceAll("|", "_"), 22);
  if (type === "text-label" || layerRole === "text" || layerRole === "wordart")
    return endsIn(short, ["文字", "标题", "数值", "标签"], "文字");
  if (type === "button" || type === "icon-button" || layerRole === "button") {
    if (short === "+" || short === "＋") return "加号按钮";
    return /^[×✕xX]$/.test(short) ? "关闭按钮" : endsIn(short, ["按钮", "入口"], "按钮");
  }
  if (type === "title-banner") return endsIn(short, ["标题", "横幅", "牌匾"], "标题牌匾");
  if (type === "tab-bar") {
    const first = text
      .split("|")
      .map((tab) => tab.trim())
      .find((tab) => tab !== "");
    return `页签栏_${cut(first ?? "分类", 12)}`;
  }
  return short;
}

/** A layer's own name, or the one it should have. `widget` may be any record with a widget's fields. */
export function inferDefaultWidgetLayerName(widget: unknown, type = "", index = 0): string {
  const { name, text, moduleId, layerRole, type: ownType } = fieldsOf(widget);
  const drawnAs = type || asText(ownType) || "panel";
  const own = cut(clean(name));
  if (own !== "" && !PLACEHOLDER.test(own)) return own;
  const shown = clean(text);
  const named =
    (shown === FRESH_TEXT ? "" : shown && nameFromText(shown, drawnAs, layerRole)) ||
    UI_WIDGET_MODULE_BY_ID.get(asText(moduleId))?.name ||
    FALLBACK_NAMES.get(asText(layerRole)) ||
    FALLBACK_NAMES.get(drawnAs) ||
    `图层_${index + 1}`;
  return cut(named);
}

/** The name without its number, followed by the first number that nobody has. Long names make room for it. `last`
 * remembers how far the numbers of each name have come. */
function numbered(name: string, taken: ReadonlySet<string>, last = new Map<string, number>()): string {
  const base = name.replace(/_\d+$/, "") || name;
  for (let number = (last.get(base) ?? 1) + 1; ; number++) {
    const suffix = `_${number}`;
    const candidate = cut(base, LONGEST - suffix.length) + suffix;
    if (taken.has(candidate)) continue;
    last.set(base, number);
    return candidate;
  }
}

/** The wished name, numbered when another layer bears it. */
export function ensureUniqueWidgetLayerName(
  layers: Layers<Layer> | null | undefined,
  wished: unknown,
  ownId = "",
  otherwise = "图层",
): string {
  const name = cut(clean(wished), 60) || otherwise;
  const others = layerList(layers).filter((layer) => layer && (!ownId || layer.id !== ownId));
  const taken = new Set(others.map((layer) => asText(layer.name).trim()));
  return taken.has(name) ? numbered(name, taken) : name;
}

/** Gives every layer a name of its own, in place and in the order of the list: the first one keeps a shared name. */
export function dedupePageWidgetNames<L extends Layer>(layers: Layers<L> | null | undefined): readonly L[] {
  const list = layerList<L>(layers);
  const taken = new Set<string>();
  const last = new Map<string, number>();
  for (const [index, layer] of list.entries()) {
    if (!layer) continue;
    const name = inferDefaultWidgetLayerName(layer, "", index);
    layer.name = taken.has(name) ? numbered(name, taken, last) : name;
    taken.add(layer.name);
  }
  return list;
}
