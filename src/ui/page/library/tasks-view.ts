import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { glyph, icon } from "../../../common/page/icon.ts";
import type { UiJobStatus, UiJobView } from "../../contract.ts";
import { confirmDeleteJob } from "../delete-job.ts";
import { emptyView } from "../empty-view.ts";
import { isEditorJobActive, isEditorJob, TASK_STATUS_LABELS } from "../job-words.ts";
import type { Page } from "../page.ts";
import { unseenSign } from "../signs.ts";
import type { PageState } from "../state.ts";
import { stopJob } from "./actions.ts";
import type { TaskFilter } from "./state.ts";

type Bucket = Exclude<TaskFilter, "all">;

const ORDER: readonly Bucket[] = ["running", "attention", "done"];

const FILTERS: readonly { readonly id: TaskFilter; readonly label: string; readonly empty: string }[] = [
  { id: "running", label: "进行中", empty: "当前暂无进行中的任务" },
  { id: "attention", label: "待确认 / 待继续", empty: "当前暂无待确认或待继续的任务" },
  { id: "done", label: "已完成", empty: "当前暂无已完成的任务" },
  { id: "all", label: "全部任务", empty: "暂无 AI 制作任务" },
];

const bucketOf = (job: UiJobView): Bucket =>
  isEditorJobActive(job) ? "running" : job.status === "done" ? "done" : "attention";

const timeOf = ({ updatedAt, createdAt }: UiJobView) => Date.parse(updatedAt || createdAt) || 0;

/** The tasks that fit the search, and those of them that the filter shows, in their order. */
function tasksOf({ jobs, search, taskFilter }: Pick<PageState, "jobs" | "search" | "taskFilter">) {
  const query = search.trim().toLowerCase();
  const found = jobs
    .filter((job) => !isEditorJob(job))
    .filter(({ name, stage, subtitle, kind }) =>
      [name, stage, subtitle, kind].filter(Boolean).join(" ").toLowerCase().includes(query),
    );
  const shown = found
    .filter((job) => taskFilter === "all" || bucketOf(job) === taskFilter)
    .toSorted((a, b) => ORDER.indexOf(bucketOf(a)) - ORDER.indexOf(bucketOf(b)) || timeOf(b) - timeOf(a));
  return { found, shown };
}

export function taskCount(state: PageState): string {
  const { found, shown } = tasksOf(state);
  const active = found.filter(isEditorJobActive).length;
  return `${shown.length} 个任务${active > 0 ? ` · ${active} 个进行中` : ""}`;
}

export function taskGallery(state: PageState, page: Page): unknown {
  const { jobs, search, taskFilter, busy } = state;
  return guard([jobs, search, taskFilter, busy], () => {
    const { found, shown } = tasksOf(state);
    const countOf = (id: TaskFilter) =>
      id === "all" ? found.length : found.filter((job) => bucketOf(job) === id).length;
    return html`<div class="tabs" aria-label="任务状态">
        ${FILTERS.map(
          ({ id, label }) =>
            html`<button
              data-ui-task-filter=${id}
              aria-pressed=${taskFilter === id}
              @click=${() => page.store.set({ taskFilter: id })}
            >
              ${label}<span class="count">${countOf(id)}</span>
            </button>`,
        )}
      </div>
      ${
        shown.length > 0
          ? html`<div class="card-grid">
              ${repeat(
                shown,
                ({ id }) => id,
                (job) => {
                  const isBusy = busy.has(`job:${job.id}`);
                  return guard([job, isBusy], () => taskCard(job, isBusy, page));
                },
              )}
            </div>`
          : noTasks(taskFilter, found.length, page)
      }`;
  });
}

function noTasks(filter: TaskFilter, others: number, page: Page): TemplateResult {
  const hasOthers = others > 0 && filter !== "all";
  return emptyView(
    FILTERS.find(({ id }) => id === filter)?.empty ?? "",
    hasOthers
      ? `其他分类共有 ${others} 条任务记录，可切换上方分类查看，或新建 UI 界面。`
      : html`点击「${unseenSign("✦")}新建 UI
        界面」生成设计图，或在编辑器中点击「${unseenSign("✦")}重绘页效」「${unseenSign("✦")}重生图标」「${unseenSign("🖼")}图片文字」即可创建任务。`,
    hasOthers
      ? html`<button
          class="btn"
          data-ui-task-filter="all"
          @click=${() => page.store.set({ taskFilter: "all" })}
        >
          查看全部任务 (${others})
        </button>`
      : nothing,
    html`<button class="btn" data-ui-open-create="1" @click=${() => page.create.openCreateWizard()}>
      ${glyph("✦", "plus", "")} 新建 UI 界面
    </button>`,
  );
}

