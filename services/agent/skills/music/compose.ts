import { titleOf } from "../title.ts";
import { chanceOf, wanted } from "../wish.ts";
import { INSTRUMENTS, SCALES } from "./moods.ts";
import { readOrder } from "./order.ts";

interface Note {
  readonly pitch: number;
  readonly startBeat: number;
  readonly durBeats: number;
  readonly velocity: number;
}

const GAINS = { lead: -3, figure: -1, bed: -4, low: -8, drum: -2 } as const;

/** The root's octave that begins at a note. */
const above = (lowest: number, root: number): number => lowest + ((((root - lowest) % 12) + 12) % 12);

/** A score for a wish; without a tempo it takes that of the wish or its mood. */
export function composeMusic(wish: string, bars: number, asked = 0) {
  const { mood, beatsPerBar, key, scale, root, players, ...order } = readOrder(wish);
  const { steps } = SCALES[scale];
  const bpm = asked && asked !== 104 ? asked : order.bpm;
  const from = (lowest: number) => (step: number) =>
    above(lowest, root) + (steps[((step % 7) + 7) % 7] ?? 0) + 12 * Math.floor(step / 7);
  const all = Array.from({ length: bars }, (_, bar) => ({
    start: bar * beatsPerBar,
    chord: mood.chords[bar % mood.chords.length] ?? 0,
    bar,
  }));

  // A motif of two bars that comes back with another end; its notes lean on the chord at the strong beats.
  const sung = from(INSTRUMENTS.find(({ id }) => id === players.lead)?.lowest ?? 60);
  // Five tones leave out the fourth and the seventh.
  const inScale = (step: number) =>
    scale === "pentatonic" && /[36]/.test(`${((step % 7) + 7) % 7}`) ? step - 1 : step;
  let last = 0;
  const tune = all.flatMap(({ bar, start, chord }): readonly Note[] => {
    if (bar % 4 === 3)
      return [{ pitch: sung(inScale(chord)), startBeat: start, durBeats: beatsPerBar - 1, velocity: 0.74 }];
    const rhythm = mood.rhythms[Math.floor(chanceOf(wish, bar % 2) * mood.rhythms.length)] ?? [1];
    const notes: Note[] = [];
    for (let beat = 0, index = 0; beat < beatsPerBar; index++) {
      const durBeats = Math.min(rhythm[index % rhythm.length] ?? 1, beatsPerBar - beat);
      const step = Math.round((chanceOf(wish, (bar % 4) * 10 + index + 20) - 0.5) * 4);
      const target = index % 2 === 0 ? chord + [0, 2, 4][(bar + index) % 3]! : last + (step || 1);
      last = Math.max(-3, Math.min(8, target));
      notes.push({
        pitch: sung(inScale(last)),
        startBeat: start + beat,
        durBeats,
        velocity: index ? 0.72 : 0.84,
      });
      beat += durBeats;
    }
    return notes;
  });

  const [middle, deep] = [from(48), from(31)];
  const shape = [0, 2, 4, 7, 4, 2, 4, 2];
  const score = {
    lead: tune,
    figure: all.flatMap(({ start, chord }) =>
      Array.from({ length: Math.ceil(beatsPerBar / mood.flow) }, (_, index) => ({
        pitch: middle(inScale(chord + shape[index % shape.length]!)),
        startBeat: start + index * mood.flow,
        durBeats: Math.max(0.9, mood.flow),
        velocity: 0.56,
      })),
    ),
    bed: all.flatMap(({ start, chord }) =>
      [0, 2, 4].map((step) => ({
        pitch: middle(chord + step),
        startBeat: start,
        durBeats: beatsPerBar,
        velocity: 0.5,
      })),
    ),
    low: all.flatMap(({ start, chord }) =>
      [0, Math.ceil(beatsPerBar / 2)].map((beat) => ({
        pitch: deep(beat ? chord + 4 : chord),
        startBeat: start + beat,
        durBeats: beatsPerBar / 2 - 0.2,
        velocity: beat ? 0.66 : 0.8,
      })),
    ),
    drum: all.flatMap(({ start }) => beatOf(players.drum, beatsPerBar, mood.beat === "club", start)),
  };
  const names = { lead: "主旋律", figure: "分解和弦", bed: "铺底", low: "低音", drum: "节奏" };
  const parts = (["lead", "figure", "bed", "low", "drum"] as const).filter((part) => players[part]);
  return {
    notes: `以${key}写成，每分钟 ${bpm} 拍，主旋律每四小节回应一次，首尾和弦相接。`,
    bgm: {
      name: `${titleOf(wanted(wish), 10) || mood.category} · ${mood.name}`,
      category: mood.category,
      tags: ["BGM", "无缝循环"],
      summary: wish.slice(0, 120),
      bpm,
      key,
      bars,
      beatsPerBar,
      loop: true,
      reverbWet: mood.flow < 1 ? 0.2 : 0.3,
      masterStyle: mood.style,
      tracks: parts.map((part, index) => ({
        name: names[part],
        instrument: players[part],
        gainDb: GAINS[part],
        pan: [0.05, 0.3, -0.2, 0, 0][index],
        reverbSend: 0.28,
        notes: score[part],
      })),
    },
  };
}

/** One bar of a drum, or of the kit. */
function beatOf(drum: string | undefined, beats: number, isClub: boolean, start: number): readonly Note[] {
  const hit = (pitch: number, beat: number, velocity: number): Note => ({
    pitch,
    startBeat: start + beat,
    durBeats: 0.25,
    velocity,
  });
  const every = Array.from({ length: beats }, (_, beat) => beat);
  if (drum !== "drums") {
    const pitch = INSTRUMENTS.find(({ id }) => id === drum)?.lowest ?? 48;
    return [0, 1.5, 2.5, 3].filter((beat) => beat < beats).map((beat) => hit(pitch, beat, beat ? 0.7 : 0.95));
  }
  return every.flatMap((beat) => [
    ...(isClub || beat % 2 === 0 ? [hit(36, beat, 0.8)] : []),
    ...(beat % 2 ? [hit(38, beat, 0.7)] : []),
    hit(42, beat + 0.5, 0.5),
  ]);
}
