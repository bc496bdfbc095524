import { setTimeout as pause } from "node:timers/promises";
import type { View } from "../../platform/contract.ts";
import type { EnterWorkshop } from "../contract.ts";

const TRIES = 50;
const PAUSE_MS = 200;

/** Leads a workshop that has just come on screen to the place that was asked for. It gives up by itself. */
export async function dispatchEnterNavigation(view: View, id: string, wanted: EnterWorkshop): Promise<void> {
  const { page, mapId, jobId } = wanted;
  if (id === "map" && ((page === "map-editor" && mapId) || (page === "tasks" && jobId)))
    await navigateToMapTask(view, wanted);
  else if (page === "tasks") await navigateToTasks(view, id);
}

const navigateToTasks = (view: View, id: string): Promise<void> =>
  repeat(
    view,
    id === "skeleton"
      ? `() => {
          const button = document.querySelector('button[data-page="tasks"]');
          button?.click();
          return !!button;
        }`
      : `() => {
          const buttons = [...document.querySelectorAll("aside button, nav button")];
          const button = buttons.find((each) => each.textContent.includes("制作任务"));
          button?.click();
          return !!button;
        }`,
  );

const navigateToMapTask = (view: View, { page, mapId, jobId, kind }: EnterWorkshop): Promise<void> =>
  repeat(
    view,
    `(target) => {
      if (typeof globalThis.__tovikMapNavigateTask !== "function") return false;
      globalThis.__tovikMapNavigateTask(target);
      return true;
    }`,
    { page: page ?? "map-editor", mapId: mapId ?? "", jobId: jobId ?? "", kind: kind ?? "" },
  );

/** Runs a script in the page until it finds what it looks for. */
async function repeat(view: View, script: string, ...args: unknown[]): Promise<void> {
  for (let tries = 0; tries < TRIES && view.alive; tries++) {
    if (await view.run(script, ...args).catch(() => false)) return;
    await pause(PAUSE_MS, undefined, { ref: false });
  }
}
