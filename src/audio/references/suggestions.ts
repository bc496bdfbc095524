import { fieldsOf, isFields, listOf, textOf, type Fields } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import { cut } from "../../common/model/cut.ts";
import { BUILTIN_CATEGORY_IDS } from "../library/catalogue.ts";
import type { OneShots } from "../one-shot.ts";
import { extractJsonObject, firstOf, normalizeTagList } from "../values.ts";
import type { CrossRefEntry, References, RefType } from "./references.ts";
import {
  buildRuleBasedMusicSuggestion,
  buildRuleBasedSfxSuggestions,
  type MusicSuggestion,
  type ReferenceContext,
  type SfxPlanItem,
} from "./suggestion-rules.ts";

const REF_TYPES: ReadonlySet<string> = new Set(["ui", "map", "action", "character"]);

export const SFX_RULES = [
  "【严格规则】",
  '1. 每条 prompt 必须是纯英文，40 至 360 个字符，绝不超过 500；只描述一个声音的材质、动态、瞬态与空间，并以 "no speech, no music" 结尾。',
  '2. type 只能是 "one-shot"（按钮、挥砍、命中、脚步、宝箱等单次短音）或 "loop"（风声、溪流、火焰、地牢等无缝氛围）。',
  "3. category 只能是 slash|impact|magic|explosion|hurt|mechanism|equipment|water|footstep|ui|other。",
  '4. 只输出一个合法 JSON 对象：{"summary":"一句话中文说明","items":[{"name":"中文音效名","category":"…","type":"one-shot","tags":["标签"],"purpose":"游戏内触发时机","prompt":"English prompt"}]}',
] as const;

/** The object that the agent fills in for one piece of music. */
export const musicTemplate = (instrumental: boolean): string =>
  JSON.stringify({
    title: "中文或英文曲名，最多 50 字",
    category: "主城国风|史诗战斗|秘境探索|城镇日常|剧情氛围|游戏配乐 之一",
    style: "精确的英文风格、配器、BPM、情绪与混音质感标签，80 至 350 个字符",
    negative_tags: instrumental ? "vocals, singing, speech" : "需要排除的英文标签",
    prompt: instrumental
      ? "用 [Intro]、[Main Theme]、[Development]、[Climax]、[Outro] 等结构标签分行描述推进"
      : "带 [Verse]、[Chorus] 等标签的歌词",
    summary: "一句中文创作思路",
  });

/** One sound of an agent's answer; undefined without a prompt. */
export function sfxItemOf(
  given: unknown,
  otherwise: { readonly name: string; readonly category: string; readonly tags: readonly string[] },
): SfxPlanItem | undefined {
  const item = fieldsOf(given);
  const prompt = cut(textOf(item.prompt).trim(), 490);
  if (!prompt) return undefined;
  const category = textOf(item.category);
  return {
    name: firstOf(64, item.name, otherwise.name),
    category: BUILTIN_CATEGORY_IDS.has(category) ? category : otherwise.category,
    type: textOf(item.type).toLowerCase() === "loop" ? "loop" : "one-shot",
    tags: normalizeTagList([...listOf(item.tags), ...otherwise.tags]),
    purpose: firstOf(120, item.purpose),
    prompt,
  };
}

export interface ResolvedRefs {
  readonly contexts: readonly ReferenceContext[];
  readonly diskImages: readonly string[];
  readonly previewDataUrls: readonly string[];
  readonly refNames: readonly string[];
}

/** Prompts for works of the other workshops: by rule at once, better ones from the user's agent when it is there. */
export class Suggestions {
  readonly #references: References;
  readonly #oneShots: OneShots;

  constructor(references: References, oneShots: OneShots) {
    this.#references = references;
    this.#oneShots = oneShots;
  }

  /** Several chosen references at once, as planning and submission need them. */
  async resolveMultiCrossRefs(owner: string, given: unknown): Promise<ResolvedRefs> {
    const chosen = listOf(given)
      .slice(0, 6)
      .map(fieldsOf)
      .map(({ refType, id, actionName }) => ({
        refType: textOf(refType),
        id: textOf(id),
        actionName: textOf(actionName),
      }))
      .filter(({ refType, id }) => refType && id);
    const entries = await this.#references.find(owner, chosen);
    const contexts: ReferenceContext[] = [];
    const refNames: string[] = [];
    const [diskImages, previewDataUrls]: [string[], string[]] = [[], []];
    for (const [index, { actionName }] of chosen.entries()) {
      const entry = entries[index];
      if (!entry) continue;
      const action = cut(actionName.trim(), 64);
      contexts.push({ ...entry.meta, ...(action && { actionName: action }) });
      refNames.push(action ? `${entry.meta.name}(${actionName})` : entry.meta.name);
      if (diskImages.length < 4 && entry.diskImg && (await fileExists(entry.diskImg)))
        diskImages.push(entry.diskImg);
      if (previewDataUrls.length < 2 && entry.previewData) previewDataUrls.push(entry.previewData);
    }
    return { contexts, diskImages, previewDataUrls, refNames };
  }

