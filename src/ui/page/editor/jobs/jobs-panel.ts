/*
 * Draws the panel of the open document's jobs: a head with a count, two tabs, and a row for each
 * job of the chosen tab. The outer view takes the sorted list from the editor jobs, the panel
 * splits it by progress, and each row offers what its job's state allows. Nothing is kept here:
 * the tab, the folding and the busy names live in the store, and clicks change them there or go to
 * the shared job actions.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { clamp } from "../../../../common/model/numbers.ts";
import { glyph } from "../../../../common/page/icon.ts";
import type { UiJobStatus, UiJobView } from "../../../contract.ts";
import { editorJobLabel, isEditorJobActive, isEditorJobInProgress } from "../../job-words.ts";
import type { Page } from "../../page.ts";
import { saveSwitch } from "../../stored.ts";
import { busyKey, clearCompleted, continueJob, deleteRecord, stopJob } from "./job-actions.ts";
import { COLLAPSED, type EditorJobsState } from "./state.ts";

type Tab = EditorJobsState["editorJobsTab"];

/**
 * Shown when the chosen tab is empty although the document has jobs in the other one.
 */
const EMPTY: Readonly<Record<Tab, string>> = {
  in_progress: "当前没有进行中或暂停可继续的任务。",
  completed: "暂无已完成任务记录。",
};
/**
 * Shown in either tab when the document has no jobs at all.
 */
const NEVER = "在本界面发起的重绘、拆件、图标与图片文字生成任务会显示在这里。";

/** What the agent does for the open document, and what it has done. */
export function jobsPanelView(page: Page): unknown {
  const { store, editorJobs } = page;
  // Whatever the panel draws from the store must be in the guard's list below, or a change of it
  // won't show. The guard compares by identity, so jobs and busy have to be replaced, not changed
  // in place.
  const { jobs, currentProject, editorJobsTab: tab, editorJobsCollapsed, busy } = store.state;
  // The panel is drawn with the page, which a drag on the canvas draws sixty times a second.
  return guard([jobs, currentProject?.id, tab, editorJobsCollapsed, busy], () =>
    panel(page, editorJobs.currentProjectEditorJobs(), tab, editorJobsCollapsed),
  );
}

function panel(page: Page, jobs: readonly UiJobView[], tab: Tab, isCollapsed: boolean): TemplateResult {
  const { store } = page;
  // Each job is in exactly one list. A failed one that isn't in progress lands among the
  // completed, so the clear button takes it along.
  const lists: Readonly<Record<Tab, readonly UiJobView[]>> = {
    in_progress: jobs.filter(isEditorJobInProgress),
    completed: jobs.filter((job) => !isEditorJobInProgress(job)),
  };
  // The store redraws the panel at once, while the saved switch is what keeps the choice. Both get
  // the same value, taken from the state as it was drawn.
  const collapse = () => {
    store.set({ editorJobsCollapsed: !isCollapsed });
    saveSwitch(COLLAPSED, !isCollapsed);
  };
  // Both tabs show their count, whichever is chosen, so the lists are made before either is
  // needed.
  const tabButton = (id: Tab, label: string) =>
    html`<button
      data-editor-jobs-tab=${id}
      aria-pressed=${tab === id}
      @click=${() => store.set({ editorJobsTab: id })}
    >
      ${label} (${lists[id].length})
    </button>`;
  return html`<section id="editor-jobs-panel" class="jobs" aria-label="生成任务">
    <header class="panel-head">
      <h2>任务</h2>
      ${counter(jobs)}
      <button
        id="editor-jobs-clear-btn"
        class="icon-btn small push"
        title="清除已完成"
        aria-label="清除已完成"
        ?disabled=${lists.completed.length === 0}
        @click=${() => clearCompleted(page, lists.completed)}
      >
        ${glyph("清除已完成", "erase")}
      </button>
      <button
        id="editor-jobs-toggle"
        class="icon-btn small"
        title="收起 / 展开生成任务列表"
        aria-label="收起 / 展开生成任务列表"
        @click=${collapse}
      >
        ${isCollapsed ? glyph("▸", "right") : glyph("▾", "down")}
      </button>
    </header>
    ${
      isCollapsed
        ? nothing
        : html`<div id="editor-jobs-tabs" class="segmented wide">
              ${tabButton("in_progress", "进行时")} ${tabButton("completed", "已完成")}
            </div>
            <div id="editor-jobs-list" class="jobs-list">
              ${repeat(
                lists[tab],
                ({ id }) => id,
                (job) => guard([job, store.state.busy.has(busyKey(job))], () => jobRow(page, job)),
              )}
              ${lists[tab].length === 0 ? html`<p class="note">${jobs.length === 0 ? NEVER : EMPTY[tab]}</p>` : nothing}
            </div>`
    }
  </section>`;
}

