/*
 * Draws the bar over the canvas that names one active editor job and counts the others, with
 * buttons for its details and for stopping it. With no active job it draws nothing.
 */
import { html, nothing } from "lit-html";
import { isEditorJobActive } from "../../job-words.ts";
import type { Page } from "../../page.ts";
import { stopJob } from "./job-actions.ts";

/** Tells over the canvas what the agent does for the document just now. */
export function activeJobView(page: Page): unknown {
  // The list comes sorted, running before queued, so a queued job gets the bar only when none
  // runs.
  const [job, ...others] = page.editorJobs.currentProjectEditorJobs().filter(isEditorJobActive);
  if (!job) return nothing;
  const more = others.length > 0 ? `（另有 ${others.length} 个任务进行/排队中）` : "";
  return html`<div id="editor-job-banner" class="canvas-bar" role="status">
    <i class="spinner"></i>
    <span class="cut">${job.stage || "本机 AI 正在处理…"}${more}</span>
    <button
      id="active-job-detail-btn"
      class="btn small"
      @click=${() => page.editorJobs.openTaskDetail(job.id)}
    >
      查看详情
    </button>
    <button
      id="active-job-stop-btn"
      class="btn small quiet"
      @click=${() => stopJob(page, job, "已停止当前 AI 任务")}
    >
      停止
    </button>
  </div>`;
}
