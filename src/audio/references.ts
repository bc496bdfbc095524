import { readdir } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, isFields, listOf, type Fields } from "../common/fields.ts";
import { FileFacts } from "../common/file-facts.ts";
import { ordinary } from "../common/ordinary-path.ts";
import { sha256 } from "../common/sha256.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import {
  firstExisting,
  isCrossId,
  isPicture,
  type ReferenceImages,
  resolveMapDiskImage,
  resolveUiDiskImage,
  templateFolders,
} from "../sources/pictures.ts";
import { LINKED } from "./jobs.ts";
import { asText, cut } from "./values.ts";

export type RefType = "ui" | "map" | "action" | "character" | "custom";

/** A work of another workshop as the page lists it and the prompts describe it. */
export interface CrossRefItem {
  readonly refType: RefType;
  readonly id: string;
  readonly name: string;
  readonly previewUrl: string;
  readonly updatedAt: string;
  readonly [member: string]: unknown;
}

export interface CrossRefEntry {
  readonly meta: CrossRefItem;
  readonly diskImg?: string | undefined;
  /** A skill card's own picture, as a data URL. */
  readonly previewData?: string | undefined;
}

export interface CrossRefCatalog {
  readonly ok: true;
  readonly uiProjects: readonly CrossRefItem[];
  readonly mapProjects: readonly CrossRefItem[];
  readonly actionProjects: readonly CrossRefItem[];
  readonly characters: readonly CrossRefItem[];
  readonly connected: Readonly<Record<"ui" | "map" | "action" | "character", boolean>>;
}

const SCREENS: Readonly<Record<string, string>> = {
  "main-hud": "主界面 / 大厅 HUD",
  "battle-hud": "战斗 HUD",
  "title-screen": "启动 / 标题界面",
  inventory: "背包 / 装备",
  character: "角色 / 养成",
  shop: "商城 / 坊市",
  quest: "任务 / 剧情",
  dialog: "对话 / 弹窗",
  settings: "系统设置",
};

const CHARACTER_PICTURES = ["preview", "poster", "character", "reference", "concept", "front"];

/** The first of some members that holds text. */
const textIn = (source: Fields, ...names: readonly string[]): string => {
  for (const name of names) if (asText(source[name])) return asText(source[name]);
  return "";
};

const distinct = (names: readonly string[], most: number): readonly string[] =>
  [...new Set(names.map((name) => name.trim()).filter((name) => name !== ""))].slice(0, most);

const latestFirst = (entries: readonly CrossRefEntry[]): readonly CrossRefEntry[] =>
  entries.toSorted(({ meta: one }, { meta: other }) =>
    one.updatedAt === other.updatedAt ? 0 : one.updatedAt < other.updatedAt ? 1 : -1,
  );

/** What a listing takes from a project file; the rest of it may be megabytes. */
type Digest = Fields;
const digests: Readonly<Record<"ui" | "map" | "action", (document: Fields) => Digest>> = {
  ui: (project) => {
    const pages = listOf(project["pages"]).map(fieldsOf);
    return {
      ...plainMembers(project),
      pageCount: pages.length,
      widgets: distinct(
        pages
          .slice(0, 4)
          .flatMap((page) => listOf(page["widgets"]).slice(0, 16))
          .map((widget) => textIn(fieldsOf(widget), "label", "name", "kind")),
        16,
      ),
      pictures: [
        project["conceptImageUrl"],
        ...pages.map((page) => page["conceptImageUrl"]),
        ...pages.map((page) => page["backgroundUrl"]),
        project["referenceImageUrl"],
      ].map(asText),
    };
  },
  map: (project) => ({
    ...plainMembers(project),
    props: distinct(
      (Array.isArray(project["props"]) ? project["props"] : listOf(project["objects"]))
        .slice(0, 20)
        .map((prop) => textIn(fieldsOf(prop), "name", "label", "category")),
      20,
    ),
    pictures: [
      project["conceptImageUrl"],
      fieldsOf(listOf(project["chunks"])[0])["imageUrl"],
      project["referenceImageUrl"],
    ].map(asText),
  }),
  action: (document) => {
    const project = isFields(document["project"]) ? document["project"] : document;
    const first = fieldsOf(listOf(project["characters"])[0]);
    const events = listOf(project["events"]).map(fieldsOf);
    const [frames, fps] = [Number(project["frames"]), Number(project["fps"])];
    return {
      ...plainMembers(document),
      projectId: asText(project["id"]),
      projectName: asText(project["name"]),
      projectCategory: asText(project["category"]),
      tags: listOf(document["tags"]).map(asText).slice(0, 8),
      characterAction: asText(first["action"]),
      characterAsset: asText(first["asset"]),
      characterName: asText(first["name"]),
      effects: events
        .filter(({ type }) => type !== "audio")
        .map((event) => textIn(event, "name", "assetName", "asset", "type"))
        .filter(Boolean)
        .slice(0, 10),
      audioCount: events.filter(({ type }) => type === "audio").length,
      damageCount: events.filter(({ type }) => type === "hit").length,
      duration: frames > 0 && fps > 0 ? Number((frames / fps).toFixed(2)) : 0,
    };
  },
};

