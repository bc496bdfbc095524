/*
 * Holds what a naming rule is, its ready-made variants, and the step that turns any stored value
 * into a complete rule. Normalizing fills gaps from the default rule, bounds lengths and numbers
 * and drops unknown fields, so code that makes names can read the fields without checks. The
 * presets are the default rule with some fields changed. Whether a rule counts as the default is
 * judged after normalizing, by the fields that can alter a name and not by its preset id.
 */
import { exactText, fieldsOf } from "../../common/fields.ts";
import { clamp } from "../../common/model/numbers.ts";
import { finiteOr, oneOf } from "../model/values.ts";

/** What a layer is to a game team; each role has a prefix and a name of its own. */
export type PsdLayerRole = keyof typeof DEFAULT_PSD_TYPE_PREFIXES;

/**
 * The keys are the list of roles: the type, the role check and the normalized prefixes are all
 * derived from them.
 */
export const DEFAULT_PSD_TYPE_PREFIXES = {
  background: "bg",
  group: "grp",
  frame: "frm",
  plate: "pnl",
  button: "btn",
  icon: "ico",
  text: "txt",
  wordart: "art",
  progress: "bar",
  effect: "fx",
  decoration: "dec",
  other: "ui",
};

export const PSD_ROLE_CN_LABELS: Readonly<Record<PsdLayerRole, string>> = {
  background: "背景",
  group: "图层组",
  frame: "外框",
  plate: "底板",
  button: "按钮",
  icon: "图标",
  text: "文字",
  wordart: "艺术字",
  progress: "进度条",
  effect: "特效",
  decoration: "装饰",
  other: "部件",
};

/**
 * Own keys only, so words such as constructor that objects inherit are no roles.
 */
export const isPsdLayerRole = (role: unknown): role is PsdLayerRole =>
  typeof role === "string" && Object.hasOwn(DEFAULT_PSD_TYPE_PREFIXES, role);

/** How the layers of an exported file are named. */
export interface PsdNamingRule {
  /**
   * Has no part in making names; the fields below decide them.
   */
  readonly preset: string;
  readonly pattern: string;
  readonly prefix: string;
  readonly suffix: string;
  /** Stands between a widget's name and that of one of its parts. */
  readonly subSeparator: string;
  readonly plateSuffix: string;
  readonly textSuffix: string;
  readonly effectSuffix: string;
  readonly replaceSpaces: "keep" | "underscore" | "dash" | "remove";
  readonly caseMode: "keep" | "lower" | "upper";
  readonly englishOnly: boolean;
  readonly indexStart: number;
  /**
   * The least width, filled up with zeros; longer numbers aren't cut, so 12345 stays whole with
   * three digits.
   */
  readonly indexDigits: number;
  /**
   * When off, the background skips the pattern and takes no number.
   */
  readonly applyToBackground: boolean;
  readonly applyToGroups: boolean;
  /** Numbers equal names within a folder. */
  readonly dedupe: boolean;
  readonly typePrefixes: Readonly<Record<PsdLayerRole, string>>;
}

/** With this rule the file shows the names of the workshop's own layer panel. */
export const DEFAULT_PSD_NAMING_RULE: PsdNamingRule = {
  preset: "default",
  pattern: "{name}",
  prefix: "",
  suffix: "",
  subSeparator: " · ",
  plateSuffix: "底板",
  textSuffix: "文字",
  effectSuffix: "特效",
  replaceSpaces: "keep",
  caseMode: "keep",
  englishOnly: false,
  indexStart: 1,
  indexDigits: 2,
  applyToBackground: false,
  applyToGroups: false,
  dedupe: false,
  typePrefixes: DEFAULT_PSD_TYPE_PREFIXES,
};

/** A rule to choose as it is. What stands before the bracket of its label is its short name. */
export interface PsdNamingPreset extends PsdNamingRule {
  readonly id: string;
  readonly label: string;
}

/**
 * Later spreads win, and the id comes after them, so preset and id are the same.
 */
const preset = (id: string, label: string, rule: Partial<PsdNamingRule> = {}): PsdNamingPreset => ({
  ...DEFAULT_PSD_NAMING_RULE,
  ...rule,
  preset: id,
  id,
  label,
});

const EVERYWHERE = { applyToBackground: true, applyToGroups: true, dedupe: true };

const FOR_PROGRAMS = {
  ...EVERYWHERE,
  subSeparator: "_",
  plateSuffix: "bg",
  textSuffix: "txt",
  effectSuffix: "fx",
  replaceSpaces: "underscore",
} as const;

const IN_ENGLISH = { ...FOR_PROGRAMS, caseMode: "lower", englishOnly: true } as const;

/**
 * Each is a whole rule and can be given to the namer as it is; id and label are dropped when it is
 * normalized.
 */
export const PSD_NAMING_PRESETS: readonly PsdNamingPreset[] = [
  preset("default", "默认原名（与工坊图层一致）"),
  preset("english_only", "全英文命名（纯ASCII：btn_start_game）", {
    ...IN_ENGLISH,
    pattern: "{typePrefix}_{name}",
  }),
  preset("english_page_index", "全英文页面+序号（main_btn_01_start）", {
    ...IN_ENGLISH,
    pattern: "{page}_{typePrefix}_{index}_{name}",
  }),
  preset("engine_prefix", "游戏程序规范（英文前缀：btn_名称）", {
    ...FOR_PROGRAMS,
    pattern: "{typePrefix}_{name}",
  }),
  preset("page_type_index", "页面+类型+序号（主界面_btn_01_名称）", {
    ...FOR_PROGRAMS,
    pattern: "{page}_{typePrefix}_{index}_{name}",
  }),
  preset("index_name", "顺序编号（01_名称）", {
    ...EVERYWHERE,
    pattern: "{index}_{name}",
    subSeparator: "_",
  }),
  preset("cn_role", "中文类型标注（[按钮] 名称）", { ...EVERYWHERE, pattern: "[{roleCn}] {name}" }),
];

