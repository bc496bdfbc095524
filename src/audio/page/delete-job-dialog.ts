import { html } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { post } from "../../common/page/host.ts";
import { toast } from "../../common/page/toast.ts";
import type { AudioJobView } from "../contract.ts";
import type { Jobs } from "./jobs.ts";
import type { Library } from "./library.ts";
import { dialogOf, errorLine, glyph, isChecked, messageOf, showDialog } from "./parts.ts";

const STATES: Readonly<Record<string, string>> = {
  failed: "生成失败",
  interrupted: "已中断",
  cancelled: "已取消",
  completed: "已完成",
};

const OWN = {
  scope: "包括该任务的记录目录、参考图及本次生成的对应成品音频文件；其他作品与预置示例不受影响。",
  remove: "将永久删除该任务记录、任务目录及本次生成的关联成品音频，无法恢复。",
  keep: "仅从制作任务列表移除该记录；任务相关文件将保留在 retained_deleted/ai-jobs 目录，已入库成品音频也会完整保留。",
};
const BARE = {
  scope: "包括该任务的记录目录、参考图、过程日志与临时文件；成品库中的其他音频不受影响。",
  remove: "将永久删除该任务记录及相关任务文件，无法恢复。",
  keep: "仅从制作任务列表移除该记录；相关任务文件将保留在当前账户的 retained_deleted/ai-jobs 目录。",
};

const hasOwnResult = ({ status, resultSoundId, resultBgmId }: AudioJobView): boolean =>
  status === "completed" &&
  ((resultSoundId !== "" && !resultSoundId.startsWith("demo-sfx-")) ||
    (resultBgmId !== "" && !resultBgmId.startsWith("demo-bgm-")));

/** Asks whether a job goes with its files or without them. */
export class DeleteJobDialog {
  readonly #library: Library;
  readonly #jobs: Jobs;
  #job: AudioJobView | undefined;
  #withFiles = true;
  #error = "";
  #isBusy = false;

  get isBusy(): boolean {
    return this.#isBusy;
  }

  constructor(library: Library, jobs: Jobs) {
    this.#library = library;
    this.#jobs = jobs;
  }

  openDeleteJobDialog(job: AudioJobView): void {
    if (this.#isBusy) return;
    this.#job = job;
    this.#withFiles = true;
    this.#error = "";
    this.#library.draw();
    showDialog("delete-job-dialog", "delete-job-files");
  }

  async #confirm(): Promise<void> {
    const job = this.#job;
    if (!job || this.#isBusy) return;
    this.#isBusy = true;
    this.#error = "";
    this.#library.draw();
    try {
      const answer = await post<{ filesDeleted?: boolean; removedAsset?: unknown }>(
        `/api/ai/jobs/${job.id}/delete`,
        { confirmed: true, deleteFiles: this.#withFiles },
      );
      this.#isBusy = false;
      dialogOf("delete-job-dialog").close();
      await this.#jobs.refreshJobs();
      if (answer.removedAsset) await this.#library.reloadBootstrap();
      toast(`已删除任务“${job.name}”${answer.filesDeleted ? "及相关文件" : "，相关文件已保留"}`);
    } catch (error) {
      this.#error = messageOf(error, "删除失败");
    } finally {
      this.#isBusy = false;
      this.#library.draw();
    }
  }

  view() {
    const job = this.#job;
    const texts = job && hasOwnResult(job) ? OWN : BARE;
    const close = () => {
      if (!this.#isBusy) dialogOf("delete-job-dialog").close();
    };
    return html`
      <dialog
        id="delete-job-dialog"
        class="dialog"
        aria-labelledby="delete-job-title"
        @cancel=${(event: Event) => this.#isBusy && event.preventDefault()}
      >
        <header class="dialog-heading">
          <div class="grow">
            <span class="eyebrow">DELETE TASK</span>
            <h2 id="delete-job-title">删除制作任务</h2>
          </div>
          <button
            type="button"
            id="delete-job-close"
            class="icon-btn"
            aria-label="关闭删除任务确认"
            ?disabled=${this.#isBusy}
            @click=${close}
          >
            ${glyph("×", "close")}
          </button>
        </header>
        <div class="dialog-body">
          <p id="delete-job-name">
            <strong>${job?.name || "未命名任务"} · ${STATES[job?.status ?? ""] ?? job?.status}</strong>
          </p>
          <label class="check">
            <input
              type="checkbox"
              id="delete-job-files"
              .checked=${live(this.#withFiles)}
              ?disabled=${this.#isBusy}
              @change=${(event: Event) => {
                this.#withFiles = isChecked(event);
                this.#library.draw();
              }}
            />
            删除相关文件
          </label>
          <p id="delete-job-scope" class="note">${texts.scope}</p>
          <p id="delete-job-impact" class=${this.#withFiles ? "destructive" : ""}>
            ${this.#withFiles ? texts.remove : texts.keep}
          </p>
          ${errorLine("delete-job-error", this.#error)}
        </div>
        <footer class="dialog-foot">
          <button type="button" id="delete-job-cancel" class="btn quiet" ?disabled=${this.#isBusy} @click=${close}>
            取消
          </button>
          <button
            type="button"
            id="delete-job-confirm"
            class=${`btn ${this.#withFiles ? "danger" : "primary"}`}
            ?disabled=${this.#isBusy}
            @click=${() => this.#confirm()}
          >
            ${this.#withFiles ? "删除任务和文件" : "仅删除任务（保留文件）"}
          </button>
        </footer>
      </dialog>
    `;
  }
}
