import { background } from "../../common/background.ts";
import { api, post } from "../../common/page/host.ts";
import { toast } from "../../common/page/toast.ts";
import type { AudioJobView, HqCandidateTrack } from "../contract.ts";
import { attempt, isActiveJob, type Library, type TaskFilter } from "./library.ts";

const INTERVAL = 1200;

/** Follows the host's jobs while one runs, and tells when one has brought something. */
export class Jobs {
  readonly #library: Library;
  #timer: ReturnType<typeof setInterval> | undefined;
  #asked = 0;
  #shown = 0;
  /** How each job stood when it was last seen, so that only news are told. */
  #seen = new Map<string, AudioJobView["status"]>();
  #last = "";
  /** Jobs with a request of the user under way: their buttons rest. */
  readonly busy = new Set<string>();

  constructor(library: Library) {
    this.#library = library;
  }

  /** Never fails: the next round may succeed. */
  async refreshJobs(): Promise<void> {
    const asked = ++this.#asked;
    try {
      const { jobs } = await api<{ jobs?: readonly AudioJobView[] }>("/api/ai/jobs");
      if (asked < this.#shown) return; // a later answer was here first
      this.#shown = asked;
      await this.#take(Array.isArray(jobs) ? jobs : []);
    } catch {
      // The library stays as it was.
    }
    this.ensureJobsPolling();
  }

  async #take(jobs: readonly AudioJobView[]): Promise<void> {
    const text = JSON.stringify(jobs);
    const finished = jobs.find(
      ({ id, status }) =>
        status === "completed" && isActiveJob({ status: this.#seen.get(id) ?? "completed" }),
    );
    this.#library.jobs = jobs;
    this.#note();
    if (finished) {
      await this.#library.reloadBootstrap();
      const what = finished.kind === "bgm" ? "背景音乐" : "音效";
      // A refined design goes to the open studio, not to the library.
      if (finished.mode !== "refine") toast(`${what}「${finished.name}」已制作完成并入库`, { tone: "good" });
    } else if (text !== this.#last) this.#library.draw();
    this.#last = text;
  }

  #note(): void {
    this.#seen = new Map(this.#library.jobs.map(({ id, status }) => [id, status]));
  }

  /** Asks again and again exactly while a job is known to run. */
  ensureJobsPolling(): void {
    this.#note();
    const isNeeded = this.#library.jobs.some(isActiveJob);
    if (isNeeded) this.#timer ??= setInterval(() => background("jobs", this.refreshJobs()), INTERVAL);
    else {
      clearInterval(this.#timer);
      this.#timer = undefined;
    }
  }

  /** Follows a job that the host has just begun. */
  add(job: AudioJobView): void {
    this.#library.addJob(job);
    this.ensureJobsPolling();
  }

  async #during(id: string, work: () => Promise<unknown>, what?: string): Promise<void> {
    this.busy.add(id);
    this.#library.draw();
    await attempt(work, what);
    this.busy.delete(id);
    this.#library.draw();
  }

  stop({ id, name }: AudioJobView): Promise<void> {
    return this.#during(id, async () => {
      await post(`/api/ai/jobs/${id}/cancel`);
      await this.refreshJobs();
      toast(`已停止任务“${name}”`);
    });
  }

  retry({ id, name, provider }: AudioJobView): Promise<void> {
    return this.#during(id, async () => {
      await post(`/api/ai/jobs/${id}/retry`);
      await this.refreshJobs();
      toast(provider === "apimart" ? `已续查高品质任务“${name}”` : `已重新提交任务“${name}”`);
    });
  }

  importTrack({ id, name }: AudioJobView, { index }: HqCandidateTrack): Promise<void> {
    return this.#during(
      `${id}:${index}`,
      async () => {
        const answer = await post<{ imported?: { name?: string } }>(`/api/hq/jobs/${id}/import-track`, {
          trackIndex: index,
        });
        await this.#library.reloadBootstrap();
        toast(`「${answer.imported?.name || name}」已入库`, { tone: "good" });
      },
      "导入失败：",
    );
  }
}

/** Unfinished work first, and in each group what changed last. */
export function sortAudioJobsUnfinishedFirst(jobs: readonly AudioJobView[]): readonly AudioJobView[] {
  const rank = (job: AudioJobView) => (isActiveJob(job) ? 0 : job.status === "completed" ? 2 : 1);
  const time = ({ updatedAt, createdAt }: AudioJobView) => updatedAt || createdAt;
  return jobs.toSorted((one, other) => rank(one) - rank(other) || time(other) - time(one));
}

const STOPPED: ReadonlySet<string> = new Set(["failed", "interrupted", "cancelled"]);

export const TASK_FILTERS: readonly {
  readonly id: TaskFilter;
  readonly name: string;
  readonly empty: string;
  readonly holds: (job: AudioJobView) => boolean;
}[] = [
  { id: "running", name: "进行中", empty: "当前暂无进行中的任务", holds: isActiveJob },
  {
    id: "attention",
    name: "需处理",
    empty: "当前暂无需处理的任务",
    holds: ({ status }) => STOPPED.has(status),
  },
  {
    id: "done",
    name: "已完成",
    empty: "当前暂无已完成的任务",
    holds: ({ status }) => status === "completed",
  },
  { id: "all", name: "全部任务", empty: "暂无音效制作任务", holds: () => true },
];