/** What a pattern may hold, as the export dialog explains it. */
export const PSD_NAMING_TOKENS = [
  { token: "{name}", label: "原图层名", desc: "工坊中的图层名称" },
  { token: "{typePrefix}", label: "英文前缀", desc: "如 btn / ico / txt / pnl / bg / grp" },
  { token: "{roleCn}", label: "中文类型", desc: "如 按钮 / 图标 / 文字 / 底板 / 背景" },
  { token: "{type}", label: "组件类型", desc: "如 button / icon-button / panel" },
  { token: "{page}", label: "页面名", desc: "当前导出页面名称" },
  { token: "{project}", label: "工程名", desc: "当前 UI 工程名称" },
  { token: "{parent}", label: "父级组名", desc: "父图层组名称（顶层自动省略）" },
  { token: "{index}", label: "序号", desc: "按导出顺序递增编号（可设补零位数）" },
  { token: "{z}", label: "Z层级", desc: "组件 Z-Index 层级数字" },
  { token: "{w}x{h}", label: "宽高像素", desc: "组件尺寸，如 240x80" },
] as const;

/**
 * A run counts once, so a carriage return with its line feed becomes one blank, not two.
 */
const BREAKS = /[\r\n\t]+/g;
/**
 * The id custom is accepted without being one of the ready presets; an id that isn't here becomes
 * default.
 */
const PRESETS = [...PSD_NAMING_PRESETS.map(({ id }) => id), "custom"];

/** A complete rule from any value. */
export function normalizePsdNamingRule(value: unknown): PsdNamingRule {
  const input = fieldsOf(value);
  const standard = DEFAULT_PSD_NAMING_RULE;
  // Blank counts as absent, so a pattern or part suffix is never empty. Text that has content
  // keeps its outer blanks here.
  const filled = (field: "pattern" | "plateSuffix" | "textSuffix" | "effectSuffix") => {
    const text = exactText(input[field]);
    return text?.trim() ? text.replaceAll(BREAKS, " ") : standard[field];
  };
  // Unlike the fields above, an affix may be empty, and breaks vanish instead of turning into
  // blanks: a, a tab, b and fifty c become ab and 38 c, forty in all.
  const affix = (field: "prefix" | "suffix") =>
    (exactText(input[field]) ?? "").replaceAll(BREAKS, "").slice(0, 40);
  const part = (field: "plateSuffix" | "textSuffix" | "effectSuffix") => filled(field).trim().slice(0, 24);
  // Rounds down first, then bounds: a start of 12345.7 becomes 12345 and then 9999.
  const whole = (field: "indexStart" | "indexDigits", min: number, max: number) =>
    clamp(Math.floor(finiteOr(input[field], standard[field])), min, max);
  return {
    preset: oneOf(input.preset, PRESETS, "default"),
    pattern: filled("pattern").slice(0, 140),
    prefix: affix("prefix"),
    suffix: affix("suffix"),
    subSeparator: (exactText(input.subSeparator) ?? standard.subSeparator)
      .replaceAll(BREAKS, " ")
      .slice(0, 12),
    plateSuffix: part("plateSuffix"),
    textSuffix: part("textSuffix"),
    effectSuffix: part("effectSuffix"),
    replaceSpaces: oneOf(input.replaceSpaces, ["keep", "underscore", "dash", "remove"], "keep"),
    caseMode: oneOf(input.caseMode, ["keep", "lower", "upper"], "keep"),
    englishOnly: Boolean(input.englishOnly),
    indexStart: whole("indexStart", 0, 9999),
    indexDigits: whole("indexDigits", 1, 5),
    applyToBackground: Boolean(input.applyToBackground),
    applyToGroups: Boolean(input.applyToGroups),
    dedupe: Boolean(input.dedupe),
    typePrefixes: normalizeTypePrefixes(input.typePrefixes),
  };
}

function normalizeTypePrefixes(value: unknown): PsdNamingRule["typePrefixes"] {
  const given = fieldsOf(value);
  // A copy, since the loop writes to it and the defaults are shared.
  const prefixes = { ...DEFAULT_PSD_TYPE_PREFIXES };
  // Goes through the known roles, not the given keys, so a stored constructor is never read. A
  // blank prefix keeps the default; b, a line break and t become bt.
  for (const role of Object.keys(prefixes).filter(isPsdLayerRole))
    prefixes[role] = exactText(given[role])?.replaceAll(BREAKS, "").trim().slice(0, 24) || prefixes[role];
  return prefixes;
}

/** Numbers and type prefixes say nothing as long as the pattern is the name alone. */
const TELLING = [
  "prefix",
  "suffix",
  "subSeparator",
  "plateSuffix",
  "textSuffix",
  "effectSuffix",
  "replaceSpaces",
  "caseMode",
  "englishOnly",
  "applyToBackground",
  "applyToGroups",
  "dedupe",
] as const;

/** Whether the rule leaves every name as the workshop has it. */
export function isDefaultPsdNamingRule(value: unknown): boolean {
  const rule = normalizePsdNamingRule(value);
  // Blanks around the pattern don't matter, as names are trimmed anyway. A start number of 4
  // doesn't either, but an empty separator does.
  return (
    rule.pattern.trim() === DEFAULT_PSD_NAMING_RULE.pattern &&
    TELLING.every((field) => rule[field] === DEFAULT_PSD_NAMING_RULE[field])
  );
}
