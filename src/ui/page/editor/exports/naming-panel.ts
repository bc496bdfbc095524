/*
 * Draws the panel in which the user sets how PSD layers are named, with a preview of the outcome.
 * An edit builds a whole new rule and hands it to savePsdNamingRule, which puts it in order, sets
 * it in the store and keeps it for later visits. The panel holds no state of its own: a draw takes
 * the rule from the store and passes it to the fields and the preview alike.
 */
import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { fieldValue } from "../../../../common/page/field-value.ts";
import { glyph, icon } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import {
  DEFAULT_PSD_NAMING_RULE,
  DEFAULT_PSD_TYPE_PREFIXES,
  PSD_NAMING_PRESETS,
  PSD_NAMING_TOKENS,
  PSD_ROLE_CN_LABELS,
  type PsdNamingRule,
} from "../../../export/ui-psd-export.served.ts";
import type { Page } from "../../page.ts";
import { choices, type Choice } from "../inspector/fields.ts";
import { previewNames, type PreviewRow } from "./naming-preview.ts";
import { getPsdNamingRule, savePsdNamingRule } from "./naming-rule.ts";

/**
 * These names are keys of the rule and also make the element ids, such as "psd-pattern", which
 * insertToken looks up.
 */
type TextField = "pattern" | "prefix" | "suffix" | "subSeparator" | "plateSuffix" | "textSuffix";
type Switch = "englishOnly" | "applyToBackground" | "applyToGroups" | "dedupe";
type Role = keyof typeof DEFAULT_PSD_TYPE_PREFIXES;

/**
 * Stands beside the presets in the list but is not one of them. The edit function in namingPanel
 * marks the rule with this id, since it then no longer matches a preset.
 */
const CUSTOM = { id: "custom", name: "自定义规则" };

/**
 * The ids are the values that the rule holds in replaceSpaces. The change handler casts them back
 * without a check, so a new entry must be a value that the rule knows.
 */
const SPACES: readonly Choice[] = [
  { id: "keep", name: "保留空格" },
  { id: "underscore", name: "转为下划线 (_)" },
  { id: "dash", name: "转为连字符 (-)" },
  { id: "remove", name: "删除空格" },
];
const CASES: readonly Choice[] = [
  { id: "keep", name: "保持原样" },
  { id: "lower", name: "全部小写" },
  { id: "upper", name: "全部大写" },
];
/**
 * Option values are strings, so the rule's number is turned into text to find the chosen entry and
 * back with Number on change.
 */
const DIGITS: readonly Choice[] = [
  { id: "1", name: "1 位 (1, 2)" },
  { id: "2", name: "2 位 (01, 02)" },
  { id: "3", name: "3 位 (001, 002)" },
];
/**
 * The key serves both to read the box's state from the rule and to write it back.
 */
const SWITCHES: readonly (readonly [field: Switch, label: string])[] = [
  ["englishOnly", "全英文模式（中文自动转英文）"],
  ["applyToBackground", "背景 / 底图也套用规则"],
  ["applyToGroups", "图层组文件夹也套用规则"],
  ["dedupe", "同级重名自动加编号"],
];
/**
 * Keyed by the kinds of PreviewRow, so a new kind does not compile until it has a tag here.
 */
const TAGS: Readonly<Record<PreviewRow["kind"], string>> = {
  bg: "背景",
  group: "图层组",
  layer: "图层",
  child: "子图层",
  sub: "拆分",
};

/**
 * Serves selects as well as inputs, since nothing but value is read.
 */
const valueOf = (event: Event) => (event.target as HTMLInputElement).value;

/** The rule is put in order with each letter, the field once it is left. */
const typeInto = (take: (text: string) => unknown) => (event: Event) => take(valueOf(event));

