import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { medians, type Bench } from "../common/testing/bench.ts";
import { openCharacterWorkshop, openEffectsWorkshop } from "./testing/open-workshops.ts";

/** What any of these starts costs at least: a Node process that begins and ends. */
async function emptyProcess(): Promise<void> {
  await once(spawn(process.execPath, ["-e", ""]), "exit");
}

export const benches: Bench[] = [
  {
    name: "opening a workshop again",
    unit: "ms",
    goals: { characters: [2, "empty process"], effects: [2, "empty process"] },
    async run() {
      const folder = await mkdtemp(path.join(tmpdir(), "tovik-bench-"));
      const characters = await openCharacterWorkshop(path.join(folder, "characters"));
      const effects = await openEffectsWorkshop(path.join(folder, "effects"));
      try {
        await characters.stop();
        await effects.stop();
        return await medians(7, {
          "empty process": emptyProcess,
          characters: async () => {
            await characters.start("ann");
            await characters.stop();
          },
          effects: async () => {
            await effects.start("ann");
            await effects.stop();
          },
        });
      } finally {
        await rm(folder, { recursive: true, force: true, maxRetries: 5 });
      }
    },
  },
];
