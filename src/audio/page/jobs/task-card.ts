/*
 * Draws one job as a card with its progress, steps, error, spare candidate tracks and the buttons
 * that its status allows. buildTaskCard lays out the card and leaves the buttons to actionsOf and
 * the extra tracks to candidateRow. Nothing is changed here: presses go to the units, and the card
 * shows the outcome when it is drawn again from a newer state. Running work and playing sounds are
 * recognised by string keys, which must be spelled exactly as where they are set.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { glyph, icon } from "../../../common/page/icon.ts";
import type { HqCandidateTrack, ListedBgm, ListedSound } from "../../contract.ts";
import type { AudioJob } from "../answers.ts";
import { isActiveJob } from "../library/library-lists.ts";
import type { Units } from "../units.ts";

/**
 * More than labels: actionsOf offers no buttons for an ended job whose status is not a key here.
 */
const JOB_STATUS_LABELS: Readonly<Record<string, string>> = {
  queued: "排队中",
  starting: "准备中",
  running: "制作中",
  completed: "已完成",
  failed: "生成未完成",
  interrupted: "已中断",
  cancelled: "已取消",
};

/**
 * Goes with the labels above; a status without an entry is drawn in slate.
 */
const TONES: Readonly<Record<string, string>> = {
  queued: "info",
  starting: "accent",
  running: "accent",
  completed: "good",
  failed: "warn",
  interrupted: "warn",
  cancelled: "slate",
};

/**
 * What a card needs besides the job itself, looked up beforehand by the caller.
 */
export interface TaskCardState {
  /** The sound that the job has made or refined, while it is in the library. */
  readonly sound: ListedSound | undefined;
  /** What the job has put into the library, while it is there. */
  readonly piece: ListedBgm | undefined;
  /**
   * Keys of the controls at work, such as `stop:<id>`, `retry:<id>` or `import:<id>:<index>`, as
   * Jobs builds them.
   */
  readonly busy: ReadonlySet<string>;
  /**
   * Either `job:<id>` for the job's result or `hq:<id>:<index>` for one of its candidates.
   */
  readonly playingId: string | undefined;
}

/**
 * Pads to two digits: 3 becomes "03", while 12 stays as it is.
 */
const two = (value: number) => String(value).padStart(2, "0");

/**
 * Candidate rows appear only for a completed job with more than one track, and they begin with the
 * second; the first gets no row.
 */
export function buildTaskCard(job: AudioJob, card: TaskCardState, units: Units): TemplateResult {
  const { status, error } = job;
  // A total that is missing or 0 counts as 5, which also keeps the division below from dividing by
  // zero.
  const total = job.totalSteps || 5;
  // Held between 1 and the total: a missing step shows as 1, and step 7 of 5 shows as 5.
  const step = Math.min(total, Math.max(1, job.stepNumber || 1));
  // Step 2 of 5 gives 40. A completed job shows 100 whatever step it last reported.
  const done = status === "completed" ? 100 : Math.round((step / total) * 100);
  const tone = TONES[status] ?? "slate";
  return html`<article class="card audio-task-card" data-job-id=${job.id} data-status=${status} data-tone=${tone}>
    <div class="task-card-head">
      <span class="badge task-status-pill" data-kind=${status} data-tone=${tone}
        ><span class="glyph"
          >• <i class=${`dot ${status === "starting" || status === "running" ? "live" : ""}`}></i></span
        >${JOB_STATUS_LABELS[status] ?? status}</span
      >
      <span class="note num task-step-frac">${two(step)} / ${two(total)} 步</span>
    </div>
    <h3 class="cut task-card-title" title=${job.name}>${job.name || "AI 音效任务"}</h3>
    <p class="cut-2 task-card-stage" title=${job.stage}>${job.stage || job.stepTitle || "处理中…"}</p>
    <progress class="bar task-progress-bar" max="100" value=${done} aria-label="任务进度"></progress>
    <ol class="task-steps-list">
      ${job.steps.map(
        ({ title, state }, index) => html`<li data-state=${state}>
          <span class="task-step-dot num">${state === "done" ? glyph("✓", "check") : index + 1}</span
          >${title || `步骤 ${index + 1}`}
        </li>`,
      )}
    </ol>
    ${error ? html`<p class="field-error task-card-error">${icon("warn", "small")}<span>${error}</span></p>` : nothing}
    ${
      status === "completed" && job.candidateTracks.length > 1
        ? html`<div class="task-candidates-wrap">
            ${job.candidateTracks.slice(1).map((track) => candidateRow(job, track, card, units))}
          </div>`
        : nothing
    }
    <div class="card-actions task-card-actions">${actionsOf(job, card, units)}</div>
  </article>`;
}

/**
 * Picks the buttons by status: an active job can only be stopped, a completed one can be played,
 * opened or removed, and one that ended otherwise can be retried or removed.
 */
