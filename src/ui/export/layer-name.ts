/*
 * Turns a naming rule and what is known of one layer into the layer's name. The rule is made
 * complete first, then a role is settled, the pattern's tokens get their text, and what absent
 * values leave behind is tidied away. Prefix and suffix go around that, and only then come blanks,
 * case and the length limit, so those apply to the whole name. Nothing is remembered between
 * calls: the running number comes in with the context.
 */
import { entryOf } from "../../common/fields.ts";
import type { UiWidget } from "../contract.ts";
import { finiteOr, round } from "../model/values.ts";
import { enforceAsciiEnglish, toEnglishSlug } from "../../common/model/english-name.ts";
import { cleanSingleLineName, cutName } from "./name-text.ts";
import {
  DEFAULT_PSD_TYPE_PREFIXES,
  isPsdLayerRole,
  normalizePsdNamingRule,
  PSD_ROLE_CN_LABELS,
  type PsdLayerRole,
  type PsdNamingRule,
} from "./naming-rule.ts";

/** What names read of a widget. */
export type NamedWidget = Partial<
  Pick<UiWidget, "name" | "text" | "type" | "layerRole" | "textMode" | "zIndex" | "w" | "h">
>;

export interface PsdNameContext {
  readonly widget?: NamedWidget | undefined;
  readonly role?: PsdLayerRole | undefined;
  readonly name?: string | undefined;
  readonly type?: string | undefined;
  readonly pageName?: string | undefined;
  readonly projectName?: string | undefined;
  /** Empty at the top level. */
  readonly parentName?: string | undefined;
  readonly index?: number | undefined;
  readonly z?: number | undefined;
  readonly w?: number | undefined;
  readonly h?: number | undefined;
}

export const LONGEST_NAME = 120;

const ROLE_OF_TYPE: Readonly<Record<string, PsdLayerRole>> = {
  button: "button",
  "tab-bar": "button",
  "toggle-row": "button",
  "icon-button": "icon",
  badge: "icon",
  "text-label": "text",
  "title-banner": "text",
  "progress-bar": "progress",
  slider: "progress",
  "effect-layer": "effect",
  panel: "plate",
  "slot-grid": "plate",
  "chat-box": "plate",
  "quest-tracker": "plate",
  "resource-bar": "plate",
  "avatar-frame": "plate",
  image: "decoration",
  minimap: "decoration",
  joystick: "decoration",
};

/** The role that is given, else the one that the widget has or looks like. */
export function inferPsdLayerRole(widget?: NamedWidget, explicit?: unknown): PsdLayerRole {
  if (isPsdLayerRole(explicit)) return explicit;
  const own = widget?.layerRole?.trim().toLowerCase();
  if (isPsdLayerRole(own)) return own;
  // Stands before the lookup by type, so a button whose text is an image is wordart, not button.
  if (widget?.textMode === "image") return "wordart";
  return entryOf(ROLE_OF_TYPE, widget?.type?.trim().toLowerCase() ?? "") ?? "other";
}

