import { mkdir, readFile } from "node:fs/promises";
import path from "node:path";
import { python } from "../../common/testing/python.ts";
import type { UiJob } from "../contract.ts";
import type { Run, TurnWish, UiAccount, Workbench } from "../host/contract.ts";
import { openMedia } from "../host/media.ts";
import { openAccount } from "../host/served-account.ts";
import { Tools } from "../host/tools.ts";

const core = path.join(import.meta.dirname, "../../../services/core/ui");

export interface OpenSplit {
  readonly bench: Workbench;
  readonly account: UiAccount;
  readonly run: Run;
}

/** A job that may have designs split, with the real picture tools and an agent that does what it is told here. */
export async function openSplit(root: string, agent: (turn: TurnWish) => Promise<void>): Promise<OpenSplit> {
  const tools = new Tools({ python: () => python, stage: async (script) => path.join(core, script) });
  const media = openMedia({
    tools,
    development: false,
    workshops: () => ({}),
    coreModule: () => Promise.reject(new Error("no modules")),
  });
  const place = { owner: "one", root, signal: new AbortController().signal };
  const account = await openAccount(place, media.openSources(place));
  const job = { id: "uijob-test", projectId: "ui-test", step: "decompose", status: "running", logs: [] };
  const run: Run = {
    job: job as unknown as UiJob,
    account,
    folder: path.join(root, "jobs", job.id),
    isCurrent: () => true,
    goOn: () => undefined,
  };
  await mkdir(run.folder, { recursive: true });
  const bench = {
    jobs: { save: async (of: Run, changes: Partial<UiJob>) => void Object.assign(of.job, changes) },
    turns: {
      async run(turn: TurnWish) {
        await agent(turn);
        return { finalText: "", imageResults: [], savedImagePaths: [] };
      },
    },
    tools,
    pictures: media.pictures,
    python: () => python,
    coreFile: (_account: UiAccount, name: string) => readFile(path.join(core, name)).catch(() => undefined),
  };
  return { bench: bench as unknown as Workbench, account, run };
}
