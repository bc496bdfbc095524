/*
 * Checks the rules by which audio input is repaired, limited or refused before anything is
 * rendered or ordered. Each test hands literal input to the functions and compares the result,
 * with no engine, cloud or file involved. Small helpers wrap a single layer, note or request in
 * the larger object that the function under test expects. Many expectations are exact limits or
 * Chinese wordings, so a change of a default or a phrase shows up here.
 */
import { expect, test } from "vitest";
import { cut } from "../common/model/cut.ts";
import type { SampleEntry } from "./contract.ts";
import { buildAudioSteps } from "./generation/job-steps.ts";
import { buildAiPrompt } from "./generation/prompts.ts";
import { defaultPickSample, sanitizeRecipe } from "./library/recipe.ts";
import { sanitizeBgmSpec } from "./library/score.ts";
import { buildMasteringReport } from "./mastering-report.ts";
import { buildHqRulePlan, clausesOf, readPlanWish } from "./references/planning.ts";
import {
  buildRuleBasedMusicSuggestion,
  buildRuleBasedSfxSuggestions,
  styleHintEn,
} from "./references/suggestion-rules.ts";
import { extractJsonObject, normalizeTagList, safeId } from "./values.ts";

/**
 * The layer is put into a recipe of its own, so its defaults are those of position 1. With no
 * samples given, a layer that asks for one falls back to a synthesiser.
 */
const layerOf = (layer: unknown, samples: readonly SampleEntry[] = []): any =>
  sanitizeRecipe({ layers: [layer] }, { samples }).layers[0];

test("a recipe is made complete and held to its limits", () => {
  expect(() => sanitizeRecipe([])).toThrow("配方格式无效");
  expect(() => sanitizeRecipe({ layers: [] })).toThrow("音频配方缺少有效图层");
  // A recipe may also come wrapped in a field `recipe`. Null entries are not skipped but filled
  // with defaults, so 20 of them reach the limit and 16 remain.
  expect(sanitizeRecipe({ recipe: { layers: Array(20).fill(null) } }).layers).toHaveLength(16);
  expect(layerOf(null)).toMatchObject({
    id: "layer-1",
    name: "图层 1",
    synthType: "whoosh",
    durationMs: 550,
  });
  expect(layerOf({ kind: "Sample", durationMs: 20 })).toMatchObject({ kind: "synth", durationMs: 50 });
  // Zero is not treated alike in all fields: a delayMs of 0 counts as unset and gives 140, while 5
  // is raised to 15, and a delayFeedback of 0 is kept. A missing reverbSend gives 0.25, but an
  // unreadable one gives 0.
  for (const [fx, expected] of [
    [{}, { delayMs: 140, delayFeedback: 0.3, reverbSend: 0.25 }],
    [
      { delayMs: 0, delayFeedback: 0, reverbSend: "x" },
      { delayMs: 140, delayFeedback: 0, reverbSend: 0 },
    ],
    [
      { delayMs: 5, lowpassHz: 9e9 },
      { delayMs: 15, lowpassHz: 20000 },
    ],
  ] as const)
    expect(layerOf({ fx }).fx).toMatchObject(expected);
  // The name "constructor" is inherited by every plain object, so a bare lookup in a table of
  // categories would find a function there. It must fall back to "impact" like any unknown name.
  for (const [category, expected] of [
    ["blade", "slash"],
    ["all", "impact"],
    ["constructor", "impact"],
    ["magic", "magic"],
  ])
    expect(sanitizeRecipe({ category, layers: [0] }).category).toBe(expected);
  // A dry mix is a valid wish, so 0 must survive. Null has to count as missing, although
  // Number(null) would make it 0.
  for (const [master, wet] of [
    [{ reverbWet: 0 }, 0],
    [{}, 0.04],
    [{ reverbWet: null }, 0.04],
    [{ reverbWet: 7 }, 1],
  ] as const)
    expect(sanitizeRecipe({ master, layers: [0] }).master.reverbWet).toBe(wet);
});

const sample = (id: string, category: string): SampleEntry => ({
  id,
  name: id,
  category,
  tags: [],
  path: "",
  durationSec: 1,
});

