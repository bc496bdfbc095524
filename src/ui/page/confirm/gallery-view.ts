import { html, nothing, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { errorLine } from "../../../common/page/dialog-view.ts";
import { glyph, icon } from "../../../common/page/icon.ts";
import type { UiJobView } from "../../contract.ts";
import { designSizeOf, designUrlOf, subpagesOf, type Subpage } from "../concept-job.ts";
import { decomposeOptionsView } from "../decompose-options.ts";
import { isEditorJobActive, isSplitOver } from "../job-words.ts";
import type { Page } from "../page.ts";
import { unseenSign } from "../signs.ts";
import type { PageState } from "../state.ts";
import { subpageCard } from "./card.ts";
import { ERROR, type ConceptFlow } from "./concept-flow.ts";
import { computeDecomposeInfo, trackLabel, type DecomposeInfo } from "./decompose-info.ts";
import { errorsOf, jobSteps, stopButton } from "./parts.ts";
import {
  confirmCurrentSubpages,
  drawMissingSubpages,
  isConfirmed,
  missingSubpages,
  regenAllSubpageConcepts,
} from "./subpages.ts";

const ALL = "wiz-regen-all-subpages-btn";
const SKIP = "wiz-confirm-subpages-skip-btn";
const SPLIT = "wiz-confirm-subpages-split-btn";

/** The designs of all further pages: while they are drawn, when they wait for a yes, and while they are taken apart. */
export function galleryStep(job: UiJobView, state: PageState, page: Page, flow: ConceptFlow) {
  const subpages = subpagesOf(job);
  const info = computeDecomposeInfo(job);
  return {
    body: html`<div id="wiz-step-3" class="dialog-body">
      ${bannerView(job, subpages, info, state, page)}
      <div id="wiz-subpages-grid" class="card-grid">
        ${repeat(
          subpages,
          ({ id }) => id,
          (subpage) => subpageCard(subpage, { job, info, state, page, flow }),
        )}
      </div>
    </div>`,
    foot: footView(job, subpages, state, page, flow),
  };
}

function bannerView(
  job: UiJobView,
  subpages: readonly Subpage[],
  info: DecomposeInfo | undefined,
  state: PageState,
  page: Page,
): TemplateResult {
  const url = designUrlOf(job);
  const { width, height } = designSizeOf(job);
  const { title, text, count } = wordsOf(job, subpages, info);
  const note = state.sources.maps.connected
    ? "所有子界面均严格参照此图与参考地图的材质、配色与世界观生成"
    : "所有子界面均严格参照此图的材质、配色与世界观生成";
  return html`<header class="anchor">
    ${
      url
        ? html`<button
            id="wiz-subpages-main-anchor"
            class="finder"
            style=${styleMap({ "--w": String(width), "--h": String(height) })}
            title="点击放大"
            @click=${() => page.confirm.openSubpageLightbox("已确认的主界面设计图（风格锚点）", url, note)}
          >
            <img src=${url} alt="主界面风格锚点" />
          </button>`
        : html`<p class="no-picture note">主界面锚点</p>`
    }
    <div class="grow">
      <h3>${title}<span id="wiz-subpages-count" class="badge num">${count}</span></h3>
      <p class="note">${text}</p>
      ${errorLine(ERROR, errorsOf(job, state))} ${info ? trackView(info) : jobSteps(job)}
    </div>
  </header>`;
}

/** Buttons are named by their texts, whose symbols no eye needs. */
const named = (sign: string, text: string) => html`「${unseenSign(sign)}${text}」`;

function wordsOf(job: UiJobView, subpages: readonly Subpage[], info: DecomposeInfo | undefined) {
  const { status, step, stepNumber, totalSteps, stepTitle, stage } = job;
  const isActive = isEditorJobActive(job);
  const redrawn = isActive ? subpages.find((subpage) => subpage.status === "running") : undefined;
  const queued = isActive ? subpages.filter((subpage) => subpage.status === "queued").length : 0;
  const ready = subpages.filter((subpage) => subpage.conceptImageUrl && subpage !== redrawn).length;
  const drawn = `${ready}/${subpages.length}`;
  const count = info
    ? `拆件 ${info.doneCount} / ${info.pages.length}`
    : redrawn
      ? `重绘中 · ${queued > 0 ? `另有 ${queued} 页排队` : `${drawn} 已就绪`}`
      : `${ready} / ${subpages.length} 已绘制`;
  if (isActive && (step === "subpages_decompose" || step === "save"))
    return {
      title: `步骤 ${stepNumber}/${totalSteps} · 正在拆解已确认的子界面并装配级联…`,
      text: stage || "正在逐页提取透明贴图部件并绑定返回按钮与跳转级联…",
      count,
    };
  if (status === "awaiting_subpages_confirm")
    return {
      title: `子界面设计图列表已生成（${drawn}），请确认后再拆件`,
      text: html`已严格锁定左侧主界面风格与世界观。点击任意缩略图可放大检查，不满意的子页可连续点击${named(
        "↻",
        "重绘此页",
      )}自动排队重绘，或${named("📤", "上传替换")}，取消勾选可跳过该子页。`,
      count,
    };
  if (redrawn)
    return {
      title:
        queued > 0
          ? `正在重绘「${redrawn.name}」 · 队列中还有 ${queued} 页等待依次绘制`
          : `正在重绘子界面「${redrawn.name}」…`,
      text: html`无需等待！你现在就可以继续点击其他不满意卡片的${named(
        "＋",
        "排队重绘",
      )}加入队列，或修改微调提示词、上传替换，系统将按队列顺序逐一自动绘制完成。`,
      count,
    };
  return {
    title: stepTitle || "正在锁定主界面风格绘制子界面设计图…",
    text: stage === job.error ? "" : stage || "正在逐一生成同风格子界面设计图，请稍候…",
    count,
  };
}

function trackView(info: DecomposeInfo): TemplateResult {
  const { pages, percent, finished, isRunning } = info;
  const tone = finished && !isRunning ? "good" : isRunning ? nothing : "warn";
  return html`<div id="wiz-decompose-track" class="track-line" data-tone=${tone}>
    <p>${trackLabel(info)}</p>
    <strong class="num">${percent}%</strong>
    <progress class="bar" max="100" .value=${percent} aria-label="拆件进度"></progress>
    <ol>
      ${repeat(
        pages,
        ({ id }) => id,
        ({ name, state }, at) =>
          html`<li data-state=${state} title=${`第 ${at + 1} 页：${name}`}>
            ${state === "done" ? icon("check", "small") : html`<b class="num">${at + 1}</b>`}${name}
          </li>`,
      )}
    </ol>
  </div>`;
}

function footView(
  job: UiJobView,
  subpages: readonly Subpage[],
  state: PageState,
  page: Page,
  flow: ConceptFlow,
): unknown {
  if (isEditorJobActive(job)) return stopButton("wiz-stop-subpages-btn", state, flow);
  if (job.status !== "awaiting_subpages_confirm" && !isSplitOver(job)) return nothing;
  const { busy } = state;
  const isBusy = [ALL, SKIP, SPLIT].some((id) => busy.has(id));
  const chosen = subpages.filter((subpage) => isConfirmed(state, subpage)).length;
  // Where the agent's account has stopped the drawing, a redraw of all would pay for some pages again.
  const missing = job.error && !isSplitOver(job) ? missingSubpages(job).length : 0;
  const button = (id: string, kind: string, label: unknown, work: () => Promise<void>) =>
    html`<button
      id=${id}
      class=${`btn ${kind}`}
      aria-busy=${busy.has(id)}
      ?disabled=${isBusy}
      @click=${() => flow.during(id, work)}
    >
      ${label}
    </button>`;
  return html`<div class="first">
      ${decomposeOptionsView(page, {
        hint: true,
        tip: "由独立的 AI 质检员对照原设计图审核每个子界面的拆件结果，不合格自动返工",
      })}
    </div>
    ${
      missing > 0
        ? button(ALL, "", `继续绘制其余 ${missing} 个子界面`, () => drawMissingSubpages(page, flow))
        : button(ALL, "quiet", html`${glyph("↻", "refresh", "")} 全部重绘子界面`, () =>
            regenAllSubpageConcepts(page, flow),
          )
    }
    ${button(SKIP, "", "跳过子页拆件直接打开", () => confirmCurrentSubpages(true, page, flow))}
    ${button(
      SPLIT,
      "primary",
      html`${glyph("✓", "check", "")}
      ${chosen > 0 ? `确认 ${chosen} 个子界面设计图并拆件装配` : "确认完成（仅保留主界面）"}`,
      () => confirmCurrentSubpages(false, page, flow),
    )}`;
}
