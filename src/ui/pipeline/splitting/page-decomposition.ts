import path from "node:path";
import { fieldsOf, firstText, listOf, type Fields } from "../../../common/fields.ts";
import { fileExists } from "../../../common/file-exists.ts";
import type { Workbench } from "../../host/contract.ts";
import { appendJobLog } from "../../host/job-record.ts";
import { resolveDecomposeOptions } from "../decompose-options.ts";
import { assetCache } from "./asset-cache.ts";
import { attempt } from "./attempt.ts";
import type { DecomposeRequest, UiDecomposeResult } from "./contract.ts";
import { continuationPrompt, decomposePrompt, type OpenWork } from "./decompose-prompt.ts";
import { buildOnce } from "./layer-build.ts";
import { isTextEntry } from "./layer-plan.ts";
import { cleanBackgroundIn, MANIFEST, partPath, readAgentJson } from "./part-files.ts";
import { _runDecomposeReviewLoop } from "./review-loop.ts";
import { FAILURES, PAGE, STAGES } from "./texts.ts";
import { prepareFolder } from "./work-folder.ts";

const MINUTE = 60_000;

/** Has the agent take a design apart, and builds the layers of one page from what it wrote. The page itself stays as it
 * is. Ends the run quietly when it is over. */
export async function _extractDecomposedPage(
  bench: Workbench,
  request: DecomposeRequest,
): Promise<UiDecomposeResult> {
  const { run, subDirName = "decompose", onProgress } = request;
  const decomposeDir = partPath(run.folder, subDirName);
  if (!decomposeDir) throw new Error("拆件目录超出任务目录"); // it is emptied
  const imagePaths = await prepareFolder(bench, request, decomposeDir);
  const reportProgress: typeof onProgress = (progress) => {
    try {
      onProgress?.(progress);
    } catch (error) {
      console.error("progress of a split:", error);
    }
  };
  reportProgress({ phase: "analyze" });
  const turn = (prompt: string, minutes: number) =>
    attempt(run, () =>
      bench.turns.runAiTurn({
        run,
        account: run.account,
        cwd: decomposeDir,
        prompt,
        imagePaths,
        timeoutMs: minutes * MINUTE,
      }),
    );
  // The finest split writes dozens of pictures. What a failed turn has written is still of use.
  const failure = await turn(decomposePrompt(request, bench.python()), 30);
  const manifest = await readAgentJson(path.join(decomposeDir, MANIFEST));
  if (request.requireManifest && !manifest)
    throw new Error(
      FAILURES.noManifest(failure ? failure.message || FAILURES.interrupted : FAILURES.manifestMissing),
    );
  const open = await openWork(request, decomposeDir, manifest, failure !== undefined);
  if (open) await turn(continuationPrompt(open), 20);

  const saveAsset = assetCache(run);
  const split = { bench, request, decomposeDir, saveAsset, reportProgress };
  const built = await buildOnce(split);
  const isReviewed = resolveDecomposeOptions(request.params).review;
  return isReviewed ? _runDecomposeReviewLoop(split, built) : { ...built, review: null };
}

/** What the agent has listed but not drawn, if that is worth another turn: the rest can be taken from the design. */
async function openWork(
  { run, targetPageName = PAGE }: DecomposeRequest,
  folder: string,
  manifest: Fields | undefined,
  hasFailed: boolean,
): Promise<OpenWork | undefined> {
  const entries = listOf(manifest?.widgets).map(fieldsOf);
  if (entries.length === 0) return undefined;
  const hasBackground = (await cleanBackgroundIn(folder, manifest)) !== undefined;
  const declared = entries.flatMap((entry) => {
    const { partFile, name, id } = entry;
    const file = isTextEntry(entry) ? undefined : partPath(folder, partFile);
    return file ? [{ file, told: `${firstText(partFile)}（${firstText(name, id) || "部件"}）` }] : [];
  });
  const parts: string[] = [];
  for (const { file, told } of declared) if (!(await fileExists(file))) parts.push(told);
  const isBare = !hasBackground && declared.length >= 4 && parts.length === declared.length;
  if (!isBare && !(hasFailed && (!hasBackground || parts.length > 0))) return undefined;
  appendJobLog(run.job, STAGES.continued(targetPageName, hasBackground, parts.length, declared.length));
  return { hasBackground, parts };
}
