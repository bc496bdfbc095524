import { readFile, rm } from "node:fs/promises";
import path from "node:path";
import { fieldsOf } from "../../../../src/common/fields.ts";
import { parseJson } from "../../../../src/common/parse-json.ts";
import { save } from "../../../../src/common/save.ts";
import { sha256 } from "../../../../src/common/sha256.ts";
import { Flights } from "../../../../src/common/single-flight.ts";
import { buildFigure, RIG_FILE } from "../model/figure.ts";
import { TEMPLATES, type CharacterTemplate } from "../model/templates.ts";
import { isIntact, writeCharacter, writePortrait, type FileSeals } from "./character-files.ts";

const idOf = (name: string): string => sha256(`tovik template ${name}`).slice(0, 24);

const BY_ID: ReadonlyMap<string, CharacterTemplate> = new Map(
  TEMPLATES.map((template) => [idOf(template.name), template]),
);

const PORTRAIT = "portrait.png";

/** The figures to start from, drawn into the account's folder when they are first needed. */
export class Templates {
  readonly #folder: string;
  readonly #edition: string;
  readonly #opening = new Flights<string, string>();
  /** Those that were found whole, or drawn, since the start. */
  readonly #whole = new Set<string>();

  /** `edition` stands for all that draws them: files of another one are replaced. */
  constructor(folder: string, edition: string) {
    this.#folder = folder;
    this.#edition = edition;
  }

  get all(): readonly { readonly id: string; readonly template: CharacterTemplate }[] {
    return [...BY_ID].map(([id, template]) => ({ id, template }));
  }

  find(id: string): CharacterTemplate | undefined {
    return BY_ID.get(id);
  }

  /** The folder of a template, whole. */
  open(id: string): Promise<string> {
    return this.#opening.share(id, async () => {
      const template = BY_ID.get(id);
      if (!template) throw new Error("模板不存在");
      const folder = path.join(this.#folder, id);
      if (!this.#whole.has(id) && !(await this.#isWhole(folder))) await this.#draw(folder, template);
      this.#whole.add(id);
      return folder;
    });
  }

  async #isWhole(folder: string): Promise<boolean> {
    const manifest = fieldsOf(
      await readFile(path.join(folder, "manifest.json"), "utf8")
        .then(parseJson)
        .catch(() => undefined),
    );
    if (manifest.edition !== this.#edition) return false;
    return isIntact(folder, { ...fieldsOf(manifest.files), [PORTRAIT]: manifest.portrait } as FileSeals); // of #draw
  }

  async #draw(folder: string, { name, category, look }: CharacterTemplate): Promise<void> {
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
    const figure = buildFigure(look);
    const files = await writeCharacter(folder, figure);
    const portrait = await writePortrait(path.join(folder, PORTRAIT), figure);
    const edition = this.#edition;
    // Comes last, so that a folder with one is whole.
    await save(path.join(folder, "manifest.json"), {
      name,
      category,
      rig: RIG_FILE,
      userImported: false,
      edition,
      files,
      portrait,
    });
  }

  /** Draws what is missing or damaged, one after another, so that the server stays quick to answer. */
  async openAll(): Promise<void> {
    for (const id of BY_ID.keys()) await this.open(id);
  }
}
