import { existsSync } from "node:fs";
import { rename } from "node:fs/promises";
import path from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { accountKey } from "../../common/sha256.ts";
import { openWorkshops } from "../testing/workshops.ts";
import type { Catalog } from "./catalog.ts";
import { WorkshopFolders } from "./sources.ts";

let client: Awaited<ReturnType<typeof openWorkshops>>;
beforeEach(async () => void (client = await openWorkshops()));
afterEach(() => client.close());

const key = accountKey("a");
const folders = (enabled: readonly string[], development = false) => {
  const { hosts, storage, folder } = client;
  const catalog = { systems: enabled.map((id) => ({ id, enabled: true })) } as unknown as Catalog;
  return new WorkshopFolders({ catalog, hosts, storage, app: folder, development, libraryRoot: "/library" });
};

test("a workshop that moves is found in its new folder at once, with a host or without", () => {
  const { folder, ui, settings, hosts } = client;
  const { audioHostSources, uiHostSources } = folders(["skeleton"]);
  ui.storage = path.resolve("/new/ui");
  settings.change({ systemRoots: { action: path.resolve("/new/action") } });
  delete hosts.table.map;
  delete hosts.table.audio;
  const sources = audioHostSources("a");
  expect([sources.uiRoot, sources.actionRoot, sources.mapRoot, sources.characters]).toEqual(
    [
      `/new/ui/${key}`,
      `/new/action/${key}`,
      `${folder}/地图工坊/${key}`,
      `${folder}/template/${key}/jobs`,
    ].map((place) => path.resolve(place)),
  );
  expect(uiHostSources("a").mapRoot).toBeUndefined(); // only a host knows how it lays out its maps
});

test("what users can't open yet gives nothing to others, except templates in development", () => {
  const { folder, hosts } = client;
  delete hosts.table.audio;
  expect(folders([]).actionHostSources("a")).toEqual({
    characters: undefined,
    templates: undefined,
    devTemplates: undefined,
    includeAllTemplates: false,
    audioLibraryRoot: "/library",
  });
  const { templates, devTemplates, characters } = folders([], true).actionHostSources("a");
  expect([templates, devTemplates, characters]).toEqual([
    path.join(folder, "template", key, "templates"),
    path.join(folder, "../模板/角色模板库/templates"),
    undefined,
  ]);
});

test("the folder of a workshop that was never opened is made for others, but none that was renamed while it is open", async () => {
  const { audio } = client;
  Object.assign(audio, { catalogDir: () => "", ensureBuiltinShowcase: async () => {} });
  const read = folders([]).uiHostSources("a").ensureAudioShowcase ?? expect.fail();
  await read();
  expect(existsSync(audio.userRoot("a"))).toBe(true);
  await audio.start("a");
  await rename(audio.storage, `${audio.storage} (2)`);
  await read();
  expect(existsSync(audio.storage)).toBe(false);
});
