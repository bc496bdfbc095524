/*
 * Renders trial sounds into the account's previews folder and answers with links to them. Both
 * ways in first turn the request into a complete recipe, make sure the folder exists, and then
 * call the engine. A single preview takes its file name from its content, while a set of
 * variations takes its names from the recipe id and the seeds.
 */
import path from "node:path";
import { ensureFolder } from "../../common/ensure-folder.ts";
import { fieldsOf, listOf } from "../../common/fields.ts";
import { sha256 } from "../../common/sha256.ts";
import { analysisOf } from "../engines.ts";
import { withinOr } from "../values.ts";
import type { Workbench } from "../workbench.ts";
import { completeRecipe } from "./recipe.ts";

export const previewsFolder = (root: string): string => path.join(root, "previews");

/** Renders that the user hears while designing; nothing of them enters the library. */
export class Previews {
  readonly #bench: Workbench;

  constructor(bench: Workbench) {
    this.#bench = bench;
  }

  async render(root: string, request: unknown) {
    const { seed: wanted, format } = fieldsOf(request);
    const recipe = await completeRecipe(this.#bench, root, request, "预览音效");
    const seed = withinOr(wanted, 0, 999_999, 0);
    // The same recipe and seed give the same name, so repeating a preview reuses its file. A
    // recipe sent without an id gets a random one, and with it a new name.
    const name = `preview-${sha256(JSON.stringify([recipe, seed])).slice(0, 12)}`;
    const folder = previewsFolder(root);
    await ensureFolder(folder);
    // An empty string means no OGG was asked for; it passes through to outOgg and downloadOggUrl.
    const ogg = format === "ogg" ? `${name}.ogg` : "";
    const analysis = await this.#bench.engines.renderToFile(root, recipe, path.join(folder, `${name}.wav`), {
      outOgg: ogg && path.join(folder, ogg),
      seed,
    });
    return {
      ok: true,
      recipe,
      analysis,
      audioUrl: heard(`${name}.wav`),
      downloadWavUrl: downloaded(`${name}.wav`),
      downloadOggUrl: ogg && downloaded(ogg),
    };
  }

  /** The same recipe by several seeds, in one run of the engine. */
  async variations(root: string, request: unknown) {
    // Rounds up, so 2.5 asks for 3 variants.
    const count = Math.ceil(withinOr(fieldsOf(request).count, 2, 6, 4));
    const recipe = await completeRecipe(this.#bench, root, request, "变体音效");
    const base = (Date.now() % 100_000) + 1;
    const folder = previewsFolder(root);
    await ensureFolder(folder);
    // Seeds lie 37 apart: a base of 500 and four variants give 500, 537, 574 and 611. The seed in
    // the file name keeps variants of one recipe from overwriting each other.
    const variants = Array.from({ length: count }, (_, index) => {
      const seed = base + 37 * index;
      return { seed, file: `var-${recipe.id.slice(0, 16)}-${seed}.wav` };
    });
    const { engines } = this.#bench;
    const answer = await engines.runEngine(
      ["render-batch", ...(await engines.libraries(root))],
      variants.map(({ seed, file }) => ({ recipe, out: path.join(folder, file), seed })),
      60_000,
    );
    const items = listOf(answer.items); // they share one id, so their place tells them apart
    return {
      ok: true,
      variations: variants.map(({ seed, file }, index) => ({
        seed,
        label: `变体 #${index + 1}`,
        audioUrl: heard(file),
        downloadUrl: downloaded(file),
        analysis: analysisOf(items[index]),
      })),
    };
  }
}

const address = (file: string) => `/renders/previews/${encodeURIComponent(file)}`;
/**
 * File names can repeat between previews, so the current time keeps a browser from playing cached
 * audio.
 */
const heard = (file: string) => `${address(file)}?t=${Date.now()}`;
const downloaded = (file: string) => `${address(file)}?download=1`;
