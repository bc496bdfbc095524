import { readdir, readFile, stat } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, listOf, numberOf, textOf } from "../../../../src/common/fields.ts";
import { missingIs } from "../../../../src/common/error-message.ts";
import { parseJson } from "../../../../src/common/parse-json.ts";
import { lockFile, save } from "../../../../src/common/save.ts";
import { uuid } from "../../../../src/common/uuid.ts";
import { newEffect, type EffectJob, type OwnEffect, type StudioRecord } from "../model/studio-record.ts";
import { normalizeCategoryId } from "../page/effect-categories.mjs";

interface StudioOptions {
  readonly categories: StudioRecord["settings"]["categories"];
  /** Holds the finished effects. */
  readonly output: string;
}

/** What the workshop knows of one account, kept in `studio.json`, which the client's other workshops read too. */
export class Studio {
  readonly record: StudioRecord;
  readonly #file: string;
  /** The record as it was last read or written here. */
  #known: string;

  private constructor(file: string, record: StudioRecord, known: unknown) {
    this.#file = file;
    this.record = record;
    this.#known = JSON.stringify(known);
  }

  static async open(file: string, { categories, output }: StudioOptions): Promise<Studio> {
    const text = await readFile(file, "utf8").catch(missingIs(undefined));
    const known = text === undefined ? { effects: await findEffects(output) } : fieldsOf(parseJson(text));
    const record = {
      settings: { categories },
      // Written by this server alone.
      effects: listOf(known.effects) as OwnEffect[],
      jobs: listOf(known.jobs) as EffectJob[],
    };
    return new Studio(file, record, known);
  }

  /** Writes what was changed. Without a change the file stays: another computer may have written it since, or it may have
   * gone with its folder. */
  save(): Promise<void> {
    return lockFile(this.#file, async () => {
      const text = JSON.stringify(this.record);
      if (text === this.#known) return;
      await save(this.#file, this.record);
      this.#known = text;
    });
  }

  job(id: string): EffectJob | undefined {
    return this.record.jobs.find((job) => job.id === id);
  }

  effect(id: string): OwnEffect | undefined {
    return this.record.effects.find((effect) => effect.id === id);
  }
}

/** The effects that lie in a folder, newest first: all that is left of a library whose record is lost. */
async function findEffects(output: string): Promise<OwnEffect[]> {
  const ids = (await readdir(output)).filter((name) => uuid.test(name));
  const found = await Promise.all(
    ids.map((id) => readEffect(path.join(output, id), id).catch(() => undefined)),
  );
  return found
    .filter((effect) => effect !== undefined)
    .sort((one, other) => other.createdAt.localeCompare(one.createdAt));
}

async function readEffect(folder: string, id: string): Promise<OwnEffect> {
  const file = path.join(folder, "effect.manifest.json");
  const { name, category, duration, loop } = fieldsOf(parseJson(await readFile(file, "utf8")));
  const facts = {
    id,
    name: textOf(name) || "特效",
    category: normalizeCategoryId(category),
    description: "",
    duration: numberOf(duration, 1),
    loop: loop === true,
  };
  return newEffect(facts, {}, (await stat(file)).mtime);
}
