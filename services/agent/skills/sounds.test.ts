import { expect, test } from "vitest";
import { audioPlans } from "./audio-plans.ts";
import { composeMusic } from "./music/compose.ts";
import { designSound } from "./sounds/design.ts";
import { refineSound } from "./sounds/refine.ts";

const SAMPLES = [
  "equipment-coin | 金币落袋",
  "equipment-coins | 一把金币",
  "hurt-growl | 野兽低吼",
  "impact-glass | 玻璃碎裂",
  "mechanism-door-wood | 木门吱呀",
  "footstep-snow-a | 雪地脚步 左",
  "footstep-gravel-a | 碎石脚步 左",
  "magic-ice-cast | 寒冰凝结",
  "explosion-thunder | 惊雷炸裂",
  "slash-draw | 长剑出鞘",
  "slash-whip | 长鞭破空",
];
const OFFER = [
  "【可用现代物理建模合成器】",
  ..."whoosh modal_impact sub_boom fire_burst magic_shimmer electric_arc thunder_blast water_splash wind_ambience ui_glass"
    .split(" ")
    .map((id) => `- ${id}: 合成器`),
  ...SAMPLES.map((line) => `${line} | ${line.split("-")[0]} | 1.0s`),
].join("\n");

test("a wish becomes the sound that it speaks of", () => {
  for (const [wish, category, first] of [
    // the names of samples come first
    ["金币掉落", "equipment", "equipment-coin"],
    ["一头野兽在洞口低吼", "hurt", "hurt-growl"],
    ["玻璃破碎", "impact", "impact-glass"],
    ["推开木门吱呀一声", "mechanism", "mechanism-door-wood"],
    ["踩在雪地上的脚步声", "footstep", "footstep-snow-a"],
    // the page's own examples: what is excluded, characters inside words, words that many names share
    ["锋利武侠长剑连斩，带破空气浪与清脆剑鸣，干净利落，无8位电子感", "slash", "whoosh"],
    ["陨石重砸地面，先有高空坠落呼啸，随后沉重次低音冲击和碎石崩裂", "impact", "whoosh"],
    ["冰霜灵气聚能并凝结炸裂，水晶共振叠加寒风呼啸，空灵通透", "magic", "magic-ice-cast"],
    ["现代仙侠游戏技能解锁确认音，清透玉磬与微光泛音，柔和克制", "ui", "ui_glass"],
    // what it calls a sound, not where that is
    ["冰面上的脚步声", "footstep", "modal_impact"],
    ["a sword slash without thunder", "slash", "whoosh"],
  ] as const) {
    const [layer] = designSound(wish, OFFER).recipe.layers as any[];
    expect([wish, designSound(wish, OFFER).recipe.category, layer.sampleId ?? layer.synthType]).toEqual([
      wish,
      category,
      first,
    ]);
  }
});

test("a name ends with a whole word", () => {
  const nameOf = (wish: string) => designSound(wish).recipe.name;
  expect(nameOf("现代仙侠游戏技能解锁确认音，清透")).toBe("现代仙侠游戏技能解锁确认");
  expect(nameOf("请帮我制作史诗级战场冲锋号角长鸣")).toBe("史诗级战场冲锋号角长鸣");
  expect(nameOf("thunderous battlefield explosion far away")).toBe("thunderous battlefield");
});

test("refining hears what is too much", () => {
  const layers = [{ kind: "synth", params: { pitchHz: 1000 } }];
  const pitch = (wish: string) => refineSound({ layers }, wish, "").recipe.layers[0] as any;
  expect(pitch("更亮一点").params.pitchHz).toBeGreaterThan(1000);
  expect(pitch("太亮了").params.pitchHz).toBeLessThan(1000);
  expect(pitch("不要那么低沉").params.pitchHz).toBeGreaterThan(1000);
});

test("music takes its mood from the wish, and what the wish names", () => {
  for (const [wish, key, bpm, beats, players] of [
    ["恐怖地牢，阴森压抑", "A弗里几亚", 56, 4, "cello chime choir sub_bass"],
    ["悲伤的二胡独奏", "D小调", 62, 4, "erhu"],
    ["缓慢的钢琴曲", "F大调", 66, 4, "piano piano piano"],
    ["赛博朋克电子乐，不要鼓点", "A小调", 122, 4, "synth_lead epiano pad sub_bass"],
    ["8位像素冒险", "C大调", 150, 4, "synth_lead synth_lead pad synth_lead drums"],
    ["降E大调的圆舞曲，长笛主奏", "Eb大调", 108, 3, "flute acoustic_guitar strings bass drums"],
    [
      "云雾缭绕的仙侠竹林主城，D五声音阶，古筝流水琶音与竹笛悠扬主旋律，温暖通透，无缝循环",
      "D大调五声",
      86,
      4,
      "dizi guzheng slow_strings cello",
    ],
    [
      "史诗级暗黑Boss激战，138BPM，战场Taiko大鼓与交响铜管主奏，弦乐急促推进，热血紧张",
      "D小调",
      138,
      4,
      "brass_section strings choir bass taiko",
    ],
    [
      "极寒冰渊秘境探索，缓慢深沉的大提琴与空灵编钟风铃，冷冽神秘，留白充足",
      "A多利亚",
      72,
      4,
      "cello chime warm_pad sub_bass",
    ],
    [
      "黄昏热闹的奇幻城镇酒馆，轻快原声钢琴与电钢和声，轻松惬意",
      "C大调",
      108,
      4,
      "piano epiano strings bass drums",
    ],
  ] as const) {
    const { bgm } = composeMusic(wish, 8);
    const heard = bgm.tracks.map(({ instrument }) => instrument).join(" ");
    expect([wish, bgm.key, bgm.bpm, bgm.beatsPerBar, heard]).toEqual([wish, key, bpm, beats, players]);
    for (const { startBeat } of bgm.tracks.flatMap(({ notes }) => notes))
      expect(startBeat).toBeLessThan(8 * beats);
  }
  const { tracks } = composeMusic("D五声音阶", 8).bgm;
  const tones = new Set(tracks[0]?.notes.map(({ pitch }) => pitch % 12));
  expect([...tones].filter((tone) => ![2, 4, 6, 9, 11].includes(tone))).toEqual([]);
});

test("a plan has a sound for each clause", async () => {
  const plan = async (wish: string) => {
    const prompt = `Suno V6\n{"items": []}\n【用户自然语言要求】${wish}`;
    const { items } = JSON.parse(await audioPlans.work({ prompt } as never));
    return items.map(({ name, category, type }: any) => `${name} ${category} ${type}`);
  };
  expect(await plan("起手挥砍；命中反馈；竹林风声")).toEqual([
    "起手挥砍 slash one-shot",
    "命中反馈 impact one-shot",
    "竹林风声 water loop",
  ]);
  expect(await plan("参考当前地图场景，生成无缝循环环境氛围音、对应地表脚步声、机关开启声")).toEqual([
    "无缝循环环境氛围音 water loop",
    "对应地表脚步声 footstep one-shot",
    "机关开启声 mechanism one-shot",
  ]);
  expect(await plan("重剑破空斩击，干净无杂音")).toEqual(["重剑破空斩击 slash one-shot"]);
});