  async suggestCrossRefSfx(root: string, owner: string, request: unknown) {
    const wish = fieldsOf(request);
    const notes = cut(textOf(wish.notes).trim(), 400);
    const { refType, entry } = await this.#chosen(owner, wish);
    const action = cut(textOf(wish.actionName).trim(), 64);
    const context = {
      ...(entry?.meta ?? { name: cut(notes, 20) || "自定义音效需求" }),
      refType,
      ...(action && { actionName: action }),
    };
    const byRule = { ok: true, aiUsed: false, context, items: buildRuleBasedSfxSuggestions(context, notes) };
    const prompt = [
      "你是资深游戏音频总监，正在为 APIMart 的 Suno V6 音效接口（POST /v1/music/generations/sounds）规划精确的音效清单。",
      "请结合附图与跨工坊元数据，为这份素材规划 4 至 5 条最实用、贴合其画风与材质的音效。",
      ...SFX_RULES,
      `【参考来源类型】${refType}`,
      `【素材元数据】${JSON.stringify(withoutPictures(context))}`,
      ...(notes ? [`【用户补充需求】${notes}`] : []),
    ].join("\n");
    return (
      (await this.#ask(root, wish, entry, prompt, (reply) => {
        const items = listOf(reply.items)
          .slice(0, 8)
          .filter((item) => textOf(fieldsOf(item).prompt).trim() !== "")
          .flatMap(
            (item, index) =>
              sfxItemOf(item, { name: `配套音效 ${index + 1}`, category: "other", tags: ["APIMart"] }) ?? [],
          );
        if (items.length === 0) return undefined;
        return { ok: true, aiUsed: true, summary: textOf(reply.summary).trim(), context, items };
      })) ?? byRule
    );
  }

  async suggestCrossRefMusic(root: string, owner: string, request: unknown) {
    const wish = fieldsOf(request);
    const notes = cut(textOf(wish.notes).trim(), 500);
    const instrumental = wish.instrumental !== false;
    const { refType, entry } = await this.#chosen(owner, wish);
    const context = { ...(entry?.meta ?? { name: cut(notes, 20) || "游戏配乐" }), refType };
    const rule = buildRuleBasedMusicSuggestion(context, notes);
    const plain: MusicSuggestion = {
      ...rule,
      instrumental,
      negative_tags: instrumental ? rule.negative_tags : "",
    };
    const prompt = [
      "你是资深游戏作曲家，正在为 APIMart 的 Suno V6 音乐接口（POST /v1/music/generations）撰写参数。",
      "请结合附图与场景、界面或动作信息，输出一份可直接提交给 Suno 的高质量 JSON 配置，只输出一个合法 JSON 对象：",
      musicTemplate(instrumental),
      `【是否纯音乐】${instrumental ? "是" : "否"}`,
      `【参考元数据】${JSON.stringify(withoutPictures(context))}`,
      ...(notes ? [`【用户补充需求】${notes}`] : []),
    ].join("\n");
    const suggestion = await this.#ask(root, wish, entry, prompt, (reply): MusicSuggestion => ({
      title: firstOf(80, reply.title, rule.title),
      category: firstOf(24, reply.category, rule.category, "游戏配乐"),
      instrumental,
      style: firstOf(950, reply.style, rule.style),
      negative_tags: firstOf(400, reply.negative_tags, instrumental ? "vocals, singing, speech" : ""),
      prompt: firstOf(2800, reply.prompt, rule.prompt),
      summary: firstOf(220, reply.summary, rule.summary),
    }));
    return { ok: true, aiUsed: suggestion !== undefined, context, suggestion: suggestion ?? plain };
  }

  async #chosen(owner: string, wish: Fields) {
    const type = textOf(wish.refType);
    const refType = (REF_TYPES.has(type) ? type : "custom") as RefType;
    const id = textOf(wish.refId).trim();
    const [entry] = refType !== "custom" && id ? await this.#references.find(owner, [{ refType, id }]) : [];
    return { refType, entry };
  }

  /** The agent's answer as `read` takes it; undefined without an agent, and whatever goes wrong with it. */
  async #ask<T>(
    root: string,
    wish: Fields,
    entry: CrossRefEntry | undefined,
    prompt: string,
    read: (reply: Fields) => T | undefined,
  ): Promise<T | undefined> {
    if (wish.useAi === false || !this.#oneShots.agent) return undefined;
    return this.#oneShots.withPictures(root, wish.images, entry?.previewData, async (staged) => {
      const images = [...(entry?.diskImg ? [entry.diskImg] : []), ...staged];
      return askForJson(this.#oneShots, root, prompt, images, read);
    });
  }
}

export async function askForJson<T>(
  oneShots: OneShots,
  root: string,
  prompt: string,
  images: readonly string[],
  read: (reply: Fields) => T | undefined,
): Promise<T | undefined> {
  try {
    const reply = extractJsonObject(await oneShots.runLocalAiOneShot(root, prompt, images));
    return isFields(reply) ? read(reply) : undefined;
  } catch {
    return undefined; // the rules have an answer of their own
  }
}

/** What the agent is told of a reference: a picture in its text would only cost it time. */
export const withoutPictures = (context: ReferenceContext): ReferenceContext =>
  Object.fromEntries(Object.entries(context).filter(([name]) => name !== "previewUrl"));
