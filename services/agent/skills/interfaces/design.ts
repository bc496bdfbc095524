// Draws whole screens from what a prompt says of them.
import { randomUUID } from "node:crypto";
import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { STYLE_MARK, STYLE_PRESET_BY_ID } from "../../../../src/common/model/style-presets.ts";
import { hudZones } from "../../drawing/hud.ts";
import { lexiconOf } from "../../drawing/lexicon.ts";
import { pageZones, type Frame } from "../../drawing/page-frame.ts";
import { pageKindOf, type PageKind } from "../../drawing/pages.ts";
import { textIn, withText } from "../../drawing/png-text.ts";
import { hasLook } from "../../drawing/parts/looks.ts";
import { render } from "../../drawing/render.ts";
import { genreIn, genreOf } from "../../drawing/scene.ts";
import { documentOf, drawScreen, interfaceOf, type Recipe } from "../../drawing/screen.ts";
import { namedZone, type Zone } from "../../drawing/zones.ts";
import type { Job } from "../../skill.ts";
import { blocksOf, modulesOf, sizeOf, styleOf, told } from "./prompt.ts";

/** A drawing carries its recipe under this name. */
const KEYWORD = "practice-drawing";

export const recipeIn = (png: Buffer): Recipe | undefined => {
  const text = textIn(png, KEYWORD);
  return text === undefined ? undefined : (JSON.parse(text) as Recipe); // written by `paintScreen`
};

/** The recipe of the first of these references that this agent drew; their endings are free. */
export async function recipeOf(folder: string, names: readonly string[]): Promise<Recipe | undefined> {
  const files = await readdir(folder);
  for (const name of names)
    for (const file of files.filter((each) => path.parse(each).name === name)) {
      const recipe = recipeIn(await readFile(path.join(folder, file)));
      if (recipe) return recipe;
    }
  return undefined;
}

export type Manner = Pick<Recipe, "genre" | "style" | "surface" | "swatch" | "grain">;

/** The world and the look that the user's words ask for; a design that they belong to decides what they leave open. */
export async function mannerOf(job: Job, family?: Recipe): Promise<Manner> {
  const { prompt } = job;
  const asked = ["wish", "detail"] as const;
  const words = asked.map((about) => told(prompt, about).replace(new RegExp(`${STYLE_MARK.source}.*`), ""));
  const preset = STYLE_PRESET_BY_ID.get(STYLE_MARK.exec(prompt)?.[1] ?? "");
  const { style, surface, grain } = styleOf(prompt);
  const painted = [preset?.id, style].filter(Boolean).join(" ");
  if (family) {
    const { width: _w, height: _h, zones: _z, veil: _v, seed: _s, place: _p, ...manner } = family;
    return { ...manner, genre: genreIn(told(prompt, "detail")) ?? family.genre };
  }
  const swatch = coloursIn(words.join()) ?? preset?.swatch ?? (await coloursOf(job.images));
  return {
    genre: genreOf([told(prompt, "name"), told(prompt, "map"), ...words].join("\n"), painted),
    style: painted,
    surface: hasLook(surface) ? surface : painted,
    ...(swatch && { swatch }),
    ...(grain && { grain }),
  };
}

/** What users call the colours that are to stand out. */
const COLOURS: readonly (readonly [words: RegExp, colour: string])[] = [
  [/鎏金|金色|金黄|黑金/, "#e2b04a"],
  [/朱红|朱砂|大红|红色/, "#d0392b"],
  [/青绿|翡翠|碧绿|绿色/, "#3fae84"],
  [/天蓝|湛蓝|冰蓝|蓝色/, "#4a9be8"],
  [/紫色|紫罗兰|紫金/, "#9a62d8"],
  [/粉色|粉红|樱粉/, "#f58fb8"],
  [/橙色|橘色|橘红/, "#f2903a"],
];

/** Where a text names gold too, that is what stands out. */
function coloursIn(text: string): string[] | undefined {
  const found = /#[\da-f]{6}\b/i.exec(text)?.[0] ?? COLOURS.find(([words]) => words.test(text))?.[1];
  return found === undefined ? undefined : [found];
}

/** Colours from all over the first reference picture. */
async function coloursOf([first]: readonly string[]): Promise<string[] | undefined> {
  if (first === undefined) return undefined;
  try {
    const type = path.extname(first).slice(1).replace("jpg", "jpeg");
    const data = `data:image/${type};base64,${(await readFile(first)).toString("base64")}`;
    const size = { width: 4, height: 3 };
    const image = `<image width="4" height="3" preserveAspectRatio="none" xlink:href="${data}"/>`;
    const [small] = await render([documentOf(size, image)]);
    const { data: pixels } = PNG.sync.read(small as Buffer);
    return Array.from({ length: 12 }, (_, i) => `#${pixels.subarray(i * 4, i * 4 + 3).toString("hex")}`);
  } catch {
    return undefined; // a reference that can't be read is only an inspiration less
  }
}

