import { readFile } from "node:fs/promises";
import { PNG } from "pngjs";
import type { Skill } from "../skill.ts";
import { chanceOf } from "./sounds.ts";
import { titleOf } from "./title.ts";

interface Mood {
  readonly words: RegExp;
  readonly category: string;
  readonly name: string;
  readonly bpm: number;
  readonly key: string;
  /** The scale's steps over the root, and the root as a MIDI note. */
  readonly scale: readonly number[];
  readonly root: number;
  /** Chords as steps of the scale, one a bar. */
  readonly chords: readonly number[];
  readonly lead: string;
  readonly figure: string;
  readonly bed: string;
  readonly low: string;
  readonly beat: boolean;
  readonly style: string;
}

const MAJOR = [0, 2, 4, 5, 7, 9, 11];
const MINOR = [0, 2, 3, 5, 7, 8, 10];

const MOODS: readonly Mood[] = [
  {
    words: /战|斗|boss|杀|攻|燃|battle|fight/i,
    category: "史诗战斗",
    name: "战火",
    bpm: 140,
    key: "D小调",
    scale: MINOR,
    root: 62,
    chords: [0, 5, 2, 6, 0, 3, 4, 4],
    lead: "brass_section",
    figure: "strings",
    bed: "choir",
    low: "bass",
    beat: true,
    style: "game_battle",
  },
  {
    words: /仙|侠|国风|古|竹|山|宫|江湖/,
    category: "主城国风",
    name: "云水",
    bpm: 86,
    key: "G大调五声",
    scale: MAJOR,
    root: 67,
    chords: [0, 5, 3, 4, 0, 2, 1, 4],
    lead: "xiao",
    figure: "guzheng",
    bed: "slow_strings",
    low: "cello",
    beat: false,
    style: "clear",
  },
  {
    words: /洞|暗|秘|遗迹|深|夜|神秘|dark|cave/i,
    category: "秘境探索",
    name: "幽光",
    bpm: 72,
    key: "A小调",
    scale: MINOR,
    root: 69,
    chords: [0, 3, 0, 5, 2, 6, 3, 4],
    lead: "flute",
    figure: "harp",
    bed: "warm_pad",
    low: "sub_bass",
    beat: false,
    style: "warm",
  },
  {
    words: /./s, // whatever else is wished for
    category: "城镇日常",
    name: "晴日",
    bpm: 108,
    key: "C大调",
    scale: MAJOR,
    root: 72,
    chords: [0, 5, 3, 4, 0, 2, 3, 4],
    lead: "flute",
    figure: "acoustic_guitar",
    bed: "strings",
    low: "bass",
    beat: true,
    style: "clear",
  },
];

/** Writes scores for the audio workshop: a tune over chords, with a figure, a bed and a bass. */
export const music: Skill = {
  fits: (prompt) => prompt.includes("【可用乐器】"),
  async work(job) {
    const { prompt, images } = job;
    const [picture] = images;
    const asked = prompt.slice(prompt.lastIndexOf("【用户补充需求】") + 8).trim();
    await job.say(picture ? "我先看画面的明暗与题材，再定调式。" : "我先定和弦进行，再写主旋律。");
    // The workshop asks in words of its own when its user gave nothing but a picture.
    const wish = picture && asked.startsWith("请结合参考图片") ? await sceneOf(picture) : asked;
    const number = (name: string) => Number(new RegExp(`"${name}": (\\d+)`).exec(prompt)?.[1]);
    return JSON.stringify(composeMusic(wish, number("bars") || 8, number("bpm")), null, 2);
  },
};

/** What a picture shows, as far as its average colour tells; other kinds than PNG are not looked into. */
async function sceneOf(file: string): Promise<string> {
  const bytes = await readFile(file);
  if (bytes[0] !== 0x89) return "画中一景，随画面起伏";
  const { data } = PNG.sync.read(bytes);
  const sum = [0, 0, 0];
  for (let at = 0; at < data.length; at += 4)
    for (const channel of [0, 1, 2]) sum[channel]! += data[at + channel] ?? 0;
  const [red = 0, green = 0, blue = 0] = sum.map((each) => each / (data.length / 4));
  if (red > 1.3 * Math.max(green, blue)) return "烽烟战场，赤色天光里的对决";
  if (red + green + blue < 240) return "深夜秘境，暗处藏着微光";
  if (green > Math.max(red, blue)) return "青山竹径，绿意里缓步而行";
  return blue > red ? "晴空远城，云影掠过街市" : "暖阳小镇，日光铺满石路";
}

