/*
 * Turns a request for music or sound effects into a list of items to generate. The request is
 * first reduced to a PlanWish, its references are resolved, and a plan is built by rule. If an
 * agent is set and the request does not refuse it, the agent is then asked for a JSON plan, which
 * replaces the rule plan when it holds something usable. The rule plan is built before asking,
 * since it is both the answer when the agent yields nothing and the source of values missing from
 * a music reply. The rules themselves work on text: words found in the wish and in the references
 * pick the category, the English phrase and the style.
 */
import { fieldsOf, listOf, textOf } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";
import type { OneShots } from "../one-shot.ts";
import { firstOf, normalizeTagList } from "../values.ts";
import {
  buildRuleBasedMusicSuggestion,
  buildRuleBasedSfxSuggestions,
  mentions,
  type ReferenceContext,
  type SfxPlanItem,
  styleHintEn,
} from "./suggestion-rules.ts";
import {
  askForJson,
  musicTemplate,
  SFX_RULES,
  sfxItemOf,
  type Suggestions,
  withoutPictures,
} from "./suggestions.ts";

/** One piece of music to generate. */
export interface MusicPlanItem {
  readonly title: string;
  readonly name: string;
  readonly category: string;
  readonly instrumental: boolean;
  readonly custom: boolean;
  readonly style: string;
  readonly negative_tags: string;
  readonly prompt: string;
  readonly tags: readonly string[];
  readonly purpose: string;
  readonly vocal_gender?: string;
}

export type HqPlanItem = SfxPlanItem | MusicPlanItem;

/**
 * The request after defaults and length limits. The functions below read the wish from here, so a
 * new request field has to be read in readPlanWish before they can use it.
 */
export interface PlanWish {
  readonly kind: "music" | "sfx";
  readonly naturalPrompt: string;
  readonly instrumental: boolean;
  readonly countMode: "single" | "auto";
  readonly name: string;
  readonly category: string;
  readonly tags: readonly string[];
}

/**
 * Accepts a request of unknown shape. A kind other than "music" becomes "sfx", a count mode other
 * than "single" becomes "auto", and a piece counts as instrumental unless the field is exactly the
 * boolean false, so leaving it out means no vocals.
 */
export function readPlanWish(request: unknown): PlanWish {
  const given = fieldsOf(request);
  return {
    kind: given.kind === "music" ? "music" : "sfx",
    naturalPrompt: firstOf(1000, given.naturalPrompt, given.prompt),
    instrumental: given.instrumental !== false,
    countMode: given.countMode === "single" ? "single" : "auto",
    name: firstOf(80, given.name),
    category: firstOf(40, given.category),
    tags: normalizeTagList(given.tags),
  };
}

/**
 * The joined list goes through normalizeTagList once more, so the two added marks are held to the
 * same rules as the tags of the wish.
 */
const marked = (wish: PlanWish): readonly string[] => normalizeTagList([...wish.tags, "高品质", "Suno"]);

/**
 * One row of the table below. `words` is a space-separated list for `mentions`. Category and
 * phrase are functions because some rows choose a finer answer from the text. That text is the
 * lowercased clause with the words of the references behind it, not the clause alone.
 */
interface Kind {
  readonly words: string;
  readonly category: (clause: string) => string;
  readonly phrase: (clause: string) => string;
}

/**
 * Builds a row whose answers are the same for every clause that reaches it.
 */
const kind = (words: string, category: string, phrase: string): Kind => ({
  words,
  category: () => category,
  phrase: () => phrase,
});

