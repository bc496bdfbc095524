import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { styleMap } from "lit-html/directives/style-map.js";
import type { AudioJobView, HqCandidateTrack } from "../contract.ts";
import { sortAudioJobsUnfinishedFirst, TASK_FILTERS } from "./jobs.ts";
import { isActiveJob, type TaskFilter } from "./library.ts";
import { glyph, seconds } from "./parts.ts";
import type { Workshop } from "./workshop.ts";

export const JOB_STATUS_LABELS: Readonly<Record<string, string>> = {
  queued: "排队中",
  starting: "准备中",
  running: "制作中",
  completed: "已完成",
  failed: "生成未完成",
  interrupted: "已中断",
  cancelled: "已取消",
};

const TONES: Readonly<Record<string, string>> = {
  starting: "accent",
  running: "accent",
  completed: "good",
  failed: "amber",
  interrupted: "amber",
};

/** The jobs that fit the search, in the order of the task view, and the group that is shown. */
export function visibleTasks({ library }: Workshop) {
  const found = sortAudioJobsUnfinishedFirst(
    library.jobs.filter(({ name, prompt, stage, tags }) =>
      [name, prompt, stage, ...tags].join(" ").toLowerCase().includes(library.query),
    ),
  );
  const filter = TASK_FILTERS.find(({ id }) => id === library.taskFilter);
  return { found, shown: found.filter(filter?.holds ?? (() => true)), filter };
}

export function renderTasksView(workshop: Workshop) {
  const { create, library } = workshop;
  const { found, shown, filter } = visibleTasks(workshop);
  const choose = (id: TaskFilter) => {
    library.taskFilter = id;
    library.draw();
  };
  const others = found.length > 0 && library.taskFilter !== "all";
  return html`
    <div class="task-filter-bar tabs">
      ${TASK_FILTERS.map(
        ({ id, name, holds }) => html`
          <button
            type="button"
            class=${`task-filter-btn ${id === library.taskFilter ? "active" : ""}`}
            aria-pressed=${id === library.taskFilter}
            @click=${() => choose(id)}
          >
            ${name} <span class="num">${found.filter(holds).length}</span>
          </button>
        `,
      )}
    </div>
    ${
      shown.length > 0
        ? repeat(
            shown,
            ({ id }) => id,
            (job) => buildTaskCard(workshop, job),
          )
        : html`
          <div class="gallery-empty empty">
            <h2>${filter?.empty}</h2>
            <p>
              ${
                others
                  ? `其他分类共有 ${found.length} 条任务记录，可切换上方分类查看，或新增 AI 音效任务。`
                  : "点击“＋ 新增音效”并提交 AI 编排后，任务会进入这里和右侧全局任务栏，按 5 个步骤实时推进。"
              }
            </p>
            <div class="btn-row">
              ${
                others
                  ? html`<button type="button" class="btn" @click=${() => choose("all")}>
                    查看全部任务 (${found.length})
                  </button>`
                  : nothing
              }
              <button type="button" class="btn" @click=${() => create.openCreateDialog()}>
                ${glyph("＋", "plus")} 新增 AI 音效任务
              </button>
            </div>
          </div>
        `
    }
  `;
}

const twoDigits = (value: number) => String(value).padStart(2, "0");

export function buildTaskCard(workshop: Workshop, job: AudioJobView) {
  const total = job.totalSteps || 5;
  const step = Math.min(total, Math.max(1, job.stepNumber || 1));
  const done = job.status === "completed" ? 1 : step / total;
  const steps = Array.isArray(job.steps) ? job.steps : [];
  return html`
    <article
      class="audio-task-card card"
      data-tone=${TONES[job.status] ?? ""}
      data-job-id=${job.id}
      data-status=${job.status}
    >
      <div class="task-card-head badges">
        <span class="task-status-pill badge" data-tone=${TONES[job.status] ?? ""} data-kind=${job.status}
          >• ${JOB_STATUS_LABELS[job.status] ?? job.status}</span
        >
        <span class="task-step-frac note num push">${twoDigits(step)} / ${twoDigits(total)} 步</span>
      </div>
      <h3 class="task-card-title cut" title=${job.name}>${job.name || "AI 音效任务"}</h3>
      <p class="task-card-stage note cut" title=${job.stage}>${job.stage || job.stepTitle || "处理中…"}</p>
      <div class="task-progress-bar" role="presentation">
        <i style=${styleMap({ "--done": `${Math.round(done * 100)}%` })}></i>
      </div>
      <ol class="task-steps-list">
        ${steps.map(
          ({ title, state }, index) => html`
            <li data-state=${state || "pending"}>
              <span class="task-step-dot num">${state === "done" ? "✓" : index + 1}</span>
              <span class="cut">${title || `步骤 ${index + 1}`}</span>
            </li>
          `,
        )}
      </ol>
      ${job.error ? html`<p class="task-card-error field-error">${job.error}</p>` : nothing}
      ${candidatesView(workshop, job)}
      <div class="task-card-actions card-actions">${actionsView(workshop, job)}</div>
    </article>
  `;
}

