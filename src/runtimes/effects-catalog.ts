import { lstat, readFile } from "node:fs/promises";
import path from "node:path";
import { ensureFolder } from "../common/ensure-folder.ts";
import { missingIs } from "../common/error-message.ts";
import { fieldsOf } from "../common/fields.ts";
import { ordinary } from "../common/ordinary-path.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { saveFile } from "../common/save.ts";
import { isSha256, sha256 } from "../common/sha256.ts";
import { Flights } from "../common/single-flight.ts";
import { uuid } from "../common/uuid.ts";
import type { CatalogEffect, CatalogFile, EffectsCatalog, EffectsHostOptions } from "../hosting/contract.ts";

const LARGEST_FILE = 128 * 1024 * 1024;
const linked = "共享图集缓存路径无效";

export interface CatalogOptions extends Pick<
  EffectsHostOptions,
  "api" | "downloadCatalog" | "authorizeLocal"
> {
  /** The account's folder of the effects workshop. */
  readonly userDirectory: (owner: string) => string;
  /** Effects that only this machine has, put in front of the shared ones. */
  readonly localEffects?: () => Promise<readonly LocalEffect[]>;
}

export interface LocalEffect {
  readonly entry: CatalogEffect;
  readonly folder: string;
}

/** The shared effects catalogue. A file is handed out only when it has the size and digest that the catalogue registers,
 * and is kept for its account where the effects runtime looks for it too. */
export class SharedEffects {
  readonly #options: CatalogOptions;
  readonly #reads = new Flights<string, EffectsCatalog>();
  readonly #files = new Flights<string, Buffer>();
  #last: { readonly owner: string; readonly catalog: EffectsCatalog } | undefined;
  #localFolders = new Map<string, string>();

  constructor(options: CatalogOptions) {
    this.#options = options;
  }

  /** Asks the account server anew; the last good answer stays in use for files. */
  async read(owner: string): Promise<EffectsCatalog> {
    const { authorizeLocal } = this.#options;
    await authorizeLocal(owner);
    return this.#reads.share(owner, async () => {
      const catalog = await this.#addLocal(await this.#fetch());
      await authorizeLocal(owner);
      this.#last = { owner, catalog };
      return catalog;
    });
  }

  async #fetch(): Promise<EffectsCatalog> {
    const { api } = this.#options;
    const endpoint = "/api/v1/systems/effects/catalog";
    const withShaders = await Promise.resolve(api(`${endpoint}?shader=1`)).catch(() => undefined);
    if (fieldsOf(withShaders).storage === "atlas-only-v1") return withShaders as EffectsCatalog;
    return (await api(endpoint)) as EffectsCatalog; // passed on as the server sent it
  }

  async #addLocal(catalog: EffectsCatalog): Promise<EffectsCatalog> {
    if (!this.#options.localEffects || !Array.isArray(fieldsOf(catalog).effects)) return catalog;
    const shared = new Set(catalog.effects.map((effect) => effect.id));
    const added = (await this.#options.localEffects()).filter(({ entry }) => !shared.has(entry.id));
    this.#localFolders = new Map(added.map(({ entry, folder }) => [entry.id, folder]));
    return { ...catalog, effects: [...added.map(({ entry }) => entry), ...catalog.effects] };
  }

  async bytes(owner: string, file: { readonly id: unknown; readonly path: unknown }): Promise<Buffer> {
    const { authorizeLocal, userDirectory } = this.#options;
    await authorizeLocal(owner);
    const { id, path: name } = file;
    if (!owner || typeof id !== "string" || !uuid.test(id) || !isRelativeName(name, ASSET))
      throw new Error("素材地址无效");
    const catalog = this.#last?.owner === owner ? this.#last.catalog : await this.read(owner);
    const effect = catalog.effects.find((entry) => entry.id === id && !entry.deleted && !entry.archived);
    const registered = [...(effect?.files ?? []), ...(effect?.previewFiles ?? [])].find(
      (entry) => entry.path === name,
    );
    if (!effect || !registered || !isRegistered(registered)) throw new Error("素材未在共享库登记");

    const assets = path.resolve(userDirectory(owner), "data/cloud-catalog/assets");
    const place = path.join(assets, revisionOf(effect), id, name);
    const bytes = await this.#files.share(place, async () => {
      const cached = await readCached(place, registered);
      if (cached) return cached;
      const fetched = await this.#obtain(owner, id, registered);
      if (!fits(fetched, registered)) throw new Error("共享图集摘要不符");
      await authorizeLocal(owner);
      await ensureFolder(path.dirname(place));
      await ordinary(path.dirname(place), linked);
      await saveFile(place, fetched);
      return fetched;
    });
    await authorizeLocal(owner);
    return bytes;
  }

  async #obtain(owner: string, id: string, { path: name, bytes }: CatalogFile): Promise<Buffer> {
    const folder = this.#localFolders.get(id);
    // The name has been checked, so it stays below the folder.
    if (folder) return readFile(path.join(folder, name === "catalog-poster.png" ? "poster.png" : name));
    const parts = name.split("/").map(encodeURIComponent).join("/");
    return this.#options.downloadCatalog(
      `/api/v1/systems/effects/catalog/${id}/assets/${parts}`,
      bytes,
      owner,
    );
  }
}

const ASSET = { plain: true, exactEnds: true, devices: "all" } as const;

const isRegistered = ({ bytes, sha256: digest }: CatalogFile): boolean =>
  Number.isSafeInteger(bytes) && bytes >= 1 && bytes <= LARGEST_FILE && isSha256(digest);

const fits = (bytes: Buffer, registered: CatalogFile): boolean =>
  bytes.length === registered.bytes && sha256(bytes) === registered.sha256;

/** Names the folder of an effect's files; the effects runtime computes the same from the same entry. */
const revisionOf = ({ files, previewFiles, catalogPreview }: CatalogEffect): string =>
  sha256(JSON.stringify([files, previewFiles ?? [], catalogPreview?.key]));

async function readCached(place: string, registered: CatalogFile): Promise<Buffer | undefined> {
  const found = await lstat(place).catch(missingIs(undefined));
  if (!found) return undefined;
  const real = await ordinary(place, linked);
  if (!found.isFile()) throw new Error(linked);
  if (found.size !== registered.bytes) return undefined;
  const bytes = await readFile(real);
  return fits(bytes, registered) ? bytes : undefined;
}
