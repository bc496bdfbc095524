import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import {
  Antigravity,
  AntigravityInstaller,
  Codex,
  LocalCodex,
  PythonEnvInstaller,
} from "../agents/agents.ts";
import { background } from "../common/background.ts";
import { accountOrigin } from "../common/servers.ts";
import { singleFlight } from "../common/single-flight.ts";
import { removeLeftScripts } from "../hosting/script-folder.ts";
import { TUTORIAL_DIR } from "../hosting/tutorial-file.ts";
import { ClientPage, WHOLE_WINDOW } from "../platform/platform.ts";
import type { App } from "../platform/contract.ts";
import type { TaskContext } from "../tasks/contract.ts";
import { TaskCoordinator } from "../tasks/tasks.ts";
import type { ClientPages } from "../update/contract.ts";
import { Session } from "./account/session.ts";
import type { ClientPaths } from "./client-paths.ts";
import type { HallMessages } from "./contract.ts";
import type { ClientStart } from "./entry.ts";
import { ClientState } from "./hall/client-state.ts";
import { shellAction } from "./hall/hall-requests.ts";
import { PythonReports } from "./hall/python-reports.ts";

import { Settings } from "./settings.ts";
import { startTimers } from "./timers.ts";
import { AppTray } from "./window/app-tray.ts";
import { CloseFlow } from "./window/close-flow.ts";
import { LoginWindow } from "./window/login-window.ts";
import { enabledSystemIds, readCatalog, usableSystem } from "./workshops/catalog.ts";
import { createHosts } from "./workshops/create-hosts.ts";
import { pickGodot } from "./workshops/godot.ts";
import { HostOptionsOf, libraryRoot } from "./workshops/host-options.ts";
import { reportStop, WorkshopHosts, type SystemId } from "./workshops/hosts.ts";
import { WorkshopFolders } from "./workshops/sources.ts";
import { StorageFolders } from "./workshops/storage-folders.ts";
import { PAGE_LOST, SystemViews } from "./workshops/system-views.ts";
import { Workshops } from "./workshops/workshops.ts";

/** Tests bring workshops and an account server of their own. */
export interface MainOptions extends ClientStart {
  readonly createHosts?: typeof createHosts;
  readonly accountOrigin?: string;
}

const SHIPPED_PAGES: ClientPages = { workshops: new Map(), refresh: async () => {} };

/** Builds the client, part by part, and brings it up. A failure ends it with a note in the data folder. */
export async function main(start: MainOptions): Promise<void> {
  const hosts = new WorkshopHosts();
  try {
    await open(start, hosts);
  } catch (error) {
    console.error(error);
    const text = error instanceof Error ? (error.stack ?? error.message) : String(error);
    await dataFolder(start.paths, start.app)
      .then((data) => writeFile(path.join(data, "template-startup-error.txt"), text))
      .catch((failure: unknown) => console.error("No note could be left:", failure));
    await hosts.stopSystems().catch(reportStop);
    await start.app.exit(1);
  }
}

