// Encodes an effect's frames into a GIF away from the page. Each message gets one answer.
import { applyPalette, GIFEncoder, quantize } from "gifenc";

type Task =
  | { type: "frame"; width: number; height: number; delay: number; pixels: ArrayBuffer | Uint8ClampedArray }
  | { type: "finish" };

let encoder = GIFEncoder();

function answer({ data }: MessageEvent<Task>): { bytes?: Uint8Array; type: string } {
  if (data.type === "finish") {
    encoder.finish();
    const bytes = encoder.bytes();
    encoder = GIFEncoder();
    return { type: "finish", bytes };
  }
  const pixels = new Uint8ClampedArray(data.pixels as ArrayBuffer);
  const palette = quantize(pixels, 256);
  const { width, height, delay } = data;
  encoder.writeFrame(applyPalette(pixels, palette), width, height, { palette, delay });
  return { type: "frame" };
}

addEventListener("message", (event: MessageEvent<Task>) => {
  try {
    postMessage(answer(event));
  } catch (error) {
    postMessage({ type: "error", message: error instanceof Error ? error.message : "GIF 编码失败" });
  }
});
