// A page with the stage's elements and its served modules, as the host serves them, and a few atlas effects.
import { readFileSync } from "node:fs";
import path from "node:path";
import { text } from "node:stream/consumers";
import { PNG } from "pngjs";
import type { Browser, Page } from "playwright-core";
import { openClientPage } from "../../common/testing/pages.ts";
import type { AtlasEffectPacket } from "../../sources/contract.ts";
import type { ActionProject } from "../contract.ts";
import { previewScript } from "../preview-script.ts";

const runtime = path.resolve(import.meta.dirname, "../../../out/services/runtimes/effects/src");
const readModule = (name: string) => readFileSync(path.join(runtime, name), "utf8");

/** The built effects runtime's modules that paint atlas effects. */
export const paintingModules = (): string[] =>
  ["effect-pixelate.mjs", "effect-parameters.mjs"].map(readModule);

/** The web preview's script for a project that needs no files, as an exported skill holds it. */
export async function previewOf(project: ActionProject): Promise<string> {
  const player = path.resolve(import.meta.dirname, "../../../out/app/action/page/battle-preview.js");
  const script = previewScript({
    data: { project, manifests: {}, effects: [] },
    player: readFileSync(player, "utf8"),
    painting: paintingModules(),
  });
  return text(script);
}

/** An atlas of `cells` × `cells` discs, brighter from one to the next. */
export function discAtlas(side: number, cells: number, color: readonly [number, number, number]): Buffer {
  const png = new PNG({ width: side, height: side });
  const cell = side / cells;
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const distance = Math.hypot((x % cell) - cell / 2, (y % cell) - cell / 2) / (cell / 2);
      const strength =
        (0.4 + (0.6 * (Math.floor(y / cell) * cells + Math.floor(x / cell))) / cells ** 2) * 255;
      const at = (y * side + x) * 4;
      for (const [index, channel] of color.entries()) png.data[at + index] = (channel * strength) / 255;
      png.data[at + 3] = distance < 1 ? Math.round((1 - distance ** 3) * 255) : 0;
    }
  return PNG.sync.write(png, { deflateLevel: 1 });
}

/** An effect of one second that plays an atlas of 4 × 4 pictures once. */
export const discEffect = (side = 512, more: Partial<AtlasEffectPacket> = {}): AtlasEffectPacket => ({
  runtimeType: "atlas",
  name: "disc",
  duration: 1,
  canvas: [300, 300],
  layers: [
    {
      id: "disc",
      duration: 1,
      fps: 16,
      blend: "add",
      alpha: [
        [0, 1],
        [1, 0.2],
      ],
      atlases: [{ path: "atlas/disc.png" }],
      frames: Array.from({ length: 16 }, (_, index) => {
        const cell = side / 4;
        return { page: 0, rect: [(index % 4) * cell, Math.floor(index / 4) * cell, cell, cell] };
      }),
    },
  ],
  ...more,
});

/** The served modules, which the page's script loads into `modules`. */
export interface StageModules {
  readonly stage: typeof import("../stage/action-stage.served.ts");
  readonly model: typeof import("../model/action-model.served.ts");
  readonly cards: typeof import("../stage/action-effect-cards.served.ts");
  readonly bloom: typeof import("../../common/stage/action-effect-bloom.served.ts");
}

const loader = `const load = async () => ({
  stage: await import("./action-stage.mjs"),
  model: await import("./action-model.mjs"),
  cards: await import("./action-effect-cards.mjs"),
  bloom: await import("./action-effect-bloom.mjs"),
});
globalThis.modules = load();`;

type Answer = { status?: number; type?: string; body: string | Buffer } | undefined;

/** Opens the page. `answer` stands for the host's routes of assets and previews. */
export function openStagePage(
  browser: Browser,
  answer: (path: string) => Answer = () => undefined,
): Promise<Page & { errors: string[] }> {
  return openClientPage(browser, {
    document: "action/page/battle-preview.html",
    answer: ({ path: asked }) => {
      if (/^\/effect-\w+\.mjs$/.test(asked)) return { type: "text/javascript", body: readModule(asked) };
      if (asked === "/battle-preview.js") return { type: "text/javascript", body: loader };
      return answer(asked);
    },
  });
}
