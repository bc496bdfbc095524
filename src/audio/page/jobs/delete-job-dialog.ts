/*
 * Holds the dialog that deletes an audio job, together with its view. Opening it stores the job
 * and a ticked box in the page state, and deleteJobView draws from that state alone. Pressing the
 * confirm button runs confirm, which deletes the job and its other tries on the host, closes the
 * dialog and has a list read again. The busy key CONFIRM ties both halves together: it blocks a
 * second opening and disables the controls.
 */
import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { background } from "../../../common/background.ts";
import { errorMessage } from "../../../common/error-message.ts";
import { withItsTries } from "../../../common/model/retried.ts";
import { closeDialog, dialogOf, dialogView, errorLine } from "../../../common/page/dialog-view.ts";
import { post } from "../../../common/page/host.ts";
import { toast } from "../../../common/page/toast.ts";
import type { AudioJob } from "../answers.ts";
import type { Library } from "../library/library.ts";
import { isUnfinishedJob } from "../library/library-lists.ts";
import type { PageState } from "../state.ts";
import type { PageStore } from "../store.ts";
import type { Jobs } from "./jobs.ts";

/**
 * These strings are element ids as well as store keys: CONFIRM also names the running work, ERROR
 * the message that errorLine shows.
 */
const DIALOG = "delete-job-dialog";
const CONFIRM = "delete-job-confirm";
const ERROR = "delete-job-error";

/** Asks whether a job's files go with it, and deletes it. */
export class DeleteJobDialog {
  readonly #store: PageStore;
  readonly #jobs: Jobs;
  readonly #library: Library;

  constructor(store: PageStore, jobs: Jobs, library: Library) {
    this.#store = store;
    this.#jobs = jobs;
    this.#library = library;
  }

  openDeleteJobDialog(deleteJob: AudioJob): void {
    // A running deletion ends by closing the dialog and clearing deleteJob, which would hit a job
    // opened in the meantime.
    if (this.#store.state.busy.has(CONFIRM)) return;
    // The tick is set anew at each opening, so a choice made for one job does not carry over to
    // the next.
    this.#store.set({ deleteJob, deleteFiles: true });
    this.#store.say(ERROR);
    this.#store.showDialog(DIALOG, "delete-job-files");
  }

  setDeleteFiles(deleteFiles: boolean): void {
    this.#store.set({ deleteFiles });
  }

  async confirm(): Promise<void> {
    // Read once before the first await: the list may be polled while requests run, yet the job,
    // the tick and the tries stay those of the press.
    const { deleteJob: job, deleteFiles, jobs } = this.#store.state;
    if (!job) return;
    await this.#store.during(CONFIRM, async () => {
      this.#store.say(ERROR);
      try {
        // Every try is deleted with the same tick as the job itself.
        const remove = ({ id }: AudioJob) =>
          post<{ filesDeleted?: boolean; removedAsset?: unknown }>(`/api/ai/jobs/${id}/delete`, {
            confirmed: true,
            deleteFiles,
          });
        // The answer for the chosen job alone decides the wording of the toast and which list is
        // read again.
        const { filesDeleted, removedAsset } = await remove(job);
        // The first entry is skipped, since the chosen job has had its request above. Requests go
        // one at a time, so a failing one ends the loop while the deletions before it stand.
        for (const earlier of withItsTries(job, jobs, isUnfinishedJob).slice(1)) await remove(earlier);
        // Reached only once all requests have succeeded. After a failure deleteJob stays set, so
        // the user can press confirm again.
        dialogOf(DIALOG).close();
        this.#store.set({ deleteJob: undefined });
        toast(`已删除任务“${job.name}”${filesDeleted ? "及相关文件" : "，相关文件已保留"}`);
        // The dialog is free for the next job meanwhile.
        if (removedAsset) background("library", this.#library.reloadQuietly());
        else background("jobs", this.#jobs.refreshJobs());
      } catch (error) {
        this.#store.say(ERROR, errorMessage(error, "删除失败"));
      }
    });
  }
}

/**
 * Covers ended states only; the view shows any other status as the raw word.
 */
const STATUS_WORDS: Readonly<Record<string, string>> = {
  failed: "生成失败",
  interrupted: "已中断",
  cancelled: "已取消",
  completed: "已完成",
};

/** Whether it made something for the library that is not one of the built-in pieces. */
const hasOwnResult = ({ status, resultSoundId, resultBgmId }: AudioJob) =>
  status === "completed" &&
  ((resultSoundId && !resultSoundId.startsWith("demo-sfx-")) ||
    (resultBgmId && !resultBgmId.startsWith("demo-bgm-")));

/**
 * Chosen by hasOwnResult. A completed job whose only result is "demo-sfx-1" gets the other set,
 * because a built-in piece does not count as its own.
 */
const WITH_RESULT = {
  scope: "包括该任务的记录目录、参考图及本次生成的对应成品音频文件；其他作品与预置示例不受影响。",
  ticked: "将永久删除该任务记录、任务目录及本次生成的关联成品音频，无法恢复。",
  unticked:
    "仅从制作任务列表移除该记录；任务相关文件将保留在 retained_deleted/ai-jobs 目录，已入库成品音频也会完整保留。",
};
const WITHOUT_RESULT = {
  scope: "包括该任务的记录目录、参考图、过程日志与临时文件；成品库中的其他音频不受影响。",
  ticked: "将永久删除该任务记录及相关任务文件，无法恢复。",
  unticked: "仅从制作任务列表移除该记录；相关任务文件将保留在当前账户的 retained_deleted/ai-jobs 目录。",
};

/**
 * Must also render without a job, as deleteJob is cleared after a deletion: the name then falls
 * back to a fixed text, the status to an empty one and the texts to WITHOUT_RESULT.
 */
export function deleteJobView(state: PageState, on: DeleteJobDialog): TemplateResult {
  const { deleteJob: job, deleteFiles } = state;
  const busy = state.busy.has(CONFIRM);
  const texts = job && hasOwnResult(job) ? WITH_RESULT : WITHOUT_RESULT;
  const status = job?.status ?? "";
  return dialogView({
    id: DIALOG,
    part: "delete-job",
    eyebrow: "DELETE TASK",
    title: "删除制作任务",
    held: busy,
    closeLabel: "关闭删除任务确认",
    body: html`
      <p id="delete-job-name">${job?.name || "未命名任务"} · ${STATUS_WORDS[status] ?? status}</p>
      <label class="check">
        <input
          id="delete-job-files"
          type="checkbox"
          ?disabled=${busy}
          .checked=${live(deleteFiles)}
          @change=${(event: Event) => on.setDeleteFiles((event.target as HTMLInputElement).checked)}
        />
        <span>删除相关文件<span id="delete-job-scope" class="note">${texts.scope}</span></span>
      </label>
      <p id="delete-job-impact" class=${`banner ${deleteFiles ? "destructive" : ""}`} data-tone=${deleteFiles ? "bad" : "info"}>
        ${deleteFiles ? texts.ticked : texts.unticked}
      </p>
      ${errorLine(ERROR, state.errors)}
    `,
    foot: html`
      <button id="delete-job-cancel" class="btn quiet" ?disabled=${busy} @click=${closeDialog}>取消</button>
      <button
        id=${CONFIRM}
        class=${`btn ${deleteFiles ? "danger" : "primary"}`}
        ?disabled=${busy}
        aria-busy=${busy}
        @click=${() => on.confirm()}
      >
        ${deleteFiles ? "删除任务和文件" : "仅删除任务（保留文件）"}
      </button>
    `,
  });
}
