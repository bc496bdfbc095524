// Draws whole screens from what a prompt says of them.
import { randomUUID } from "node:crypto";
import { hudZones } from "../../drawing/hud.ts";
import { lexiconOf } from "../../drawing/lexicon.ts";
import { pageZones, type Frame } from "../../drawing/page-frame.ts";
import { pageKindOf, type PageKind } from "../../drawing/pages.ts";
import { withRecipe, type Recipe } from "../../drawing/recipe.ts";
import { render } from "../../drawing/render.ts";
import { documentOf, drawScreen, interfaceOf } from "../../drawing/screen.ts";
import { namedZone, type Zone } from "../../drawing/zones.ts";
import type { Job } from "../../skill.ts";
import { mannerOf, recipeOf, type Manner } from "./manner.ts";
import { blocksOf, gameIn, modulesOf, sizeOf, told } from "./prompt.ts";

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
  const name = gameIn(prompt, told(prompt, "name")) || words.place;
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
    ...manner,
    ...size,
    seed,
    place: seed,
    zones,
    closer: kind === "login",
    veil: isHud ? 0 : veilOf(kind, "root"),
  });
}

/** A page that belongs to a main design: drawn in its style, in the same world. */
export async function drawPage(job: Job, file = "subpage_concept.png"): Promise<string> {
  const { prompt } = job;
  const family = await recipeOf(job.folder, ["main_approved_concept", "concept_ref", "page_ref"]);
  const [size, manner, seed] = [sizeOf(prompt), await mannerOf(job, family), randomUUID().slice(0, 8)];
  const [upright, words] = [size.height > size.width, lexiconOf(manner.genre)];
  const name = /「(.*?)」/.exec(told(prompt, "page"))?.[1] ?? "";
  const isLogin = prompt.includes("【全屏游戏登录启动页") || pageKindOf(name) === "login";
  const game = /所属工程：(.+?)）/.exec(told(prompt, "page"))?.[1];
  const title = isLogin ? gameIn(prompt, game || name) || words.place : name;
  const isMain = !isLogin && told(prompt, "page").includes("类型：主界面");
  const kind = isLogin ? "login" : pageKindOf(title, told(prompt, "contents"));
  const frame = /弹窗子界面/.test(told(prompt, "shown") + told(prompt, "page")) ? "window" : "screen";
  const zones = zonesOf({ ...manner, prompt, title, size }, () =>
    isMain
      ? hudZones({
          modules: family?.zones.map((zone) => zone.name) ?? [],
          ratio: size.width / size.height,
          words,
          seed,
        })
      : pageZones({ kind, title, frame, upright, words }),
  );
  await job.say(`沿用主界面的边框、配色与世界，排布「${title}」的内容。`);
  // A new main screen may look at the world from elsewhere; the pages that belong to it stay where they are, unless
  // the user wants another ground.
  const isElsewhere = isMain || /背景|场景/.test(told(prompt, "detail"));
  const place = isElsewhere || !family || manner.genre !== family.genre ? seed : family.place;
  const veil = isMain ? 0 : veilOf(kind, frame);
  return paintScreen(job, file, { ...manner, ...size, seed, place, zones, closer: isLogin, veil });
}

/** Windows stand before a darkened world; a login page shows it whole. */
function veilOf(kind: PageKind, frame: Frame): number {
  if (kind === "login" || kind === "battle" || kind === "turn") return 0;
  return frame === "window" ? 0.6 : 0.4;
}

async function paintScreen(job: Job, file: string, recipe: Recipe): Promise<string> {
  const screen = drawScreen(recipe);
  const [png] = await render([documentOf(recipe, screen.ground + interfaceOf(screen))]);
  await job.paint(file, withRecipe(png as Buffer, recipe));
  return `设计图已保存为 ${file}。`;
}