/** How the layers of a PSD are named, with what comes of it for the page shown. */
export function namingPanel(page: Page, isSplit: boolean): TemplateResult {
  // Read straight from the state, because getPsdNamingRule sets the store, and that would happen
  // in the middle of a draw.
  const rule = page.store.state.psdNamingRule ?? DEFAULT_PSD_NAMING_RULE;
  // Starts from the rule in the store and not from the one drawn, so two edits before the next
  // draw both survive. The preset id comes last to win over the one spread in.
  const edit = (changed: Partial<PsdNamingRule>) =>
    savePsdNamingRule(page, { ...getPsdNamingRule(page), ...changed, preset: CUSTOM.id });
  // The limit is the field's maxlength and is counted by the browser while the user types.
  const text = (field: TextField, label: string, most: number) =>
    html`<div class="prop">
      <label for=${`psd-${field}`}>${label}</label>
      <input
        id=${`psd-${field}`}
        class="input"
        maxlength=${most}
        @input=${typeInto((typed) => edit({ [field]: typed }))}
        ${fieldValue(rule[field])}
      />
    </div>`;
  // The label wraps the select, so the two belong together without an id.
  const list = (label: string, items: readonly Choice[], chosen: string, change: (value: string) => void) =>
    html`<label class="prop"
      ><span class="label">${label}</span
      ><select class="input" @change=${(event: Event) => change(valueOf(event))}>
        ${choices(items, chosen)}
      </select></label
    >`;
  return html`<div id="psd-naming-panel" class="naming">
    <div class="naming-presets">
      ${list(
        "规则预设",
        [...PSD_NAMING_PRESETS.map(({ id, label }) => ({ id, name: label })), CUSTOM],
        rule.preset,
        (id) => choosePreset(page, id),
      )}
      <button id="psd-naming-reset" class="btn quiet" @click=${() => reset(page)}>
        ${glyph("↺", "restore")} 重置默认
      </button>
    </div>
    ${text("pattern", "图层命名模板", 140)}
    <div class="chips" role="group" aria-label="图层命名模板">
      ${PSD_NAMING_TOKENS.map(
        ({ token, label, desc }) =>
          html`<button class="chip" title=${desc} @click=${() => insertToken(token, edit)}>
            <b>${token}</b> ${label}
          </button>`,
      )}
    </div>
    ${preview(page, rule, isSplit)}
    <div class="naming-fields">
      ${text("prefix", "统一前缀", 40)} ${text("suffix", "统一后缀", 40)}
      ${list("空格处理", SPACES, rule.replaceSpaces, (value) =>
        edit({ replaceSpaces: value as PsdNamingRule["replaceSpaces"] }),
      )}
      ${list("英文字母", CASES, rule.caseMode, (value) => edit({ caseMode: value as PsdNamingRule["caseMode"] }))}
      <label class="prop"
        ><span class="label">起始序号</span
        ><input
          id="psd-indexStart"
          class="input"
          type="number"
          min="0"
          max="9999"
          @input=${typeInto((typed) => edit({ indexStart: Number(typed) }))}
          ${fieldValue(String(rule.indexStart))}
      /></label>
      ${list("序号位数", DIGITS, String(rule.indexDigits), (value) => edit({ indexDigits: Number(value) }))}
      ${text("subSeparator", "子层分隔符", 12)} ${text("plateSuffix", "底板子层后缀", 24)}
      ${text("textSuffix", "文字子层后缀", 24)}
    </div>
    <div class="naming-fields">
      ${SWITCHES.map(
        ([field, label]) =>
          html`<label class="check"
            ><input
              type="checkbox"
              .checked=${live(rule[field])}
              @change=${(event: Event) => edit({ [field]: (event.target as HTMLInputElement).checked })}
            />${label}</label
          >`,
      )}
    </div>
    <details class="group">
      <summary>自定义类型前缀映射</summary>
      <div class="naming-fields">
        ${(Object.keys(DEFAULT_PSD_TYPE_PREFIXES) as Role[]).map((role) => prefixField(page, rule, role))}
      </div>
    </details>
  </div>`;
}

/**
 * Prefixes stand apart from the presets: changing one leaves the chosen preset as it is, and
 * choosePreset carries them over. A prefix that is empty or blank falls back to the default of its
 * role, so clearing the box brings that default back.
 */
const prefixField = (page: Page, rule: PsdNamingRule, role: Role): TemplateResult =>
  html`<label class="prop"
    ><span class="label">${PSD_ROLE_CN_LABELS[role] || role}</span
    ><input
      class="input"
      maxlength="20"
      @input=${typeInto((typed) => {
        const prefix = typed.trim() || DEFAULT_PSD_TYPE_PREFIXES[role];
        savePsdNamingRule(page, { ...rule, typePrefixes: { ...rule.typePrefixes, [role]: prefix } });
      })}
      ${fieldValue(rule.typePrefixes[role])}
  /></label>`;

/**
 * The preset's fields are laid over the present rule, then the user's type prefixes are put back.
 * For "custom" no preset is found, and spreading undefined adds nothing, so the pattern and the
 * other fields stay and the mark alone changes.
 */
function choosePreset(page: Page, id: string): void {
  const rule = getPsdNamingRule(page);
  const preset = PSD_NAMING_PRESETS.find((one) => one.id === id);
  savePsdNamingRule(page, { ...rule, ...preset, typePrefixes: rule.typePrefixes, preset: id });
}

/**
 * Replaces the whole rule, so the type prefixes go back to their defaults too, unlike with a
 * preset.
 */
function reset(page: Page): void {
  savePsdNamingRule(page, DEFAULT_PSD_NAMING_RULE);
  toast("已重置为默认 PSD 图层命名规则");
}

/** Puts a token where the caret is, apart from the word before it. */
function insertToken(token: string, edit: (changed: Partial<PsdNamingRule>) => void): void {
  const field = document.getElementById("psd-pattern") as HTMLInputElement;
  // Without a known caret the token goes to the end of the pattern.
  const start = field.selectionStart ?? field.value.length;
  const before = field.value.slice(0, start);
  // With the caret after "btn" an underscore is put in front of the token; after "btn_", or at the
  // very start, the token goes in alone.
  const isApart = before === "" || /[_\-\s.[\]()·/]$/.test(before);
  // Selected text is replaced, and "end" leaves the caret behind the token, so further clicks add
  // tokens in a row.
  field.setRangeText((isApart ? "" : "_") + token, start, field.selectionEnd ?? start, "end");
  field.focus();
  // A change made by setRangeText fires no input event, so the new pattern has to be handed on
  // here.
  edit({ pattern: field.value });
}

/**
 * With no page open, previewNames still answers with rows for sample layers, and the note then
 * says that this is an example.
 */
function preview(page: Page, rule: PsdNamingRule, isSplit: boolean): TemplateResult {
  const shown = page.openDocument.getActivePage();
  const rows = previewNames(rule, page.store.state.currentProject, shown, isSplit);
  return html`<section class="naming-preview" aria-label="当前页导出图层名实时预览">
    <h3>当前页导出图层名实时预览</h3>
    <p id="psd-preview-meta" class="note">
      ${
        shown
          ? `页面「${shown.name || "当前页"}」· 共 ${shown.widgets.length} 个部件（展示前 ${rows.length} 项）`
          : "示例预览"
      }
    </p>
    <ul>
      ${rows.map(
        ({ kind, name, exported }) =>
          html`<li>
            <span class="badge">${TAGS[kind]}</span><span class="cut" title=${name}>${name}</span>${icon("right", "small")}<b
              class="cut"
              title=${exported}
              >${exported}</b
            >
          </li>`,
      )}
    </ul>
  </section>`;
}
