import { copyFile, mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { python } from "../../common/testing/python.ts";
import type { UiJob } from "../contract.ts";
import { type Run, RunEnded, type TurnWish, type UiTools, type Workbench } from "../host/contract.ts";
import { openMedia } from "../host/media.ts";
import { openAccount } from "../host/served-account.ts";
import { Tools } from "../host/tools.ts";
import { resolveUiImageSpec } from "../model/image-spec.ts";
import { _extractDecomposedPage } from "../pipeline/splitting/page-decomposition.ts";
import type { DecomposeRequest, UiDecomposeResult } from "../pipeline/splitting/contract.ts";

const core = path.join(import.meta.dirname, "../../../services/core/ui");

/** What the agent does in one turn, in the folder where it works. It may answer with a text. */
export type Hand = (turn: TurnWish) => unknown;

export interface OpenSplit {
  readonly run: Run;
  /** Where the agent works. */
  readonly folder: string;
  readonly turns: readonly TurnWish[];
  /** The lines that the job has shown. */
  readonly stages: readonly string[];
  readonly split: (more?: Partial<DecomposeRequest>) => Promise<UiDecomposeResult>;
  readonly cancel: () => void;
  /** Lets a cancelled job be continued. */
  readonly goOn: () => void;
  /** The file behind an address. */
  readonly fileOf: (url: string) => string;
}

/** A job with a design to be split, in a folder of the test's, and an agent that does one thing after the other. */
export async function openSplit(
  folder: string,
  tools: UiTools,
  ...hands: readonly Hand[]
): Promise<OpenSplit> {
  const media = openMedia({
    tools,
    development: false,
    workshops: () => ({}),
    coreModule: () => Promise.reject(new Error("no modules")),
  });
  const place = { owner: "one", root: folder, signal: new AbortController().signal };
  const account = await openAccount(place, media.openSources(place));
  const job = {
    id: "uijob-test",
    projectId: "ui-test",
    step: "decompose",
    status: "running",
    logs: [],
    meta: {},
  };
  let isCancelled = false;
  const run: Run = {
    job: job as unknown as UiJob, // as much of one as a split reads
    account,
    folder: path.join(account.root, "jobs", job.id),
    isCurrent: () => !isCancelled,
    goOn() {
      if (isCancelled) throw new RunEnded();
    },
  };
  await mkdir(run.folder, { recursive: true });
  const [turns, stages] = [[] as TurnWish[], [] as string[]];
  const bench = {
    jobs: {
      async save(_run: Run, { stage = "" }: Partial<UiJob>) {
        run.goOn();
        stages.push(stage);
      },
    },
    turns: {
      async runAiTurn(turn: TurnWish) {
        const said = await hands[turns.push(turn) - 1]?.(turn);
        return { finalText: typeof said === "string" ? said : "", imageResults: [], savedImagePaths: [] };
      },
    },
    tools,
    pictures: media.pictures,
    python: () => python,
    coreFile: (_account: unknown, name: string) => readFile(path.join(core, name)).catch(() => undefined),
  } as unknown as Workbench;

  const spec = resolveUiImageSpec();
  const conceptDiskPath = path.join(run.folder, "concept.png");
  await writeFile(conceptDiskPath, PNG.sync.write(new PNG({ width: 192, height: 108 })));
  return {
    run,
    folder: path.join(run.folder, "decompose"),
    turns,
    stages,
    split: (more) =>
      _extractDecomposedPage(bench, {
        run,
        conceptDiskPath,
        conceptImageUrl: "/api/ui-assets/ui-test/concept.png",
        params: {},
        spec,
        advice: "请重试",
        ...more,
      }),
    cancel: () => void (isCancelled = true),
    goOn: () => void (isCancelled = false),
    fileOf: (url) => account.assets.resolveLocalAssetPath(url) ?? "",
  };
}

/** The workshop's own picture tools. */
export const coreTools = (): UiTools =>
  new Tools({ python: () => python, stage: async (script) => path.join(core, script) });

/** Picture tools that hand back what they are given; a crop is the whole design. */
export function copyingTools(failing: (args: readonly string[]) => boolean = () => false): UiTools {
  const image: UiTools["runPythonTool"] = async (_account, args) => {
    if (failing(args)) throw new Error("no such picture");
    const [command, source = "", target = ""] = args;
    if (command !== "crop-batch") {
      if (target) await copyFile(source, target);
      return {};
    }
    const { src, cleanBg, crops } = JSON.parse(await readFile(source, "utf8"));
    for (const { dst } of [cleanBg ?? [], crops].flat()) await copyFile(src, dst);
    return {};
  };
  return {
    runPythonTool: image,
    tryPythonTool: (account, args) => image(account, args).catch(() => undefined),
    async runPythonTools(account, calls) {
      const answers = [];
      for (const call of calls) {
        const answer = await image(account, call).catch(() => undefined);
        answers.push(answer ? { answer } : { error: "no such picture" });
      }
      return answers;
    },
    runPerfectPixelEngine: () => Promise.reject(new Error("not needed")),
  };
}