/** What a clause asks for: the first row with a word of it decides. */
const KINDS: readonly Kind[] = [
  {
    words: "按钮 点击 悬停 弹窗 界面 确认 取消 ui click hover menu",
    category: () => "ui",
    // Runs after the row has matched, and the closing words are tested first. "关闭弹窗" reaches this
    // row through 弹窗 and then gets the closing cue through 关闭; "按钮点击" has none of the finer words
    // and gets the click sound.
    phrase: (clause) =>
      mentions(clause, "关闭 取消 返回")
        ? "short soft UI close and cancel cue, gentle downward tone"
        : mentions(clause, "悬停 切换")
          ? "ultra-short crisp UI hover tick"
          : "crisp polished UI button click confirmation sound, subtle harmonic chime",
  },
  kind("雷 电 闪 thunder lightning", "explosion", "crackling lightning arc and thunderbolt impact"),
  kind(
    "火 炎 爆 熔岩 fire flame explosion",
    "explosion",
    "roaring flame burst and fiery explosion with embers",
  ),
  kind("冰 霜 雪 寒 ice frost", "magic", "crystalline frost freeze and ice shatter"),
  kind(
    "剑 刀 斩 劈 挥 破空 slash sword blade",
    "slash",
    "sharp steel sword slash with air whoosh and metallic blade ring",
  ),
  kind(
    "命中 打击 重击 冲击 碰撞 hit impact punch",
    "impact",
    "visceral heavy combat hit impact with tight sub-bass punch and crisp transient",
  ),
  {
    words: "脚步 走 跑 落地 冲刺 轻功 footstep walk dash jump",
    category: () => "footstep",
    phrase: (clause) =>
      mentions(clause, "冲刺 轻功 闪避")
        ? "fast martial-arts dash whoosh with cloth snap"
        : "close dry footstep foley",
  },
  kind(
    "水 溪 河 风 竹林 雨 环境 氛围 water wind forest ambient",
    "water",
    "immersive natural environment ambience with a gentle breeze",
  ),
  {
    words: "宝箱 金币 装备 拾取 机关 石门 chest coin door mechanism",
    // Doors and mechanisms share the row with loot but are filed apart: "石门开启" becomes
    // "mechanism", "金币" stays "equipment".
    category: (clause) => (mentions(clause, "机关 石门 door mechanism") ? "mechanism" : "equipment"),
    phrase: (clause) =>
      mentions(clause, "机关 石门")
        ? "heavy stone door and mechanism grinding open"
        : "treasure chest opening with a bright loot chime",
  },
  kind("法 术 灵 蓄力 施法 治疗 magic spell charge heal", "magic", "mystical arcane spell cast energy surge"),
  kind("受击 护甲 倒地 伤 hurt armor", "hurt", "character hurt and armor impact thud with metallic rattle"),
];

/**
 * A text with one of these words gives a loop instead of a one-shot. The words of the references
 * are part of that text, so they can decide it too.
 */
const LOOPS = "循环 环境 氛围 风声 溪流 雨声 篝火 持续 loop ambient wind rain";

/** Cuts a wish into what it asks for, one after the other. */
export function clausesOf(prompt: string): readonly string[] {
  // Drops a leading request, splits at numbering, line breaks, semicolons, 、 and joining words,
  // then trims. A comma does not split, so a sound described in two half-sentences stays whole.
  // "1. 按钮 2. 脚步" splits into an empty piece, "按钮 " and "脚步"; the length test removes the empty
  // one and leaves two clauses.
  return prompt
    .replace(/^请?(?:帮我)?(?:参考[^，。：:\r\n]{0,30})?(?:生成|制作|做)(?:一套|几个|几条|一些)?/, "")
    .split(/\d+[.、)）]\s*|[\n\r；;、]+|以及|还有|外加|并且/)
    .map((clause) => clause.replace(/^[,，\s和与]+|[,，.。\s]+$/g, ""))
    .filter((clause) => clause.length >= 2);
}

/**
 * What the wish states itself wins over the idea drawn from the reference. The idea's negative
 * tags forbid vocals, so they are dropped when the piece is to be sung.
 */
function musicByRule(wish: PlanWish, context: ReferenceContext): MusicPlanItem {
  const prompt = wish.naturalPrompt;
  const idea = buildRuleBasedMusicSuggestion(context, prompt);
  const title = firstOf(80, wish.name, idea.title);
  return {
    title,
    name: title,
    category: wish.category || idea.category || "游戏配乐",
    instrumental: wish.instrumental,
    custom: true,
    style: idea.style,
    negative_tags: wish.instrumental ? idea.negative_tags : "",
    prompt: idea.prompt,
    tags: marked(wish),
    purpose: prompt || idea.summary,
  };
}