const TONES: Readonly<Record<UiJobStatus, string>> = {
  queued: "info",
  starting: "accent",
  running: "accent",
  awaiting_confirm: "warn",
  awaiting_subpages_confirm: "warn",
  done: "good",
  failed: "bad",
  cancelled: "slate",
  interrupted: "warn",
};

function taskCard(job: UiJobView, isBusy: boolean, page: Page): TemplateResult {
  const { id, name, kind, status, stage, error, subtitle, stepNumber, totalSteps } = job;
  const works = status === "starting" || status === "running";
  const label = TASK_STATUS_LABELS[status] ?? status;
  const open = () => page.editorJobs.openTaskDetail(id);
  return html`<article class=${`card ${works ? "is-busy-card" : ""}`} data-tone=${works ? "accent" : nothing}>
    <button
      class="card-cover"
      data-task-detail=${id}
      title="点击查看任务详情、步骤与实时日志"
      aria-label=${`查看详情 ${name}`}
      @click=${open}
    >
      ${coverOf(job, works)}
    </button>
    <div class="card-name">
      <button class="cut ui-card-title" title=${name} data-task-detail=${id} @click=${open}>${name}</button>
      <span class="badge" data-tone=${TONES[status] ?? "slate"}
        >${works ? html`<i class="dot live"></i>` : nothing}${label}</span
      >
    </div>
    <p class="note cut ui-card-desc" title=${stage || error}>${stage || error}</p>
    <p class="note cut">${kind === "concept" ? "设计 UI · 拆件" : "UI 任务"}${subtitle ? ` · ${subtitle}` : ""}</p>
    <div class="card-steps">
      <ol class="steps bare" aria-hidden="true">
        ${job.steps.map(({ state }) => html`<li data-state=${state}></li>`)}
      </ol>
      <span class="note num">步骤 ${stepNumber}/${totalSteps}</span>
    </div>
    <div class="card-actions">${actionsOf(job, isBusy, page)}</div>
  </article>`;
}

function coverOf({ previewUrl, stepTitle, status }: UiJobView, works: boolean): TemplateResult {
  if (previewUrl) return html`<img class="whole" src=${previewUrl} alt="" loading="lazy" />`;
  return html`<span class="cover-text"
    >${works ? html`<span class="spinner"></span>` : icon(status === "queued" ? "clock" : "image", "large")}
    ${stepTitle || status}</span
  >`;
}

/** What goes on stands first; looking at the details is always possible. */
function actionsOf(job: UiJobView, isBusy: boolean, page: Page): TemplateResult {
  const { id, kind, status, canContinue, result } = job;
  const active = isEditorJobActive(job);
  const projectId = result?.projectId;
  const review =
    kind === "concept" &&
    (status === "awaiting_confirm"
      ? "确认主图"
      : status === "awaiting_subpages_confirm"
        ? "确认子界面"
        : active && "进度向导");
  const next = [
    canContinue &&
      html`<button class="btn small" data-resume-job=${id} @click=${() => page.editorJobs.resumeTaskById(id)}>
        ${glyph("▶", "play")} 继续制作
      </button>`,
    review &&
      html`<button
        class=${`btn small ${active ? "" : "step"}`}
        data-review-concept=${id}
        @click=${() => page.create.openCreateWizard(job)}
      >
        ${glyph("👁", "eye")} ${review}
      </button>`,
    status === "done" &&
      typeof projectId === "string" &&
      html`<button
        class="btn small"
        data-open-id=${projectId}
        data-is-template="0"
        data-open-page=${pageOf(job)}
        @click=${() => page.editor.openProjectOrTemplate(projectId, false, { pageId: pageOf(job) })}
      >
        打开编辑
      </button>`,
  ].filter(Boolean);
  return html`${next}
    <button
      class=${`btn small ${next.length > 0 ? "quiet" : ""}`}
      data-task-detail=${id}
      @click=${() => page.editorJobs.openTaskDetail(id)}
    >
      查看详情
    </button>
    ${
      active
        ? html`<button
            class="btn quiet small"
            data-cancel-job=${id}
            aria-busy=${isBusy}
            ?disabled=${isBusy}
            @click=${() => stopJob(job, page)}
          >
            停止
          </button>`
        : html`<button class="btn quiet small" data-delete-job=${id} @click=${() => confirmDeleteJob(job, page)}>
            删除
          </button>`
    }`;
}

function pageOf({ result, pageId }: UiJobView): string {
  const made = result?.pageId;
  return typeof made === "string" && made ? made : pageId;
}
