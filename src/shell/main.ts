import { writeFile } from "node:fs/promises";
import path from "node:path";
import { background } from "../common/background.ts";
import { Lifetime } from "../common/lifetime.ts";
import type { ClientPages } from "../update/contract.ts";
import type { ClientStart } from "./entry.ts";
import { shellAction } from "./hall/hall-requests.ts";
import { openAgents } from "./open-agents.ts";
import { dataFolder, openGround } from "./open-ground.ts";
import { openTasks } from "./open-tasks.ts";
import { openWindow } from "./open-window.ts";
import { openWorkshops } from "./open-workshops.ts";
import { startTimers } from "./timers.ts";
import type { createHosts } from "./workshops/create-hosts.ts";
import { reportStop, WorkshopHosts } from "./workshops/hosts.ts";

/** Tests bring workshops and an account server of their own. */
export interface MainOptions extends ClientStart {
  readonly createHosts?: typeof createHosts;
  readonly accountOrigin?: string;
}

const SHIPPED_PAGES: ClientPages = { workshops: new Map(), refresh: async () => {} };

/** Builds the client, part by part, and brings it up. A failure ends it with a note in the data folder. */
export async function main(start: MainOptions): Promise<void> {
  const hosts = new WorkshopHosts();
  const life = new Lifetime();
  try {
    await open(start, hosts, life);
  } catch (error) {
    console.error(error);
    life[Symbol.dispose]();
    const text = error instanceof Error ? (error.stack ?? error.message) : String(error);
    await dataFolder(start.paths, start.app)
      .then((data) => writeFile(path.join(data, "template-startup-error.txt"), text))
      .catch((failure: unknown) => console.error("No note could be left:", failure));
    await hosts.stopSystems().catch(reportStop);
    await start.app.exit(1);
  }
}

async function open(start: MainOptions, hosts: WorkshopHosts, life: Lifetime): Promise<void> {
  const { app, updater, pages = SHIPPED_PAGES } = start;
  const ground = await openGround(start, hosts, life);
  const agents = openAgents(ground);
  const tasks = openTasks(ground, agents);
  const { storage, workshops } = openWorkshops(ground, agents, tasks, pages, start.createHosts);
  const window = openWindow(ground, tasks);
  app.beforeQuit(() => life[Symbol.dispose]());

  const { paths, desktop, state, settings, views, hall, edits, session, selfCheck } = ground;
  if (updater) updater.onState = (update) => hall.tell("update", update);
  const openHall = hall.open({
    desktop,
    file: path.join(app.paths.app, "shell/hall/template-shell.html"),
    newer: pages.hall,
    answer: shellAction({
      ...agents,
      state,
      settings,
      views,
      edits,
      workshops,
      storage,
      closeFlow: window.closeFlow,
      setCloseToTray: window.setCloseToTray,
      taskTrayBounds: () => tasks.tray.taskTrayBounds(),
      tasks: tasks.answers,
      anyBusy: () => hosts.anyBusy(),
      updater,
      refreshPages: () => pages.refresh(),
      installsUpdates: app.isPackaged && !paths.smoke,
      signOut: () => session.signOut(),
      quit: () => background("Quit", app.quit()),
    }),
    arrange(view) {
      view.setVisible(session.login.open ? "behind" : true);
      window.setOverlay(false); // a page that comes anew has no dialog open
    },
  });
  const openLogin = session.login.show();
  const connected = session.connect(); // after them, since nobody sees its page
  connected.catch(() => {}); // awaited below
  await Promise.all([openHall, openLogin]);
  if (!paths.smoke) background("Tray icon", window.appTray.ensureAppTray());
  await start.hotReady?.();
  await connected;
  if (selfCheck) return selfCheck.smoke({ ...ground, agent: agents.localCodex, updater });
  life.defer(session.keepInSync());
  life.defer(
    startTimers({
      signedIn: () => state.owner !== undefined,
      refreshTasks: () => tasks.snapshots.refreshTaskTray(),
      refreshPages: () => pages.refresh(),
      updater,
    }),
  );
}
