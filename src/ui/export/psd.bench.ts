/*
 * Measures `encodePsdDocument` against the writer of ag-psd, on the same 80 pictures, in time and
 * in memory. Time is taken in this process; memory is taken in a child process for each writer,
 * which receives the drawing and writing functions as source text. Those functions may therefore
 * use only their own variables and the names that the child's script declares.
 */
import { writePsdUint8Array, type PixelData } from "ag-psd";
import { execFile } from "node:child_process";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { promisify } from "node:util";
import { appFolder } from "../../common/build.ts";
import { medians, type Bench } from "../../common/testing/bench.ts";
import { encodePsdDocument } from "./psd-writer.ts";

const size = { width: 1280, height: 720 };

/** Shaded discs as large as the canvas, every fourth of them with a rough surface. */
function drawPictures(): Uint8Array<ArrayBuffer>[] {
  const { width, height } = { width: 1280, height: 720 };
  // Together 80 × 1280 × 720 × 4 bytes, about 281 MB, before a writer starts.
  return Array.from({ length: 80 }, (_, index) => {
    const rgba = new Uint8Array(width * height * 4);
    for (let at = 0, y = 0; y < height; y++)
      for (let x = 0; x < width; x++, at += 4) {
        // 0 in the middle and 1 where an axis meets the edge, so only the corners, up to 1.41,
        // stay clear.
        const fromMiddle = Math.hypot((2 * x) / width - 1, (2 * y) / height - 1);
        const roughness = index % 4 ? 0 : (x * y * 7919) % 24;
        if (fromMiddle < 1.05) rgba.set([y / 3 + index, x / 6 + roughness, index * 3, 255], at);
      }
    return rgba;
  });
}

const ours = (pictures: readonly Uint8Array<ArrayBuffer>[]) =>
  encodePsdDocument({
    ...size,
    compositeRgba: pictures[0] ?? null,
    nodes: pictures.map((rgba, index) => ({
      kind: "layer",
      name: `图层 ${index}`,
      visible: true,
      opacity: 255,
      locked: false,
      crop: { left: 0, top: 0, right: size.width, bottom: size.height, ...size, rgba },
    })),
  });

const peer = (pictures: readonly Uint8Array<ArrayBuffer>[]) => {
  const pixels = (rgba = new Uint8Array()): PixelData => ({ ...size, data: rgba });
  return writePsdUint8Array({
    ...size,
    imageData: pixels(pictures[0]),
    children: pictures.map((rgba, index) => ({ name: `图层 ${index}`, imageData: pixels(rgba) })),
  });
};

/** How far the memory of a process of its own rises while a writer works. */
async function memoryOf(writer: typeof ours | typeof peer): Promise<number> {
  const module = pathToFileURL(path.join(appFolder, "ui/page/ui-psd-export.mjs")).href;
  // VmHWM is the highest resident memory so far, in kB, and never falls; it is read from /proc, so
  // this needs Linux. Reading it after the pictures are drawn leaves them out of the difference.
  const script = `
    import { readFileSync } from "node:fs";
    import { writePsdUint8Array } from "ag-psd";
    import { encodePsdDocument } from ${JSON.stringify(module)};
    const size = ${JSON.stringify(size)};
    const pictures = (${String(drawPictures)})();
    const highest = () => /VmHWM:\\s+(\\d+)/.exec(readFileSync("/proc/self/status", "utf8"))[1];
    const before = highest();
    (${String(writer)})(pictures);
    console.log((highest() - before) / 1024);`;
  const { stdout } = await promisify(execFile)(process.execPath, ["--input-type=module", "-e", script]);
  return Math.round(Number(stdout));
}

export const benches: readonly Bench[] = [
  {
    name: "a PSD of 80 layers of 1280 × 720",
    unit: "ms",
    goals: { ours: [1, "ag-psd"] },
    run() {
      const pictures = drawPictures();
      return medians(7, { ours: () => ours(pictures), "ag-psd": () => peer(pictures) });
    },
  },
  {
    name: "memory for the same PSD",
    unit: "MB",
    goals: { ours: [1, "ag-psd"] },
    // One child after the other, so that they don't compete for memory.
    run: async () => ({ ours: await memoryOf(ours), "ag-psd": await memoryOf(peer) }),
  },
];
