export interface WaveformLook {
  /** What stays free above and below, in pixels. */
  readonly margin: number;
  readonly edge: string;
  readonly middle: string;
  /** Whether the highest point takes all the height; versions to compare keep theirs. */
  readonly full?: boolean;
}

const ROSE = { edge: "#e990ab", middle: "#c96581" };
export const STUDIO_WAVE: WaveformLook = { margin: 18, full: true, ...ROSE };
export const SOURCE_WAVE: WaveformLook = { margin: 14, ...ROSE };
export const RESULT_WAVE: WaveformLook = { margin: 14, edge: "#d8f798", middle: "#68c897" };

const MOST_BARS = 140;
const GAP = 2;

/** A waveform as high as there is room: how loud a sound is stands in numbers, its picture shows what it does. */
export function fullHeight(waveform: readonly number[] = []): readonly number[] {
  const most = Math.max(0, ...waveform.filter(Number.isFinite));
  return most > 0 ? waveform.map((point) => Math.max(0, point / most) || 0) : waveform.map(() => 0);
}

/** Draws a waveform as bars around a middle line. */
export function paintWaveform(
  canvas: HTMLCanvasElement,
  waveform: readonly number[] = [],
  { margin, edge, middle, full = false }: WaveformLook,
): void {
  const context = canvas.getContext("2d");
  if (!context) return;
  const { width, height } = canvas;
  context.clearRect(0, 0, width, height);
  context.fillStyle = "rgb(255 255 255 / 0.08)";
  context.fillRect(0, Math.floor(height / 2), width, 1);
  const points = full ? fullHeight(waveform) : waveform;
  const count = Math.min(MOST_BARS, points.length);
  if (count === 0) return;
  const gradient = context.createLinearGradient(0, 0, 0, height);
  gradient.addColorStop(0, edge);
  gradient.addColorStop(0.5, middle);
  gradient.addColorStop(1, edge);
  context.fillStyle = gradient;
  const bar = Math.max(2, (width - GAP * (count - 1)) / count);
  for (let index = 0; index < count; index++) {
    const point = points[Math.floor((index / count) * points.length)] ?? 0;
    const amplitude = Number.isFinite(point) ? Math.min(1, Math.max(0, point)) : 0;
    const length = Math.max(1, amplitude * (height - margin));
    context.fillRect(index * (bar + GAP), (height - length) / 2, bar, length);
  }
}
