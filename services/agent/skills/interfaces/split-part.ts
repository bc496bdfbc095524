// Takes a single part apart, down to its plates, icons, buttons and texts.
import { readFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { decoded } from "../../drawing/decoded.ts";
import { fillHole, markBox } from "../../drawing/fill.ts";
import { findOnPlate, holeOf } from "../../drawing/letters.ts";
import type { Box } from "../../drawing/parts/words.ts";
import type { Files, Job } from "../../skill.ts";
import { takeDrawingApart } from "./drawn-layers.ts";
import { SMALL } from "./edit-part.ts";
import { isWithin, type KnownPart, knownPart } from "./known-part.ts";

interface Split {
  readonly widgets: readonly object[];
  readonly files: Files;
}

export async function takePartApart(job: Job): Promise<string> {
  const source = await readFile(path.join(job.folder, "widget_source.png"));
  const known = await knownPart(job.folder, source);
  const drawn = known && (await knownThings(known));
  const { widgets, files } = drawn && drawn.widgets.length > 0 ? drawn : await foundThings(source);
  await job.write("sub_manifest.json", JSON.stringify({ widgets }, null, 2));
  await job.writeAll(files);
  return `细拆完成：${widgets.length} 个独立部件。`;
}

/** The layers of the design that lie in the part, each cut off where the part ends. */
async function knownThings({ recipe, design, place }: KnownPart): Promise<Split> {
  const { manifest, files } = await takeDrawingApart(recipe, design, { wordArt: false, functions: [] });
  const kept = new Map<string, Uint8Array>();
  const widgets = manifest.widgets.flatMap((entry) => {
    const [x, y, w, h] = entry.box;
    const box = {
      x: x * recipe.width - place.x,
      y: y * recipe.height - place.y,
      w: w * recipe.width,
      h: h * recipe.height,
    };
    if (!isWithin(box, place)) return [];
    const [left, top] = [Math.max(0, Math.round(box.x)), Math.max(0, Math.round(box.y))];
    const right = Math.min(place.w, Math.round(box.x + box.w));
    const bottom = Math.min(place.h, Math.round(box.y + box.h));
    const file = files.get(entry.partFile);
    if (file) {
      const picture = PNG.sync.read(Buffer.from(file));
      const seen = new PNG({ width: right - left, height: bottom - top });
      const from = { x: left - Math.round(box.x), y: top - Math.round(box.y) };
      const [width, height] = [
        Math.min(seen.width, picture.width - from.x),
        Math.min(seen.height, picture.height - from.y),
      ];
      PNG.bitblt(picture, seen, from.x, from.y, width, height, 0, 0);
      kept.set(entry.partFile, PNG.sync.write(seen));
    }
    return [{ ...entry, box: shareOf({ x: left, y: top, w: right - left, h: bottom - top }, place) }];
  });
  return { widgets, files: kept };
}

const shareOf = ({ x, y, w, h }: Box, whole: Pick<Box, "w" | "h">): readonly number[] =>
  [x / whole.w, y / whole.h, w / whole.w, h / whole.h].map((share) => Math.round(share * 1e4) / 1e4);

/** What stands out from the plate of a part that nobody knows: icons, and lines of letters as pictures. */
async function foundThings(source: Buffer): Promise<Split> {
  const [picture, small] = [await decoded(source), await decoded(source, SMALL)];
  const { lines, icons } = findOnPlate(small);
  const scale = picture.width / small.width;
  const files = new Map<string, Uint8Array>();
  const entry = (id: string, type: string, name: string, box: Box, image?: PNG) => {
    const partFile = image ? `parts/${id}.png` : "";
    if (image) files.set(partFile, PNG.sync.write(image));
    return {
      id,
      type,
      name,
      text: "",
      textMode: "none",
      box: shareOf(box, { w: small.width, h: small.height }),
      partFile,
    };
  };
  const things = [
    ...icons.map((icon, i) => entry(`sub_icon_${i + 1}`, "image", `独立图标_${i + 1}`, icon)),
    ...lines.map((line, i) => {
      const strokes = lifted(picture, holeOf(line.strokes, small, picture), line, scale);
      return entry(`sub_text_${i + 1}`, "image", `文字图_${i + 1}`, line, strokes);
    }),
  ];
  // Without its icons and letters the part is a clean plate.
  const hole = holeOf(
    lines.flatMap(({ strokes }) => strokes),
    small,
    picture,
  );
  for (const { x, y, w, h } of icons)
    markBox(hole, picture, { x: x * scale, y: y * scale, w: w * scale, h: h * scale }, 3 * scale);
  fillHole(picture, hole);
  const whole = { x: 0, y: 0, w: small.width, h: small.height };
  return { widgets: [entry("sub_bg_1", "panel", "空白底板", whole, picture), ...things], files };
}

/** The marked pixels alone. */
function lifted(picture: PNG, marked: Uint8Array, { x, y, w, h }: Box, scale: number): PNG {
  const [left, top] = [Math.floor(x * scale), Math.floor(y * scale)];
  const alone = new PNG({ width: Math.ceil(w * scale), height: Math.ceil(h * scale) });
  PNG.bitblt(
    picture,
    alone,
    left,
    top,
    Math.min(alone.width, picture.width - left),
    Math.min(alone.height, picture.height - top),
    0,
    0,
  );
  for (let row = 0; row < alone.height; row++)
    for (let column = 0; column < alone.width; column++)
      if (!marked[(row + top) * picture.width + column + left])
        alone.data[(row * alone.width + column) * 4 + 3] = 0;
  return alone;
}
