import { background } from "../../../common/background.ts";
import { failureText, reasonText } from "../../../common/failure-text.ts";
import { HostError, post } from "../../../common/page/host.ts";
import { toast, type ToastOptions } from "../../../common/page/toast.ts";
import type { UiJobView, UiProject } from "../../contract.ts";
import { conceptParamsOf, subpageFailure, subpagesOf } from "../concept-job.ts";
import { showAlert } from "../form-alerts.ts";
import { isEditorJobActive } from "../job-words.ts";
import { layoutWish } from "../layout-wish.ts";
import type { Page } from "../page.ts";
import { NO_DRAFTS } from "./state.ts";

const POLL_MS = 1200;
const FAILURES_TO_TELL = 5;

/** Where the steps after the first say what went wrong. */
export const ERROR = "wiz-concept-error";

export interface JobAnswer {
  readonly job: UiJobView;
  readonly project?: UiProject;
}

/** The wizard's step for what its job does. */
export function stepOf(job: UiJobView): 2 | 3 | 4 {
  const { status, step } = job;
  const isSplitting = step === "subpages_decompose" || step === "save";
  const hasPages =
    status === "awaiting_subpages_confirm" ||
    step === "subpages_concept" ||
    isSplitting ||
    (status !== "awaiting_confirm" && subpagesOf(job).length > 0);
  if (!hasPages) return 2;
  return isSplitting || status === "done" ? 4 : 3;
}

/** Follows a design's job for the wizard. The host does the steps; here the user is told of them and asked. */
export class ConceptFlow {
  readonly #page: Page;
  /** Counts whom the wizard turned to: what was asked for before isn't shown any more. */
  #turn = 0;

  constructor(page: Page) {
    this.#page = page;
  }

  /** Shows a job's step in the wizard and follows it while it runs. */
  followConceptJob(job: UiJobView): void {
    const { store } = this.#page;
    store.say(ERROR);
    store.set({
      conceptJobId: job.id,
      submitting: undefined,
      regenLayoutId: undefined,
      ...(job.id !== store.state.subpageSelectedJobId && { ...NO_DRAFTS, subpageSelectedJobId: job.id }),
    });
    this.#show(job);
  }

  /** Stops following; the job itself goes on. */
  leaveConceptJob(): void {
    this.#turn++;
    const { store } = this.#page;
    store.say(ERROR);
    store.set({
      conceptJobId: undefined,
      conceptJob: undefined,
      submitting: undefined,
      regenPrompt: "",
      regenLayoutId: undefined,
      ...NO_DRAFTS,
    });
  }

