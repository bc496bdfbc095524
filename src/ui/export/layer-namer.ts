/*
 * Names a page's layers one after another and keeps two things between calls: the running number
 * for {index}, and how often a name was asked for in its folder. So the order of calls decides the
 * result, and a page needs a namer of its own. A widget is named first; its parts are then built
 * on that finished name, prefix and number included. Under the default rule names come back
 * without pattern, numbering or length limit.
 */
import { enforceAsciiEnglish, toEnglishSlug } from "../../common/model/english-name.ts";
import {
  applySpaceAndCase,
  formatPsdLayerName,
  LONGEST_NAME,
  type NamedWidget,
  type PsdNameContext,
} from "./layer-name.ts";
import { cleanSingleLineName, cutName } from "./name-text.ts";
import { isDefaultPsdNamingRule, normalizePsdNamingRule, type PsdNamingRule } from "./naming-rule.ts";

/** Names the layers of one exported page, in the order of the file. A scope is the folder that a name will be in. */
export interface PsdLayerNamer {
  readonly rule: PsdNamingRule;
  /** Names are the workshop's own. */
  readonly useLegacyDefault: boolean;
  nameSystemLayer(
    name: string,
    options?: { readonly width?: number; readonly height?: number; readonly z?: number },
  ): string;
  nameWidget(
    widget: NamedWidget,
    options?: { readonly isGroup?: boolean; readonly parentName?: string; readonly scopeKey?: string },
  ): string;
  nameSubLayer(
    baseName: string,
    kind: PsdPart,
    options?: { readonly widget?: NamedWidget; readonly extraLabel?: string; readonly scopeKey?: string },
  ): string;
}

/** A widget's layers when it has several. */
export type PsdPart = "plate" | "text" | "effect";

const ENGLISH_PARTS: Readonly<Record<PsdPart, string>> = { plate: "bg", text: "txt", effect: "fx" };

const LONGEST_LABEL = 24;

export function createPsdLayerNamer(
  given: unknown,
  { pageName = "", projectName = "" }: { readonly pageName?: string; readonly projectName?: string } = {},
): PsdLayerNamer {
  const rule = normalizePsdNamingRule(given);
  const useLegacyDefault = isDefaultPsdNamingRule(rule);
  const { englishOnly, subSeparator } = rule;
  const asked = new Map<string, number>();
  let index = rule.indexStart;

  const usesUnderscores = englishOnly || rule.replaceSpaces === "underscore" || subSeparator.trim() === "_";
  // Follows the rest of the name: a dash where blanks become dashes, else _ where underscores are
  // in use, else a blank, as in 背包入口 2.
  const beforeNumber = rule.replaceSpaces === "dash" ? "-" : usesUnderscores ? "_" : " ";
  const numberApart = (name: string, scopeKey: string) => {
    if (!rule.dedupe) return name;
    // A finished name is one line, so the line break can't be taken for part of it.
    const key = `${scopeKey}\n${name}`;
    const times = (asked.get(key) ?? 0) + 1;
    asked.set(key, times);
    return times === 1 ? name : `${name}${beforeNumber}${times}`;
  };
  /** A name that the pattern leaves alone. */
  const plain = (name: string, otherwise: string) =>
    englishOnly ? applySpaceAndCase(toEnglishSlug(name, otherwise), rule) : name;
  // The number moves on with each name made from the pattern, even if the pattern has no {index}.
  // Plain names and parts don't move it: background 01, button 02, its plate still 02, the next
  // folder 03.
  const format = (context: PsdNameContext) =>
    formatPsdLayerName(rule, { ...context, pageName, projectName, index: index++ });

  return {
    rule,
    useLegacyDefault,

    nameSystemLayer(rawName, { width = 0, height = 0, z = 0 } = {}) {
      const name = cleanSingleLineName(rawName, "背景");
      const named = rule.applyToBackground
        ? format({ name, role: "background", type: "background", z, w: width, h: height })
        : plain(name, "bg");
      return numberApart(named, "root");
    },

    nameWidget(widget, { isGroup = false, parentName = "", scopeKey = "root" } = {}) {
      const name =
        [widget.name, widget.text, widget.type]
          .map((text) => cleanSingleLineName(text ?? ""))
          .find(Boolean) ?? "图层";
      if (useLegacyDefault) return name;
      if (!isGroup) return numberApart(format({ widget, name, parentName }), scopeKey);
      // The given role wins over the widget's own, so a quest-tracker folder gets grp, not pnl.
      const named = rule.applyToGroups
        ? format({ widget, name, parentName, role: "group", type: "group" })
        : plain(name, "group");
      return numberApart(named, scopeKey);
    },

    nameSubLayer(baseName, kind, { widget, extraLabel = "", scopeKey = "sub" } = {}) {
      // An effect's label takes the place of the suffix; a text's label only goes in brackets
      // further down.
      const part = (kind === "effect" && extraLabel) || rule[`${kind}Suffix`];
      if (englishOnly) {
        // Signs other than _ . and - are dropped, so the standard separator leaves nothing and _
        // steps in.
        const separator = subSeparator.replaceAll(/[^_.-]/g, "") || "_";
        const base = enforceAsciiEnglish(baseName, "layer");
        const name = applySpaceAndCase(base + separator + toEnglishSlug(part, ENGLISH_PARTS[kind]), rule);
        // Cut before numbering, so the number at the end is never lost; the name may then pass the
        // limit.
        return numberApart(cutName(cleanSingleLineName(name), LONGEST_NAME), scopeKey);
      }
      // A text that the name doesn't tell already stands behind it in brackets.
      const told = useLegacyDefault ? baseName : cleanSingleLineName(widget?.name ?? "");
      const showsText =
        kind === "text" && extraLabel !== "" && extraLabel !== told && rule.replaceSpaces === "keep";
      const label = showsText ? ` (${cutName(extraLabel, LONGEST_LABEL)})` : "";
      const name = baseName + subSeparator + part + label;
      if (useLegacyDefault) return name;
      const written = cleanSingleLineName(applySpaceAndCase(name, rule), baseName);
      return numberApart(cutName(written, LONGEST_NAME), scopeKey);
    },
  };
}
