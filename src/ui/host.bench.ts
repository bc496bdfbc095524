import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { type Bench, medians } from "../common/testing/bench.ts";
import { Documents } from "./host/documents.ts";
import { UiHost } from "./host/ui-host.ts";

const PROJECT = {
  pages: Array.from({ length: 3 }, (_, page) => ({
    id: `page_${page}`,
    widgets: Array.from({ length: 10 }, (__, widget) => ({
      id: `w_${widget}`,
      type: "button",
      text: "进入游戏",
    })),
  })),
};

const SAMPLES = Array.from({ length: 2000 }, (_, index) => {
  const waveform = Array.from({ length: 40 }, (__, point) => point / 40);
  return {
    id: `sample-${index}`,
    path: `${index}.wav`,
    name: "木石碰撞",
    category: "impact",
    durationSec: 1,
    waveform,
  };
});

/** A host whose account has a large library, for as long as `work` takes. */
async function withLibrary<T>(
  fill: (root: string) => Promise<unknown>,
  work: (host: UiHost, get: (address: string) => Promise<unknown>, root: string) => Promise<T>,
): Promise<T> {
  const storage = await mkdtemp(path.join(tmpdir(), "ui-bench-"));
  const audioLibraryRoot = path.join(storage, "samples");
  const host = new UiHost({ storage, sources: () => ({ audioLibraryRoot }) });
  const root = host.userRoot("one");
  try {
    for (const folder of [audioLibraryRoot, root]) await mkdir(folder);
    await writeFile(path.join(audioLibraryRoot, "index.json"), JSON.stringify({ samples: SAMPLES }));
    await fill(root);
    await host.start("one");
    const get = async (address: string) => {
      const headers = { "X-Tovik-Client-Token": host.token ?? "" };
      return (await fetch(`${host.url}${address}`, { headers })).arrayBuffer();
    };
    return await work(host, get, root);
  } finally {
    await host.stop();
    await rm(storage, { recursive: true });
  }
}

async function fillProjects(root: string): Promise<void> {
  const documents = new Documents(root);
  for (let count = 0; count < 200; count++) await documents.saveProject({ ...PROJECT, id: `ui-${count}` });
}

async function fillJobs(root: string): Promise<void> {
  const project = { pages: Array.from({ length: 12 }, () => ({ text: "文".repeat(60_000) })) };
  for (let count = 0; count < 60; count++) {
    const id = `uijob-${String(count).padStart(4, "0")}`;
    const widgets = Array.from({ length: 30 }, (_, widget) => ({ id: `w_${widget}`, text: "进入游戏" }));
    const job = { id, kind: "concept", status: "done", createdAt: id, result: { project, widgets } };
    await mkdir(path.join(root, "jobs", id), { recursive: true });
    await writeFile(path.join(root, "jobs", id, "job.json"), JSON.stringify(job));
  }
}

const readFolder = async (folder: string) =>
  Promise.all((await readdir(folder)).map((name) => readFile(path.join(folder, name))));

export const benches: readonly Bench[] = [
  {
    name: "what a page of 200 projects, 190 layouts and 2000 samples asks first",
    unit: "ms",
    goals: { "at once after a start": 150, again: 150 },
    run: () =>
      withLibrary(fillProjects, (host, get, root) =>
        medians(9, {
          "at once after a start": () => get("api/bootstrap"),
          again: () => get("api/bootstrap"),
          "stop and start": async () => {
            await host.stop();
            await host.start("one");
          },
          "reading the same files": () => readFolder(path.join(root, "projects")),
        }),
      ),
  },
  {
    name: "the list of 60 finished jobs, asked every second",
    unit: "ms",
    goals: { jobs: 20 },
    run: () =>
      withLibrary(fillJobs, (_host, get) =>
        medians(41, { jobs: () => get("api/jobs"), "an answer without a file": () => get("api/ai/status") }),
      ),
  },
];
