import { mkdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { save } from "../../../../src/common/save.ts";
import { sha256 } from "../../../../src/common/sha256.ts";
import { Flights } from "../../../../src/common/single-flight.ts";
import { buildFigure, RIG_FILE } from "../model/figure.ts";
import { TEMPLATES, type CharacterTemplate } from "../model/templates.ts";
import { writeCharacter, writePortrait } from "./character-files.ts";

const idOf = (name: string): string => sha256(`tovik template ${name}`).slice(0, 24);

const BY_ID: ReadonlyMap<string, CharacterTemplate> = new Map(
  TEMPLATES.map((template) => [idOf(template.name), template]),
);

/** Changes whenever figures are drawn anew, so that older files are replaced. */
const EDITION = sha256(JSON.stringify(TEMPLATES)).slice(0, 16);

/** The figures to start from, drawn into the account's folder when they are first needed. */
export class Templates {
  readonly #folder: string;
  readonly #drawing = new Flights<string, string>();

  constructor(folder: string) {
    this.#folder = folder;
  }

  get all(): readonly { readonly id: string; readonly template: CharacterTemplate }[] {
    return [...BY_ID].map(([id, template]) => ({ id, template }));
  }

  find(id: string): CharacterTemplate | undefined {
    return BY_ID.get(id);
  }

  /** The folder of a template, whole. */
  open(id: string): Promise<string> {
    return this.#drawing.share(id, async () => {
      const template = BY_ID.get(id);
      if (!template) throw new Error("模板不存在");
      const folder = path.join(this.#folder, id);
      const manifest = path.join(folder, "manifest.json");
      if ((await readFile(manifest, "utf8").catch(() => "")).includes(`"${EDITION}"`)) return folder;
      await rm(folder, { recursive: true, force: true });
      await mkdir(folder, { recursive: true });
      const figure = buildFigure(template.look);
      const files = await writeCharacter(folder, figure);
      await writePortrait(path.join(folder, "portrait.png"), figure);
      const { name, category } = template;
      await save(manifest, { name, category, rig: RIG_FILE, userImported: false, edition: EDITION, files });
      return folder;
    });
  }

  /** Draws what is missing, one after another, so that the server stays quick to answer. */
  async openAll(): Promise<void> {
    for (const id of BY_ID.keys()) await this.open(id);
  }
}
