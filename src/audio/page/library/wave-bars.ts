const LOWEST = 0.08;

/** How high the bar with this index is, from 0 to 1. Without a waveform the bars draw a gentle swell. */
function barHeight(waveform: readonly number[] | undefined, index: number, count: number): number {
  if (!waveform?.length) return 0.18 + Math.abs(Math.sin(0.55 * index)) * 0.65;
  const value = waveform[Math.min(waveform.length - 1, Math.floor((index / count) * waveform.length))] ?? 0;
  return value > 0 ? Math.min(1, Math.max(LOWEST, value)) : LOWEST;
}

/** A waveform as a row of bars. Elements by hand: a library has tens of thousands of them, which never change. */
export function buildWaveBars(waveform: readonly number[] | undefined, count: number): HTMLElement {
  const row = document.createElement("span");
  row.className = "card-wave-bars";
  for (let index = 0; index < count; index++) {
    const bar = document.createElement("i");
    bar.style.setProperty("--v", `${Math.round(barHeight(waveform, index, count) * 86)}%`);
    row.append(bar);
  }
  return row;
}
