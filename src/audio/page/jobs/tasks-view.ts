/*
 * Draws the task view and the job cards that galleries share with it. tasksView takes the matching
 * and shown jobs from listedJobs and renders the filter buttons, then either the cards or an empty
 * view. taskCards looks up what each job has in the library and redraws a card only when something
 * it shows has changed.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { glyph } from "../../../common/page/icon.ts";
import type { AudioJob } from "../answers.ts";
import { emptyView } from "../empty-view.ts";
import type { PageState, TaskFilter } from "../state.ts";
import type { Units } from "../units.ts";
import { buildTaskCard } from "./task-card.ts";
import { listedJobs, TASK_FILTERS } from "./task-lists.ts";

/** The cards of these jobs, for a grid of the task view or of a gallery. */
export const taskCards = (jobs: readonly AudioJob[], state: PageState, units: Units): unknown =>
  repeat(
    jobs,
    ({ id }) => id,
    (job) => {
      const { sounds, bgm, busy, cardPlayingId } = state;
      // A job without a resultSoundId is matched by the id of its recipe instead.
      const sound = sounds.find(({ id }) => id === (job.resultSoundId || job.recipe?.id));
      const piece = bgm.find(({ id }) => id === job.resultBgmId);
      // Both `job:<id>` and `hq:<id>:<index>` contain the job's id. Other cards get undefined, so
      // playing one sound does not redraw them all.
      const ownPlaying = cardPlayingId?.includes(job.id) ? cardPlayingId : undefined;
      // Joined into a string because guard compares by identity: a fresh array would look changed
      // at every render.
      const works = [...busy].filter((control) => control.includes(job.id)).join();
      // Whatever buildTaskCard draws from must be in this list, or the card goes stale. The whole
      // busy set is left out, with works standing for the card's share of it.
      return guard([job, sound, piece, ownPlaying, works], () =>
        buildTaskCard(job, { sound, piece, busy, playingId: ownPlaying }, units),
      );
    },
  );

const NONE: Readonly<Record<TaskFilter, string>> = {
  running: "当前暂无进行中的任务",
  attention: "当前暂无需处理的任务",
  done: "当前暂无已完成的任务",
  all: "暂无音效制作任务",
};

/**
 * Each count is taken over all jobs that the search finds, not over the chosen filter.
 */
export function tasksView(state: PageState, units: Units): TemplateResult {
  const { taskFilter } = state;
  const { matching, shown } = listedJobs(state);
  const choose = (filter: TaskFilter) => units.store.set({ taskFilter: filter });
  // Matters only when nothing is shown: matches then lie under another filter, and the empty view
  // offers the way to all of them.
  const elsewhere = matching.length > 0 && taskFilter !== "all";
  return html`<div class="segmented task-filter-bar" aria-label="任务筛选">
      ${TASK_FILTERS.map(
        ({ id, label, holds }) => html`<button
          class=${`task-filter-btn ${taskFilter === id ? "active" : ""}`}
          aria-pressed=${taskFilter === id}
          @click=${() => choose(id)}
        >
          ${label} <span class="count">${matching.filter(holds).length}</span>
        </button>`,
      )}
    </div>
    ${
      shown.length > 0
        ? html`<div class="card-grid task-grid">${taskCards(shown, state, units)}</div>`
        : emptyView(
            NONE[taskFilter],
            elsewhere
              ? `其他分类共有 ${matching.length} 条任务记录，可切换上方分类查看，或新增 AI 音效任务。`
              : "点击“＋ 新增音效”并提交 AI 编排后，任务会进入这里和右侧全局任务栏，按 5 个步骤实时推进。",
            elsewhere
              ? html`<button class="btn" @click=${() => choose("all")}>查看全部任务 (${matching.length})</button>`
              : nothing,
            html`<button class="btn" @click=${() => units.create.openCreateDialog()}>
              ${glyph("＋", "plus", "")} 新增 AI 音效任务
            </button>`,
          )
    }`;
}
