import { randomUUID } from "node:crypto";
import type { Dirent } from "node:fs";
import { cp, lstat, readdir, readFile, rename, rm } from "node:fs/promises";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { background } from "../common/background.ts";
import { errorCode, errorMessage, isMissing, missingIs } from "../common/error-message.ts";
import { isFields } from "../common/fields.ts";
import { FileFacts } from "../common/file-facts.ts";
import { ordinary, ordinaryFolder } from "../common/ordinary-path.ts";
import { parseJson } from "../common/parse-json.ts";
import { lockFile, save } from "../common/save.ts";
import { enterSlot, type SlotGate } from "../hosting/run-in-slot.ts";
import { RunningWork } from "../hosting/running-work.ts";
import type { AudioJobRecord, AudioJobView } from "./contract.ts";
import { publicAiJob, storedAiJob } from "./job-steps.ts";

export const LINKED = "音频工坊路径不能包含符号链接";
const INTERRUPTED = { status: "interrupted", stage: "上次制作已中断，可点击重试", queuePosition: 0 } as const;
const IN_FLIGHT: ReadonlySet<string> = new Set(["queued", "starting", "running"]);
const LISTED = 60;

type Writable<T> = { -readonly [Field in keyof T]?: T[Field] };

/** A job in this process. Every change goes through `AudioJobs.change`, which writes it down and tells of it. */
export interface LiveJob extends Writable<AudioJobRecord> {
  readonly id: string;
  readonly owner: string;
  /** The account's folder. */
  readonly root: string;
  createdAt: number;
  /** The stage shown once a waiting job has its slot. */
  readonly resumeStage: string;
}

export interface JobsOptions {
  readonly slotGate: SlotGate | null | undefined;
  /** Tells the main process that the tasks look different. */
  readonly onTaskChange: () => void;
  /** Whether the host serves this account now. */
  readonly serves: (owner: string) => boolean;
}

export const isJobId = (id: string): boolean => /^[0-9a-f-]{36}$/i.test(id);
export const jobsFolder = (root: string): string => path.join(root, "ai-jobs");
export const jobFolder = (job: Pick<LiveJob, "id" | "root">): string =>
  path.join(jobsFolder(job.root), job.id);

