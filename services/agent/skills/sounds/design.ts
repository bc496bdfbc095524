import { titleOf } from "../title.ts";
import { chanceOf, mostMeant, readWish, wanted } from "../wish.ts";
import { PEAKS, THEMES, UNKNOWN, type Voice } from "./themes.ts";

/** A recipe for a wish. `prompt` may offer samples, one a line, and say which synthesisers there are. */
export function designSound(wish: string, prompt = "") {
  const samples = samplesIn(prompt);
  const main = sampleNamed(samples, wish);
  const meant = mostMeant(readWish(wish), THEMES) ?? UNKNOWN;
  // What the wish calls by its name leads; the voices for something else would only get in its way.
  const fitsMain =
    meant.category === main?.category ||
    (meant !== UNKNOWN && meant.words.split(" ").some((word) => main?.name.includes(word)));
  const theme = !main || fitsMain ? meant : undefined;
  const category = main && main.category !== "custom" ? main.category : meant.category;
  const texture = main ? undefined : samples.find(({ name }) => meant.sample && name.includes(meant.sample));
  const shift = 2 ** ((chanceOf(wish, 1) - 0.5) * 0.6);
  const offered = (theme?.voices ?? []).filter(([type]) => isOffered(prompt, type));
  const voices = offered.length > 0 || main || texture ? offered : UNKNOWN.voices;
  const layers = voices.map((voice, index) => {
    const layer = layerOf(voice, shift);
    return {
      id: `l${index + 1}`,
      ...layer,
      gainDb: layer.gainDb - (main ? 10 : 0),
      pan: index === 0 ? 0 : Math.round((chanceOf(wish, index + 7) - 0.5) * 60) / 100,
      fadeInMs: 2,
      fadeOutMs: Math.round(layer.durationMs * 0.25),
    };
  });
  const strike = voices.find(([, , , gainDb]) => gainDb === 0)?.[2] ?? 0;
  const idea = main ? `以「${main.name}」为主体，${theme ? "合成层托底" : "原声呈现"}` : meant.idea;
  const room = theme?.room ?? "tight_room";
  return {
    notes: `${idea}。`,
    recipe: {
      name: titleOf(wanted(wish), 12) || "新音效",
      category,
      description: `${idea}，用于「${wish.slice(0, 60)}」`,
      master: {
        roomType: room,
        reverbWet: room === "dry" ? 0 : 0.07,
        reverbDecay: 0.5,
        targetPeakDb: PEAKS[category] ?? -8,
      },
      layers: [
        ...(main ? [sampleLayer(main, { gainDb: 0, fx: { reverbSend: 0.2 } })] : []),
        ...layers,
        ...(texture
          ? [
              sampleLayer(texture, {
                startMs: strike + 10,
                gainDb: -8,
                fx: { highpassHz: 400, reverbSend: 0.1 },
              }),
            ]
          : []),
      ],
    },
  };
}

const layerOf = ([synthType, durationMs, startMs, gainDb, params = {}]: Voice, shift = 1) => ({
  name: NAMES[synthType] ?? synthType,
  kind: "synth",
  synthType,
  durationMs,
  startMs,
  gainDb,
  params: Object.fromEntries(
    Object.entries(params).map(([name, value]) => [
      name,
      typeof value === "number" && name.endsWith("Hz") && value > 20 ? Math.round(value * shift) : value,
    ]),
  ),
});

const sampleLayer = (sample: Sample, more: object) => ({
  id: "sample",
  name: sample.name,
  kind: "sample",
  sampleId: sample.id,
  startMs: 0,
  ...more,
});

/** The prompt lists the synthesisers; without one the engine plays all that it knows. */
const isOffered = (prompt: string, type: string) => prompt === "" || prompt.includes(`\n- ${type}: `);

const NAMES: Readonly<Record<string, string>> = {
  whoosh: "气流",
  modal_impact: "材质共振",
  sub_boom: "低频",
  fire_burst: "火焰",
  magic_shimmer: "微光",
  electric_arc: "电弧",
  thunder_blast: "雷击",
  water_splash: "水花",
  bow_string: "拨弦",
  wind_ambience: "风息",
  ui_glass: "玉磬",
};

interface Sample {
  readonly id: string;
  readonly name: string;
  readonly category: string;
}

/** The samples that the workshop offers, one a line. */
const samplesIn = (prompt: string): Sample[] =>
  [...prompt.matchAll(/^([a-z0-9-]+) \| (.+) \| ([\w-]+) \| [\d.]+s$/gm)].map(
    ([, id = "", name = "", category = ""]) => ({ id, name, category }),
  );

/** What many sounds have in their names: alone it names none of them. */
const VAGUE = new Set(
  "命中 开启 展开 收起 落地 脚步 碎裂 炸裂 爆炸 呼啸 微光 长剑 太刀 战斧 草地 碎石 雪地 沙地 泥地 木板 石板 铁板 拾取 完成 提升 出招 能量 确认 取消 悬停 提示 破空 一把 冰面 重击 气浪 斩击 受击 撞击 轰击 敲击 闪烁 降临 点亮 喷发 入水".split(
    " ",
  ),
);

/** The words of a sample's name: mostly two of two characters. */
const pairsOf = (name: string): readonly string[] =>
  Array.from(name, (_, at) => name.slice(at, at + 2)).filter(
    (pair, at) => pair.length === 2 && (at % 2 === 0 || name.length % 2 === 1) && !pair.includes(" "),
  );

/** The sample whose name the wish says: "野兽在洞口低吼" is "野兽低吼". */
function sampleNamed(samples: readonly Sample[], wish: string): Sample | undefined {
  const { text } = readWish(wish);
  const told = samples.map((sample) => {
    const name = sample.name.replace(/ [左右]$/, "");
    const pairs = pairsOf(name).filter((pair) => text.includes(pair.toLowerCase()));
    const isNamed = pairs.length > 1 || pairs.some((pair) => !VAGUE.has(pair));
    const characters = [...new Set(name)].filter((character) => text.includes(character)).length;
    return { sample, score: isNamed ? pairs.length + characters / name.length : 0 };
  });
  return told.filter(({ score }) => score > 0).sort((one, other) => other.score - one.score)[0]?.sample;
}

/** One more layer: the offered sample that is named, or a voice that fits what is asked. */
export function layerFor(prompt: string, what: string, number: number) {
  const common = { id: `added-${number}`, startMs: 60, gainDb: -5 };
  const samples = samplesIn(prompt);
  const theme = mostMeant(readWish(what), THEMES) ?? UNKNOWN;
  const sample = sampleNamed(samples, what);
  if (sample) return { ...sampleLayer(sample, { fx: { reverbSend: 0.1 } }), ...common };
  const voice = theme.voices.find(([type]) => isOffered(prompt, type)) ?? (["whoosh", 400, 0, 0] as const);
  return { ...layerOf(voice), ...common };
}
