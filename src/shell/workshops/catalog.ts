import { readFile } from "node:fs/promises";
import path from "node:path";
import type { WorkshopEntry } from "../contract.ts";

/** The shipped list of workshops. */
export interface Catalog {
  /** "local" for a local test build. */
  readonly profile: string;
  readonly systems: readonly WorkshopEntry[];
}

export async function readCatalog(app: string): Promise<Catalog> {
  const file = await readFile(path.join(app, "system-catalog.json"), "utf8");
  const { profile, systems } = JSON.parse(file) as Partial<Catalog>; // shipped with the client, as it is
  return { profile: profile ?? "release", systems: systems ?? [] };
}

export const enabledSystemIds = (catalog: Catalog): string[] =>
  catalog.systems.filter(({ enabled }) => enabled).map(({ id }) => id);

/** The workshop, listed or refused. */
export function listedSystem(catalog: Catalog, id: string | undefined): WorkshopEntry {
  const entry = catalog.systems.find((each) => each.id === id);
  if (!entry) throw new Error("系统不存在");
  return entry;
}

/** The workshop, open to users or refused. */
export function usableSystem(catalog: Catalog, id: string | undefined): WorkshopEntry {
  const entry = listedSystem(catalog, id);
  if (!entry.enabled) throw new Error(`${entry.name}：系统未开放`);
  return entry;
}
