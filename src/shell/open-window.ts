import path from "node:path";
import { background } from "../common/background.ts";
import type { TaskCoordinator } from "../tasks/tasks.ts";
import type { Ground } from "./open-ground.ts";
import { AppTray } from "./window/app-tray.ts";
import { CloseFlow } from "./window/close-flow.ts";

/** How the user closes the window and gets it back. */
export interface ClientWindow {
  readonly closeFlow: CloseFlow;
  readonly appTray: AppTray;
  /** A dialog of the hall opens, or the last one has closed. */
  readonly setOverlay: (open: boolean) => void;
  readonly setCloseToTray: (on: boolean) => void;
}

export function openWindow(ground: Ground, tasks: TaskCoordinator): ClientWindow {
  const { app, paths, life, settings, desktop, hosts, state, hall, views, edits, session, happenings } =
    ground;
  const quit = () => background("Quit", app.quit());
  const setOverlay = (open: boolean) => {
    views.overlayOpen = open;
    tasks.tray.taskTrayBounds();
  };
  const bounds = () => {
    views.applyBounds();
    tasks.tray.taskTrayBounds();
  };
  const setCloseToTray = (closeToTray: boolean) => {
    settings.change({ closeToTray });
    appTray.update();
    state.notify();
  };
  const closeFlow = new CloseFlow({
    desktop,
    closeToTray: () => settings.values.closeToTray,
    setCloseToTray,
    busy: hosts.looksBusy,
    signingIn: () => paths.smoke || session.login.open,
    setOverlay,
    showWorkshop() {
      views.showCurrent();
      bounds();
    },
    ensureAppTray: () => appTray.ensureAppTray(),
    askHall: () => (hall.view ? (question) => hall.tell("confirmClose", question) : undefined),
    mayGo: () => edits.mayGo(),
    quit,
  });
  const appTray = new AppTray({
    desktop,
    icon: path.join(app.paths.app, "icon.png"),
    signedIn: () => state.owner !== undefined,
    closeToTray: () => settings.values.closeToTray,
    shutdown: () => tasks.powerOff,
    restore: () => closeFlow.restoreMainWindow(),
    setCloseToTray,
    setAutoShutdown: (enabled) => background("Power-off", tasks.autoShutdown({ action: "set", enabled })),
    quit: () => background("Closing", closeFlow.requestQuit()),
  });
  life.defer(() => appTray.remove());

  happenings.on("signedIn", () => appTray.update());
  happenings.on("ended", () => appTray.update());
  tasks.on("powerOff", () => appTray.update());
  tasks.on("countdown", () => closeFlow.restoreMainWindow());
  desktop.window.on("close-request", () => background("Closing", closeFlow.requestMainWindowClose()));
  desktop.window.on("resize", () => tasks.tray.taskTrayBounds());
  desktop.window.on("state", () => {
    bounds();
    setTimeout(bounds, 80).unref(); // the window's size follows its state late
  });
  return { closeFlow, appTray, setOverlay, setCloseToTray };
}
