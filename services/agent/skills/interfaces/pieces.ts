// Single pieces of an interface: an icon, a line of lettering, a part that is to be changed.
import { readFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { decoded } from "../../drawing/decoded.ts";
import { fillHole, markBox } from "../../drawing/fill.ts";
import { findOnPlate, holeOf } from "../../drawing/letters.ts";
import { paletteOf } from "../../drawing/palettes.ts";
import { iconKeyOf } from "../../drawing/parts/icon-shapes.ts";
import { drawIcon as paintIcon } from "../../drawing/parts/icons.ts";
import { drawWordArt } from "../../drawing/parts/word-art.ts";
import { render } from "../../drawing/render.ts";
import { documentOf } from "../../drawing/screen.ts";
import type { Job } from "../../skill.ts";
import { mannerOf, recipeOf } from "./manner.ts";
import { told } from "./prompt.ts";

/** The colour that the workshop cuts drawings out of. */
const KEY = "#FF00FF";

/** The colours and the material of the design that a piece belongs to. */
async function lookOf(job: Job) {
  const manner = (await recipeOf(job.folder, ["concept_ref", "page_ref"])) ?? (await mannerOf(job));
  return { palette: paletteOf(manner.surface, manner.genre, manner.swatch), style: manner.surface };
}

async function paintAlone(job: Job, file: string, size: { width: number; height: number }, svg: string) {
  const ground = `<rect width="${size.width}" height="${size.height}" fill="${KEY}"/>`;
  const [png] = await render([documentOf(size, ground + svg)]);
  await job.paint(file, png as Buffer);
  return `${file} 已完成。`;
}

export async function drawIcon(job: Job): Promise<string> {
  const [name, wish] = [told(job.prompt, "icon"), told(job.prompt, "detail")];
  const key = iconKeyOf(wish) || iconKeyOf(name) || "spark";
  const icon = paintIcon(
    key,
    { x: 128, y: 128, w: 768, h: 768 },
    {
      ...(await lookOf(job)),
      glows: false,
    },
  );
  return paintAlone(job, "icon_raw.png", { width: 1024, height: 1024 }, icon);
}

export async function letter(job: Job): Promise<string> {
  const text = /「UI 工坊」[\s\S]*?「([\s\S]*?)」/.exec(job.prompt)?.[1] ?? "游戏标题";
  const length = Math.max(2, Array.from(text).length);
  const size = { width: Math.min(2048, 260 * length + 160), height: 480 };
  const box = { x: 40, y: 40, w: size.width - 80, h: size.height - 80 };
  return paintAlone(
    job,
    "wordart_raw.png",
    size,
    drawWordArt(text, box, { ...(await lookOf(job)), glows: false }),
  );
}

/** How much smaller the picture is in which letters are looked for. */
const SMALL = 420;

/** Changes a part's picture as its prompt's core task says; its outline stays. */
export async function editPart(job: Job): Promise<string> {
  const { prompt } = job;
  const source = await readFile(path.join(job.folder, "widget_source.png"));
  const [picture, small] = [await decoded(source), await decoded(source, SMALL)];
  const { letters, icons } = findOnPlate(small);
  const wish = told(prompt, "detail");
  let found = letters;
  if (prompt.includes("【核心任务：仅删除正文")) found = letters.filter(({ y }) => y > small.height * 0.24);
  const erases = /【核心任务：(彻底抹除|仅删除正文)/.test(prompt);
  if (prompt.includes("【核心任务：局部替换指定图标】")) return replaceIcon(job, picture, small, icons, wish);
  if (erases && found.length > 0) fillHole(picture, holeOf(found, small, picture));
  else tint(picture, wish);
  await job.paint("part_edited.png", PNG.sync.write(picture));
  return erases ? "文字已抹除，底纹已补好。" : "已按要求调整，外形与尺寸不变。";
}

async function replaceIcon(
  job: Job,
  picture: PNG,
  small: PNG,
  icons: ReturnType<typeof findOnPlate>["icons"],
  wish: string,
): Promise<string> {
  const scale = picture.width / small.width;
  const [largest] = icons.toSorted((a, b) => b.pixels.length - a.pixels.length);
  const side = Math.min(small.width, small.height) * 0.5;
  const middle = { x: (small.width - side) / 2, y: (small.height - side) / 2, w: side, h: side };
  const { x, y, w, h } = largest ?? middle;
  const place = { x: x * scale, y: y * scale, w: w * scale, h: h * scale };
  if (largest) {
    const hole = new Uint8Array(picture.width * picture.height);
    markBox(hole, picture, place, 4 * scale);
    fillHole(picture, hole);
  }
  const icon = paintIcon(iconKeyOf(wish) || "spark", place, await lookOf(job));
  const data = PNG.sync.write(picture).toString("base64");
  const image = `<image width="${picture.width}" height="${picture.height}" xlink:href="data:image/png;base64,${data}"/>`;
  const [png] = await render([documentOf(picture, image + icon)]);
  await job.paint("part_edited.png", png as Buffer);
  return "图标已替换，其余部分不变。";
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
function tint({ data }: PNG, wish: string): void {
  const factors = TINTS.find(([words]) => words.test(wish))?.[1] ?? [1.12, 1.06, 0.96];
  for (let at = 0; at < data.length; at += 4)
    for (const [c, factor] of factors.entries()) data[at + c] = Math.min(255, (data[at + c] ?? 0) * factor);
}

/** Lists the plates of a single part; the workshop cuts them out of its picture. */
export async function takePartApart(job: Job): Promise<string> {
  const source = await readFile(path.join(job.folder, "widget_source.png"));
  const [picture, small] = [await decoded(source), await decoded(source, SMALL)];
  const { letters, icons } = findOnPlate(small);
  const box = ({ x, y, w, h }: { x: number; y: number; w: number; h: number }) =>
    [x / small.width, y / small.height, w / small.width, h / small.height].map(
      (v) => Math.round(v * 1e4) / 1e4,
    );
  // Without its icons and letters the part is a clean plate.
  const hole = holeOf(letters, small, picture);
  const scale = picture.width / small.width;
  for (const { x, y, w, h } of icons)
    markBox(hole, picture, { x: x * scale, y: y * scale, w: w * scale, h: h * scale }, 3 * scale);
  fillHole(picture, hole);
  const common = { text: "", textMode: "none" };
  const widgets = [
    {
      ...common,
      id: "sub_bg_1",
      type: "panel",
      name: "空白底板",
      box: [0, 0, 1, 1],
      partFile: "parts/sub_bg_1.png",
    },
    ...icons.map((icon, i) => ({
      ...common,
      id: `sub_icon_${i + 1}`,
      type: "image",
      name: `独立图标_${i + 1}`,
      box: box(icon),
      partFile: "",
    })),
  ];
  await job.write("sub_manifest.json", JSON.stringify({ widgets }, null, 2));
  await job.write("parts/sub_bg_1.png", PNG.sync.write(picture));
  return `细拆完成：${widgets.length} 个独立部件。`;
}