/** A score for a wish; without a tempo it takes that of its mood. */
export function composeMusic(wish: string, bars: number, bpm = 0) {
  const mood = MOODS.find(({ words }) => words.test(wish));
  if (!mood) throw new Error("no mood");
  const { scale, root, chords } = mood;
  const pitch = (step: number, octave = 0) =>
    root + octave * 12 + (scale[((step % 7) + 7) % 7] ?? 0) + 12 * Math.floor(step / 7);
  const all = Array.from({ length: bars }, (_, bar) => ({ bar, chord: chords[bar % chords.length] ?? 0 }));
  const note = (step: number, octave: number, startBeat: number, durBeats: number, velocity: number) => ({
    pitch: pitch(step, octave),
    startBeat,
    durBeats,
    velocity,
  });

  // A motif of two bars that comes back with another end; its notes lean on the chord at the strong beats.
  const rhythm = chanceOf(wish, 1) > 0.5 ? [1.5, 0.5, 1, 1] : [1, 1, 1.5, 0.5];
  let last = 0;
  const tune = all.flatMap(({ bar, chord }) => {
    if (bar % 4 === 3) return [note(chord, 0, bar * 4, 3, 0.74)];
    let beat = bar * 4;
    return rhythm.map((length, index) => {
      const step = Math.round((chanceOf(wish, (bar % 4) * 10 + index + 20) - 0.5) * 4);
      const target = index % 2 === 0 ? chord + [0, 2, 4][(bar + index) % 3]! : last + (step || 1);
      last = Math.max(-3, Math.min(8, target));
      const played = note(last, 0, beat, length, index === 0 ? 0.84 : 0.72);
      beat += length;
      return played;
    });
  });
  const arpeggio = [0, 2, 4, 7, 4, 2, 4, 2];
  const track = (name: string, instrument: string, gainDb: number, pan: number, notes: unknown[]) => ({
    name,
    instrument,
    gainDb,
    pan,
    reverbSend: 0.28,
    notes,
  });
  const beats = all.flatMap(({ bar }) =>
    [0, 1, 2, 3].flatMap((beat) => [
      { pitch: beat % 2 ? 38 : 36, startBeat: bar * 4 + beat, durBeats: 0.25, velocity: 0.8 },
      { pitch: 42, startBeat: bar * 4 + beat + 0.5, durBeats: 0.25, velocity: 0.5 },
    ]),
  );
  return {
    notes: `以${mood.key}写成，主旋律每四小节回应一次。${mood.category}的配器，首尾和弦相接。`,
    bgm: {
      name: `${titleOf(wish, 8) || mood.category} · ${mood.name}`,
      category: mood.category,
      tags: ["BGM", "无缝循环"],
      summary: wish.slice(0, 120),
      bpm: bpm && bpm !== 104 ? bpm : mood.bpm,
      key: mood.key,
      bars,
      beatsPerBar: 4,
      loop: true,
      reverbWet: 0.2,
      masterStyle: mood.style,
      tracks: [
        track("主旋律", mood.lead, -3, 0.05, tune),
        track(
          "分解和弦",
          mood.figure,
          -1,
          0.3,
          all.flatMap(({ bar, chord }) =>
            arpeggio.map((step, index) => note(chord + step, -1, bar * 4 + index / 2, 0.9, 0.56)),
          ),
        ),
        track(
          "铺底",
          mood.bed,
          -4,
          -0.2,
          all.flatMap(({ bar, chord }) => [0, 2, 4].map((step) => note(chord + step, -1, bar * 4, 4, 0.5))),
        ),
        track(
          "低音",
          mood.low,
          -8,
          0,
          all.flatMap(({ bar, chord }) => [
            note(chord, -3, bar * 4, 1.8, 0.8),
            note(chord + 4, -3, bar * 4 + 2, 1.8, 0.66),
          ]),
        ),
        ...(mood.beat ? [track("节奏", "drums", -2, 0, beats)] : []),
      ],
    },
  };
}
