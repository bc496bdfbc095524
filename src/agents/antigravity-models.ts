import { exactText, firstText, isFields, listOf } from "../common/fields.ts";
import { stripAnsi } from "./strip-ansi.ts";

const EFFORT_ORDER = ["low", "medium", "high", "xhigh", "max"] as const;
export type Effort = (typeof EFFORT_ORDER)[number];

const DEFAULT_EFFORTS: readonly Effort[] = ["low", "medium", "high"];
const XHIGH_EFFORTS: readonly Effort[] = ["low", "medium", "high", "xhigh"];

/** One entry of `model/list`, in the form of the app-server. */
export interface ModelEntry {
  readonly id: string;
  readonly model: string;
  readonly displayName: string;
  readonly isDefault: boolean;
  readonly inputModalities: readonly string[];
  readonly supportedReasoningEfforts: readonly { readonly reasoningEffort: Effort }[];
  readonly defaultReasoningEffort: Effort;
}

export const isEffort = (value: unknown): value is Effort => EFFORT_ORDER.some((effort) => effort === value);

/** Whether a name may go to the program as an argument. */
export const isSafeModel = (name: string): boolean => /^[A-Za-z0-9._:/() -]{1,120}$/.test(name);

const entry = (
  id: string,
  displayName: string,
  isDefault: boolean,
  efforts: readonly Effort[],
  defaultReasoningEffort: Effort,
): ModelEntry => ({
  id,
  model: id,
  displayName,
  isDefault,
  inputModalities: ["text", "image"],
  supportedReasoningEfforts: efforts.map((reasoningEffort) => ({ reasoningEffort })),
  defaultReasoningEffort,
});

/** What is offered when the program lists nothing. */
const DEFAULT_ANTIGRAVITY_MODELS: readonly ModelEntry[] = [
  entry("gemini-4-neon", "Gemini 4 Neon", true, XHIGH_EFFORTS, "high"),
  entry("gemini-4-carbon", "Gemini 4 Carbon", false, DEFAULT_EFFORTS, "medium"),
  entry("gemini-4-hydrogen", "Gemini 4 Hydrogen", false, XHIGH_EFFORTS, "medium"),
  entry("claude-opus-5-5", "Claude Opus 5.5", false, DEFAULT_EFFORTS, "medium"),
  entry("claude-sonnet-5-5", "Claude Sonnet 5.5", false, DEFAULT_EFFORTS, "medium"),
];

function defaultEffortsForModel(id: string): readonly Effort[] {
  if (/orchestrator/i.test(id)) return ["high"];
  return /gemini-4-(neon|hydrogen)/i.test(id) ? XHIGH_EFFORTS : DEFAULT_EFFORTS;
}

function defaultEffortForModel(id: string, efforts: readonly Effort[]): Effort {
  if (/neon|pro|opus|orchestrator/i.test(id) && efforts.includes("high")) return "high";
  return efforts.includes("medium") ? "medium" : (efforts[0] ?? "high");
}

/** "gemini-4-neon" becomes "Gemini 4 Neon". */
export function prettifyModelName(id: string): string {
  const name = id.trim();
  if (name.includes(" ")) return name;
  return name
    .split("-")
    .map((piece) => {
      if (/^gpt$/i.test(piece)) return "GPT";
      if (/^oss$/i.test(piece)) return "OSS";
      if (/^(\d+[a-z]?|\d+\.\d+)$/i.test(piece)) return piece.toUpperCase();
      return piece.charAt(0).toUpperCase() + piece.slice(1);
    })
    .join(" ");
}

/** The effort names in a list of names or objects, or in a text, in their usual order. */
function extractEfforts(value: unknown): Effort[] {
  const named = Array.isArray(value)
    ? value.map((each: unknown) => (isFields(each) ? (each.reasoningEffort ?? each.effort ?? each.id) : each))
    : (exactText(value)?.split(/\W+/) ?? []);
  const found = new Set(named.map((name) => exactText(name)?.trim().toLowerCase()));
  return EFFORT_ORDER.filter((effort) => found.has(effort));
}

interface Listed {
  readonly name: string;
  isDefault: boolean;
  readonly efforts: Set<Effort>;
  defaultEffort: Effort | undefined;
}