async function open(start: MainOptions, hosts: WorkshopHosts): Promise<void> {
  const { app, paths, updater, pages = SHIPPED_PAGES } = start;
  const { smoke, development } = paths;
  const appFolder = app.paths.app;
  const resources = path.join(path.dirname(app.paths.executable), "resources");

  // What the client knows before it shows anything
  const data = await dataFolder(paths, app);
  const settings = await Settings.open(data);
  const { templateRoot, systemRoots } = settings.values;
  for (const folder of [templateRoot, ...Object.values(systemRoots)])
    if (folder) paths.assertDirectory(folder);
  const selfCheck = smoke
    ? await (await import("./self-check/self-check.ts")).SelfCheck.open(app)
    : undefined;
  const catalog = await readCatalog(appFolder);

  const desktop = await start.openDesktop({
    title: "Tovik工坊",
    icon: path.join(appFolder, "icon.png"),
    background: "#101720",
    profile: paths.profile,
    downloads: app.paths.downloads,
    shape: LoginWindow.shape,
  });

  // The client's state, and the pages that show it
  let hall: ClientPage | undefined;
  const tell = <Name extends keyof HallMessages>(name: Name, value: HallMessages[Name]) =>
    hall?.view?.push(name, value);
  const state = new ClientState({
    rest: () => ({
      closeToTray: settings.values.closeToTray,
      systems: catalog.systems,
      openSystems: views.openSystems,
      codex: localCodex.state,
      version: app.version,
      profile: catalog.profile,
      development,
    }),
    push: (hallState) => tell("state", hallState),
  });
  const views = new SystemViews({
    desktop,
    enabledSystemIds: enabledSystemIds(catalog),
    ready: () => state.live.ready,
    focusHall: () => hall?.view?.focus(),
    crashed: (shown) => (shown ? state.update({ ready: false, error: PAGE_LOST }) : state.notify()),
  });

  const anyBusy = async () => workshops.entering !== undefined || (await hosts.anyBusy());
  /** For those who only watch: they share an answer, and a host that can't tell counts as idle. */
  const looksBusy = singleFlight(() => anyBusy().catch(() => false));

  // The account and its session
  const quitting = { now: false };
  const session = new Session({
    desktop,
    app,
    state,
    origin: selfCheck?.accountOrigin ?? start.accountOrigin ?? accountOrigin,
    deviceId: settings.values.deviceId,
    smoke,
    quitting: () => quitting.now,
    entering: () => workshops.entering !== undefined,
    signedIn({ id }) {
      appTray.update();
      background("Task tray", taskTray.ensureTaskTray());
      taskTray.taskTrayBounds();
      tasksChanged();
      background("Agent", localCodex.refresh(id));
      if (!smoke) background("Python environment", pythonReports.checkAfterSignIn(id));
    },
    confirmed: () => views.syncWorkshopTutorialSystems(),
    ending() {
      background("Power-off", tasks.cancelPowerOff());
      pythonReports.forget();
      pythonEnv.cancel();
      views.overlayOpen = false;
    },
    async stopWork() {
      views.clearPage();
      try {
        await hosts.stopSystems();
      } finally {
        localCodex.close();
        taskTray.taskTrayBounds();
        tasksChanged();
        appTray.update();
      }
    },
    coverHall(covered) {
      hall?.view?.setVisible(!covered);
      if (!covered) hall?.view?.focus();
    },
  });
  const { account } = session;

  // The user's agent and the tools that the client installs
  const localCodex = new LocalCodex(
    path.join(data, "codex-connection"),
    selfCheck?.agents ?? {
      codex: (directory, event) =>
        new Codex(directory, event, { onRequest: (request) => hosts.table.effects?.event(request) ?? false }),
      antigravity: (directory, event) => new Antigravity(directory, event),
    },
    { onEvent: (event) => hosts.event(event), onState: () => state.notify() },
  );
  const antigravity = new AntigravityInstaller({ onState: (status) => tell("antigravity", status) });
  const pythonEnv = new PythonEnvInstaller({
    dataDir: data,
    getSavedPath: () => settings.values.pythonPath ?? "",
    onState: (status) => pythonReports.push(status),
  });
  const pythonReports = new PythonReports({
    installer: pythonEnv,
    settings,
    state,
    push: (report) => tell("pythonEnv", report),
    usePython: (executable) => hosts.usePython(executable),
  });

  // Tasks of all workshops, and the power-off after the last one
  const taskContext = (): TaskContext => {
    const { skeleton, effects, audio, map, ui } = hosts.table;
    return {
      host: skeleton,
      effectsHost: effects,
      audioHost: audio,
      mapHost: map,
      uiHost: ui,
      owner: state.owner,
      checkSession: (owner) => account.verifyMemory(owner),
    };
  };
  const tasks = new TaskCoordinator({
    desktop,
    app: appFolder,
    smoke,
    context: taskContext,
    busy: looksBusy,
    covered: () => views.overlayOpen,
    hall: { tell },
    operated: (system) => views.syncBackgroundSystemView(system),
    async stopWork() {
      await hosts.stopSystems().catch(reportStop);
      localCodex.close();
    },
    quit: () => quit(),
  });
  tasks.on("powerOff", () => appTray.update());
  tasks.on("countdown", () => closeFlow.restoreMainWindow());
  const taskTray = tasks.tray;
  const tasksChanged = tasks.changed;

  // The workshops
  const storage = new StorageFolders({
    catalog,
    settings,
    folders: paths,
    hosts,
    views,
    state,
    desktop,
    anyBusy,
    verifyInference: (owner) => account.verifyInference(owner),
  });
  const shipped = { app: appFolder, resources, isPackaged: app.isPackaged };
  const listed = new Set(catalog.systems.map(({ id }) => id));
  const options = new HostOptionsOf({
    ...shipped,
    smoke,
    data,
    developmentRuntime: paths.developmentRuntime,
    hosts,
    settings,
    storage,
    folders: new WorkshopFolders({
      catalog,
      hosts,
      storage,
      app: appFolder,
      development,
      libraryRoot: libraryRoot(shipped),
    }),
    account,
    localCodex,
    pages: pages.workshops,
    taskContext,
    tasksChanged,
    pickGodot: (owner) =>
      pickGodot(desktop, async () => {
        await account.verifyInference(owner);
        usableSystem(catalog, "effects");
      }),
    progress: (message) => state.update({ message }),
    exited: (id, message) => exited(id, message),
  });
  background("Left scripts", removeLeftScripts());
  Object.assign(hosts.table, (start.createHosts ?? createHosts)(listed, options));
  const workshops = new Workshops({
    smoke,
    catalog,
    hosts,
    views,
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
          show: (status) => pythonReports.push(status, { autoOpen: false }),
        },
    pages: pages.workshops,
    keepTaskTrayOnTop: () => taskTray.keepTaskTrayOnTop(),
    taskTrayBounds: () => taskTray.taskTrayBounds(),
    tasksChanged,
  });
  /** A workshop's process has ended on its own. */
  const exited = (id: SystemId, message: string) => {
    const line = `${new Date().toISOString()} [${id}] ${message}\n`;
    background("Exit log", writeFile(path.join(data, "last-system-exit.log"), line));
    views.closeSystemView(id);
    if (state.live.selectedSystem === id) state.set({ selectedSystem: null, ready: false, error: message });
    state.notify();
    if (id === "skeleton") hosts.table.skeleton?.stop().catch(reportStop);
    tasksChanged();
  };

  // The window, its tray icon and the end
  const quit = () => background("Quit", app.quit());
  const setOverlay = (open: boolean) => {
    views.overlayOpen = open;
    taskTray.taskTrayBounds();
  };
  const setCloseToTray = (closeToTray: boolean) => {
    settings.change({ closeToTray });
    appTray.update();
    state.notify();
  };
  const layOut = () => {
    views.layOut();
    taskTray.taskTrayBounds();
  };
  const closeFlow = new CloseFlow({
    desktop,
    closeToTray: () => settings.values.closeToTray,
    setCloseToTray,
    busy: looksBusy,
    signingIn: () => smoke || session.login.open,
    setOverlay,
    showWorkshop() {
      views.showCurrent();
      layOut();
    },
    ensureAppTray: () => appTray.ensureAppTray(),
    askHall: () => (hall?.view ? (question) => tell("confirmClose", question) : undefined),
    quit,
  });
  const appTray = new AppTray({
    desktop,
    icon: path.join(appFolder, "icon.png"),
    signedIn: () => state.owner !== undefined,
    closeToTray: () => settings.values.closeToTray,
    shutdown: () => tasks.powerOff,
    restore: () => closeFlow.restoreMainWindow(),
    setCloseToTray,
    setAutoShutdown: (enabled) => background("Power-off", tasks.autoShutdown({ action: "set", enabled })),
    quit: () =>
      settings.values.closeToTray ? quit() : background("Closing", closeFlow.requestMainWindowClose()),
  });
  const ends: (() => void)[] = [];
  app.beforeQuit(async () => {
    quitting.now = true;
    tasks.close();
    appTray.remove();
    for (const end of ends) end();
    antigravity.cancel();
    pythonEnv.cancel();
    await workshops.entering?.catch(() => {});
    await hosts.stopSystems().catch(reportStop);
    localCodex.close();
    await settings.written();
  });
  app.on("session-end", () => tasks.close());
  desktop.window.on("close-request", () => background("Closing", closeFlow.requestMainWindowClose()));
  desktop.window.on("resize", () => taskTray.taskTrayBounds());
  desktop.window.on("state", () => {
    layOut();
    setTimeout(layOut, 80).unref(); // the window's size follows its state late
  });

  // The hall
  const answer = shellAction({
    state,
    settings,
    views,
    workshops,
    storage,
    closeFlow,
    setCloseToTray,
    taskTrayBounds: () => taskTray.taskTrayBounds(),
    tasks: tasks.answers,
    anyBusy,
    localCodex,
    pythonEnv,
    pythonReports,
    antigravity,
    updater,
    refreshPages: () => pages.refresh(),
    installsUpdates: app.isPackaged && !smoke,
    signOut: () => session.signOut(),
    quit,
  });
  if (updater) updater.onState = (update) => tell("update", update);
  const hallPage = pages.hall ?? path.join(appFolder, "shell/page/hall.html");
  const openHall = ClientPage.open({
    desktop,
    name: "hall",
    beneath: true,
    transparent: true, // around its dialogs the workshop stays in sight
    folders: {
      "/": path.dirname(hallPage),
      "/tutorial/": TUTORIAL_DIR,
    },
    document: path.basename(hallPage),
    refusal: "非法客户端调用",
    answer,
    arrange(view) {
      view.setBounds(WHOLE_WINDOW);
      view.setVisible(!session.login.open);
      setOverlay(false); // a page that comes anew has no dialog open
    },
  });
  [hall] = await Promise.all([openHall, session.login.show()]);
  if (!smoke) background("Tray icon", appTray.ensureAppTray());
  await start.hotReady?.();
  await session.connect();
  if (selfCheck)
    return selfCheck.smoke({
      app,
      desktop,
      data,
      catalog,
      state,
      session,
      hosts,
      views,
      hall,
      agent: localCodex,
      updater,
    });
  ends.push(
    session.keepInSync(),
    startTimers({
      signedIn: () => state.owner !== undefined,
      refreshTasks: () => tasks.snapshots.refreshTaskTray(),
      refreshPages: () => pages.refresh(),
      updater,
    }),
  );
}

/** The client's data folder. An installed client whose folder can't be had uses one beside its profile. */
async function dataFolder(paths: ClientPaths, app: App): Promise<string> {
  try {
    await mkdir(paths.data, { recursive: true });
    return paths.data;
  } catch (error) {
    if (paths.isolated) throw error;
    const fallback = path.join(app.paths.userData, "TovikWorkshopData");
    await mkdir(fallback, { recursive: true });
    return fallback;
  }
}