test("a sample layer finds the best there is, and becomes a synthesiser where there is nothing", () => {
  const samples = [sample("drum", "other"), sample("sword-hit", "impact")];
  const wish = { kind: "sample", sampleId: "SWORD", startMs: 40, durationMs: 20 };
  expect(layerOf(wish, samples)).toMatchObject({ sampleId: "sword-hit", speed: 1 });
  // The 20 ms are left out here, not raised to a minimum as for a synth layer; too long a duration
  // is cut to 15000.
  expect(layerOf(wish, samples)).not.toHaveProperty("durationMs");
  expect(layerOf({ ...wish, durationMs: 2e4 }, samples).durationMs).toBe(15000);
  const params = { startHz: 240, peakHz: 2800, endHz: 300 };
  // Without samples the same wish keeps its start at 40, but its 20 ms give way to 480 together
  // with a set of sweep parameters.
  expect(layerOf(wish)).toMatchObject({ kind: "synth", startMs: 40, durationMs: 480, params });
  // No sample matches the word "none", so the category decides; without a category the first of
  // the list is taken.
  expect(defaultPickSample(samples, ["none"], "impact")?.id).toBe("sword-hit");
  expect(defaultPickSample(samples, ["none"])?.id).toBe("drum");
});

test("a score keeps the notes that lie in it", () => {
  // `more` is spread last, so a test can add fields beside the tracks or replace them.
  const piece = (more: object, notes: unknown[] = [{ pitch: "C4" }]) =>
    sanitizeBgmSpec({ bgm: { tracks: [{ notes }], ...more } });
  expect(() => piece({}, [{ startBeat: 32 }])).toThrow("BGM 编曲缺少有效音符轨道");
  expect(() => sanitizeBgmSpec("x")).toThrow("BGM 编曲格式无效");
  // The end of the piece is exclusive: 15.9 stays and 16 goes. Two bars asked for still leave room
  // up to beat 16.
  expect(piece({ bars: 2 }, [{ startBeat: 15.9 }, { startBeat: 16 }]).tracks[0]?.notes).toHaveLength(1);
  expect(piece({ bpm: "fast", reverbWet: 0.9, tags: [], masterStyle: "loud" })).toMatchObject({
    bpm: 104,
    reverbWet: 0.5,
    tags: ["BGM", "无缝循环"],
    masterStyle: "clear",
  });
  const note = (given: object) => piece({}, [given]).tracks[0]?.notes[0];
  // Pitch 10 is raised to 24 and a length of 99 cut to 24 beats. A velocity of 0 gives 0.76, not a
  // silent note.
  expect(note({ pitch: 10, dur: 99, vel: 0, slideFrom: null })).toEqual({
    pitch: 24,
    startBeat: 0,
    durBeats: 24,
    velocity: 0.76,
    slideFrom: 0,
  });
  // The track without notes is dropped, yet the others keep the numbers of their places in the
  // input, 2 and 3. An instrument is trimmed and lowercased before it is looked up, and an unknown
  // one becomes a piano.
  const tracks = [{ notes: [] }, { instrument: " Dizi ", notes: [{}] }, { instrument: "kazoo", notes: [{}] }];
  expect(sanitizeBgmSpec({ tracks }).tracks).toMatchObject([
    { name: "轨道 2", instrument: "dizi" },
    { name: "轨道 3", instrument: "piano" },
  ]);
});

test("names, tags and texts from outside are clean", () => {
  expect(safeId(" ../Ab c--")).toBe("ab-c");
  expect(safeId(`a${"-".repeat(150_000)}b`)).toBe(`a${"-".repeat(63)}`); // at once
  expect(cut("剑🗡️", 2)).toBe("剑"); // half a character would break headers and file names
  const others = Array.from({ length: 25 }, (_, index) => `t${index}`);
  // Tags that differ only in case are one, and the first spelling stays. The tag with a control
  // character is dropped whole. The limit of 20 counts what is left: two tags and 18 of the 25
  // others.
  expect(normalizeTagList(["A", "a", "  b   c ", "x\u0001", ...others])).toEqual([
    "A",
    "b c",
    ...others.slice(0, 18),
  ]);
  const long = "a".repeat(23);
  expect(normalizeTagList([`${long} b`])).toEqual([long]); // else its name, typed again, would be another
  expect(() => extractJsonObject(" ")).toThrow("AI 未返回内容");
});

test("the agent is shown at most ten samples of a kind, its own rules first", () => {
  const samples = ["slash", "magic"].flatMap((kind) =>
    Array.from({ length: 12 }, (_, index) => sample(`${kind}-${index}`, kind)),
  );
  const prompt = buildAiPrompt(" 剑 ", "refine", undefined, samples);
  expect(prompt.match(/^(slash|magic)-\d+ \|/gm)).toHaveLength(20);
  expect(prompt).not.toContain("【当前已有配方");
  expect(prompt.endsWith("\n\n【用户需求】\n剑")).toBe(true);
});