/** The account's generations: what runs in this process, and what earlier ones left on the disk. */
export class AudioJobs {
  /** Of every account served since the process began. */
  readonly aiJobs = new Map<string, LiveJob>();
  readonly #options: JobsOptions;
  readonly #stored = new FileFacts<AudioJobRecord | undefined>((document) =>
    isFields(document) && document["id"] ? storedAiJob(document) : undefined,
  );
  readonly #writes = new RunningWork();
  #draining = false;

  constructor(options: JobsOptions) {
    this.#options = options;
  }

  /** Jobs that hold a slot. */
  get activeAiCount(): number {
    let count = 0;
    for (const { status } of this.aiJobs.values()) if (status === "starting" || status === "running") count++;
    return count;
  }

  get isBusy(): boolean {
    return [...this.aiJobs.values()].some((job) => this.isInFlight(job));
  }

  /** Whether the job still runs. After every wait, whoever works on it asks: a cancel, a stop of the host or a newer
   * run of the same job ends its right to change anything. */
  isInFlight(job: LiveJob): boolean {
    return this.aiJobs.get(job.id) === job && IN_FLIGHT.has(job.status ?? "");
  }

  change(job: LiveJob, changes: Writable<AudioJobRecord>): void {
    Object.assign(job, changes, { updatedAt: Date.now() });
    background("writing an audio job", this.persistAiJob(job));
    this.notifyTaskChange();
  }

  /** Ends a job that still runs. */
  fail(job: LiveJob, error: unknown, otherwise: string, stage: string): void {
    if (!this.isInFlight(job)) return;
    if (job.status === "queued") this.#options.slotGate?.cancelWaiter(job.id);
    this.change(job, { status: "failed", error: errorMessage(error, otherwise), stage, queuePosition: 0 });
  }

  /** Writes the job's state as it is when its turn comes. A job never fails because that can't be written. */
  persistAiJob(job: LiveJob): Promise<void> {
    const file = path.join(jobFolder(job), "job.json");
    return this.#writes.track(
      lockFile(file, async () => {
        if (this.aiJobs.get(job.id) === job) await save(file, storedAiJob(job)).catch(() => undefined);
      }),
    );
  }

  notifyTaskChange(): void {
    if (!this.#draining) {
      this.#draining = true;
      try {
        this.#options.slotGate?.drainSlots();
      } catch (error) {
        console.error("drainSlots:", error);
      } finally {
        this.#draining = false;
      }
    }
    this.#tell();
  }

  #tell(): void {
    try {
      this.#options.onTaskChange();
    } catch (error) {
      console.error("onTaskChange:", error);
    }
  }

  /** Lists a job and gives it a slot or a place in the queue. The job can be shown at once; the answer comes when it
   * may run, or fails when it was withdrawn. */
  async enter(job: LiveJob, waitingStage: string): Promise<void> {
    const list = (status: "starting" | "queued", stage: string) => {
      Object.assign(job, { status, stage, queuePosition: 0 });
      this.aiJobs.set(job.id, job);
    };
    if (!this.#options.serves(job.owner)) {
      // The host stopped while the job was prepared. Its user can go on with it later.
      this.aiJobs.set(job.id, job);
      this.change(job, INTERRUPTED);
      throw new Error("制作任务已取消");
    }
    const entered = enterSlot(
      { slotGate: this.#options.slotGate },
      {
        id: job.id,
        waiting: (position) => {
          if (position === undefined) return list("queued", waitingStage);
          if (job.status !== "queued" || this.aiJobs.get(job.id) !== job) return;
          const stage = `并行任务已满（5/5），排队等待中（#${position}）…`;
          Object.assign(job, { queuePosition: position, stage, updatedAt: Date.now() });
          this.#tell();
        },
        check: () => {
          if (job.status !== "queued" || !this.#options.serves(job.owner)) throw new Error("制作任务已取消");
        },
        enter: () => list("starting", job.resumeStage),
      },
    );
    this.change(job, {});
    const waited = job.status === "queued";
    await entered;
    if (waited) this.change(job, {});
  }

  async listAiJobs(root: string, owner?: string): Promise<readonly AudioJobView[]> {
    const folder = jobsFolder(root);
    const entries = await readdir(folder, { withFileTypes: true }).catch(missingIs<Dirent[]>([]));
    const files = entries
      .filter((entry) => entry.isDirectory() && isJobId(entry.name))
      .map(({ name }) => path.join(folder, name, "job.json"));
    const { facts } = await this.#stored.read(folder, files);
    const jobs = new Map<string, AudioJobView>();
    for (const job of facts.values()) if (job) jobs.set(job.id, publicAiJob(this.#asLeft(job)));
    for (const job of this.aiJobs.values())
      if (!owner || job.owner === owner) jobs.set(job.id, publicAiJob(job));
    return [...jobs.values()].sort((one, other) => other.createdAt - one.createdAt).slice(0, LISTED);
  }

  async getAiJob(root: string, owner: string | undefined, id: string): Promise<AudioJobView | undefined> {
    const job = await this.find(root, owner, id);
    return job && publicAiJob(job);
  }

  /** The job in this process, else what its file says. */
  async find(
    root: string,
    owner: string | undefined,
    id: string,
  ): Promise<LiveJob | AudioJobRecord | undefined> {
    const live = this.aiJobs.get(id);
    if (live && (!owner || live.owner === owner)) return live;
    const stored = isJobId(id) ? await this.#read(path.join(jobsFolder(root), id)) : undefined;
    return stored && this.#asLeft(stored);
  }

  async #read(folder: string): Promise<AudioJobRecord | undefined> {
    try {
      const file = await ordinary(path.join(folder, "job.json"), LINKED);
      const document = parseJson(await readFile(file, "utf8"));
      return isFields(document) && document["id"] ? storedAiJob(document) : undefined;
    } catch {
      return undefined;
    }
  }

  /** A file that speaks of a running job which nobody runs was left by a host that stopped. */
  #asLeft(job: AudioJobRecord): AudioJobRecord {
    return IN_FLIGHT.has(job.status) ? { ...job, ...INTERRUPTED } : job;
  }

  isRunning(job: LiveJob | AudioJobRecord): boolean {
    return IN_FLIGHT.has(job.status ?? "");
  }

  /** Changes a job that nobody works on, in this process or in its file. */
  async edit(
    root: string,
    owner: string,
    id: string,
    changes: (job: Writable<AudioJobRecord>) => Writable<AudioJobRecord>,
  ): Promise<AudioJobView> {
    const live = this.aiJobs.get(id);
    if (live?.owner === owner) {
      this.change(live, changes(live));
      return publicAiJob(live);
    }
    const file = path.join(jobsFolder(root), id, "job.json");
    return lockFile(file, async () => {
      const stored = await this.find(root, owner, id);
      if (!stored) throw new Error("任务不存在");
      const changed = { ...stored, ...changes(stored), updatedAt: Date.now() };
      await save(file, storedAiJob(changed)).catch(() => undefined);
      return publicAiJob(changed);
    });
  }

  /** Withdraws a job. Nothing may come between its waiter's end and its new status, or the wait would fail it. */
  cancel(id: string, owner?: string): LiveJob {
    const job = this.aiJobs.get(id);
    if (!job || (owner && job.owner !== owner)) throw new Error("任务不存在");
    if (!this.isInFlight(job)) throw new Error("该任务当前不在排队或运行中");
    this.#options.slotGate?.cancelWaiter(id);
    const canResume = job.provider === "apimart" && job.apimartTaskId;
    const stage = canResume ? "已停止本地轮询（远端任务编号已保留，可随时续查）" : "已取消";
    this.change(job, { status: "cancelled", queuePosition: 0, stage });
    return job;
  }

  /** The host stops: waiting jobs lose their place and fail, running ones can be started anew later. */
  async interrupt(): Promise<void> {
    for (const job of [...this.aiJobs.values()].filter((each) => this.isInFlight(each)))
      if (job.status === "queued") this.#options.slotGate?.cancelWaiter(job.id);
      else {
        Object.assign(job, INTERRUPTED, { updatedAt: Date.now() });
        background("writing an audio job", this.persistAiJob(job));
      }
    await this.#writes.ended();
  }

  /** Removes a job with its folder, or keeps the folder aside. The caller removes what the job has made. */
  async remove(root: string, owner: string, id: string, deleteFiles: boolean) {
    if (!isJobId(id)) throw new Error("任务编号无效");
    const live = this.aiJobs.get(id);
    if (live && live.owner !== owner) throw new Error("无权删除其他账户的任务");
    if (live && this.isInFlight(live)) throw new Error("该任务仍在排队或运行中，请先停止后再删除");
    const folder = await this.#folderOf(root, id);
    const job = live ?? (folder ? await this.#read(folder) : undefined);
    const hasLink = folder !== undefined && (await holdsLink(folder));
    if (hasLink) throw new Error("任务目录包含符号链接，拒绝操作");
    if (live) this.aiJobs.delete(id);
    let retainedDirectory = "";
    if (folder) {
      await this.#writes.ended(); // a late write would bring the folder back
      if (deleteFiles) await wipe(folder);
      else retainedDirectory = await retain(root, folder, id);
    } else if (!live) throw new Error("找不到要删除的音频任务");
    return { job, retainedDirectory };
  }

  async #folderOf(root: string, id: string): Promise<string | undefined> {
    try {
      const parent = await ordinary(jobsFolder(root), LINKED);
      const folder = await ordinary(path.join(parent, id), LINKED);
      if (path.dirname(folder) !== parent) throw new Error("任务目录路径异常");
      return folder;
    } catch (error) {
      if (isMissing(error)) return undefined;
      throw error;
    }
  }
}

/** A new job's own members. */
export const newJob = (root: string, owner: string, resumeStage: string) => ({
  id: randomUUID(),
  owner,
  root,
  resumeStage,
  createdAt: Date.now(),
});

async function holdsLink(folder: string): Promise<boolean> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries.some((entry) => entry.isSymbolicLink());
}