const plainMembers = (source: Fields): Fields =>
  Object.fromEntries(Object.entries(source).filter(([, value]) => typeof value !== "object"));

/** The account's works of the other workshops that a sound or a piece can be made for. Only reads. */
export class References {
  readonly #sources: (owner: string) => WorkshopSources;
  readonly images: ReferenceImages;
  /** By type and id, as of the last listing. */
  #index: ReadonlyMap<string, CrossRefEntry> = new Map();
  readonly #facts = {
    ui: new FileFacts((document) => digests.ui(fieldsOf(document))),
    map: new FileFacts((document) => digests.map(fieldsOf(document))),
    action: new FileFacts((document) => digests.action(fieldsOf(document))),
    small: new FileFacts(fieldsOf),
  };

  constructor(sources: (owner: string) => WorkshopSources, images: ReferenceImages) {
    this.#sources = sources;
    this.images = images;
  }

  clear(): void {
    this.#index = new Map();
    this.images.clear();
  }

  /** The entries of the last listing, or of a new one when that lacks any of them. */
  async find(
    owner: string,
    works: readonly { readonly refType: string; readonly id: string }[],
  ): Promise<readonly (CrossRefEntry | undefined)[]> {
    const keys = works.map(({ refType, id }) => `${refType}:${id}`);
    if (keys.some((key) => !this.#index.has(key))) await this.listCrossRefCatalog(owner);
    return keys.map((key) => this.#index.get(key));
  }

  async listCrossRefCatalog(owner: string): Promise<CrossRefCatalog> {
    const { uiRoot, mapRoot, devMapTemplatesDir, actionRoot, characters } = this.#sources(owner);
    const roots = [uiRoot, mapRoot, devMapTemplatesDir, actionRoot, characters].filter(
      (root) => root !== undefined,
    );
    const [ui, map, action, people] = await Promise.all([
      this.#list(uiRoot, (root) => this.#uiProjects(root, roots)),
      this.#list(mapRoot, (root) => this.#mapProjects(root, devMapTemplatesDir, roots)),
      this.#list(actionRoot, (root) => this.#actions(root)),
      this.#list(characters, (root) => this.#characters(root, roots)),
    ]);
    const all = [...ui, ...map, ...action, ...people];
    this.#index = new Map(all.map((entry) => [`${entry.meta.refType}:${entry.meta.id}`, entry]));
    const items = (entries: readonly CrossRefEntry[]) => entries.map(({ meta }) => meta);
    return {
      ok: true,
      uiProjects: items(ui),
      mapProjects: items(map),
      actionProjects: items(action),
      characters: items(people),
      connected: {
        ui: uiRoot !== undefined,
        map: mapRoot !== undefined,
        action: actionRoot !== undefined,
        character: characters !== undefined,
      },
    };
  }

  /** A folder that is missing or reached through a link has nothing to list. */
  async #list(
    root: string | undefined,
    list: (root: string) => Promise<readonly CrossRefEntry[]>,
  ): Promise<readonly CrossRefEntry[]> {
    const real = root && (await ordinary(root, LINKED).catch(() => undefined));
    return real ? list(real) : [];
  }

  async #read<T>(facts: FileFacts<T>, folder: string): Promise<ReadonlyMap<string, T>> {
    const files = (await plainFiles(folder)).filter((name) => name.endsWith(".json"));
    const found = await facts.read(
      folder,
      files.map((name) => path.join(folder, name)),
    );
    return new Map([...found.facts].map(([file, fact]) => [path.basename(file, ".json"), fact]));
  }

  async #json(file: string): Promise<Fields | undefined> {
    const isPlain = (await plainFiles(path.dirname(file))).includes(path.basename(file));
    return isPlain ? (await this.#facts.small.read(file, [file])).facts.get(file) : undefined;
  }

  /** The projects of a workshop but for those put aside. */
  async #projects(facts: FileFacts<Digest>, root: string): Promise<readonly Digest[]> {
    const prefs = (await this.#json(path.join(root, "prefs.json"))) ?? {};
    const aside = new Set([...listOf(prefs["archived"]), ...listOf(prefs["trashed"])].map(asText));
    const projects = await this.#read(facts, path.join(root, "projects"));
    return [...projects.values()].filter(({ id }) => asText(id) !== "" && !aside.has(asText(id)));
  }

  async #uiProjects(root: string, roots: readonly string[]): Promise<readonly CrossRefEntry[]> {
    const projects = await this.#projects(this.#facts.ui, root);
    return latestFirst(
      await Promise.all(
        projects.map(async (project) => {
          const id = asText(project["id"]);
          const diskImg = await firstResolved(listOf(project["pictures"]), (url) =>
            resolveUiDiskImage(url, root),
          );
          const found =
            diskImg ?? (isCrossId(id) ? await screenOf(path.join(root, "assets", id, "screens")) : undefined);
          const screenType = asText(project["screenType"]);
          const meta: CrossRefItem = {
            refType: "ui",
            id,
            name: textIn(project, "name") || id,
            screenType,
            screenTypeLabel:
              (Object.hasOwn(SCREENS, screenType) && SCREENS[screenType]) ||
              textIn(project, "layoutName", "screenType") ||
              "UI 界面",
            artStyle: textIn(project, "artStyle") || "guofeng",
            artStyleLabel: textIn(project, "artStyleLabel"),
            surfaceMaterial: textIn(project, "surfaceMaterial"),
            description: cut(textIn(project, "description", "stylePrompt"), 160),
            pageCount: project["pageCount"],
            widgets: project["widgets"],
            previewUrl: await this.images.registerCrossRefAsset(found, roots),
            updatedAt: textIn(project, "updatedAt", "createdAt"),
          };
          return { meta, diskImg: found };
        }),
      ),
    );
  }

  async #mapProjects(
    mapRoot: string,
    devMapTemplatesDir: string | undefined,
    roots: readonly string[],
  ): Promise<readonly CrossRefEntry[]> {
    const projects = await this.#projects(this.#facts.map, mapRoot);
    return latestFirst(
      await Promise.all(
        projects.map(async (project) => {
          const id = asText(project["id"]);
          const places = { mapRoot, devMapTemplatesDir, mapId: id };
          const template = textIn(project, "serverTemplateId");
          const found =
            (await firstResolved(listOf(project["pictures"]), (url) => resolveMapDiskImage(url, places))) ??
            (isCrossId(id) ? await mapPicture(path.join(mapRoot, "assets", id)) : undefined) ??
            (isCrossId(template)
              ? await firstExisting(
                  templateFolders(places).flatMap((folder) =>
                    ["preview.png", "preview.webp", "preview.jpg", "chunks/chunk_0_0.png"].map((name) =>
                      path.join(folder, template, name),
                    ),
                  ),
                )
              : undefined);
          const meta: CrossRefItem = {
            refType: "map",
            id,
            name: textIn(project, "name") || id,
            artStyle: textIn(project, "artStyle") || "guofeng",
            artStyleLabel: textIn(project, "artStyleLabel"),
            projection: textIn(project, "projection") || "iso-2.5d",
            mapMode: textIn(project, "mapMode") || "fullimage",
            stylePrompt: cut(textIn(project, "stylePrompt", "description"), 180),
            description: cut(textIn(project, "description", "stylePrompt"), 180),
            props: project["props"],
            previewUrl: await this.images.registerCrossRefAsset(found, roots),
            updatedAt: textIn(project, "updatedAt", "createdAt"),
          };
          return { meta, diskImg: found };
        }),
      ),
    );
  }

  /** Skill cards first, then the drafts that have none. */
  async #actions(root: string): Promise<readonly CrossRefEntry[]> {
    const removed = new Set(await readdir(path.join(root, "archived-action-cards")).catch(() => []));
    const [cards, projects] = await Promise.all([
      this.#read(this.#facts.action, path.join(root, "skills")),
      this.#read(this.#facts.action, path.join(root, "projects")),
    ]);
    const shown = new Set<string>();
    const skills = [...cards].flatMap(([id, card]): CrossRefEntry[] => {
      shown.add(asText(card["projectId"]) || id);
      if (removed.has(id)) return [];
      const preview = textIn(card, "preview");
      const previewData = preview.startsWith("data:image/") ? preview : "";
      const meta = {
        ...actionItem(card),
        id: `skill-${id}`,
        name: textIn(card, "name", "projectName") || "动作技能",
        source: "动作技能库",
        category: textIn(card, "category", "projectCategory"),
        actionName: textIn(card, "characterAction", "action"),
        previewUrl: previewData,
      };
      return [{ meta, previewData }];
    });
    const drafts = [...projects.values()].flatMap((project): CrossRefEntry[] => {
      const id = asText(project["id"]);
      if (!id || shown.has(id) || cardIdsOf(project).some((card) => removed.has(card))) return [];
      const meta = {
        ...actionItem(project),
        id: `draft-${id}`,
        name: textIn(project, "name") || "动作草稿",
        source: "动作工程草稿",
        category: textIn(project, "category"),
        actionName: textIn(project, "characterAction"),
        previewUrl: "",
      };
      return [{ meta }];
    });
    return [...skills, ...drafts];
  }

  async #characters(jobs: string, roots: readonly string[]): Promise<readonly CrossRefEntry[]> {
    const library = (await this.#json(path.join(path.dirname(jobs), "personal-library.json"))) ?? {};
    const archived = new Set(listOf(library["archived"]).map(asText));
    const folders = await readdir(jobs, { withFileTypes: true }).catch(() => []);
    const found = await Promise.all(
      folders.map(async (entry): Promise<CrossRefEntry[]> => {
        const id = entry.name;
        if (!entry.isDirectory() || !isCrossId(id) || archived.has(`jobs/${id}`)) return [];
        const [folder, output] = [path.join(jobs, id), path.join(jobs, id, "output")];
        const job = await this.#json(path.join(folder, "job.json"));
        if (job?.["state"] !== "confirmed" && job?.["state"] !== "exported") return [];
        const contract = await this.#json(path.join(output, "contract.json"));
        if (!contract) return [];
        const weapon = (await this.#json(path.join(output, "weapon.json"))) ?? {};
        const playable = listOf(contract["playableActions"]);
        const actions = (playable.length > 0 ? playable : listOf(contract["actions"]))
          .map((action) => asText(action) || textIn(fieldsOf(action), "name", "id"))
          .filter(Boolean)
          .slice(0, 24);
        const diskImg = await firstExisting(
          CHARACTER_PICTURES.flatMap((name) => [
            path.join(output, `${name}.png`),
            path.join(folder, `${name}.png`),
          ]),
        );
        const meta: CrossRefItem = {
          refType: "character",
          id: `role-${id}`,
          name: textIn(job, "name") || id,
          source: "角色工坊",
          weaponName: textIn(weapon, "name", "type"),
          actions,
          actionName: actions[0] ?? "attack",
          previewUrl: await this.images.registerCrossRefAsset(diskImg, roots),
          updatedAt: textIn(job, "updatedAt", "createdAt"),
        };
        return [{ meta, diskImg }];
      }),
    );
    return latestFirst(found.flat());
  }
}

