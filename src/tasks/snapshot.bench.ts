import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { setTimeout as wait } from "node:timers/promises";
import { medians, type Bench } from "../common/testing/bench.ts";
import type { TaskContext } from "./contract.ts";
import { collectTasks } from "./snapshot.ts";
import { StandInHost } from "./testing/stand-in-host.ts";

const OWNER = "player";
const JOBS = 1000;
const PROJECTS = 1000;
const PROJECT_BYTES = 50_000;

/** An account that has worked for long, with all workshops closed: everything is read from files. */
async function oldAccount(): Promise<{ host: StandInHost; context: TaskContext }> {
  const host = await StandInHost.open();
  const page = {
    id: "p",
    name: "大厅",
    widgets: Array.from({ length: 40 }, (_, id) => ({ id: `w${id}`, name: "按钮" })),
  };
  for (let index = 0; index < JOBS; index++)
    await host.write(OWNER, `jobs/ui-job-${index}/job.json`, {
      id: `ui-job-${index}`,
      kind: "concept",
      status: index % 3 ? "done" : "failed",
      projectId: `project-${index % PROJECTS}`,
      meta: { params: { prompt: "修仙宗门大厅".repeat(40) } },
      steps: Array.from({ length: 6 }, (_, step) => ({ id: `${step}`, title: "步骤", state: "done" })),
    });
  const filling = Array.from({ length: PROJECT_BYTES / 50 }, (_, x) => ({
    x,
    y: x,
    name: "图层",
    fill: "#c9eb86",
  }));
  for (let index = 0; index < PROJECTS; index++)
    await host.write(OWNER, `projects/project-${index}.json`, {
      id: `project-${index}`,
      name: `工程 ${index}`,
      pages: [page],
      layers: filling,
    });
  return { host, context: { owner: OWNER, uiHost: host } };
}

/** The 99th percentile of the event loop's delay while something runs, in milliseconds. */
async function loopDelay(work: () => Promise<unknown>): Promise<number> {
  const delay = monitorEventLoopDelay({ resolution: 1 });
  await wait(50);
  delay.enable();
  await work();
  await wait(20);
  delay.disable();
  return Number((delay.percentile(99) / 1e6).toFixed(1));
}

async function repeatedly(work: () => Promise<unknown>): Promise<void> {
  for (let round = 0; round < 20; round++) {
    await work();
    await wait(20);
  }
}

const readAnew = async (folder: string): Promise<void> => {
  for (const name of await readdir(folder, { recursive: true }))
    if (name.endsWith(".json")) JSON.parse(await readFile(path.join(folder, name), "utf8"));
};

export const benches: readonly Bench[] = [
  {
    name: `Task snapshot of ${JOBS} jobs and ${PROJECTS} projects`,
    unit: "ms",
    goals: {
      "first snapshot": [1, "all files read and parsed anew"],
      "snapshot again": 20,
      "event loop, first snapshot, 99th percentile": 20,
      "event loop, snapshots again, 99th percentile": 20,
    },
    async run() {
      const { host, context } = await oldAccount();
      try {
        const started = performance.now();
        const firstDelay = await loopDelay(() => collectTasks(context));
        const first = Math.round(performance.now() - started - 70);
        const times = await medians(9, {
          "snapshot again": () => collectTasks(context),
          "all files read and parsed anew": () => readAnew(host.userRoot(OWNER)),
        });
        return {
          "first snapshot": first,
          ...times,
          "event loop, first snapshot, 99th percentile": firstDelay,
          "event loop, snapshots again, 99th percentile": await loopDelay(() =>
            repeatedly(() => collectTasks(context)),
          ),
          "event loop, idle, 99th percentile": await loopDelay(() => repeatedly(async () => {})),
        };
      } finally {
        await host.close();
      }
    },
  },
];
