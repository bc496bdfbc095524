// The characters and character templates of the character workshop.
import path from "node:path";
import { entryOf, fieldsOf, isFields, listOf, numberOf, textOf, type Fields } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";
import { isSha256 } from "../common/sha256.ts";
import {
  listDirectories,
  othersNotes,
  readJSON,
  relativeFile,
  sealedFile,
  type Digests,
} from "../common/workshop-files.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import type { CharacterFacts, CharacterPacket, RoleAction } from "./contract.ts";
import { Listing } from "./listing.ts";

/** A character with all that its player asks for. */
export interface RoleAsset {
  readonly summary: CharacterFacts;
  readonly packet: Omit<CharacterPacket, "base">;
  /** The files that it consists of. */
  readonly paths: ReadonlySet<string>;
  /** As the files were confirmed, and must stay. */
  readonly hashes: Digests;
}

export interface CharacterRecord extends RoleAsset {
  /** The folder of its files. */
  readonly base: string;
}

/** A character as its workshop recorded it, before any check. */
export interface RoleRecord {
  readonly name?: unknown;
  readonly contract?: unknown;
  readonly rig?: unknown;
  readonly files?: unknown;
  readonly weapon?: unknown;
  readonly partAdjustments?: unknown;
  readonly customActions?: unknown;
}

/**
 * Job and template folders go by this pattern: exactly 24 lowercase hex digits, so an id can be
 * set into a path or behind `role-` and `tpl-` as it stands.
 */
const recordId = /^[0-9a-f]{24}$/;

/** Lists the characters that their user has confirmed, and that nobody has changed since. */
export async function listCharacters(jobs: string): Promise<Listing<CharacterRecord>> {
  const library = fieldsOf(await othersNotes(path.join(jobs, "../personal-library.json")));
  // Archived and trashed entries are taken alike. Neither removes a character from the listing,
  // they just mark it, and they are matched as `jobs/<id>`, not by the bare id.
  const archived = new Set([...listOf(library.archived), ...listOf(library.trash)]); // skills keep theirs
  const ids = await listDirectories(jobs, recordId);
  const listing = new Listing<CharacterRecord>();
  await listing.add(
    ids.map((id) => () => readCharacter(path.join(jobs, id), id, archived.has(`jobs/${id}`))),
  );
  return listing;
}

/** Lists the templates that the user has brought, or all. The account's own hold over those of the workplace. */
export async function listTemplates({
  templates,
  devTemplates,
  includeAllTemplates: all = false,
}: WorkshopSources): Promise<Listing<CharacterRecord>> {
  const listing = new Listing<CharacterRecord>();
  // The order decides who wins: the account's folder is read first, and an id found there is
  // skipped in the second folder.
  for (const folder of [templates, all ? devTemplates : undefined]) {
    if (!folder) continue;
    // Taken anew in each round, after the `add` before it was awaited. Built ahead of the loop it
    // would be empty and the same template could be listed twice. It knows just what was found, so
    // a template missing from `found` doesn't hide its namesake.
    const known = new Set(listing.found.map(({ summary }) => summary.id));
    const ids = (await listDirectories(folder, recordId)).filter((id) => !known.has(`tpl-${id}`));
    await listing.add(ids.map((id) => () => readTemplate(path.join(folder, id), id, all)));
  }
  return listing;
}

/** The contract with the actions that may be played, when it names them. */
function playable(contract: unknown): Fields {
  const fields = fieldsOf(contract);
  // With actions [idle, run, hurt] and playableActions [idle], the contract goes on with [idle].
  // An empty or missing list leaves the actions as they are.
  return listOf(fields.playableActions).length > 0 ? { ...fields, actions: fields.playableActions } : fields;
}

/** Reads a character's own JSON files, each as it was confirmed. */
async function sealedJson(base: string, name: string, files: Fields): Promise<unknown> {
  // A file that the record doesn't name is optional and gives undefined, which `roleAsset` takes
  // as absent. One that is named goes through `sealedFile` with its recorded hash.
  if (!Object.hasOwn(files, name)) return undefined;
  return parseJson((await sealedFile(base, name, files as Digests)).toString("utf8"));
}

/**
 * Answers undefined for a job that is unconfirmed or has changed since, but throws when a
 * confirmed one fails the checks of `roleAsset`.
 */
async function readCharacter(
  folder: string,
  id: string,
  archived: boolean,
): Promise<CharacterRecord | undefined> {
  const job = fieldsOf(await readJSON(path.join(folder, "job.json")));
  const { state, review, files, confirmedFiles } = job;
  const confirmed = (state === "confirmed" || state === "exported") && review === "user_confirmed";
  if (!confirmed || !isFields(files) || !isFields(confirmedFiles)) return undefined;
  const names = Object.keys(files);
  // Both tests are needed. With files {a} and confirmedFiles {a, b}, every name of the first
  // matches, and just the count, 1 against 2, shows that b has gone.
  const unchanged =
    names.length === Object.keys(confirmedFiles).length &&
    names.every((name) => files[name] === confirmedFiles[name]);
  if (!unchanged) return undefined;

  // The hashed files lie in `output`, beside `job.json`, so this folder and not the job's own
  // becomes the record's base.
  const base = path.join(folder, "output");
  const contract = playable(
    parseJson((await sealedFile(base, "contract.json", files as Digests)).toString("utf8")),
  );
  const asset = roleAsset(`role-${id}`, {
    name: job.name,
    contract,
    rig: contract.rig,
    files,
    weapon: await sealedJson(base, "weapon.json", files),
    partAdjustments: await sealedJson(base, "part-adjustments.json", files),
    customActions: await sealedJson(base, "custom-actions.json", files),
  });
  // Spreading `false` adds nothing, so `archived` is either true or not there at all.
  return { ...asset, summary: { ...asset.summary, ...(archived && { archived }) }, base };
}