/** `styles` says in words what the references look like. */
function translateClauseToSfx(wish: PlanWish, clause: string, styles: string, name: string): SfxPlanItem {
  // The reference words follow the clause, so that a clause without a known word can still be
  // placed by what the references say. Lower case is needed because `mentions` compares exactly
  // and the English words of the tables are lower case.
  const text = `${clause} ${styles}`.toLowerCase();
  const found = KINDS.find(({ words }) => mentions(text, words));
  // Used only when no row matched; the category of a matching row goes before the one in the wish.
  // "all" counts as no choice.
  const own = wish.category && wish.category !== "all" ? wish.category : "impact";
  const core = found?.phrase(text) ?? "high quality studio game sound effect";
  const style = styleHintEn(styles, "", wish.naturalPrompt);
  const tail = "clean studio game SFX, no speech, no music";
  // The wish's name is taken for a single sound only, because several items would otherwise share
  // it. Without it the clause names the item, and the numbered name comes last.
  return {
    name: (wish.countMode === "single" && wish.name) || cut(clause, 28) || name,
    category: found?.category(text) ?? own,
    type: mentions(text, LOOPS) ? "loop" : "one-shot",
    tags: marked(wish),
    purpose: cut(clause, 120) || "高品质音效生成",
    prompt: cut([core, style, cut(clause, 120), tail].join(", "), 480),
  };
}

/** A plan by rule alone: always there, at once. */
export function buildHqRulePlan(
  wish: PlanWish,
  contexts: readonly ReferenceContext[],
): readonly HqPlanItem[] {
  const prompt = wish.naturalPrompt;
  // The first reference leads: it shapes the music and names the sounds. Without references a
  // custom context is made from the wish, so the code below can rely on having one.
  const primary = contexts[0] ?? {
    refType: "custom",
    name: wish.name || cut(prompt, 18) || "高品质音频",
  };
  // Music gives exactly one item, which planHqFromNaturalPrompt relies on when it reads `items[0]`
  // as a music item.
  if (wish.kind === "music") return [musicByRule(wish, primary)];

  const styles = contexts
    .flatMap((context) =>
      ["artStyle", "artStyleLabel", "name", "description"].map((name) => textOf(context[name])),
    )
    .join(" ");
  const sound = (clause: string, index: number) =>
    translateClauseToSfx(wish, clause, styles, `${textOf(primary.name)} · 音效 ${index + 1}`);

  // The tests from here on go from the clearest wish to the vaguest. A single sound keeps the
  // whole prompt, even if it could be split into clauses.
  if (wish.countMode === "single") return [sound(prompt || textOf(primary.name), 0)];
  const clauses = clausesOf(prompt);
  if (clauses.length >= 2) return clauses.slice(0, 6).map(sound);
  // A prompt of four characters or more that does not ask for a set is taken as one sound. "一套" is
  // too short and also names a set, so it goes on to the references.
  if (prompt.length >= 4 && !mentions(prompt, "一套 全套 配套 所有")) return [sound(prompt, 0)];
  // One reference gives up to four sounds and several give up to two each, so three references
  // fill the limit of six.
  if (contexts.length > 0)
    return contexts
      .slice(0, 3)
      .flatMap((context) =>
        buildRuleBasedSfxSuggestions(context, prompt).slice(0, contexts.length > 1 ? 2 : 4),
      )
      .slice(0, 6)
      .map((item) => ({ ...item, tags: normalizeTagList([...item.tags, ...wish.tags, "高品质"]) }));
  return [sound(prompt || "高品质游戏音效", 0)];
}

/** Turns a sentence, references and pictures into a list of what to generate. */
export class Planning {
  readonly #suggestions: Suggestions;
  readonly #oneShots: OneShots;

  constructor(suggestions: Suggestions, oneShots: OneShots) {
    this.#suggestions = suggestions;
    this.#oneShots = oneShots;
  }

