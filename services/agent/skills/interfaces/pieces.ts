// Single pieces of an interface that are drawn anew: an icon, a line of lettering.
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
export async function lookOf(job: Job) {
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
