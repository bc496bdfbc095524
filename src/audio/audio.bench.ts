import { mkdir, stat, writeFile } from "node:fs/promises";
import path from "node:path";
import { runProcess } from "../common/run-process.ts";
import { type Bench, medians } from "../common/testing/bench.ts";
import { python } from "../common/testing/python.ts";
import { withHost } from "./testing/real-host.ts";

const nothing = async () => ({});
const recipe = {
  layers: [
    { kind: "synth", synthType: "whoosh", durationMs: 440 },
    { kind: "synth", synthType: "modal_impact", startMs: 180, durationMs: 520 },
  ],
};
const documents = (count: number, write: (index: number) => Promise<unknown>) =>
  Promise.all(Array.from({ length: count }, (_, index) => write(index)));

export const benches: readonly Bench[] = [
  {
    name: "a live render of two layers",
    unit: "ms",
    goals: { "from request to file": [2, "python with numpy alone"] },
    run: () =>
      withHost(nothing, (host) =>
        medians(9, {
          "from request to file": () => host.previews.render(host.userRoot("one"), recipe),
          "python with numpy alone": () => runProcess(python, ["-c", "import numpy"]),
        }),
      ),
  },
  {
    name: "an account's first sounds and music",
    unit: "ms",
    goals: { "first start with 7 sounds": 5000, "5 pieces": 30_000, "showcase check, all there": 20 },
    async run() {
      const times: Record<string, number> = {};
      let before = performance.now();
      const lap = (name: string) => {
        times[name] = Math.round(performance.now() - before);
        before = performance.now();
      };
      await withHost(nothing, async (host) => {
        lap("first start with 7 sounds");
        const root = host.userRoot("one");
        await host.music.ensureBuiltinBgm(root);
        lap("5 pieces");
        await host.ensureBuiltinShowcase(root);
        lap("showcase check, all there");
        await host.start("two");
        lap("the next account's start with 7 sounds");
        await host.music.ensureBuiltinBgm(host.userRoot("two"));
        lap("its 5 pieces");
      });
      return times;
    },
  },
  {
    name: "lists",
    unit: "ms",
    goals: { "catalogue with 300 cards, first": 1000, "500 jobs": 100 },
    run: () =>
      withHost(
        async (folder, root) => {
          const jobs = path.join(root, "ai-jobs");
          await documents(500, async (index) => {
            const id = `00000000-0000-4000-8000-${String(index).padStart(12, "0")}`;
            await mkdir(path.join(jobs, id), { recursive: true });
            const job = { id, status: "completed", recipe: { layers: Array(8).fill(recipe.layers[0]) } };
            await writeFile(path.join(jobs, id, "job.json"), JSON.stringify(job));
          });
          const actionRoot = path.join(folder, "action");
          await mkdir(path.join(actionRoot, "skills"), { recursive: true });
          const preview = `data:image/webp;base64,${"A".repeat(40_000)}`;
          const events = Array(200).fill({ type: "effect", name: "火", transform: Array(20).fill(1) });
          await documents(300, (index) =>
            writeFile(
              path.join(actionRoot, "skills", `${index}.json`),
              JSON.stringify({ name: `${index}`, preview, project: { id: `${index}`, events } }),
            ),
          );
          return { sources: () => ({ actionRoot }) };
        },
        async (_host, get) => {
          const read = async (address: string) => (await get(address)).arrayBuffer();
          const first = performance.now();
          await read("/api/cross-ref/catalog");
          const catalog = Math.round(performance.now() - first);
          const again = await medians(9, {
            "500 jobs": () => read("/api/ai/jobs"),
            "catalogue with 300 cards, again": () => read("/api/cross-ref/catalog"),
            "an answer without work": () => read("/api/ai/status"),
          });
          return { "catalogue with 300 cards, first": catalog, ...again };
        },
      ),
  },
  {
    name: "ten readers of a file of 50 MB",
    unit: "MB of memory",
    goals: { "more than before": [1, "the file"] },
    run: () =>
      withHost(nothing, async (host, get) => {
        const file = path.join(host.catalogDir("one"), "big.wav");
        await writeFile(file, Buffer.alloc(50e6));
        const before = process.memoryUsage().rss;
        let most = before;
        const watch = setInterval(() => (most = Math.max(most, process.memoryUsage().rss)), 5);
        await documents(10, async () => {
          const { body } = await get("/renders/sounds/big.wav");
          for await (const _ of body ?? []);
        });
        clearInterval(watch);
        return {
          "more than before": Math.round((most - before) / 1e6),
          "the file": Math.round((await stat(file)).size / 1e6),
        };
      }),
  },
];