/** A layer's name after the rule's pattern. */
export function formatPsdLayerName(rule: unknown, context: PsdNameContext): string {
  const normalized = normalizePsdNamingRule(rule);
  const { pattern, englishOnly, indexStart, indexDigits } = normalized;
  const { widget } = context;
  const role = inferPsdLayerRole(widget, context.role);
  const inEnglish = role === "other" ? "item" : role;
  // Empty text stays empty instead of becoming the fallback, so an absent parent can still be
  // noticed below.
  const said = (text: string, otherwise: string) =>
    englishOnly && text !== "" ? toEnglishSlug(text, otherwise) : text;
  const name = said(cleanSingleLineName(context.name ?? "", "图层"), inEnglish);
  const parent = said(cleanSingleLineName(context.parentName ?? ""), "");
  const typePrefix = said(normalized.typePrefixes[role], DEFAULT_PSD_TYPE_PREFIXES[role]);
  const width = wholeNumber(context.w ?? widget?.w);
  const height = wholeNumber(context.h ?? widget?.h);
  const index = Math.max(0, Math.floor(finiteOr(context.index, indexStart)));
  const values: Readonly<Record<string, string>> = {
    name,
    typePrefix,
    roleCn: englishOnly ? role : PSD_ROLE_CN_LABELS[role],
    type: cleanSingleLineName(context.type ?? "") || widget?.type || role,
    role,
    page: said(cleanSingleLineName(context.pageName ?? ""), "page"),
    project: said(cleanSingleLineName(context.projectName ?? ""), "ui"),
    parent,
    index: String(index).padStart(indexDigits, "0"),
    z: wholeNumber(context.z ?? widget?.zIndex) || "0",
    w: width,
    h: height,
  };

  // One pass over the pattern: a token inside an inserted name isn't filled again, and an unknown
  // word stays as written. With three digits, {name}{index}{constructor} for a and 7 gives
  // a007{constructor}.
  let body = pattern.replaceAll(/\{(\w+)\}/g, (token, word: string) => entryOf(values, word) ?? token);
  if (parent === "" && pattern.includes("{parent}")) body = collapseEmptyTokenArtifacts(body);
  // Both must be absent, as this joins strings and a size of 0 is the text 0. From
  // {parent}_{name}_{w}x{h} only _装饰_x is left; the parent step makes it 装饰_x, and this one takes
  // away _x.
  if (width + height === "" && /\{[wh]\}/.test(pattern))
    body = collapseEmptyTokenArtifacts(body.replaceAll(/(^|[_\-\s])x(?=[_\-\s]|$)/g, ""));
  // The English name of a button may begin with "btn" by itself.
  if (englishOnly)
    body = body.replaceAll(
      new RegExp(`(^|[_\\-\\s])${typePrefix}[_-]${typePrefix}(?=[_\\-\\s]|$)`, "gi"),
      `$1${typePrefix}`,
    );
  // The affixes join after the tidying, which would strip a sign such as _ from their outer ends.
  // A body with nothing left falls back to the name.
  const whole = affix(normalized, "prefix") + cleanSingleLineName(body, name) + affix(normalized, "suffix");
  const written = englishOnly ? enforceAsciiEnglish(whole, `${typePrefix}_${inEnglish}`) : whole;
  return cutName(cleanSingleLineName(applySpaceAndCase(written, normalized), name), LONGEST_NAME);
}

/**
 * Empty text means no finite number, while 0 gives the text 0. A z of -3.6 gives -4.
 */
const wholeNumber = (value: unknown): string => {
  const number = finiteOr(value, Number.NaN);
  return Number.isNaN(number) ? "" : String(round(number));
};

/** Clears away what is left around a token that had nothing to say. */
const collapseEmptyTokenArtifacts = (text: string): string =>
  text
    .replaceAll(/\[\s*\]|\(\s*\)|\{\s*\}/g, "")
    .replaceAll(/([_.-])\1+/g, "$1")
    .replaceAll(/^[_\-·\s]+|[_\-·\s]+$/g, "")
    .replaceAll(/ {2,}/g, " ")
    .trim();

/** In English only the sign between name and affix stays as it is. */
function affix(rule: PsdNamingRule, side: "prefix" | "suffix"): string {
  const text = rule[side];
  if (!rule.englishOnly || text === "") return text;
  const sign = (side === "prefix" ? /[_\-@]$/ : /^[_\-@]/).exec(text)?.[0] ?? "";
  const english = toEnglishSlug(text, "");
  return side === "prefix" ? english + sign : sign + english;
}

/**
 * Undefined leaves blanks alone and the empty string deletes them, so the two must be told apart
 * by comparing with undefined.
 */
const BLANKS = { keep: undefined, underscore: "_", dash: "-", remove: "" };

export function applySpaceAndCase(text: string, { replaceSpaces, caseMode }: PsdNamingRule): string {
  const blank = BLANKS[replaceSpaces];
  const joined = blank === undefined ? text : text.replaceAll(/\s+/g, blank);
  if (caseMode === "keep") return joined;
  return caseMode === "lower" ? joined.toLowerCase() : joined.toUpperCase();
}