function candidatesView({ audition, jobs }: Workshop, job: AudioJobView) {
  const tracks = job.candidateTracks as readonly HqCandidateTrack[];
  if (job.status !== "completed" || tracks.length < 2) return nothing;
  const isMusic = job.kind === "bgm";
  return html`
    <div class="task-candidates-wrap">
      ${tracks.slice(1).map((track) => {
        const id = `hq:${job.id}:${track.index}`;
        const isPlaying = audition.playingId === id;
        const label = `${job.name} 候选${track.index}`;
        return html`
          <div class="apm-track-item">
            <button
              type="button"
              class="icon-btn small"
              aria-label=${`试听${label}`}
              @click=${() => audition.toggleCardAudition(id, track.audioUrl, label, { loop: isMusic })}
            >
              ${isPlaying ? glyph("Ⅱ", "pause") : glyph("▶", "play")}
            </button>
            <span class="grow cut"
              >候选版本 ${track.index}${track.durationSec ? ` (${seconds(track.durationSec, 1)}s)` : ""}</span
            >
            ${
              track.importedId
                ? html`<span class="note">✓ 已入库</span>`
                : html`
                  <button
                    type="button"
                    class="btn quiet small"
                    ?disabled=${jobs.busy.has(`${job.id}:${track.index}`)}
                    @click=${() => jobs.importTrack(job, track)}
                  >
                    ${glyph("＋", "plus")} ${isMusic ? "入库 BGM" : "入库音效"}
                  </button>
                `
            }
          </div>
        `;
      })}
    </div>
  `;
}

function actionsView(workshop: Workshop, job: AudioJobView) {
  const { jobs, deletion } = workshop;
  const isBusy = jobs.busy.has(job.id);
  if (isActiveJob(job))
    return html`
      <button type="button" class="btn quiet small" ?disabled=${isBusy} @click=${() => jobs.stop(job)}>
        停止任务
      </button>
    `;
  if (job.status === "completed") return resultView(workshop, job);
  if (!(job.status in JOB_STATUS_LABELS)) return nothing;
  const isCloud = job.provider === "apimart";
  const canGoOn = !isCloud || (job.serverTaskId && job.apimartStatus !== "failed");
  return html`
    ${
      canGoOn
        ? html`
          <button type="button" class="btn small" ?disabled=${isBusy} @click=${() => jobs.retry(job)}>
            ${isCloud ? "续查/重试下载" : "重试生成"}
          </button>
        `
        : nothing
    }
    <button
      type="button"
      class="btn quiet small"
      title="删除该失败/未完成任务记录"
      @click=${() => deletion.openDeleteJobDialog(job)}
    >
      删除任务
    </button>
  `;
}

function resultView(workshop: Workshop, job: AudioJobView) {
  const { library, audition, studio, mastering, deletion } = workshop;
  const sound = library.sounds.find(({ id }) => id === job.resultSoundId);
  const piece = library.bgm.find(({ id }) => id === job.resultBgmId);
  const url = sound?.audioUrl || job.audioUrl;
  return html`
    ${
      url
        ? html`
          <button
            type="button"
            class="btn small"
            @click=${() => audition.toggleCardAudition(`job:${job.id}`, url, job.name)}
          >
            ${audition.playingId === `job:${job.id}` ? glyph("Ⅱ", "pause") : glyph("▶", "play")} 试听
          </button>
        `
        : nothing
    }
    ${
      sound
        ? html`
          <button type="button" class="btn small" @click=${() => studio.openDetailStudio(sound, job.notes)}>
            打开详情精修
          </button>
        `
        : job.kind === "bgm" && job.resultBgmId
          ? html`
            <button type="button" class="btn small" @click=${() => library.switchView("bgm")}>
              前往背景音乐库
            </button>
            ${
              piece
                ? html`
                  <button
                    type="button"
                    class="btn quiet small"
                    @click=${() => mastering.sendLibraryToMastering("bgm", piece.id)}
                  >
                    送入模板精修台
                  </button>
                `
                : nothing
            }
          `
          : nothing
    }
    <button
      type="button"
      class="btn quiet small"
      title="移除任务记录，可选择是否连同相关文件一起删除"
      @click=${() => deletion.openDeleteJobDialog(job)}
    >
      删除记录
    </button>
  `;
}
