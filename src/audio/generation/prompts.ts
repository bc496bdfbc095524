import type { SampleEntry } from "../contract.ts";
import type { AiRules, BgmPresets } from "../core-modules.ts";
import { ROOM_CATALOG, SYNTH_CATALOG } from "../library/catalogue.ts";
import { masterStyles } from "../library/score.ts";

const FENCE = "只输出一个合法 JSON 对象（可以用 ```json 代码块包裹），";

/** At most ten samples of each category, the account's own first. */
function sampleLines(samples: readonly SampleEntry[]): string[] {
  const groups = new Map<string, string[]>();
  for (const { id, name, category, durationSec, scope } of samples) {
    const key = scope === "custom" ? "custom" : category || "foley";
    const group = groups.get(key) ?? [];
    groups.set(key, group);
    if (group.length < 10) group.push(`${id} | ${name} | ${category} | ${durationSec}s`);
  }
  return [...groups.values()].flat().slice(0, 110);
}

const SOUND_TEMPLATE = JSON.stringify(
  {
    notes: "一句话解释你的分层设计思路（中文）",
    recipe: {
      name: "简洁中文音效名",
      category: "slash|impact|magic|explosion|hurt|mechanism|equipment|water|footstep|ui|other",
      description: "简短说明适用场景",
      master: {
        roomType: `${ROOM_CATALOG.map(({ id }) => id).join(", ")} 之一（默认 dry 或 tight_room）`,
        reverbWet: 0.04,
        reverbDecay: 0.3,
        compression: 0.28,
        warmth: 0.14,
        targetPeakDb: -1.0,
      },
      layers: [
        {
          id: "l1",
          name: "层名",
          kind: "sample",
          sampleId: "必须从下方素材目录挑选精确ID",
          startMs: 0,
          pitchSemitones: 0,
          speed: 1.0,
          reverse: false,
          gainDb: 0,
          pan: 0,
          fadeInMs: 3,
          fadeOutMs: 24,
          fx: {
            highpassHz: 80,
            lowpassHz: 14000,
            drive: 0.15,
            delayMs: 140,
            delayFeedback: 0.2,
            delayMix: 0,
            reverbSend: 0.04,
          },
        },
        {
          id: "l2",
          kind: "synth",
          synthType: "下方合成器ID之一",
          durationMs: 680,
          startMs: 0,
          gainDb: -1,
          pan: 0,
          fadeInMs: 3,
          fadeOutMs: 40,
          params: "{ ... }",
          fx: { highpassHz: 60, lowpassHz: 0, drive: 0.1, reverbSend: 0.04 },
        },
      ],
    },
  },
  null,
  2,
).replace('"{ ... }"', "{ ... }");

export function buildAiPrompt(
  prompt: string,
  mode: string,
  currentRecipe: unknown,
  samples: readonly SampleEntry[],
  rules?: AiRules,
  directive = "",
): string {
  const parts = [
    rules?.sfxSystemRole || rules?.sfxSystemDirective || "请根据用户需求设计多图层游戏音效配方 JSON。",
    directive && `【服务端声学指令】${directive}`,
    ...(rules?.sfxClarityRules ?? []).map((rule) => `- ${rule}`),
    "【严格输出要求】",
    `${FENCE}不要输出任何多余说明，字段如下：`,
    SOUND_TEMPLATE,
    "【可用现代物理建模合成器】",
    ...SYNTH_CATALOG.map(
      ({ id, name, description, defaults }) =>
        `- ${id}: ${name} (${description}), default params=${JSON.stringify(defaults.params)}`,
    ),
    "【可用真实模板素材目录 (sampleId | 名称 | 分类 | 时长)】",
    ...sampleLines(samples),
  ].filter((part) => part !== "");
  if (mode === "refine" && currentRecipe)
    parts.push(
      "",
      "【当前已有配方（请在此基础上按用户要求精准微调，保留好的结构）】",
      JSON.stringify(currentRecipe),
      "layers 写全所有图层，不改的照原样写：没有写出的图层会被删除。",
    );
  return [...parts, "", "【用户需求】", prompt.trim()].join("\n");
}

export interface BgmPromptWish {
  readonly prompt: string;
  readonly hasImage?: boolean;
  readonly category?: string;
  readonly bpmHint?: number;
  readonly barsHint?: number;
}

export function buildBgmAiPrompt(
  { prompt, hasImage = false, category = "", bpmHint = 0, barsHint = 8 }: BgmPromptWish,
  presets?: BgmPresets,
  rules?: AiRules,
  directive = "",
): string {
  const template = {
    notes: "两句话说明情绪、调式、和弦进行与配器思路（中文）",
    bgm: {
      name: "简洁有画面感的中文曲名",
      category: category || "主城国风|史诗战斗|秘境探索|城镇日常|剧情氛围 之一",
      tags: ["BGM", "无缝循环", "风格标签"],
      summary: "简短说明适用游戏场景",
      bpm: bpmHint || 104,
      key: "如 D大调五声 / E小调 / A多利亚",
      bars: barsHint,
      beatsPerBar: 4,
      loop: true,
      reverbWet: 0.2,
      masterStyle: `${masterStyles(presets).join(", ")} 之一`,
      tracks: [
        {
          name: "轨道中文名",
          instrument: "下方乐器ID之一",
          gainDb: 0,
          pan: -0.15,
          reverbSend: 0.25,
          notes: [{ pitch: "D5", startBeat: 0, durBeats: 1.5, velocity: 0.82 }],
        },
      ],
    },
  };
  return [
    rules?.bgmSystemRole || rules?.bgmSystemDirective || "请为游戏场景创作无缝循环 BGM JSON。",
    directive && `【服务端编曲指令】${directive}`,
    hasImage
      ? "用户同时上传了一张游戏场景/角色概念参考图（以图生乐），请结合画面构图、色调与题材编排多轨循环配乐。"
      : "请根据用户的文字需求创作一首无缝循环多轨游戏 BGM。",
    "【编曲硬标准】",
    ...(rules?.bgmArrangementRules ?? []).map((rule) => `- ${rule}`),
    `- 小节数 bars 建议 ${barsHint}（4/4 拍即 ${4 * barsHint} 拍）。`,
    "【严格输出格式】",
    "只输出一个合法 JSON 对象（可以用 ```json 代码块包裹）：",
    JSON.stringify(template, null, 2),
    "【可用乐器】",
    ...(presets?.INSTRUMENT_CATALOG ?? []).map(({ id, name, desc }) => `- ${id}: ${name}（${desc}）`),
    "【用户补充需求】",
    prompt.trim() || "请结合参考图片的光影与意境，创作一首高质量无缝循环游戏背景音乐。",
  ]
    .filter((part) => part !== "")
    .join("\n");
}