interface Page extends Manner {
  readonly prompt: string;
  readonly title: string;
  readonly size: { readonly width: number; readonly height: number };
}

/** The user's blocks, or what the page consists of by its own nature. */
function zonesOf({ prompt, title, genre, size }: Page, free: () => Zone[]): Zone[] {
  const words = lexiconOf(genre);
  const blocks = blocksOf(prompt).map(({ name, box }) =>
    namedZone(name, box, size.width / size.height, words),
  );
  const named = blocks.map((zone) =>
    /主标题|游戏标题|徽标/.test(zone.name) ? { ...zone, text: `${title}\n${words.motto}` } : zone,
  );
  return named.length > 0 ? named : free();
}

/** What main screens are called that are no game's whole. */
const TITLES: Partial<Record<PageKind, string>> = {
  inventory: "行囊与装备",
  shop: "珍宝商城",
  quest: "任务与秘境",
};

/** The game's main screen, of the kind that the prompt names. */
export async function drawDesign(job: Job): Promise<string> {
  const { prompt } = job;
  const [size, manner, seed] = [sizeOf(prompt), await mannerOf(job), randomUUID().slice(0, 8)];
  const [upright, words] = [size.height > size.width, lexiconOf(manner.genre)];
  const [screen = ""] = told(prompt, "screen").split(/ \/ |（/);
  const kind = pageKindOf(screen);
  const name = told(prompt, "name") || "游戏主标题";
  const title = TITLES[kind] ?? name;
  const isHud = kind === "general" || kind === "battle" || kind === "worldmap";
  const modules = modulesOf(prompt);
  const zones = zonesOf({ ...manner, prompt, title: name, size }, () =>
    isHud
      ? hudZones({ modules, ratio: size.width / size.height, words, seed })
      : pageZones({ kind, title, frame: "root", upright, words, modules }),
  );
  await job.say(`先定世界与构图：${manner.genre}，${upright ? "竖屏" : "横屏"}，${zones.length} 个功能区。`);
  return paintScreen(job, "concept.png", {
    ...size,
    ...manner,
    seed,
    place: seed,
    zones,
    veil: isHud ? 0 : veilOf(kind, "root"),
  });
}

/** A page that belongs to a main design: drawn in its style, in the same world. */
export async function drawPage(job: Job, file = "subpage_concept.png"): Promise<string> {
  const { prompt } = job;
  const family = await recipeOf(job.folder, ["main_approved_concept", "concept_ref", "page_ref"]);
  const [size, manner, seed] = [sizeOf(prompt), await mannerOf(job, family), randomUUID().slice(0, 8)];
  const [upright, words] = [size.height > size.width, lexiconOf(manner.genre)];
  const title = /「(.*?)」/.exec(told(prompt, "page"))?.[1] ?? "";
  const isLogin = prompt.includes("【全屏游戏登录启动页") || pageKindOf(title) === "login";
  const isMain = /类型：主界面/.test(told(prompt, "page"));
  const kind = isLogin ? "login" : pageKindOf(title, told(prompt, "contents"));
  const frame = /弹窗子界面/.test(told(prompt, "shown") + told(prompt, "page")) ? "window" : "screen";
  const zones = zonesOf({ ...manner, prompt, title, size }, () =>
    isMain && !isLogin
      ? hudZones({
          modules: family?.zones.map((zone) => zone.name) ?? [],
          ratio: size.width / size.height,
          words,
          seed,
        })
      : pageZones({ kind, title, frame, upright, words }),
  );
  await job.say(`沿用主界面的边框、配色与世界，排布「${title}」的内容。`);
  const place = genreIn(told(prompt, "detail")) || !family ? seed : family.place;
  const veil = isMain && !isLogin ? 0 : veilOf(kind, frame);
  return paintScreen(job, file, { ...size, ...manner, seed, place, zones, veil });
}

/** Windows stand before a darkened world; a login page shows it whole. */
function veilOf(kind: PageKind, frame: Frame): number {
  if (kind === "login" || kind === "battle" || kind === "turn") return 0;
  return frame === "window" ? 0.6 : 0.4;
}

async function paintScreen(job: Job, file: string, recipe: Recipe): Promise<string> {
  const screen = drawScreen(recipe);
  const [png] = await render([documentOf(recipe, screen.ground + interfaceOf(screen))]);
  await job.paint(file, withText(png as Buffer, KEYWORD, JSON.stringify(recipe)));
  return `设计图已保存为 ${file}。`;
}
