import { background } from "../../../../common/background.ts";
import { reasonText } from "../../../../common/failure-text.ts";
import { dialogOf } from "../../../../common/page/dialog-view.ts";
import { HostError } from "../../../../common/page/host.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiJobView } from "../../../contract.ts";
import { isEditorJobActive } from "../../job-words.ts";
import type { Page } from "../../page.ts";

export const TASK_DETAIL = "task-detail-dialog";
const REFRESH_MS = 1500;

/** The dialog that shows all there is to know of a task. */
export class TaskDetail {
  readonly #page: Page;
  /** Counts the openings: what follows the task of an earlier one ends. */
  #openings = 0;

  constructor(page: Page) {
    this.#page = page;
  }

  open(jobId: string): void {
    const { store } = this.#page;
    if (!jobId) return;
    store.set({ taskDetailJobId: jobId });
    store.showDialog(TASK_DETAIL);
    background("follow a task", this.#follow(jobId, ++this.#openings));
  }

  /** Reads the job again and again while it works and its details are shown. */
  async #follow(jobId: string, opening: number): Promise<void> {
    const { jobs, store } = this.#page;
    while (opening === this.#openings && dialogOf(TASK_DETAIL).open) {
      try {
        if (!isEditorJobActive(await jobs.read(jobId))) return;
      } catch (error) {
        if (error instanceof HostError && error.status === 404) return;
      }
      await new Promise((resolve) => setTimeout(resolve, REFRESH_MS));
      store.touch(); // for the time that it takes
    }
  }
}

/** The job that the dialog shows. */
export const shownTask = ({ store }: Page): UiJobView | undefined =>
  store.state.jobs.find(({ id }) => id === store.state.taskDetailJobId);

export async function resumeTaskById(
  page: Page,
  jobId: string,
  { openWizard = false }: { readonly openWizard?: boolean } = {},
): Promise<void> {
  const { library, jobs, create, editorJobs, store } = page;
  if (!jobId) return;
  if (!(await library.ensureAiConnected()))
    return toast("续跑任务需要连接本机 AI（请在主客户端底部状态栏连接 ChatGPT 或 Antigravity）", {
      ms: 4500,
      tone: "warn",
    });
  try {
    const job = await jobs.resume(jobId);
    const dialog = dialogOf(TASK_DETAIL);
    if (openWizard && job.kind === "concept") {
      dialog.close();
      create.openCreateWizard(job);
    } else if (dialog.open && store.state.taskDetailJobId === jobId) editorJobs.openTaskDetail(jobId);
    toast(job.stage || "已从上次断点继续制作！", { ms: 4200, tone: "good" });
  } catch (error) {
    toast(`续跑任务失败：${reasonText(error)}`, { ms: 4500, tone: "bad" });
  }
}