  /** The list tells of a job that rests in the wizard: what was done with it in the task tray is shown here too, before the
   * user does it once more. */
  takeNews(): void {
    const { wizardOpen, wizStep, submitting, conceptJob, jobs } = this.#page.store.state;
    if (!wizardOpen || wizStep === 1 || submitting !== undefined) return;
    if (!conceptJob || isEditorJobActive(conceptJob)) return; // one at work is followed anyway
    const job = jobs.find(({ id }) => id === conceptJob.id);
    if (!job || job.updatedAt === conceptJob.updatedAt) return;
    this.#renderConceptJobStep(job);
    background("follow a design", this.#pollConceptJob(job.id)); // also one that is done: its project is opened
  }

  /** Lets a button's work run; pressed again meanwhile, it starts nothing. */
  during(button: string, work: () => Promise<unknown>): void {
    background(button, this.#page.store.during(button, work));
  }

  /** Back to the settings; the job stays as it is. */
  backToSettings(): void {
    this.#turn++;
    this.#page.create.reworkDraft();
    this.#goTo(1);
  }

  /** Shows a step of the wizard. With the last one its focus is gone: the keyboard goes on at the heading. */
  #goTo(wizStep: 1 | 2 | 3 | 4): void {
    const { store } = this.#page;
    if (store.state.wizStep === wizStep) return;
    store.set({ wizStep });
    store.draw();
    if (document.activeElement === document.body) document.getElementById("create-ui-title")?.focus();
  }

  /** Starts a job and follows it. Answers whether the host took it; what went wrong the user is told. */
  async startConceptJob(request: object, { isImport }: { readonly isImport: boolean }): Promise<boolean> {
    const { store, jobs } = this.#page;
    const turn = ++this.#turn;
    store.say(ERROR);
    store.set({
      submitting: isImport ? "正在载入上传的设计图…" : "正在提交 UI 设计图生成任务…",
    });
    this.#goTo(2);
    try {
      const { job } = await post<JobAnswer>("/api/ai/concept", request);
      jobs.take(job);
      if (turn !== this.#turn) toast(`「${job.name}」已开始制作，可在「制作任务」中查看`);
      else {
        store.set({ regenPrompt: "" });
        this.followConceptJob(job);
        tellStart(job);
      }
      return true;
    } catch (error) {
      const text = reasonText(error);
      if (turn === this.#turn) this.#returnFromStart(text);
      else toast(`启动设计图生成失败：${text}`, { ms: 4500, tone: "bad" });
      return false;
    }
  }

  #returnFromStart(text: string): void {
    const { store } = this.#page;
    const { conceptJob } = store.state;
    store.set({ submitting: undefined });
    if (conceptJob) {
      this.#show(conceptJob);
      this.tellFailure(text, "启动设计图生成失败：", 4500);
      return;
    }
    this.#goTo(1);
    showAlert(store, "wiz-step1-alert", `⚠ 启动设计图生成失败：${text}`);
  }

  /** Shows what the host last said, and asks again while the job is at work. */
  #show(job: UiJobView): void {
    this.#renderConceptJobStep(job);
    if (isEditorJobActive(job)) background("follow a design", this.#pollConceptJob(job.id));
    else this.#turn++;
  }

  #renderConceptJobStep(job: UiJobView): void {
    const { store } = this.#page;
    const { regenPrompt, wiz } = store.state;
    const brief = conceptParamsOf(job).prompt || wiz.prompt.trim();
    store.set({
      conceptJob: job,
      ...(job.status === "awaiting_confirm" && !regenPrompt && { regenPrompt: brief }),
    });
    this.#goTo(stepOf(job));
  }

  /** Goes on when the wizard is closed: a finished project opens anyway. */
  async #pollConceptJob(jobId: string): Promise<void> {
    const { store, jobs } = this.#page;
    const turn = ++this.#turn;
    for (let failures = 0; ;) {
      await new Promise((resolve) => setTimeout(resolve, POLL_MS));
      if (turn !== this.#turn) return;
      const answer = await jobs.read(jobId).catch((error: unknown) => ({ error }));
      if (turn !== this.#turn) return;
      if ("status" in answer) {
        failures = 0;
        store.say(ERROR);
        this.#renderConceptJobStep(answer);
        if (!isEditorJobActive(answer)) return this.#end(answer);
      } else if (answer.error instanceof HostError && answer.error.status === 404) {
        return this.#lose(failureText(answer.error, "未找到当前制作任务"));
      } else if (++failures > FAILURES_TO_TELL)
        store.say(ERROR, "服务器连接短暂波动，后台拆件仍在继续运行，正在自动重连同步进度…");
    }
  }

  /** The job was deleted: nothing is at work any more. */
  #lose(error: string): void {
    const { store } = this.#page;
    const { conceptJob: job } = store.state;
    if (job) store.set({ conceptJob: { ...job, status: "interrupted", error } });
  }

  async #end(job: UiJobView): Promise<void> {
    const { status, result, error } = job;
    const { wizardOpen } = this.#page.store.state; // a closed one leaves the word to the banner of waiting designs
    if (status === "awaiting_confirm" && wizardOpen)
      toast("主界面设计图已生成，请确认后自动拆件并生成同风格子界面设计图！", { tone: "good" });
    else if (status === "awaiting_subpages_confirm" && wizardOpen) {
      const failure = subpageFailure(job);
      if (failure) toast(`${failure}，请查看原因后重绘`, { ms: 4200, tone: "bad" });
      else
        toast("同风格子界面设计图列表已生成！请逐一确认或单独重绘后再拆件装配。", { ms: 4200, tone: "good" });
    } else if (status === "done" && result?.project) {
      const project = result.project as UiProject; // as the host stored it
      const widgets = Number(result.widgetCount) || (project.pages[0]?.widgets.length ?? 0);
      const pages = Math.max(0, project.pages.length - 1);
      await this.openFinishedProject(
        project,
        `✓ 已完成主界面与全部子界面拆件装配：共 ${widgets} 个主部件与 ${pages} 个同风格级联子页面！`,
        4600,
      );
    } else if (error) toast(`设计制作未完成：${error}`, { ms: 4500, tone: "bad" });
  }

  /** Takes a finished project into the library and opens it in the editor, unless unsaved work stands there. */
  async openFinishedProject(project: UiProject, message: string, ms = 3200): Promise<void> {
    const { store, library, create, editor } = this.#page;
    library.keep("projects", project);
    if (!store.state.wizardOpen) await untilNothingIsAsked();
    if (store.state.dirty)
      try {
        await editor.saveCurrentProject(true);
      } catch (error) {
        const text = `「${project.name}」已完成，保存在「我的 UI 工程」里。正在编辑的工程保存失败：${reasonText(error)}，为保留修改没有自动打开新工程`;
        this.tellFailure(text, "", 8000);
        return;
      }
    if (store.state.wizardOpen) create.closeCreateWizard();
    editor.openEditor(project);
    toast(message, { ms, tone: "good" });
  }

