import path from "node:path";
import { Flights } from "../../common/single-flight.ts";
import { isRunning } from "../../hosting/job-store.ts";
import type { UiJobView } from "../contract.ts";
import type { UiAccount, Workbench } from "../host/contract.ts";
import { resumeConceptJob } from "./concept/resume.ts";
import { resumeEditorJob } from "./editor/resume.ts";

/** By the job's folder. Whoever asks twice gets one answer. */
const resumes = new Flights<string, UiJobView>();

/** Lets a job that was stopped or failed go on under its own id. One at work is on its way; a finished one has nothing left
 * to do, and its user may have gone on with the project. */
export const resumeJob = (bench: Workbench, account: UiAccount, id: string): Promise<UiJobView> =>
  resumes.share(path.join(account.root, id), async () => {
    const job = await bench.jobs.loadJobRecord(account, id);
    if (!job) throw new Error("未找到对应的 UI 制作任务");
    if (isRunning(job) || job.status === "done") return bench.jobs.publicJob(job);
    const resume = job.kind === "concept" ? resumeConceptJob : resumeEditorJob;
    return resume(bench, account, job);
  });
