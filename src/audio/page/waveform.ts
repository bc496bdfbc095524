export interface WaveformLook {
  /** The lowest amplitude that is drawn. */
  readonly floor: number;
  /** What stays free above and below, in pixels. */
  readonly margin: number;
  readonly edge: string;
  readonly middle: string;
}

const ROSE = { edge: "#e990ab", middle: "#c96581" };
export const STUDIO_WAVE: WaveformLook = { floor: 0.03, margin: 18, ...ROSE };
export const SOURCE_WAVE: WaveformLook = { floor: 0.04, margin: 14, ...ROSE };
export const RESULT_WAVE: WaveformLook = { floor: 0.04, margin: 14, edge: "#d8f798", middle: "#68c897" };

const MOST_BARS = 140;
const GAP = 2;

/** Draws a waveform as bars around a middle line. */
export function paintWaveform(
  canvas: HTMLCanvasElement,
  waveform: readonly number[] = [],
  { floor, margin, edge, middle }: WaveformLook,
): void {
  const context = canvas.getContext("2d");
  if (!context) return;
  const { width, height } = canvas;
  context.clearRect(0, 0, width, height);
  context.fillStyle = "rgb(255 255 255 / 0.08)";
  context.fillRect(0, Math.floor(height / 2), width, 1);
  const count = Math.min(MOST_BARS, waveform.length);
  if (count === 0) return;
  const gradient = context.createLinearGradient(0, 0, 0, height);
  gradient.addColorStop(0, edge);
  gradient.addColorStop(0.5, middle);
  gradient.addColorStop(1, edge);
  context.fillStyle = gradient;
  const bar = Math.max(2, (width - GAP * (count - 1)) / count);
  for (let index = 0; index < count; index++) {
    const point = waveform[Math.floor((index / count) * waveform.length)] ?? 0;
    const amplitude = Number.isFinite(point) ? Math.min(1, Math.max(floor, point)) : floor;
    const length = Math.max(3, amplitude * (height - margin));
    context.fillRect(index * (bar + GAP), (height - length) / 2, bar, length);
  }
}