/** Makes entries of what the program listed. Ids that differ only in an effort at their end are one model. */
function normalizeModelItems(items: readonly unknown[]): ModelEntry[] | undefined {
  const models = new Map<string, Listed>();
  for (const item of items) {
    if (!isFields(item)) continue;
    const id = firstText(item.modelId, item.id, item.model, item.alias).trim();
    if (!isSafeModel(id)) continue;
    const variant = /^(.+)-(low|medium|high|xhigh|max)$/i.exec(id);
    const base = variant?.[1] ?? id;
    let model = models.get(base);
    if (!model) {
      const given = firstText(item.displayName, item.label, item.name);
      const name = given.replace(/\((low|medium|high|xhigh|extra|max)\)\s*$/i, "").trim();
      model = {
        name: name || prettifyModelName(base),
        isDefault: false,
        efforts: new Set(),
        defaultEffort: undefined,
      };
      models.set(base, model);
    }
    const efforts = extractEfforts(
      item.supportedReasoningEfforts ??
        item.efforts ??
        item.reasoningEfforts ??
        item.thinkingLevels ??
        item.effortLevels,
    );
    for (const effort of [...efforts, ...extractEfforts(variant?.[2])]) model.efforts.add(effort);
    if (item.isDefault === true || item.default === true) model.isDefault = true;
    const preferred = exactText(item.defaultReasoningEffort)?.toLowerCase();
    if (isEffort(preferred)) model.defaultEffort = preferred;
  }
  if (models.size === 0) return;
  return [...models].map(([id, { name, isDefault, efforts: listed, defaultEffort }]) => {
    const efforts =
      listed.size > 0 ? EFFORT_ORDER.filter((effort) => listed.has(effort)) : defaultEffortsForModel(id);
    const preferred =
      defaultEffort && efforts.includes(defaultEffort) ? defaultEffort : defaultEffortForModel(id, efforts);
    return entry(id, name, isDefault, efforts, preferred);
  });
}

/** Reads the program's listing, be it JSON, JSON after other lines, or a table for people. */
export function parseAgyModelsOutput(output: string): ModelEntry[] | undefined {
  const text = stripAnsi(output).trim();
  for (const json of [text, text.slice(text.indexOf("["), text.lastIndexOf("]") + 1)]) {
    const models = normalizeModelItems(listIn(json));
    if (models) return models;
  }
  return normalizeModelItems(text.split("\n").flatMap((line) => tableRow(line.trim()) ?? []));
}

function listIn(json: string): readonly unknown[] {
  try {
    const found: unknown = JSON.parse(json);
    return listOf(isFields(found) ? (found.models ?? found.data ?? found.items) : found);
  } catch {
    return [];
  }
}

const FRAME = /^[-=_─━│┃┌┐└┘├┤┬┴┼\s]*$/;
const HEADING = /^(available|(model|id|name|run|loaded)\b|usage:|note:|tip:)/i;
const LIST_MARK = /^[•*\-✓✔●▸▶]\s*/;
const DEFAULT_MARK = /\(default\)|\[default\]|✓|✔|\*default\*/i;
const MODEL_ID = /\b(gemini|claude|gpt|o\d|llama|qwen|deepseek|mistral|orchestrator)[\w.-]*\b/i;
const NO_NAME = /^(low|medium|high|xhigh|max|default|available|new|leaving soon|deprecated|\d)/i;

function tableRow(line: string): object | undefined {
  if (FRAME.test(line) || HEADING.test(line)) return;
  const row = line.replace(LIST_MARK, "");
  const id = MODEL_ID.exec(row)?.[0];
  if (!id) return;
  const pieces = row
    .replace(/[✓✔]/g, "")
    .trim()
    .split(/\s*\|\s*|\s{2,}|\t/)
    .filter(Boolean);
  const name = pieces.length > 1 ? pieces.find((piece) => piece !== id && !NO_NAME.test(piece)) : undefined;
  return {
    id,
    displayName: name && name.length <= 80 ? name : undefined,
    isDefault: DEFAULT_MARK.test(line),
    efforts: extractEfforts(row),
  };
}

/** What the bridge offers: the listed models, else the built-in ones, with the user's own default first in rank. */
export function buildAgyModels(
  defaultModel: string,
  discovered: readonly ModelEntry[] | undefined,
): ModelEntry[] {
  const models = discovered?.length ? discovered : DEFAULT_ANTIGRAVITY_MODELS;
  if (!isSafeModel(defaultModel)) {
    const first = models.find((model) => model.isDefault) ?? models[0];
    return models.map((model) => ({ ...model, isDefault: model.isDefault || model === first }));
  }
  const own = models.find((model) => model.model === defaultModel || model.id === defaultModel);
  const ranked = models.map((model) => ({ ...model, isDefault: model === own }));
  if (own) return ranked;
  const efforts = defaultEffortsForModel(defaultModel);
  const preferred = defaultEffortForModel(defaultModel, efforts);
  return [entry(defaultModel, prettifyModelName(defaultModel), true, efforts, preferred), ...ranked];
}