/**
 * Counts the active jobs if there are some, else all the document's jobs. With two running and one
 * queued it says 2 进行 · 1 排队.
 */
function counter(jobs: readonly UiJobView[]): TemplateResult {
  const active = jobs.filter(isEditorJobActive);
  const queued = active.filter(({ status }) => status === "queued").length;
  // A job that is just starting counts as running, since only the queued ones are taken off.
  const running = active.length - queued;
  const text =
    active.length === 0
      ? String(jobs.length)
      : queued === 0
        ? `${running} 进行中`
        : running === 0
          ? `${queued} 排队中`
          : `${running} 进行 · ${queued} 排队`;
  return html`<span id="editor-jobs-count" class="badge" data-tone=${active.length > 0 ? "accent" : nothing}
    >${text}</span
  >`;
}

/**
 * A status without an entry, such as failed, is shown as 失败 by the row.
 */
const STATUS_WORDS: Readonly<Partial<Record<UiJobStatus, string>>> = {
  queued: "排队中",
  starting: "进行中",
  running: "进行中",
  done: "已完成",
  cancelled: "已暂停",
  interrupted: "已中断",
};

/** In percent. */
function progressOf({ status, stepNumber, totalSteps }: UiJobView): number {
  // Below the 6 that a job with known steps has at least, so waiting never looks further on than
  // working.
  if (status === "queued") return 4;
  // The current step counts as half done: step 1 of 3 gives 17, step 3 of 3 gives 83. The limits
  // keep the bar from looking empty or finished, and a job without a number of steps stands at 30.
  return totalSteps > 0 ? clamp(Math.round((100 * (stepNumber - 0.5)) / totalSteps), 6, 96) : 30;
}

/**
 * Cuts everything up to the first dot, so 重绘图标 · 背包 becomes 背包, as the badge beside it already
 * carries a label. If nothing is left, that label serves as the title.
 */
const titleOf = (job: UiJobView): string => job.name.replace(/^[^·]*·\s*/, "") || editorJobLabel(job);

/**
 * The panel redraws a row only when its job object or its busy flag changes, so anything more that
 * is read from the store here needs a place in that guard too.
 */
function jobRow(page: Page, job: UiJobView): TemplateResult {
  const { id, name, status, stage, error, stepNumber, totalSteps, canContinue } = job;
  const isActive = isEditorJobActive(job);
  const isBusy = page.store.state.busy.has(busyKey(job));
  // An error outranks the stage, which would only tell where the job stood.
  const line = error || stage;
  // Cancelled and interrupted jobs fall through to the warning tone; only failed ones are marked
  // bad.
  const tone = isActive ? "accent" : status === "done" ? "good" : status === "failed" ? "bad" : "warn";
  return html`<article class="job" data-job=${id} data-tone=${tone}>
    <p class="job-name">
      <span class="badge">${editorJobLabel(job)}</span><strong class="cut grow" title=${name}>${titleOf(job)}</strong
      ><span class="job-status">${isActive ? html`<i class="spinner"></i>` : nothing}${STATUS_WORDS[status] ?? "失败"}</span>
    </p>
    <p class="note cut-2" title=${line}>${line}</p>
    ${isActive ? html`<progress class="bar" max="100" .value=${progressOf(job)} aria-label="任务进度"></progress>` : nothing}
    <p class="job-foot">
      <span class="note num">${totalSteps > 0 ? `步骤 ${Math.min(stepNumber, totalSteps)}/${totalSteps}` : nothing}</span>
      <button class="btn small quiet" @click=${() => page.editorJobs.openTaskDetail(id)}>详情</button>
      ${
        isActive
          ? html`<button
              class="btn small quiet"
              data-stop-editor-job=${id}
              aria-busy=${isBusy}
              ?disabled=${isBusy}
              @click=${() => stopJob(page, job)}
            >
              停止
            </button>`
          : html`${
              canContinue
                ? html`<button
                      class="btn small"
                      data-continue-editor-job=${id}
                      title="按原参数继续执行该任务"
                      aria-busy=${isBusy}
                      ?disabled=${isBusy}
                      @click=${() => continueJob(page, job)}
                    >
                      ${glyph("▶", "play")} 继续
                    </button>`
                : nothing
            }<button
                class="icon-btn small"
                title="删除此任务记录"
                aria-label="删除此任务记录"
                @click=${() => deleteRecord(page, job)}
              >
                ${glyph("🗑", "trash")}
              </button>`
      }
    </p>
  </article>`;
}
