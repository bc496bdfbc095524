// Changes the picture of a single part as its prompt's core task says. Its outline stays.
import { readFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { decoded } from "../../drawing/decoded.ts";
import { fillHole, markBox } from "../../drawing/fill.ts";
import { findOnPlate, holeOf } from "../../drawing/letters.ts";
import { iconKeyOf } from "../../drawing/parts/icon-shapes.ts";
import { drawIcon } from "../../drawing/parts/icons.ts";
import type { Box } from "../../drawing/parts/words.ts";
import { render } from "../../drawing/render.ts";
import { documentOf } from "../../drawing/screen.ts";
import type { Job } from "../../skill.ts";
import { type Known, knownPart, partWithout, thingsIn } from "./known-part.ts";
import { lookOf } from "./pieces.ts";
import { says, told } from "./prompt.ts";

/** The longer side of the picture in which letters and icons are looked for. */
export const SMALL = 420;

export async function editPart(job: Job): Promise<string> {
  const { folder, prompt } = job;
  const source = await readFile(path.join(folder, "widget_source.png"));
  const wish = told(prompt, "detail");
  if (says(prompt, "replaceIcon")) {
    await job.paint("part_edited.png", await withOtherIcon(job, source, wish));
    return "图标已替换，其余部分不变。";
  }
  const keepsTitle = says(prompt, "eraseBody");
  const erased =
    keepsTitle || says(prompt, "eraseTexts") ? await withoutTexts(folder, source, keepsTitle) : undefined;
  const edited = erased ?? tinted(await decoded(source), wish);
  await job.paint("part_edited.png", PNG.sync.write(edited));
  return erased ? "文字已抹除，底纹已补好。" : "已按要求调整，外形与尺寸不变。";
}

/** Without its texts, but perhaps with the uppermost; undefined when it has none. */
async function withoutTexts(folder: string, source: Buffer, keepsTitle: boolean): Promise<PNG | undefined> {
  const known = await knownPart(folder, source);
  if (known) {
    const things = await thingsIn(
      known,
      ({ word, role }) => word !== undefined || (keepsTitle && role === "progress"),
    );
    const [title] = things.filter(({ layer }) => layer.word).toSorted((a, b) => a.box.y - b.box.y);
    const gone = things.filter((thing) => !keepsTitle || thing !== title).map(({ layer }) => layer.id);
    return gone.length > 0 ? partWithout(known, new Set(gone)) : undefined;
  }
  const [picture, small] = [await decoded(source), await decoded(source, SMALL)];
  const lines = findOnPlate(small).lines.filter(({ y }) => !keepsTitle || y > small.height * 0.24);
  if (lines.length === 0) return undefined;
  const strokes = lines.flatMap((line) => line.strokes);
  fillHole(picture, holeOf(strokes, small, picture));
  return picture;
}

/** "把金币换成宝石": what is to go and what is to come. */
const CHANGE = /^(.*?)(?:替?换成|替?换为|改成|改为|变成)(.*)$/s;

async function withOtherIcon(job: Job, source: Buffer, wish: string): Promise<Buffer> {
  const [, from = "", to = wish] = CHANGE.exec(wish) ?? [];
  const { picture, place } = await withoutIcon(job.folder, source, iconKeyOf(from));
  const icon = drawIcon(iconKeyOf(to) || "spark", place, await lookOf(job));
  const data = PNG.sync.write(picture).toString("base64");
  const image = `<image width="${picture.width}" height="${picture.height}" xlink:href="data:image/png;base64,${data}"/>`;
  const [png] = await render([documentOf(picture, image + icon)]);
  return png as Buffer;
}

/** Takes out the icon of that kind, or else the largest, and tells where it was. */
async function withoutIcon(
  folder: string,
  source: Buffer,
  key: string,
): Promise<{ readonly picture: PNG; readonly place: Box }> {
  const known = await knownPart(folder, source);
  const icons = known ? await thingsIn(known, ({ role }) => role === "icon") : [];
  const isWanted = ({ layer }: Known) => key !== "" && iconKeyOf(layer.name) === key;
  const [icon] = icons.toSorted(
    (a, b) => Number(isWanted(b)) - Number(isWanted(a)) || b.box.w * b.box.h - a.box.w * a.box.h,
  );
  if (known && icon) return { picture: await partWithout(known, new Set([icon.layer.id])), place: icon.box };

  const [picture, small] = [await decoded(source), await decoded(source, SMALL)];
  const scale = picture.width / small.width;
  const [largest] = findOnPlate(small).icons.toSorted((a, b) => b.pixels.length - a.pixels.length);
  const side = Math.min(small.width, small.height) * 0.5;
  const middle = { x: (small.width - side) / 2, y: (small.height - side) / 2, w: side, h: side };
  const { x, y, w, h } = largest ?? middle;
  const place = { x: x * scale, y: y * scale, w: w * scale, h: h * scale };
  if (largest) {
    const hole = new Uint8Array(picture.width * picture.height);
    markBox(hole, picture, place, 4 * scale);
    fillHole(picture, hole);
  }
  return { picture, place };
}

const TINTS: readonly (readonly [words: RegExp, factors: readonly [number, number, number]])[] = [
  [/红|赤|朱/, [1.25, 0.82, 0.82]],
  [/蓝|冰|水/, [0.8, 0.95, 1.28]],
  [/绿|翠|玉/, [0.82, 1.18, 0.88]],
  [/紫/, [1.08, 0.82, 1.22]],
  [/金|黄|橙/, [1.22, 1.06, 0.72]],
  [/暗|深|黑/, [0.68, 0.68, 0.7]],
  [/亮|浅|白/, [1.25, 1.25, 1.22]],
];

/** Colours a picture as a wish says; without a wish a little warmer, so that something has changed. */
function tinted(picture: PNG, wish: string): PNG {
  const { data } = picture;
  const factors = TINTS.find(([words]) => words.test(wish))?.[1] ?? [1.12, 1.06, 0.96];
  for (let at = 0; at < data.length; at += 4)
    for (const [c, factor] of factors.entries()) data[at + c] = Math.min(255, (data[at + c] ?? 0) * factor);
  return picture;
}
