/*
 * Turns a character's unchecked record into what the page receives, together with the files it may
 * ask for and their hashes, or throws when something essential is missing. `roleAsset` first
 * checks the contract, rig and file list, then has `actionsOf` merge the two sources of actions,
 * and last compares the needed files with the registered ones. Nothing is kept between calls.
 */
import { entryOf, fieldsOf, isFields, listOf, numberOf, type Fields } from "../common/fields.ts";
import { isSha256 } from "../common/sha256.ts";
import type { CharacterSummary } from "../action/contract.ts";
import { relativeFile, type Digests } from "../common/workshop-files.ts";
import type { CharacterPacket, RoleAction } from "./contract.ts";

/**
 * `hashes` is the same object as the packet's `files` and may name more files than `paths`, which
 * holds just the rig, the images and the weapon's image.
 */
export interface RoleAsset {
  readonly summary: CharacterSummary;
  readonly packet: CharacterPacket;
  readonly paths: ReadonlySet<string>;
  readonly hashes: Digests;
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
 * Compared with the needed files before duplicates are removed, so an image used twice counts
 * twice.
 */
const mostFiles = 1500;
const labelOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");

/** Actions of the contract, then those that only the character's own action list knows. */
function actionsOf(recorded: readonly unknown[], custom: Fields): RoleAction[] {
  const actions = recorded.filter(isFields).flatMap((action): RoleAction[] => {
    const { name, duration } = action;
    // An unusable action is dropped without an error. NaN fails the first comparison; a duration
    // of 0 passes.
    if (typeof name !== "string" || typeof duration !== "number" || !(duration >= 0 && duration < Infinity))
      return [];
    const own = entryOf(custom, name);
    const plain = { ...action, name, duration };
    if (action.custom !== true && own === undefined) return [plain];
    // A label of blanks counts as none, because `labelOf` trims. The custom entry's label comes
    // next, then the name.
    return [{ ...plain, custom: true, label: labelOf(action.label) || labelOf(fieldsOf(own).label) || name }];
  });
  // Holds the names that survived the filter. A contract action keeps its own duration over the
  // custom entry's, but one dropped for a bad duration can still come in through the custom list.
  const known = new Set(actions.map((action) => action.name));
  for (const [name, entry] of Object.entries(custom)) {
    // The fallback of -1 makes an entry without a duration fail the test below, while 0 stays
    // valid.
    const duration = numberOf(fieldsOf(entry).duration, -1);
    if (!known.has(name) && isFields(entry) && duration >= 0)
      actions.push({ name, duration, custom: true, label: labelOf(entry.label) || name });
  }
  return actions;
}

/** Checks a character and answers what the page is told of it and which files it may have. */
export function roleAsset(id: string, record: RoleRecord, source: string): RoleAsset {
  const contract = fieldsOf(record.contract);
  const { images, bounds } = contract;
  const { rig, files } = record;
  // `Number.isFinite` converts nothing, so a bound written as the string `"10"` fails.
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
  // `actions` can be empty here although the contract listed some, since `actionsOf` drops
  // unusable ones.
  if (needed.length > mostFiles || actions.length === 0) throw new Error("角色动作或贴图数量无效");
  const paths = new Set(needed.map(relativeFile));
  // Every needed file must have a SHA-256 in `files`, and all but the rig must be PNGs. Entries of
  // `files` that nothing needs are not checked.
  for (const name of paths)
    if (!isSha256(entryOf(files, name)) || (name !== rig && !/\.png$/i.test(name)))
      throw new Error(`角色贴图未登记：${name}`);

  // A name that is no string is left out of the packet; the summary then shows its fallback, as it
  // does for an empty name.
  const name = typeof record.name === "string" ? record.name : undefined;
  const packet = {
    ...(name !== undefined && { name }),
    contract: { ...contract, actions },
    rig,
    files,
    weapon,
    partAdjustments: isFields(record.partAdjustments) ? record.partAdjustments : null,
    ...(isFields(record.customActions) && { customActions: record.customActions }),
    base: `/assets/${id}/`,
  } as CharacterPacket; // as checked above
  const summary: CharacterSummary = { id, kind: "character", name: name || "角色", source, actions };
  return { summary, packet, paths, hashes: packet.files };
}
