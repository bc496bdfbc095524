// The characters of the character workshop, as others describe them. Who wants to play them reads characters.ts.
import { readdir } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, firstText, listOf, textOf } from "../common/fields.ts";
import { ordinary } from "../common/workshop-files.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import { Documents, latestFirst } from "./documents.ts";
import { firstExisting, CROSS_ID_RE } from "./pictures.ts";

export interface RoleDescription {
  readonly id: string;
  readonly name: string;
  readonly weaponName: string;
  /** The names of its actions, 24 at most. */
  readonly actions: readonly string[];
  readonly updatedAt: string;
  /** The file of its picture, if it has one. */
  readonly picture: string | undefined;
}

/**
 * Best first. Each name is tried in `output` and then in the character's folder before the next
 * name, which makes 12 candidates.
 */
const PICTURES = ["preview", "poster", "character", "reference", "concept", "front"];

/**
 * Each field reads one kind of JSON file and reduces it to what a listing needs. `list` reads the
 * library first, to leave out archived and trashed characters, and then has `#describe` combine
 * the other three for each remaining folder.
 */
export class RoleSource {
  readonly #library = new Documents(
    ({ archived, trash }) => new Set([...listOf(archived), ...listOf(trash)].map(textOf)),
  );
  /**
   * Only these two states count as finished; a job in any other state stays out of the listing.
   */
  readonly #jobs = new Documents(({ state, name, updatedAt, createdAt }) => ({
    isFinished: state === "confirmed" || state === "exported",
    name: textOf(name),
    updatedAt: firstText(updatedAt, createdAt),
  }));
  /**
   * The two lists are not merged: `actions` counts only when `playableActions` is empty. An action
   * may be a plain name or a record with a name or id. Blank ones go before the cut, so they use
   * up none of the 24 places.
   */
  readonly #actions = new Documents(({ playableActions, actions }) =>
    (listOf(playableActions).length > 0 ? listOf(playableActions) : listOf(actions))
      .map((action) => firstText(action, fieldsOf(action).name, fieldsOf(action).id))
      .filter(Boolean)
      .slice(0, 24),
  );
  readonly #weapons = new Documents(({ name, type }) => firstText(name, type));

  /** Lists the finished characters, the latest first. */
  async list({ characters }: WorkshopSources): Promise<readonly RoleDescription[]> {
    const root = characters && (await ordinary(characters).catch(() => undefined));
    if (!root) return [];
    // The library lies beside the root and names characters as `jobs/` plus their folder, so
    // `jobs/hero-1` hides the folder `hero-1`. If it can't be had, nothing is hidden.
    const archived = await this.#library.one(path.join(root, "../personal-library.json"));
    const folders = await readdir(root, { withFileTypes: true }).catch(() => []);
    const roles = await Promise.all(
      folders
        .filter(
          (entry) =>
            entry.isDirectory() && CROSS_ID_RE.test(entry.name) && !archived?.has(`jobs/${entry.name}`),
        )
        .map(({ name: id }) => this.#describe(path.join(root, id), id)),
    );
    // `#describe` answers undefined for a folder without a finished job or a contract; those go
    // before sorting.
    return latestFirst(roles.filter((role) => role !== undefined));
  }

  async #describe(folder: string, id: string): Promise<RoleDescription | undefined> {
    const output = path.join(folder, "output");
    const job = await this.#jobs.one(path.join(folder, "job.json"));
    // The contract is read only for a finished job. An empty list of actions is still truthy, so a
    // character without actions is listed.
    const actions = job?.isFinished && (await this.#actions.one(path.join(output, "contract.json")));
    if (!job || !actions) return undefined;
    return {
      id,
      name: job.name || id,
      weaponName: (await this.#weapons.one(path.join(output, "weapon.json"))) ?? "",
      actions,
      updatedAt: job.updatedAt,
      picture: await firstExisting(
        PICTURES.flatMap((name) => [path.join(output, `${name}.png`), path.join(folder, `${name}.png`)]),
      ),
    };
  }
}
