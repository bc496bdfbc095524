/*
 * Holds the PSD naming rule in the store for the running page and in saved JSON for the next
 * visit. It is normalized on the way in from storage and on the way out to it. Readers go through
 * getPsdNamingRule, which loads the saved rule when the store has none.
 */
import { cut } from "../../../../common/model/cut.ts";
import {
  DEFAULT_PSD_NAMING_RULE,
  isDefaultPsdNamingRule,
  normalizePsdNamingRule,
  PSD_NAMING_PRESETS,
  type PsdNamingRule,
} from "../../../export/ui-psd-export.served.ts";
import type { Page } from "../../page.ts";
import { loadJson, saveJson } from "../../stored.ts";

const KEY = "tovik_ui_psd_naming_rule_v1";

/** The rule that the user left; without one, the default. */
export function loadPsdNamingRule(): PsdNamingRule {
  const stored = loadJson(KEY);
  // An object without keys is taken as nothing saved.
  return normalizePsdNamingRule(Object.keys(stored).length > 0 ? stored : DEFAULT_PSD_NAMING_RULE);
}

export function getPsdNamingRule({ store }: Page): PsdNamingRule {
  const psdNamingRule = store.state.psdNamingRule ?? loadPsdNamingRule();
  store.set({ psdNamingRule });
  return psdNamingRule;
}

export function savePsdNamingRule({ store }: Page, rule: PsdNamingRule): PsdNamingRule {
  // The same normalized object goes to the store and to storage, so both agree.
  const psdNamingRule = normalizePsdNamingRule(rule);
  store.set({ psdNamingRule });
  saveJson(KEY, psdNamingRule);
  return psdNamingRule;
}

/** The rule in one line. */
export function psdNamingSummaryText(given: PsdNamingRule): string {
  const rule = normalizePsdNamingRule(given);
  if (isDefaultPsdNamingRule(rule)) return "默认原名";
  const preset = PSD_NAMING_PRESETS.find(({ id }) => id === rule.preset && id !== "default");
  if (preset) return `${preset.label.split("（")[0]} · ${rule.pattern}`;
  const full = rule.prefix + rule.pattern + rule.suffix;
  // A rule of 26 characters is shown whole; one of 27 is cut to 24 and gets an ellipsis.
  return `自定义 · ${full.length <= 26 ? full : `${cut(full, 24)}…`}`;
}
