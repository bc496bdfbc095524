// Has the engine of the workshop's core make pixel art.
import { randomUUID } from "node:crypto";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, isFields, listOf, numberOf, textOf, type Fields } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import type { UiNineSlice, UiPixelArtConfig } from "../contract.ts";
import type { UiAccount, UiTools } from "./contract.ts";
import { probeImageFile } from "./image-headers.ts";
import type { ArtTarget } from "./pixel-art.ts";
import { inWorkFolder } from "./work-folder.ts";

export interface PixelArt {
  readonly url: string;
  readonly nineSlice: UiNineSlice | undefined;
}

export interface Drawing {
  /** By what it was made from, as `keyOf` tells. */
  readonly art: ReadonlyMap<string, PixelArt>;
  readonly results: readonly Fields[];
  readonly palette: readonly string[];
}

/** Tells pictures apart that need pixel art of their own. */
export const keyOf = ({ mode, outline, room, lies }: ArtTarget, file: string | undefined): string =>
  JSON.stringify([mode, outline, room?.map(Math.round), lies, file]);

/** How many pixels a line of Chinese needs in height. */
const LETTER_PIXELS = 16;

interface Item {
  readonly id: string;
  readonly key: string;
  readonly src: string;
  readonly target: ArtTarget;
}

/** Has the engine draw all targets whose picture is there, in one run, and stores what it made. */
export async function drawPixelArt(
  account: UiAccount,
  tools: UiTools,
  projectId: string,
  targets: readonly ArtTarget[],
  settings: UiPixelArtConfig,
): Promise<Drawing> {
  const { pixelScale, palettePreset, paletteColors, paletteHex, lightAngle, outlineColor } = settings;
  const items = new Map<string, Item>();
  for (const target of targets) {
    const src = account.assets.resolveLocalAssetPath(target.source);
    const key = keyOf(target, src);
    if (src && !items.has(key) && (await fileExists(src)))
      items.set(key, { id: `item_${items.size}`, key, src, target });
  }
  if (items.size === 0) return { art: new Map(), results: [], palette: paletteHex };

  return inWorkFolder(path.join(account.root, "jobs/.upx-"), async (folder) => {
    const list = [...items.values()];
    const outputOf = ({ id }: Item) => path.join(folder, `${id}.png`);
    const sources = await inDesignSize(account, tools, folder, list, pixelScale);
    const spec = path.join(folder, "ui_batch_spec.json");
    const batch = {
      pixelScale,
      palettePreset,
      ...(paletteHex.length > 0 && { paletteHex }),
      colors: paletteColors,
      lightAngle,
      outlineColor,
      items: list.map((item, index) => ({
        id: item.id,
        src: sources[index],
        dst: outputOf(item),
        mode: item.target.mode,
        outline: item.target.outline,
        iso2to1: false,
        preserveExactCanvas: true,
      })),
    };
    await writeFile(spec, JSON.stringify(batch, null, 2));
    const answer = fieldsOf(await tools.runPerfectPixelEngine(account, ["batch", spec]));
    const results = listOf(answer.results).map(fieldsOf);

    const art = new Map<string, PixelArt>();
    for (const [index, item] of list.entries()) {
      if (!(await fileExists(outputOf(item)))) continue;
      const { name: source } = path.parse(item.src);
      const stem = source.replaceAll(/[^\w-]+/g, "_").slice(0, 36) || `ui_${index}`;
      const name = `px_${item.target.mode}_${stem}_s${pixelScale}_${randomUUID().slice(0, 5)}.png`;
      const bytes = await readFile(outputOf(item));
      const { url } = await account.assets.saveProjectFile(projectId, `pixel/${name}`, bytes);
      const margins = results.find(({ id }) => id === item.id)?.nineSlice;
      const nineSlice = item.target.mode === "ui-frame" && isFields(margins) ? slice(margins) : undefined;
      art.set(item.key, { url, nineSlice });
    }
    const used = listOf(answer.paletteHex).map(textOf);
    return { art, results, palette: used.length > 0 ? used : paletteHex };
  });
}

/** Brings the pictures to the size that they are shown in: in a larger one the pixels would come out finer than those
 * around it. Answers the files to go on with. */
async function inDesignSize(
  account: UiAccount,
  tools: UiTools,
  folder: string,
  items: readonly Item[],
  pixelScale: number,
): Promise<readonly string[]> {
  const fittedOf = ({ id }: Item) => path.join(folder, `fit_${id}.png`);
  const wanted = await Promise.all(
    items.map(async (item) => {
      const { room, lies } = item.target;
      const { width, height } = await probeImageFile(item.src);
      if (!room || !width || !height) return [];
      const scales = [room[0] / width, room[1] / height] as const;
      const whole = Math.min(...scales);
      const readable = (LETTER_PIXELS * pixelScale) / Math.min(width, height);
      const scale = lies === "lettering" ? Math.max(whole, readable) : whole;
      // What differs much in form can't be stretched beforehand.
      const isClose = lies === "stretched" && Math.max(...scales) <= 1.3 * whole;
      const [w, h] = (isClose ? room : [width * scale, height * scale]).map((side) =>
        Math.max(1, Math.round(side)),
      );
      if (w === width && h === height) return [];
      return [["fit", item.src, fittedOf(item), "--width", String(w), "--height", String(h)]];
    }),
  );
  const calls = wanted.flat();
  if (calls.length > 0) await tools.runPythonTools(account, calls);
  return Promise.all(
    items.map(async (item) => ((await fileExists(fittedOf(item))) ? fittedOf(item) : item.src)),
  );
}

const slice = ({ left, right, top, bottom }: Fields): UiNineSlice => ({
  enabled: true,
  left: numberOf(left),
  right: numberOf(right),
  top: numberOf(top),
  bottom: numberOf(bottom),
});
