/*
 * Lists the works of the other workshops and gives each one a form for the page and one for the
 * prompts. A listing reads the four sources side by side, registers the pictures under keys, and
 * replaces the index by type and id. Lookups go to that index and start a new listing when one of
 * the wanted works is not in it. Interfaces, maps and roles bring picture files, while skill cards
 * bring their picture as a data URL and need no key.
 */
import { entryOf } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";
import type { WorkshopSources } from "../../hosting/contract.ts";
import type { MapFacts } from "../../sources/contract.ts";
import {
  type InterfaceRecord,
  InterfaceSource,
  MapSource,
  PictureKeys,
  type RoleDescription,
  RoleSource,
  type SkillRecord,
  SkillSource,
} from "../../sources/sources.ts";

export type RefType = "ui" | "map" | "action" | "character" | "custom";

/** A work of another workshop as the prompts describe it … */
interface Work {
  readonly refType: RefType;
  readonly id: string;
  readonly name: string;
  readonly updatedAt: string;
  /**
   * Facts that differ from workshop to workshop, such as effects or props. They are unknown here,
   * so readers have to check their type.
   */
  readonly [member: string]: unknown;
}

/** … and as the page lists it. */
export interface CrossRefItem extends Work {
  readonly previewUrl: string;
}

/**
 * The path on disk stays beside `meta`, not in it, because the catalogue answers with `meta`
 * alone.
 */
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

/**
 * Labels by screen type. A type without a row is not an error; interfaceWork then goes on to the
 * layout name.
 */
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

/** The account's works of the other workshops that a sound or a piece can be made for. */
export class References {
  readonly #sources: (owner: string) => WorkshopSources;
  /** The pictures that the page may see. */
  readonly crossRefAssets = new PictureKeys();
  /** By type and id, as of the last listing. */
  #crossRefIndex: ReadonlyMap<string, CrossRefEntry> = new Map();
  readonly #interfaces = new InterfaceSource();
  readonly #maps = new MapSource();
  readonly #skills = new SkillSource();
  readonly #roles = new RoleSource();

  constructor(sources: (owner: string) => WorkshopSources) {
    this.#sources = sources;
  }

  /**
   * Index and picture keys are dropped together, so no entry is left with an address whose key is
   * gone.
   */
  clear(): void {
    this.#crossRefIndex = new Map();
    this.crossRefAssets.clear();
  }

  /** The entries of the last listing, or of a new one when that lacks any of them. */
  async find(
    owner: string,
    works: readonly { readonly refType: string; readonly id: string }[],
  ): Promise<readonly (CrossRefEntry | undefined)[]> {
    // Must be built like the keys in listCrossRefCatalog, or each lookup would miss and list
    // again.
    const keys = works.map(({ refType, id }) => `${refType}:${id}`);
    // One missing key is enough to list everything again. What is still missing afterwards comes
    // back as undefined in its own place, so the answer keeps the order and length of `works`.
    if (keys.some((key) => !this.#crossRefIndex.has(key))) await this.listCrossRefCatalog(owner);
    return keys.map((key) => this.#crossRefIndex.get(key));
  }

  async listCrossRefCatalog(owner: string): Promise<CrossRefCatalog> {
    const sources = this.#sources(owner);
    const { uiRoot, mapRoot, devMapTemplatesDir, actionRoot, characters } = sources;
    // A workshop that is not connected has no folder. The rest are the folders that a picture is
    // checked against when it is registered.
    const folders = [uiRoot, mapRoot, devMapTemplatesDir, actionRoot, characters].filter(
      (folder) => folder !== undefined,
    );
    const [interfaces, maps, skills, roles] = await Promise.all([
      this.#interfaces.list(sources),
      this.#maps.list(sources),
      this.#skills.list(sources),
      this.#roles.list(sources),
    ]);
    // Takes `picture` off the record before it is described, so the path does not get into `meta`.
    // The page gets the registered address instead.
    const entries = <T extends { readonly picture: string | undefined }>(
      records: readonly T[],
      describe: (record: Omit<T, "picture">) => Work,
    ): Promise<readonly CrossRefEntry[]> =>
      Promise.all(
        records.map(async ({ picture, ...record }) => {
          const previewUrl = await this.registerCrossRefAsset(picture, folders);
          return { meta: { ...describe(record), previewUrl }, diskImg: picture };
        }),
      );
    const [ui, map, people] = await Promise.all([
      entries(interfaces, interfaceWork),
      entries(maps, mapWork),
      entries(roles, roleWork),
    ]);
    const action = skills.map(skillEntry);
    const all = [...ui, ...map, ...action, ...people];
    // Set in one step after all reading is done, so a lookup in the meantime still finds the
    // complete former listing. Of two entries with the same key the later one stays.
    this.#crossRefIndex = new Map(all.map((entry) => [`${entry.meta.refType}:${entry.meta.id}`, entry]));
    const items = (entries: readonly CrossRefEntry[]) => entries.map(({ meta }) => meta);
    // `connected` tells whether a folder is set, not whether works were found, so a connected
    // workshop may have an empty list.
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

  /** Answers the address under which the page gets a picture; empty when it is none, or lies elsewhere. */
  async registerCrossRefAsset(file: string | undefined, folders: readonly string[]): Promise<string> {
    const key = await this.crossRefAssets.add(file, folders);
    return key ? `/api/cross-ref/asset/${key}` : "";
  }
}

/**
 * The label is the first that exists: the known name, the layout's name, the raw type, then a
 * general word. "shop" gives "商城 / 坊市".
 */
const interfaceWork = ({ layoutName, ...project }: Omit<InterfaceRecord, "picture">): Work => ({
  ...project,
  refType: "ui",
  screenTypeLabel: entryOf(SCREENS, project.screenType) || layoutName || project.screenType || "UI 界面",
  description: cut(project.description, 160),
});

/**
 * Picks the facts one by one, so a new member of MapFacts reaches neither page nor prompts until
 * it is added here. The long texts are cut.
 */
const mapWork = (map: MapFacts): Work => ({
  refType: "map",
  id: map.id,
  name: map.name,
  artStyle: map.artStyle,
  artStyleLabel: map.artStyleLabel,
  projection: map.projection,
  mapMode: map.mapMode,
  stylePrompt: cut(map.stylePrompt, 180),
  description: cut(map.description, 180),
  props: map.props,
  updatedAt: map.updatedAt,
});

/**
 * The first action is the default, and "attack" is used for a role without actions. The fixed
 * members follow the spread because they have to overwrite the role's own.
 */
const roleWork = ({ id, ...role }: Omit<RoleDescription, "picture">): Work => ({
  ...role,
  refType: "character",
  id: `role-${id}`,
  source: "角色工坊",
  actionName: role.actions[0] ?? "attack",
});

/**
 * Cards and drafts share the type "action", so the prefix of the id keeps a card and a draft with
 * the same number apart in the index. Only a card's image data URL becomes its preview; other
 * values are left out.
 */
function skillEntry({ kind, preview, ...skill }: SkillRecord): CrossRefEntry {
  const isCard = kind === "card";
  const previewData = isCard && preview.startsWith("data:image/") ? preview : "";
  const meta: CrossRefItem = {
    ...skill,
    refType: "action",
    id: `${isCard ? "skill" : "draft"}-${skill.id}`,
    name: skill.name || (isCard ? "动作技能" : "动作草稿"),
    source: isCard ? "动作技能库" : "动作工程草稿",
    previewUrl: previewData,
  };
  return { meta, previewData };
}
