import { background } from "../../../common/background.ts";
import { api, post } from "../../../common/page/host.ts";
import { telling } from "../../../common/page/telling.ts";
import { toast } from "../../../common/page/toast.ts";
import { keepUnchanged } from "../../../common/page/unchanged.ts";
import type { AudioJob } from "../answers.ts";
import { isActiveJob } from "../library/library-lists.ts";
import type { PageStore } from "../store.ts";

const POLL_MS = 1200;
const FOLLOW_MS = 450;
const FOLLOW_READS = 400;

/** The host's jobs as the page last saw them. While one is active the list is read again and again, whatever the
 * user looks at: galleries show running jobs too, and the end of each is announced. */
export class Jobs {
  readonly #store: PageStore;
  readonly #reloadQuietly: () => Promise<void>;
  #jobsPollTimer: ReturnType<typeof setInterval> | undefined;
  #asked = 0;
  #taken = 0;

  constructor(store: PageStore, reloadQuietly: () => Promise<void>) {
    this.#store = store;
    this.#reloadQuietly = reloadQuietly;
  }

  /** Call it when a request for the list goes out, and what it answers with the list that came. An answer that was
   * overtaken by a newer one is dropped. Answers the jobs that have completed since the page last saw them. */
  expectJobs(): (jobs: readonly AudioJob[]) => readonly AudioJob[] {
    const number = ++this.#asked;
    return (jobs) => {
      if (number < this.#taken) return [];
      this.#taken = number;
      const running = new Set(this.#store.state.jobs.filter(isActiveJob).map(({ id }) => id));
      this.#store.set({ jobs: keepUnchanged(this.#store.state.jobs, jobs) });
      this.#ensureJobsPolling();
      return jobs.filter(({ id, status }) => status === "completed" && running.has(id));
    };
  }

  /** Never fails: a host that does not answer is asked again soon. */
  async refreshJobs(): Promise<void> {
    const takeJobs = this.expectJobs();
    try {
      const { jobs } = await api<{ jobs?: readonly AudioJob[] }>("/api/ai/jobs");
      const found = Array.isArray(jobs) ? jobs : [];
      const known = new Set(found.map(({ id }) => id));
      // Deleted outside of the page, a job may have taken its sound along.
      const gone = this.#store.state.jobs.filter(
        ({ id, status }) => status === "completed" && !known.has(id),
      );
      const completed = takeJobs(found);
      if ([...completed, ...gone].some(isFiled)) await this.#reloadQuietly();
      this.announce(completed);
    } catch {
      // The next read tells more.
    }
  }

  /** Tells the first of them; a refined recipe is not in the library yet, the studio speaks of it. */
  announce(completed: readonly AudioJob[]): void {
    const job = completed.find(isFiled);
    if (job)
      toast(`${job.kind === "bgm" ? "背景音乐" : "音效"}「${job.name}」已制作完成并入库`, { tone: "good" });
  }

  /** Puts a job that was just begun at the head of the list. An answer that is on its way may not know it yet. */
  add(job: AudioJob): void {
    this.#taken = ++this.#asked;
    const others = this.#store.state.jobs.filter(({ id }) => id !== job.id);
    this.#store.set({ jobs: [job, ...others] });
    this.#ensureJobsPolling();
  }

  #ensureJobsPolling(): void {
    const active = this.#store.state.jobs.some(isActiveJob);
    if (active) this.#jobsPollTimer ??= setInterval(() => background("jobs", this.refreshJobs()), POLL_MS);
    else {
      clearInterval(this.#jobsPollTimer);
      this.#jobsPollTimer = undefined;
    }
  }

  /** Waits for a job to end and answers its last record. */
  async pollAiJob(id: string, update: (job: AudioJob) => void): Promise<AudioJob> {
    for (let read = 0; read < FOLLOW_READS; read++) {
      await new Promise((resolve) => setTimeout(resolve, FOLLOW_MS));
      const job = await api<AudioJob>(`/api/ai/jobs/${id}`);
      update(job);
      if (!isActiveJob(job)) return job;
    }
    throw new Error("AI 编排等待超时");
  }

  // ---- what a task card offers

  stop({ id, name }: AudioJob): void {
    this.#act(`stop:${id}`, async () => {
      await post(`/api/ai/jobs/${id}/cancel`);
      await this.refreshJobs();
      toast(`已停止任务“${name}”`);
    });
  }

  retry({ id, name, provider }: AudioJob): void {
    this.#act(`retry:${id}`, async () => {
      await post(`/api/ai/jobs/${id}/retry`);
      await this.refreshJobs();
      toast(provider === "apimart" ? `已续查高品质任务“${name}”` : `已重新提交任务“${name}”`);
    });
  }

  importTrack(job: AudioJob, trackIndex: number): void {
    this.#act(
      `import:${job.id}:${trackIndex}`,
      async () => {
        const { imported } = await post<{ imported?: { name?: string } }>(
          `/api/hq/jobs/${job.id}/import-track`,
          { trackIndex },
        );
        await this.#reloadQuietly();
        toast(`「${imported?.name || job.name}」已入库`, { tone: "good" });
      },
      "导入失败：",
    );
  }

  #act(control: string, work: () => Promise<unknown>, prefix?: string): void {
    telling(this.#store.during(control, work), prefix);
  }
}

const isFiled = ({ mode }: AudioJob): boolean => mode !== "refine";
