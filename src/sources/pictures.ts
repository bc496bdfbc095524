import path from "node:path";
import { fileExists } from "../common/file-exists.ts";
import { isInside } from "../common/ordinary-path.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { sha256 } from "../common/sha256.ts";

/** Ids of other workshops that go into paths. */
export const isCrossId = (id: string): boolean => /^(?!\.{1,2}$)[\w.-]{1,120}$/.test(id);

const PICTURE = /\.(png|webp|jpe?g)$/i;
export const isPicture = (name: string): boolean => PICTURE.test(name);

/** Pictures of other workshops that the page may see, under short keys instead of their paths. */
export class ReferenceImages {
  readonly #files = new Map<string, string>();

  /** Answers the address under which the page gets the picture; empty when it is none, or lies elsewhere. */
  async registerCrossRefAsset(file: string | undefined, roots: readonly string[]): Promise<string> {
    if (!file || !isPicture(file)) return "";
    const place = path.resolve(file);
    if (!roots.some((root) => isInside(path.resolve(root), place)) || !(await fileExists(place))) return "";
    const key = sha256(place).slice(0, 24);
    this.#files.set(key, place);
    return `/api/cross-ref/asset/${key}`;
  }

  find(key: string): string | undefined {
    return this.#files.get(key);
  }

  clear(): void {
    this.#files.clear();
  }
}

export async function firstExisting(files: readonly string[]): Promise<string | undefined> {
  for (const file of files) if (await fileExists(file)) return file;
  return undefined;
}

/** The parts of an address that a project keeps of a picture: without its query, decoded, with safe parts only. */
function placeIn(folder: string, ...parts: readonly string[]): string | undefined {
  try {
    const names = parts.map((part) => decodeURIComponent(part).replaceAll("\\", "/").replace(/^\/+/, ""));
    return names.every((name) => isRelativeName(name)) ? path.join(folder, ...names) : undefined;
  } catch {
    return undefined; // it does not decode
  }
}

const cleaned = (url: string): string => (url.split("?")[0] ?? "").trim();

const existing = async (...files: readonly (string | undefined)[]): Promise<string | undefined> =>
  firstExisting(files.filter((file) => file !== undefined));

export async function resolveUiDiskImage(url: string, uiRoot: string): Promise<string | undefined> {
  const [, id = "", name = ""] = /^\/api\/ui-assets\/([^/]+)\/(.+)$/.exec(cleaned(url)) ?? [];
  return name && isCrossId(decoded(id))
    ? existing(placeIn(path.join(uiRoot, "assets"), id, name))
    : undefined;
}

export interface MapPlaces {
  readonly mapRoot: string;
  readonly devMapTemplatesDir: string | undefined;
  readonly mapId: string;
}

export const templateFolders = ({ mapRoot, devMapTemplatesDir }: MapPlaces): readonly string[] => [
  ...(devMapTemplatesDir ? [devMapTemplatesDir] : []),
  path.join(mapRoot, "server-templates"),
];

export async function resolveMapDiskImage(url: string, places: MapPlaces): Promise<string | undefined> {
  const address = cleaned(url);
  if (!address) return undefined;
  const assets = path.join(places.mapRoot, "assets");
  const [, mapId = "", mapFile = ""] = /^(?:\/api)?\/assets\/([^/]+)\/(.+)$/.exec(address) ?? [];
  const [, template = "", file = ""] = /^\/api\/templates\/([^/]+)\/assets\/(.+)$/.exec(address) ?? [];
  return existing(
    mapFile && isCrossId(decoded(mapId)) ? placeIn(assets, mapId, mapFile) : undefined,
    ...(file && isCrossId(decoded(template))
      ? templateFolders(places).map((folder) => placeIn(folder, template, file))
      : []),
    !address.startsWith("http") && isCrossId(places.mapId)
      ? relativeIn(path.join(assets, places.mapId), address)
      : undefined,
  );
}

function relativeIn(folder: string, address: string): string | undefined {
  const name = address.replaceAll("\\", "/").split("/").filter(Boolean).join("/");
  return isRelativeName(name) ? path.join(folder, name) : undefined;
}

function decoded(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return "";
  }
}
