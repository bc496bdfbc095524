import { readFile } from "node:fs/promises";
import { fieldsOf, listOf } from "../../../../src/common/fields.ts";
import { missingIs } from "../../../../src/common/error-message.ts";
import { parseJson } from "../../../../src/common/parse-json.ts";
import { lockFile, save } from "../../../../src/common/save.ts";
import type { EffectJob, OwnEffect, StudioRecord } from "../model/studio-record.ts";

/** What the workshop knows of one account, kept in `studio.json`, which the client's other workshops read too. */
export class Studio {
  readonly record: StudioRecord;
  readonly #file: string;

  private constructor(file: string, record: StudioRecord) {
    this.#file = file;
    this.record = record;
  }

  static async open(file: string, categories: StudioRecord["settings"]["categories"]): Promise<Studio> {
    const known = fieldsOf(parseJson(await readFile(file, "utf8").catch(missingIs("{}"))));
    return new Studio(file, {
      settings: { categories },
      // Written by this server alone.
      effects: listOf(known.effects) as OwnEffect[],
      jobs: listOf(known.jobs) as EffectJob[],
    });
  }

  save(): Promise<void> {
    return lockFile(this.#file, () => save(this.#file, this.record));
  }

  job(id: string): EffectJob | undefined {
    return this.record.jobs.find((job) => job.id === id);
  }

  effect(id: string): OwnEffect | undefined {
    return this.record.effects.find((effect) => effect.id === id);
  }
}