test("progress stands at the job's step, whatever its kind", () => {
  // Writes the first letter of each step's state in a row, so five steps compare as one word.
  // "parse" is the third: a cancel changes only that letter, while "completed" marks all five done
  // even for an unknown step.
  const states = (step: string, status: string) =>
    buildAudioSteps(step, status, "bgm", "apimart")
      .steps.map(({ state }) => state[0])
      .join("");
  expect(states("parse", "running")).toBe("ddcpp");
  expect(states("parse", "cancelled")).toBe("ddspp");
  expect(states("nowhere", "completed")).toBe("ddddd");
  expect(buildAudioSteps("", "queued").stepTitle).toBe("需求分析与素材检索");
});

test("a mastering report uses what was measured and says the rest by rule", () => {
  const report = (mode: "notation" | "arrangement" | "assessment", analysis: object) =>
    buildMasteringReport(analysis, mode, "曲").sections.flatMap(({ lines }) => lines);
  expect(report("notation", { bands: { sub: 30, low: 25 } }).join()).toContain(
    "占比 55%（低频根音与鼓点主导推进）",
  );
  // The bands sub and low are added: 30 and 25 make 55 and get the driving text. Exactly 50 still
  // gets the restrained one.
  expect(report("notation", { bands: { sub: 50 } }).join()).toContain("占比 50%（低频干净克制）");
  // Each chord stands for two bars, so the fifth covers bars 9 and 10.
  expect(report("notation", { chords: ["C", "G", "Am", "F", "Dm"] }).at(-1)).toMatch(/^第 9–10 小节：\[Dm\]/);
  expect(report("arrangement", { bpm: 200 }).join()).toContain("168 BPM");
  const recommendedMaster = { lowShelfDb: 0, midPeakDb: -1.5, highShelfDb: 2 };
  expect(report("assessment", { recommendedMaster }).join()).toMatch(/\+0 dB.*式? ?中频峰值 -1.5 dB.*\+2 dB/);
});

const plan = (request: object, contexts: object[] = []) =>
  buildHqRulePlan(readPlanWish(request), contexts as never) as any[];

test("a wish is cut into what it asks for", () => {
  const kinds = plan({ naturalPrompt: "起手挥砍；命中反馈；竹林风声" }).map(({ name, category, type }) => [
    name,
    category,
    type,
  ]);
  expect(kinds).toEqual([
    ["起手挥砍", "slash", "one-shot"],
    ["命中反馈", "impact", "one-shot"],
    ["竹林风声", "water", "loop"],
  ]);
  // The polite opening, the place referred to, the vague count, the list numbers and the joining
  // words all fall away; only the sounds remain.
  expect(clausesOf("请帮我参考主城生成几个按钮音以及 1. 剑声 10、雷声")).toEqual(["按钮音", "剑声", "雷声"]);
  const ui = { refType: "ui", name: "坊市", screenType: "shop" };
  // This request names no single sound, so the four items come from the interface given as
  // context.
  expect(plan({ naturalPrompt: "请帮我参考主城生成一套音效" }, [ui]).map(({ name }) => name)).toHaveLength(4);
  expect(plan({ naturalPrompt: "剑", countMode: "single", name: "名" })[0].name).toBe("名");
  expect(plan({ kind: "music", instrumental: false })[0]).toMatchObject({ negative_tags: "", custom: true });
});

test("suggestions follow what a work says of itself", () => {
  // A suggestion's name has the form "work · sound"; only the second part is compared.
  const names = (context: object, notes = "") =>
    buildRuleBasedSfxSuggestions(context as never, notes).map(({ name }) => name.split(" · ")[1]);
  expect(names({ refType: "ui", name: "商城与背包" }).at(-1)).toBe("交易购买成功");
  expect(names({ refType: "ui", screenType: "battle-hud" }).at(-1)).toBe("技能冷却就绪");
  expect(names({ refType: "action", actionName: "hit" })).toHaveLength(3);
  const lava = buildRuleBasedSfxSuggestions({ refType: "map", description: "熔岩与湖" }, "远处");
  expect(lava[0]?.prompt).toContain("magma");
  expect(lava[1]?.prompt).toContain("wet stone");
  expect(lava[1]?.prompt.endsWith("no speech, no music, 远处")).toBe(true);
  expect(styleHintEn("", "", "a pink world")).toContain("xianxia"); // words count inside longer ones too
  // The name holds a word for xianxia and one for a battlefield, and the battlefield decides.
  expect(buildRuleBasedMusicSuggestion({ name: "仙侠战场" }).category).toBe("史诗战斗");
});
