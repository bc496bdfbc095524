/*
 * Paints the studio and mastering waveforms and moves the playheads while something plays. The
 * function made by waveforms takes the page state and compares it with what it last painted, so
 * repeated calls with the same data cost little. movePlayheads reads positions straight from the
 * players instead, and its answer tells the caller whether there is still movement to follow.
 */
import type { Player } from "../../common/page/player.ts";
import { updateCardPlayingVisual } from "./audition.ts";
import { shownAnalysis } from "./mastering/mastering-view.ts";
import type { PageState } from "./state.ts";
import { timeText } from "./studio/studio-view.ts";
import { paintWaveform, RESULT_WAVE, SOURCE_WAVE, STUDIO_WAVE, type WaveformLook } from "./waveform.ts";

interface Waveform {
  readonly canvas: string;
  readonly waveform: readonly number[] | undefined;
  readonly look: WaveformLook;
}

/** Draws the two waveforms, each only when it shows something else than the last time. */
export function waveforms(): (state: PageState) => void {
  // Keyed by canvas id. Waveforms and looks are compared by identity, so new samples must arrive
  // as a new array; one changed in place would not be repainted.
  const painted = new Map<string, Waveform>();
  return (state) => {
    // Side b counts as the result only once there is one; until then the source look is kept.
    const isResult = state.mst.ab === "b" && state.mst.after !== undefined;
    const wanted: readonly Waveform[] = [
      { canvas: "waveform-canvas", waveform: state.analysis?.waveform, look: STUDIO_WAVE },
      {
        canvas: "mst-wave-canvas",
        waveform: shownAnalysis(state.mst)?.waveform,
        look: isResult ? RESULT_WAVE : SOURCE_WAVE,
      },
    ];
    for (const next of wanted) {
      const last = painted.get(next.canvas);
      if (last && last.waveform === next.waveform && last.look === next.look) continue;
      paintWaveform(document.getElementById(next.canvas) as HTMLCanvasElement, next.waveform, next.look);
      painted.set(next.canvas, next);
    }
  };
}

/** Moves what follows a player. Answers whether one still plays. */
export function movePlayheads(
  state: PageState,
  players: Readonly<Record<"card" | "studio" | "mastering", Player>>,
): boolean {
  const { card, studio, mastering } = players;
  if (state.cardPlayingId && card.playing) updateCardPlayingVisual(state.cardPlayingId, card);
  if (studio.playing) moveOne(studio, state.analysis?.durationSec, "playhead-bar", "time-code");
  if (mastering.playing)
    moveOne(mastering, state.mst.source?.analysis.durationSec, "mst-playhead", "mst-timecode");
  return card.playing || studio.playing || mastering.playing;
}

function moveOne(player: Player, expected: number | undefined, head: string, time: string): void {
  // The player's own duration wins, then the analysed one; 0.001 keeps the division below from
  // dividing by zero. At position 3 with no duration yet and 12 expected, the head stands at
  // 25.00%.
  const total = player.duration || expected || 0.001;
  const at = Math.min(100, Math.max(0, (player.position / total) * 100));
  document.getElementById(head)?.style.setProperty("left", `${at.toFixed(2)}%`);
  const code = document.getElementById(time);
  if (code) code.textContent = `${timeText(player.position)} / ${timeText(total)}`;
}
