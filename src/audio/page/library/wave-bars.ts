import { fullHeight } from "../waveform.ts";

/** How high the bar with this index is, from 0 to 1. Without a waveform the bars draw a gentle swell. */
function barHeight(waveform: readonly number[], index: number, count: number): number {
  if (waveform.length === 0) return 0.18 + Math.abs(Math.sin(0.55 * index)) * 0.65;
  return waveform[Math.min(waveform.length - 1, Math.floor((index / count) * waveform.length))] ?? 0;
}

/** A waveform as a row of bars. Elements by hand: a library has tens of thousands of them, which never change. */
export function buildWaveBars(waveform: readonly number[] | undefined, count: number): HTMLElement {
  const row = document.createElement("span");
  row.className = "card-wave-bars";
  const shape = fullHeight(waveform);
  for (let index = 0; index < count; index++) {
    const bar = document.createElement("i");
    bar.style.setProperty("--v", `${Math.round(barHeight(shape, index, count) * 100)}%`);
    row.append(bar);
  }
  return row;
}
