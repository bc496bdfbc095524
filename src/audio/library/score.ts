import { fieldsOf, isFields, listOf, textOf, type Fields } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";
import { clamp, thousandth } from "../../common/model/numbers.ts";
import type { BgmNote, BgmSpec, BgmTrack } from "../contract.ts";
import type { BgmPresets } from "../core-modules.ts";
import { firstOf, normalizeTagList, randomHex, safeId, within, withinOr } from "../values.ts";
import { BASE_VALID_INSTRUMENTS } from "./catalogue.ts";

const PLAIN_STYLES = ["clear", "warm", "cinematic", "game_battle", "vintage"];

/** The ids of the master styles, also without the core's own. */
export const masterStyles = (presets?: Pick<BgmPresets, "MASTER_STYLE_PRESETS">): readonly string[] => {
  const own = Object.keys(presets?.MASTER_STYLE_PRESETS ?? {});
  return own.length > 0 ? own : PLAIN_STYLES;
};

/** How many bars of four beats fill a length. */
export const barsOf = (seconds: number, bpm: number): number =>
  Math.max(4, Math.round(seconds / ((60 / bpm) * 4)));

/** The ids of the instruments that the engine plays. */
export const instrumentsOf = (presets?: Pick<BgmPresets, "INSTRUMENT_CATALOG">): ReadonlySet<string> =>
  new Set([...BASE_VALID_INSTRUMENTS, ...(presets?.INSTRUMENT_CATALOG ?? []).map(({ id }) => id)]);

/** The score itself, or the one that a request or an agent's answer carries. */
export const scoreIn = (input: unknown): Fields | undefined =>
  [fieldsOf(input).bgm, fieldsOf(input).spec, input].find(isFields);

/** Makes a complete score within its limits out of whatever a page, an agent or a stored file holds. */
export function sanitizeBgmSpec(input: unknown, fallbackName = "AI 原创配乐", presets?: BgmPresets): BgmSpec {
  const source = scoreIn(input);
  if (!source) throw new Error("BGM 编曲格式无效");
  const bars = Math.round(withinOr(source.bars, 4, 64, 8));
  const beatsPerBar = Math.round(withinOr(source.beatsPerBar, 2, 7, 4));
  const instruments = instrumentsOf(presets);
  const tracks = listOf(source.tracks)
    .slice(0, 15)
    .flatMap((track, index) =>
      isFields(track) ? [cleanTrack(track, index + 1, bars * beatsPerBar, instruments)] : [],
    )
    .filter(({ notes }) => notes.length > 0);
  if (tracks.length === 0) throw new Error("BGM 编曲缺少有效音符轨道");
  const tags = normalizeTagList(source.tags);
  const style = textOf(source.masterStyle);
  return {
    id: safeId(source.id, "") || `bgm-${randomHex(8)}`,
    name: firstOf(80, source.name, fallbackName),
    category: firstOf(24, source.category, "游戏配乐"),
    tags: tags.length > 0 ? tags : ["BGM", "无缝循环"],
    summary: cut(textOf(source.summary || source.description).trim(), 240),
    bpm: Math.round(withinOr(source.bpm, 50, 190, 104)),
    key: textOf(source.key) ? cut(textOf(source.key).trim(), 24) : "C大调",
    bars,
    beatsPerBar,
    loop: source.loop !== false,
    reverbWet: within(source.reverbWet, 0, 0.5, 0.18),
    masterStyle: masterStyles(presets).includes(style) ? style : "clear",
    tracks,
  };
}

function cleanTrack(
  track: Fields,
  position: number,
  beats: number,
  instruments: ReadonlySet<string>,
): BgmTrack {
  const instrument = (textOf(track.instrument) || "piano").trim().toLowerCase();
  return {
    name: textOf(track.name) ? cut(textOf(track.name).trim(), 48) : `轨道 ${position}`,
    instrument: instruments.has(instrument) ? instrument : "piano",
    gainDb: withinOr(track.gainDb, -24, 6, 0),
    pan: withinOr(track.pan, -1, 1, 0),
    reverbSend: within(track.reverbSend, 0, 0.75, 0.2),
    muted: track.muted === true,
    notes: listOf(track.notes)
      .slice(0, 1600)
      .flatMap((note) => (isFields(note) ? cleanNote(note, beats) : [])),
  };
}

function cleanNote(note: Fields, beats: number): BgmNote[] {
  const start = Number(note.startBeat ?? note.start ?? 0);
  if (!Number.isFinite(start) || start < 0 || start >= beats) return [];
  const { pitch } = note;
  const slide = note.slideFrom === undefined ? NaN : Number(note.slideFrom);
  return [
    {
      pitch:
        typeof pitch === "number" && Number.isFinite(pitch)
          ? clamp(Math.round(pitch), 24, 108)
          : textOf(pitch || "C4")
              .trim()
              .slice(0, 6),
      startBeat: thousandth(start),
      durBeats: thousandth(withinOr(note.durBeats ?? note.dur ?? 1, 0.08, 24, 1)),
      velocity: thousandth(withinOr(note.velocity ?? note.vel ?? 0.76, 0.08, 1, 0.76)),
      ...(Number.isFinite(slide) && { slideFrom: clamp(slide, -2, 2) }),
    },
  ];
}
