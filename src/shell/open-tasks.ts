import { background } from "../common/background.ts";
import { TaskCoordinator } from "../tasks/tasks.ts";
import type { Agents } from "./open-agents.ts";
import type { Ground } from "./open-ground.ts";
import { reportStop } from "./workshops/hosts.ts";

/** The tasks of all workshops, with the tray that shows them and the power-off after the last one. */
export function openTasks(ground: Ground, { localCodex }: Agents): TaskCoordinator {
  const { app, paths, life, desktop, hosts, state, hall, views, edits, session, happenings } = ground;
  /** All work is stopped before the computer powers off: what waited for it must not start then. */
  let ending = false;
  const tasks = new TaskCoordinator({
    desktop,
    app: app.paths.app,
    smoke: paths.smoke,
    context() {
      const { skeleton, effects, audio, map, ui } = hosts.table;
      return {
        host: skeleton,
        effectsHost: effects,
        audioHost: audio,
        mapHost: map,
        uiHost: ui,
        owner: state.owner,
        connecting: localCodex.state.reconnecting === true,
        checkSession(owner) {
          if (ending || life.signal.aborted) throw new Error("客户端正在退出");
          session.account.verifyMemory(owner);
        },
      };
    },
    busy: hosts.looksBusy,
    covered: () => views.overlayOpen,
    focusBelow: () => views.showCurrent(),
    hall,
    operated: (system) => views.syncBackgroundSystemView(system),
    async stopWork() {
      ending = true;
      await edits.saveAll();
      await hosts.stopSystems().catch(reportStop);
      localCodex.close();
    },
    quit: () => background("Quit", app.quit()),
  });
  const show = () => {
    tasks.tray.taskTrayBounds();
    tasks.changed();
  };
  happenings.on("signedIn", () => {
    background("Task tray", tasks.tray.ensureTaskTray());
    show();
  });
  happenings.on("ending", () => background("Power-off", tasks.cancelPowerOff()));
  happenings.on("ended", show);
  happenings.on("agentSettled", tasks.startWaiting);
  life.defer(() => tasks.close());
  app.on("session-end", () => tasks.close());
  return tasks;
}