function actionsOf(job: AudioJob, { sound, piece, busy, playingId }: TaskCardState, units: Units): unknown {
  const { jobs, audition, studio, library, mastering, deletion } = units;
  const { id, status, provider, name } = job;
  // Returning here keeps the delete button away from a job that is still at work.
  if (isActiveJob(job))
    return html`<button
      class="btn small"
      ?disabled=${busy.has(`stop:${id}`)}
      aria-busy=${busy.has(`stop:${id}`)}
      @click=${() => jobs.stop(job)}
    >
      停止任务
    </button>`;
  // Shared by the completed and the failed branch, which differ only in the wording; the dialog
  // then asks about the files.
  const remove = (label: string, title: string) =>
    html`<button class="btn quiet small" title=${title} @click=${() => deletion.openDeleteJobDialog(job)}>
      ${label}
    </button>`;
  if (status === "completed") {
    // The library's sound goes before the job's own audio, but only if the job names a result.
    // With neither address there is no play button.
    const url = (job.resultSoundId && sound?.audioUrl) || job.audioUrl;
    // The same key goes to toggleCardAudition below; if the two differed, the button would not
    // show that it is playing.
    const playing = playingId === `job:${id}`;
    return html`${
      url
        ? html`<button
            class="btn small"
            aria-pressed=${playing}
            @click=${() => audition.toggleCardAudition(`job:${id}`, url, name)}
          >
            ${playing ? glyph("Ⅱ", "pause") : glyph("▶", "play")} 试听
          </button>`
        : nothing
    }${
      sound
        ? html`<button class="btn small" @click=${() => studio.openResult(sound, job)}>
            打开详情精修
          </button>`
        : job.kind === "bgm" && job.resultBgmId
          ? html`<button class="btn quiet small" @click=${() => library.switchView("bgm")}>前往背景音乐库</button
              >${
                piece
                  ? html`<button
                      class="btn quiet small"
                      @click=${() => mastering.sendLibraryToMastering("bgm", piece.id)}
                    >
                      送入模板精修台
                    </button>`
                  : nothing
              }`
          : nothing
    }${remove("删除记录", "移除任务记录；可选择是否一并删除已入库音频")}`;
  }
  // Active and completed jobs have returned by now, so this lets through failed, interrupted and
  // cancelled ones.
  if (!(status in JOB_STATUS_LABELS)) return nothing;
  const cloud = provider === "apimart";
  // Jobs of other providers can always be retried. A cloud job is taken up again through its task
  // on the server, so an empty task id or a failed server status leaves only the delete button.
  const canRetry = !cloud || (job.serverTaskId !== "" && job.apimartStatus !== "failed");
  return html`${
    canRetry
      ? html`<button
          class="btn small"
          ?disabled=${busy.has(`retry:${id}`)}
          aria-busy=${busy.has(`retry:${id}`)}
          @click=${() => jobs.retry(job)}
        >
          ${icon("refresh", "small")}${cloud ? "续查/重试下载" : "重试生成"}
        </button>`
      : nothing
  }${remove("删除任务", "删除该失败/未完成任务记录")}`;
}

/**
 * One further track of a job, to play or to put into the library. Once it has an importedId, a
 * badge replaces the import button, so the card cannot import it twice.
 */
function candidateRow(
  job: AudioJob,
  track: HqCandidateTrack,
  card: TaskCardState,
  units: Units,
): TemplateResult {
  const { index, audioUrl, durationSec, importedId } = track;
  // Holds the job's id, by which taskCards tells that the playing sound belongs to this card.
  const id = `hq:${job.id}:${index}`;
  const music = job.kind === "bgm";
  // Jobs.importTrack builds the same key, job id and track index included, so only the pressed row
  // is disabled.
  const importing = card.busy.has(`import:${job.id}:${index}`);
  // Music is played in a loop, a sound effect is not.
  const play = () =>
    units.audition.toggleCardAudition(id, audioUrl, `${job.name} 候选${index}`, { loop: music });
  return html`<div class="apm-track-item">
    <button class="icon-btn small" aria-label=${`试听候选版本 ${index}`} @click=${play}>
      ${card.playingId === id ? glyph("Ⅱ", "pause") : glyph("▶", "play")}
    </button>
    <span class="cut">候选版本 ${index}${durationSec ? ` (${durationSec.toFixed(1)}s)` : ""}</span>
    ${
      importedId
        ? html`<span class="badge" data-tone="good">${glyph("✓", "check")} 已入库</span>`
        : html`<button
            class="btn quiet small"
            ?disabled=${importing}
            aria-busy=${importing}
            @click=${() => units.jobs.importTrack(job, index)}
          >
            ${glyph("＋", "plus")} ${music ? "入库 BGM" : "入库音效"}
          </button>`
    }
  </div>`;
}
