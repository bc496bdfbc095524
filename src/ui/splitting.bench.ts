import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { PNG } from "pngjs";
import { type Bench, medians } from "../common/testing/bench.ts";
import { coreTools, openSplit, type Hand } from "./testing/open-split.ts";

const [WIDTH, HEIGHT] = [1920, 1080];

/** Twenty plates with an icon and a word each. */
const LAYERS = Array.from({ length: 60 }, (_, i) => {
  const [plate, kind] = [i % 20, Math.floor(i / 20)];
  const [x, y] = [40 + (plate % 5) * 370, 40 + Math.floor(plate / 5) * 250];
  const [type, box] = (
    [
      ["panel", [x, y, 320, 120]],
      ["image", [x + 20, y + 20, 80, 80]],
      ["text-label", [x + 130, y + 40, 160, 40]],
    ] as const
  )[kind as 0 | 1 | 2];
  return { id: `w_${i}`, type, box, colour: [60 + 90 * kind, 40 + plate * 5, 200 - 80 * kind] };
});

/** The picture of a region: the layers over a sky. */
function drawn(
  layers: typeof LAYERS,
  [left, top, width, height]: readonly number[] = [0, 0, WIDTH, HEIGHT],
): Buffer {
  const png = new PNG({ width: width ?? 0, height: height ?? 0 });
  for (let y = 0; y < png.height; y++)
    for (let x = 0; x < png.width; x++) {
      const [across, down] = [x + (left ?? 0), y + (top ?? 0)];
      const layer = layers.findLast(
        ({ box: [x0, y0, w, h] }) => across >= x0 && down >= y0 && across < x0 + w && down < y0 + h,
      );
      png.data.set(
        [...(layer?.colour ?? [90 + across / 40, 140 + down / 30, 180]), 255],
        (y * png.width + x) * 4,
      );
    }
  return PNG.sync.write(png);
}

/** An agent that has drawn nothing, or everything. */
const hand =
  (files: ReadonlyMap<string, Buffer>): Hand =>
  async ({ cwd }) => {
    const widgets = LAYERS.map(({ id, type, box: [x, y, w, h] }) => ({
      id,
      type,
      text: type === "text-label" ? "开始" : "",
      box: [x / WIDTH, y / HEIGHT, w / WIDTH, h / HEIGHT],
      partFile: `parts/${id}.png`,
    }));
    await writeFile(path.join(cwd, "ui_manifest.json"), JSON.stringify({ widgets }));
    await mkdir(path.join(cwd, "parts"), { recursive: true });
    for (const [name, file] of files) await writeFile(path.join(cwd, name), file);
  };

export const benches: readonly Bench[] = [
  {
    name: "a design of 1920 × 1080 becomes 60 layers, with texts as pictures",
    unit: "ms",
    goals: {
      "all pictures by the agent": 5000,
      "only the ground by the agent": 5000,
      "nothing by the agent": 5000,
      "the process held at most": 50,
    },
    async run() {
      const root = await mkdtemp(path.join(tmpdir(), "split-bench-"));
      const design = path.join(root, "design.png");
      await writeFile(design, drawn(LAYERS));
      const ground = ["clean_bg.png", drawn([])] as const;
      const parts = LAYERS.map((layer) => [`parts/${layer.id}.png`, drawn([layer], layer.box)] as const);
      const tools = coreTools();
      let held = 0;
      const split = async (files: ReadonlyMap<string, Buffer>) => {
        const { split: start, run } = await openSplit(
          path.join(root, "account"),
          tools,
          hand(files),
          hand(files),
        );
        let last = performance.now();
        const watch = setInterval(() => {
          held = Math.max(held, performance.now() - last - 2);
          last = performance.now();
        }, 2);
        await start({ run, conceptDiskPath: design, params: { textRenderMode: "image" } });
        clearInterval(watch);
      };
      try {
        const times = await medians(3, {
          "all pictures by the agent": () => split(new Map([ground, ...parts])),
          "only the ground by the agent": () => split(new Map([ground])),
          "nothing by the agent": () => split(new Map()),
          "the picture tool started once": () =>
            tools.runPythonTools({ signal: new AbortController().signal } as never, [["none"]]),
        });
        return { ...times, "the process held at most": Math.round(held) };
      } finally {
        await rm(root, { recursive: true, force: true });
      }
    },
  },
];