const BUSY: ReadonlySet<string> = new Set(["EBUSY", "EPERM", "EACCES", "ENOTEMPTY"]);

/** Moves a job's folder to where deleted work is kept. */
async function retain(root: string, folder: string, id: string): Promise<string> {
  const parent = await ordinaryFolder(path.join(root, "retained_deleted", "ai-jobs"), LINKED);
  const kept = path.join(parent, `${id}-${Date.now()}`);
  try {
    await rename(folder, kept);
  } catch (error) {
    if (!BUSY.has(errorCode(error) ?? "") && errorCode(error) !== "EXDEV") throw error;
    await cp(folder, kept, { recursive: true });
    await wipe(folder);
  }
  return kept;
}

/** Removes a folder that another program may still hold in part: what can go goes now, the rest a little later. */
async function wipe(folder: string): Promise<void> {
  try {
    await rm(folder, { recursive: true, force: true, maxRetries: 4, retryDelay: 80 });
  } catch (error) {
    if (!BUSY.has(errorCode(error) ?? "")) throw error;
    for (const name of await readdir(folder).catch(() => [])) {
      const entry = path.join(folder, name);
      const found = await lstat(entry).catch(() => undefined);
      if (found?.isDirectory()) await wipe(entry);
      else if (found?.isFile())
        await rm(entry, { force: true, maxRetries: 3, retryDelay: 60 }).catch(() => undefined);
    }
    await rm(folder, { recursive: true, force: true }).catch(() => {
      const again = wait(3000, undefined, { ref: false }).then(() =>
        rm(folder, { recursive: true, force: true }),
      );
      background("removing a job's folder", again);
    });
  }
}