const actionItem = (work: Digest) => ({
  refType: "action" as const,
  tags: work["tags"],
  characterName: work["characterName"],
  effects: work["effects"],
  audioCount: work["audioCount"],
  duration: work["duration"],
  damageCount: work["damageCount"],
  updatedAt: textIn(work, "updatedAt"),
});

/** The cards under which the action workshop may have removed a draft: its own, else those derived from it. */
function cardIdsOf(project: Digest): readonly string[] {
  const own = textIn(project, "skillCardId");
  if (own) return [own];
  const derived = (parts: readonly unknown[]) => sha256(JSON.stringify(parts)).slice(0, 32);
  const { id, characterAsset, characterAction } = project;
  return [derived([id]), derived([id, characterAsset, characterAction])];
}

/** The names of a folder's plain files: links to elsewhere are none. */
async function plainFiles(folder: string): Promise<readonly string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  return entries.filter((entry) => entry.isFile()).map((entry) => entry.name);
}

async function firstResolved(
  urls: readonly unknown[],
  resolve: (url: string) => Promise<string | undefined>,
): Promise<string | undefined> {
  for (const url of urls) {
    const file = asText(url) && (await resolve(asText(url)));
    if (file) return file;
  }
  return undefined;
}

async function screenOf(folder: string): Promise<string | undefined> {
  const pictures = (await plainFiles(folder)).filter(isPicture);
  const name = pictures.find((each) => /^concept/i.test(each)) ?? pictures[0];
  return name && path.join(folder, name);
}

async function mapPicture(folder: string): Promise<string | undefined> {
  const name = (await plainFiles(folder)).find(
    (each) => isPicture(each) && /^(concept|chunk|base|preview)/i.test(each),
  );
  return name && path.join(folder, name);
}
