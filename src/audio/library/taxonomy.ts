import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "../../common/error-message.ts";
import { fieldsOf, isFields, listOf, textOf } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";
import { parseJson } from "../../common/parse-json.ts";
import { lockFile, save } from "../../common/save.ts";
import type { AudioTaxonomy, SoundOverlay, SoundRecord } from "../contract.ts";
import { normalizeCategoryName, normalizeTagList, normalizeTagName, randomHex } from "../values.ts";
import {
  BUILTIN_CATEGORY_IDS,
  BUILTIN_DEFAULT_TAGS,
  CATEGORY_CATALOG,
  DEFAULT_AUDIO_TAGS,
} from "./catalogue.ts";

export interface Category {
  readonly id: string;
  readonly name: string;
  readonly custom: boolean;
}

export interface Taxonomy {
  readonly customCategories: readonly Category[];
  readonly tags: readonly string[];
  readonly soundMeta: Readonly<Record<string, SoundOverlay>>;
}

const MOST_CATEGORIES = 40;
const MOST_TAGS = 60;

export const taxonomyFile = (root: string): string => path.join(root, "taxonomy.json");
export const soundsFolder = (root: string): string => path.join(root, "sounds");

/** Lets changes of an account's taxonomy and sound records run one after another. Whoever changes either reads it
 * inside, so that nobody's edit is lost. */
export const lockSounds = <T>(root: string, work: () => Promise<T>): Promise<T> =>
  lockFile(taxonomyFile(root), work);

/** A damaged file fails: replaced by defaults, the user's edits would be gone at the next save. The host's next start puts
 * it aside. */
export async function loadTaxonomy(root: string): Promise<Taxonomy> {
  const text = await readFile(taxonomyFile(root), "utf8").catch(missingIs("{}"));
  const stored = fieldsOf(parseJson(text));
  return {
    customCategories: readCategories(stored.customCategories),
    tags: normalizeTagList(Array.isArray(stored.tags) ? stored.tags : [...DEFAULT_AUDIO_TAGS], MOST_TAGS),
    soundMeta: fieldsOf(stored.soundMeta) as Readonly<Record<string, SoundOverlay>>,
  };
}

function readCategories(stored: unknown): readonly Category[] {
  const ids = new Set(BUILTIN_CATEGORY_IDS);
  const names = new Set(CATEGORY_CATALOG.map(({ name }) => name.toLowerCase()));
  const found: Category[] = [];
  for (const entry of listOf(stored)) {
    const id = textOf(fieldsOf(entry).id).trim();
    const name = cut(textOf(fieldsOf(entry).name).replace(/\s+/g, " ").trim(), 24);
    if (!/^[a-z][a-z0-9_-]{1,48}$/.test(id) || !name || ids.has(id) || names.has(name.toLowerCase()))
      continue;
    ids.add(id);
    names.add(name.toLowerCase());
    found.push({ id, name, custom: true });
    if (found.length === MOST_CATEGORIES) break;
  }
  return found;
}

export async function saveTaxonomy(root: string, taxonomy: Taxonomy): Promise<Taxonomy> {
  await save(taxonomyFile(root), {
    schema: 1,
    customCategories: taxonomy.customCategories.map(({ id, name }) => ({ id, name })),
    tags: normalizeTagList(taxonomy.tags, MOST_TAGS),
    soundMeta: taxonomy.soundMeta,
  } satisfies AudioTaxonomy);
  return loadTaxonomy(root);
}

/** The built-in categories, then the account's own. */
export const mergedCategories = ({
  customCategories,
}: Pick<Taxonomy, "customCategories">): readonly Category[] => [
  ...CATEGORY_CATALOG.map(({ id, name }) => ({ id, name, custom: false })),
  ...customCategories,
];

export const allowedCategorySet = (taxonomy: Pick<Taxonomy, "customCategories">): ReadonlySet<string> =>
  new Set(mergedCategories(taxonomy).map(({ id }) => id));

/** The vocabulary with the tags that it lacked, as long as there is room. */
export const learnTags = (vocabulary: readonly string[], tags: readonly string[]): readonly string[] =>
  normalizeTagList([...vocabulary, ...tags], MOST_TAGS);

/** What `GET` and `POST /api/taxonomy` answer. */
export const publicTaxonomy = (taxonomy: Taxonomy) => ({
  categories: mergedCategories(taxonomy),
  customCategories: taxonomy.customCategories,
  tags: taxonomy.tags,
});

export const isRecordName = (name: string): boolean => /^[a-z0-9-]+\.json$/i.test(name);

/** Writes anew every sound record that `change` answers differently. What can't be read is passed over. */
async function changeRecords(
  root: string,
  change: (record: SoundRecord) => SoundRecord | undefined,
): Promise<void> {
  const folder = soundsFolder(root);
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  for (const entry of entries) {
    if (!entry.isFile() || !isRecordName(entry.name)) continue;
    const file = path.join(folder, entry.name);
    const record = await readFile(file, "utf8")
      .then(parseJson)
      .catch(() => undefined);
    const changed = isFields(record) ? change(record as unknown as SoundRecord) : undefined;
    if (changed) await save(file, changed);
  }
}

const sameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** Creates, renames or deletes a category or a tag, everywhere it is used. */
export const manageTaxonomy = (root: string, request: unknown) =>
  lockSounds(root, async () => {
    const given = fieldsOf(request);
    const action = textOf(given.action);
    if (action !== "create" && action !== "rename" && action !== "delete")
      throw new Error("无效的分类或标签操作");
    const change = given.kind === "tag" ? changeTags : changeCategories;
    const changed = await change(root, await loadTaxonomy(root), action, given);
    return publicTaxonomy(await saveTaxonomy(root, changed));
  });

type Change = (
  root: string,
  taxonomy: Taxonomy,
  action: "create" | "rename" | "delete",
  given: Readonly<Record<string, unknown>>,
) => Promise<Taxonomy>;

const changeCategories: Change = async (root, taxonomy, action, given) => {
  const own = taxonomy.customCategories;
  const free = (name: string, except?: Category) => {
    if (mergedCategories(taxonomy).some((entry) => entry !== except && sameName(entry.name, name)))
      throw new Error(`分类“${name}”已存在`);
    return name;
  };
  if (action === "create") {
    const name = free(normalizeCategoryName(given.name));
    if (own.length >= MOST_CATEGORIES) throw new Error("最多可创建 40 个自定义分类");
    return {
      ...taxonomy,
      customCategories: [...own, { id: `cat-${randomHex(8)}`, name, custom: true }],
    };
  }
  const id = textOf(given.id).trim();
  const found = own.find((entry) => entry.id === id);
  if (!found)
    throw new Error(
      action === "rename" ? "内置分类不可改名或该自定义分类不存在" : "内置分类不可删除或该自定义分类不存在",
    );
  if (action === "rename") {
    const name = free(normalizeCategoryName(given.name), found);
    return {
      ...taxonomy,
      customCategories: own.map((entry) => (entry === found ? { ...entry, name } : entry)),
    };
  }
  await changeRecords(root, (record) =>
    record.category === id || record.recipe?.category === id
      ? {
          ...record,
          category: "other",
          ...(record.recipe && { recipe: { ...record.recipe, category: "other" } }),
        }
      : undefined,
  );
  return {
    ...taxonomy,
    customCategories: own.filter((entry) => entry !== found),
    soundMeta: mapOverlays(taxonomy, (overlay) =>
      overlay.category === id ? { ...overlay, category: "other" } : overlay,
    ),
  };
};

const mapOverlays = (taxonomy: Taxonomy, change: (overlay: SoundOverlay) => SoundOverlay) =>
  Object.fromEntries(
    Object.entries(taxonomy.soundMeta).map(([id, overlay]) => [
      id,
      isFields(overlay) ? change(overlay) : overlay,
    ]),
  );

const changeTags: Change = async (root, taxonomy, action, given) => {
  const { tags } = taxonomy;
  const has = (name: string) => tags.some((tag) => sameName(tag, name));
  if (action === "create") {
    const name = normalizeTagName(given.name);
    if (has(name)) throw new Error(`标签“${name}”已存在`);
    if (tags.length >= MOST_TAGS) throw new Error("最多可创建 60 个自定义标签");
    return { ...taxonomy, tags: [...tags, name] };
  }
  const old = normalizeTagName(given[action === "rename" ? "oldName" : "name"]);
  const name = action === "rename" ? normalizeTagName(given.newName) : undefined;
  if (name !== undefined) {
    if (!tags.includes(old)) throw new Error("原标签不存在");
    if (!sameName(old, name) && has(name)) throw new Error(`标签“${name}”已存在`);
  }
  const replace = (list: readonly string[]) =>
    normalizeTagList(list.flatMap((tag) => (tag !== old ? [tag] : name === undefined ? [] : [name])));
  await changeRecords(root, (record) => {
    if (!Array.isArray(record.tags) || !record.tags.includes(old)) return undefined;
    const changed = replace(record.tags);
    return {
      ...record,
      tags: changed,
      ...(record.recipe && { recipe: { ...record.recipe, tags: changed } }),
    };
  });
  // A showcase sound keeps no tags of its own until they change.
  const showcase = Object.entries(BUILTIN_DEFAULT_TAGS).flatMap(([id, own]) => {
    const overlay = fieldsOf(taxonomy.soundMeta[id]);
    return own.includes(old) && !("tags" in overlay) ? [[id, { ...overlay, tags: replace(own) }]] : [];
  });
  return {
    ...taxonomy,
    tags: tags.flatMap((tag) => (tag !== old ? [tag] : name === undefined ? [] : [name])),
    soundMeta: {
      ...mapOverlays(taxonomy, (overlay) =>
        Array.isArray(overlay.tags) ? { ...overlay, tags: replace(overlay.tags) } : overlay,
      ),
      ...Object.fromEntries(showcase),
    },
  };
};