async function readTemplate(base: string, id: string, all: boolean): Promise<CharacterRecord | undefined> {
  const manifest = fieldsOf(await readJSON(path.join(base, "manifest.json")));
  const personal = manifest.userImported === true;
  const files = fieldsOf(manifest.files);
  // System templates pass just when all are asked for. Without a registered contract there is
  // nothing to check, and the template is left out silently instead of failing.
  if ((!personal && !all) || !Object.hasOwn(files, "contract.json")) return undefined;
  const contract = playable(await sealedJson(base, "contract.json", files));
  // No weapon or part adjustments are read for templates, so both become null in the packet. The
  // rig may come from the manifest when the contract names none.
  const asset = roleAsset(`tpl-${id}`, {
    name: manifest.name || "模板",
    contract,
    rig: contract.rig || manifest.rig,
    files,
    customActions: await sealedJson(base, "custom-actions.json", files),
  });
  const category = textOf(manifest.category);
  const summary: CharacterFacts = {
    ...asset.summary,
    templateKind: personal ? "personal" : "system",
    ...(category && { category }),
  };
  return { ...asset, summary, base };
}

/**
 * Counted before duplicates are merged, and with the rig and weapon picture: 1499 images and a rig
 * just fit, a weapon on top is one too many.
 */
const mostFiles = 1500;
const labelOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");

/** Actions of the contract, then those that only the character's own action list knows. */
function actionsOf(recorded: readonly unknown[], custom: Fields): RoleAction[] {
  const actions = recorded.filter(isFields).flatMap((action): RoleAction[] => {
    const { name, duration } = action;
    if (typeof name !== "string" || typeof duration !== "number" || !(duration >= 0 && duration < Infinity))
      return [];
    // An action counts as custom when it is flagged so or when the custom list knows its name. Its
    // duration stays that of the contract. For `wave` without a label and a custom entry labelled
    // " Hi ", the result is labelled "Hi"; without either label it is "wave".
    const own = entryOf(custom, name);
    const plain = { ...action, name, duration };
    if (action.custom !== true && own === undefined) return [plain];
    return [{ ...plain, custom: true, label: labelOf(action.label) || labelOf(fieldsOf(own).label) || name }];
  });
  // Holds the accepted actions alone, so one dropped above for a bad duration can still come in
  // from the custom list with the duration given there.
  const known = new Set(actions.map((action) => action.name));
  for (const [name, entry] of Object.entries(custom)) {
    // The fallback of -1 fails the test below, so an entry without a usable duration is left out,
    // while 0 is allowed.
    const duration = numberOf(fieldsOf(entry).duration, -1);
    if (!known.has(name) && isFields(entry) && duration >= 0)
      actions.push({ name, duration, custom: true, label: labelOf(entry.label) || name });
  }
  return actions;
}

/** Checks a character. */
export function roleAsset(id: string, record: RoleRecord): RoleAsset {
  const contract = fieldsOf(record.contract);
  const { images, bounds } = contract;
  const { rig, files } = record;
  const hasBounds = Array.isArray(bounds) && bounds.length === 4 && bounds.every(Number.isFinite);
  const isWhole =
    isFields(images) && listOf(contract.actions).length > 0 && listOf(contract.skins).length > 0 && hasBounds;
  if (!isWhole || typeof rig !== "string" || !/\.(json|skel)$/i.test(rig) || !isFields(files))
    throw new Error("角色包缺少骨骼、贴图或动作");

  const custom = fieldsOf(fieldsOf(record.customActions).actions);
  const actions = actionsOf(listOf(contract.actions), custom);
  const weapon = isFields(record.weapon) ? record.weapon : null;
  const needed = [
    rig,
    ...Object.values(images).map((image) => fieldsOf(image).file),
    ...(weapon ? [weapon.imageFile] : []),
  ];
  // The contract's list was not empty, but `actionsOf` may have dropped all of it, hence the
  // second look at the actions.
  if (needed.length > mostFiles || actions.length === 0) throw new Error("角色动作或贴图数量无效");
  const paths = new Set(needed.map(relativeFile));
  // Each file that the player needs must have a SHA-256 on record, and all but the rig must be
  // PNG. One miss rejects the whole character.
  for (const name of paths)
    if (!isSha256(entryOf(files, name)) || (name !== rig && !/\.png$/i.test(name)))
      throw new Error(`角色贴图未登记：${name}`);

  const name = typeof record.name === "string" ? record.name : undefined;
  // The checked actions replace the contract's own after the spread. The same array also goes into
  // the summary, so changing one changes the other.
  const packet = {
    ...(name !== undefined && { name }),
    contract: { ...contract, actions },
    rig,
    files,
    weapon,
    partAdjustments: isFields(record.partAdjustments) ? record.partAdjustments : null,
    ...(isFields(record.customActions) && { customActions: record.customActions }),
  } as RoleAsset["packet"]; // as checked above
  return { summary: { id, name: name || "角色", actions }, packet, paths, hashes: packet.files };
}
