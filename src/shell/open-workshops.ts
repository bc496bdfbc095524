import { writeFile } from "node:fs/promises";
import path from "node:path";
import { background } from "../common/background.ts";
import { removeLeftScripts } from "../hosting/script-folder.ts";
import type { TaskCoordinator } from "../tasks/tasks.ts";
import type { ClientPages } from "../update/contract.ts";
import type { Agents } from "./open-agents.ts";
import type { Ground } from "./open-ground.ts";
import { usableSystem } from "./workshops/catalog.ts";
import { createHosts } from "./workshops/create-hosts.ts";
import { pickGodot } from "./workshops/godot.ts";
import { HostOptionsOf, libraryRoot } from "./workshops/host-options.ts";
import { reportStop, type SystemId } from "./workshops/hosts.ts";
import { WorkshopFolders } from "./workshops/sources.ts";
import { StorageFolders } from "./workshops/storage-folders.ts";
import { Workshops } from "./workshops/workshops.ts";

/** Makes the workshops' hosts, and opens and closes the workshops. */
export function openWorkshops(
  ground: Ground,
  { localCodex, pythonEnv, pythonReports }: Agents,
  tasks: TaskCoordinator,
  pages: ClientPages,
  create = createHosts,
): { readonly storage: StorageFolders; readonly workshops: Workshops } {
  const { app, paths, data, settings, catalog, desktop, hosts, state, views, edits, session } = ground;
  const { smoke, development } = paths;
  const { account } = session;
  const storage = new StorageFolders({
    catalog,
    settings,
    folders: paths,
    hosts,
    views,
    edits,
    state,
    desktop,
    anyBusy: () => hosts.anyBusy(),
    verifyInference: (owner) => account.verifyInference(owner),
  });

  /** A workshop's process has ended on its own. */
  const exited = (id: SystemId, message: string) => {
    const line = `${new Date().toISOString()} [${id}] ${message}\n`;
    background("Exit log", writeFile(path.join(data, "last-system-exit.log"), line));
    views.closeSystemView(id);
    if (state.live.selectedSystem === id) state.set({ selectedSystem: null, ready: false, error: message });
    state.notify();
    tasks.changed();
  };
  const shipped = {
    app: app.paths.app,
    resources: path.join(path.dirname(app.paths.executable), "resources"),
    isPackaged: app.isPackaged,
  };
  const options = new HostOptionsOf({
    ...shipped,
    smoke,
    data,
    developmentRuntime: paths.developmentRuntime,
    hosts,
    settings,
    storage,
    views,
    folders: new WorkshopFolders({
      catalog,
      hosts,
      storage,
      app: app.paths.app,
      development,
      libraryRoot: libraryRoot(shipped),
    }),
    account,
    localCodex,
    pages: pages.workshops,
    tasks,
    pickGodot: (owner) =>
      pickGodot(desktop, async () => {
        await account.verifyInference(owner);
        usableSystem(catalog, "effects");
      }),
    progress: (message) => state.update({ message }),
    exited,
  });
  background("Left scripts", removeLeftScripts());
  Object.assign(hosts.table, create(new Set(catalog.systems.map(({ id }) => id)), options));
  app.beforeQuit(async () => {
    views.clearPage(); // an entry may be waiting for a page that doesn't come
    await hosts.entering?.catch(() => {});
    await hosts.stopSystems().catch(reportStop);
  });

  const workshops = new Workshops({
    smoke,
    catalog,
    hosts,
    views,
    edits,
    storage,
    state,
    verifiedUser: () => account.verifiedUser(),
    python: smoke
      ? undefined
      : {
          get state() {
            return pythonEnv.state;
          },
          check: () => pythonEnv.check(),
          show: (status) => pythonReports.pushEnvState(status, { autoOpen: false }),
        },
    pages: pages.workshops,
    keepTaskTrayOnTop: () => tasks.tray.keepTaskTrayOnTop(),
    taskTrayBounds: () => tasks.tray.taskTrayBounds(),
    tasksChanged: tasks.changed,
  });
  return { storage, workshops };
}