  /**
   * Throws when there is no text, no resolved reference and no picture, since no plan could be
   * drawn from that. Otherwise the answer has the same basic shape with or without the agent, and
   * `aiUsed` tells which of the two made the items.
   */
  async planHqFromNaturalPrompt(root: string, owner: string, request: unknown) {
    const given = fieldsOf(request);
    const wish = readPlanWish(request);
    const refs = await this.#suggestions.resolveMultiCrossRefs(owner, given.refs);
    const { contexts, refNames, diskImages, previewDataUrls } = refs;
    if (!wish.naturalPrompt && contexts.length === 0 && listOf(given.images).length === 0)
      throw new Error("请用自然语言输入想要的音效或背景音乐要求，或先选择参考地图 / 角色 / UI / 参考图");
    const items = buildHqRulePlan(wish, contexts);
    const byRule = { ok: true, aiUsed: false, kind: wish.kind, refNames, items };
    if (given.useAi === false || !this.#oneShots.agent) return byRule;

    const isMusic = wish.kind === "music";
    const prompt = [
      ...(isMusic ? musicPrompt(wish) : sfxPrompt(wish)),
      ...(contexts.length > 0 ? [`【所选工坊参考】${JSON.stringify(contexts.map(withoutPictures))}`] : []),
      ...(wish.naturalPrompt ? [`【用户自然语言要求】${wish.naturalPrompt}`] : []),
    ].join("\n");
    // Pictures of the references come before the staged ones, and five go along at most: with four
    // reference pictures there is room for one staged picture. The callback turns the reply into
    // items, and the rule's music item fills its gaps.
    const better = await this.#oneShots.withPictures(root, given.images, previewDataUrls[0], (staged) =>
      askForJson(this.#oneShots, root, prompt, [...diskImages, ...staged].slice(0, 5), (reply) =>
        isMusic ? { items: [musicItem(wish, reply, items[0] as MusicPlanItem)] } : sfxItems(wish, reply),
      ),
    );
    return better ? { ok: true, aiUsed: true, kind: wish.kind, refNames, ...better } : byRule;
  }
}

const musicPrompt = (wish: PlanWish): readonly string[] => [
  "你是资深游戏音乐总监，请根据用户要求、所选工坊参考（地图、角色或界面）与附图，规划 1 首 Suno V6 高品质音乐。",
  "只输出一个合法 JSON 对象：",
  musicTemplate(wish.instrumental),
  `【是否纯音乐】${wish.instrumental ? "是" : "否"}`,
];

/**
 * The numbers asked for here match the limits that sfxItems applies to the reply, one or six.
 * Change them together.
 */
const sfxPrompt = (wish: PlanWish): readonly string[] => [
  "你是资深游戏音频总监，正在为 Suno V6 音效接口规划精确的音效清单。",
  wish.countMode === "single"
    ? "items 必须恰好包含 1 条。"
    : "用户只说了一个具体声音时给 1 条；要求多个声音或一整套时给 2 至 6 条。",
  ...SFX_RULES,
];

/**
 * Each text is taken from the first source that has one: mostly the wish, then the reply, then the
 * rule. Whether the piece is instrumental comes from the wish alone, so the reply cannot change
 * it.
 */
function musicItem(
  wish: PlanWish,
  reply: Readonly<Record<string, unknown>>,
  rule: MusicPlanItem,
): MusicPlanItem {
  const title = firstOf(80, wish.name, reply.title, rule.title);
  // Only a missing or null value falls back to the rule's list. Any other value is taken as the
  // reply's own answer.
  const negative = reply.negative_tags;
  return {
    title,
    name: title,
    category: firstOf(24, wish.category, reply.category, rule.category, "游戏配乐"),
    instrumental: wish.instrumental,
    custom: true,
    style: firstOf(950, reply.style, rule.style),
    negative_tags: cut(
      negative === undefined || negative === null ? rule.negative_tags : textOf(negative),
      400,
    ),
    prompt: firstOf(2800, reply.prompt, rule.prompt),
    tags: marked(wish),
    purpose: firstOf(220, reply.summary, wish.naturalPrompt, rule.purpose),
  };
}

function sfxItems(wish: PlanWish, reply: Readonly<Record<string, unknown>>) {
  const single = wish.countMode === "single";
  // The list is shortened before entries without a prompt are dropped, so later entries do not
  // move up. In single mode a first entry without a prompt leaves nothing.
  const items = listOf(reply.items)
    .slice(0, single ? 1 : 6)
    .filter((item) => textOf(fieldsOf(item).prompt).trim() !== "")
    .flatMap((item, index) => {
      // Values handed to sfxItemOf for the entry. The number counts the entries that have a
      // prompt, so it starts at 1 even if earlier ones were dropped.
      const otherwise = {
        name: `高品质音效 ${index + 1}`,
        category: wish.category || "other",
        tags: marked(wish),
      };
      const found = sfxItemOf(item, otherwise);
      return found ? [single && wish.name ? { ...found, name: cut(wish.name, 64) } : found] : [];
    });
  // An empty list is reported as undefined, not as an empty plan, so that the rule plan can take
  // its place.
  return items.length > 0 ? { summary: textOf(reply.summary).trim(), items } : undefined;
}