  /**
   * Asks the host for a step of the wizard's job and shows what it answers. Without an answer the request failed, which
   * the user was told, or the wizard has turned to another job.
   */
  async act(action: string, body: object, failure: ActionFailure): Promise<JobAnswer | undefined> {
    const { store, jobs } = this.#page;
    const { conceptJobId: jobId } = store.state;
    if (!jobId) return undefined;
    store.say(ERROR);
    const isOurs = () => store.state.conceptJobId === jobId;
    try {
      const answer = await post<JobAnswer>(`/api/jobs/${encodeURIComponent(jobId)}/${action}`, body);
      jobs.take(answer.job);
      if (!isOurs()) return undefined;
      this.#show(answer.job);
      return answer;
    } catch (error) {
      const { prefix, otherwise, ms = 4000 } = failure;
      const text = reasonText(error, otherwise);
      if (isOurs()) this.tellFailure(text, prefix, ms);
      else toast((prefix ?? "") + text, { ms, tone: "bad" });
      return undefined;
    }
  }

  /** Says what went wrong in the step on view, and in passing. */
  tellFailure(text: string, prefix = "", ms?: number): void {
    this.#page.store.say(ERROR, text);
    const options: ToastOptions = { tone: "bad", ...(ms && { ms }) };
    toast(prefix + text, options);
  }

  /** For the next main design. */
  chooseLayout(layout: UiProject | undefined): void {
    this.#page.store.set({ regenLayoutId: layout?.id ?? "free" });
  }

  async regenCurrentConcept(): Promise<void> {
    const { store, library, create } = this.#page;
    if (!(await library.ensureAiConnected())) {
      toast("换一张设计图需要连接本机 AI（ChatGPT / Antigravity）", { ms: 4000, tone: "warn" });
      return;
    }
    const { regenPrompt, regenLayoutId, layouts } = store.state;
    const body = {
      prompt: regenPrompt.trim(),
      referenceDataUrls: create.getRefBucketForScope("main").map(({ dataUrl }) => dataUrl),
      ...(regenLayoutId !== undefined && layoutWish(layouts.find(({ id }) => id === regenLayoutId))),
    };
    const answer = await this.act("regen", body, { prefix: "重新绘制失败：" });
    if (!answer) return;
    store.set({ regenLayoutId: undefined }); // it is the job's now
    toast("正在重新绘制一张全新 UI 设计图…");
  }

  async confirmCurrentConcept(skipSplit: boolean): Promise<void> {
    toast("");
    const { decomposeOpts: decomposeOptions } = this.#page.store.state;
    const answer = await this.act("confirm", { skipSplit, decomposeOptions }, { prefix: "确认拆件失败：" });
    if (answer?.project)
      await this.openFinishedProject(answer.project, `已确认设计图并打开「${answer.project.name}」`);
  }

  /** A refused stop changes nothing: the job goes on, and so does its progress here. */
  async stopCurrentConcept(): Promise<void> {
    const { store, jobs } = this.#page;
    const { conceptJobId: jobId } = store.state;
    if (!jobId) return;
    try {
      const isStopped = await jobs.stop(jobId);
      if (!isStopped || store.state.conceptJobId !== jobId) return; // the next answer tells how it ended
      const job = store.state.jobs.find(({ id }) => id === jobId);
      store.set({ conceptJob: job });
      this.backToSettings();
      toast("已停止当前设计图制作任务");
    } catch (error) {
      this.tellFailure(reasonText(error), "停止失败：");
    }
  }
}

/** A dialog may be about the document that stands in the editor: that isn't replaced before the user has answered. */
async function untilNothingIsAsked(): Promise<void> {
  const dialog = document.querySelector("dialog[open]");
  if (!dialog) return;
  await new Promise((resolve) => dialog.addEventListener("close", resolve, { once: true }));
  await untilNothingIsAsked();
}

export interface ActionFailure {
  readonly prefix?: string;
  /** When the failure has no words of its own. */
  readonly otherwise?: string;
  readonly ms?: number;
}

function tellStart({ status, name }: UiJobView): void {
  if (status === "queued") toast(`并行已满（5/5），「${name}」已加入排队队列，空出槽位后自动开始`);
  if (status === "awaiting_confirm")
    toast("已载入 UI 设计图，请确认后自动拆件与生成子页面", { tone: "good" });
}
