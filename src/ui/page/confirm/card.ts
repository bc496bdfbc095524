/*
 * Builds the card of one subpage in the wizard's confirm step as a lit-html template. What happens
 * to the page is worked out once from the job and the decompose info, and the badge, cover,
 * settings line and buttons all read that same result, so they can't contradict each other. While
 * decompose info exists, its state outranks the page's own drawing status. The card keeps no
 * state: its handlers pass the user's wishes on to the page, the flow or a dialog.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { entryOf } from "../../../common/fields.ts";
import { glyph } from "../../../common/page/icon.ts";
import type { UiJobView } from "../../contract.ts";
import type { Subpage } from "../concept-job.ts";
import { isEditorJobActive } from "../job-words.ts";
import type { Page } from "../page.ts";
import { unseenSign } from "../signs.ts";
import type { PageState } from "../state.ts";
import type { ConceptFlow } from "./concept-flow.ts";
import {
  decomposePhasesFor,
  phaseDetail,
  phaseOnCard,
  type DecomposeInfo,
  type SplitState,
} from "./decompose-info.ts";
import { openSubpageRegenDialog } from "./regen-dialog.ts";
import { isConfirmed, layoutIdOf, promptOf, toggleSelected, unqueueSubpageConcept } from "./subpages.ts";
import { chooseReplacement } from "./upload.ts";

export interface CardContext {
  readonly job: UiJobView;
  /**
   * Without it no page has a split state, and the cards show the drawing status instead.
   */
  readonly info: DecomposeInfo | undefined;
  readonly state: PageState;
  readonly page: Page;
  readonly flow: ConceptFlow;
}

/** What happens to a page just now. */
interface Facts {
  /**
   * Tells of the whole job, not of this page: another page may be the one at work.
   */
  readonly isActive: boolean;
  readonly isRedrawn: boolean;
  readonly isQueued: boolean;
  /** The job takes the designs apart: nothing can be changed any more. */
  readonly isSplitting: boolean;
  /** While designs are taken apart. */
  readonly split: SplitState | "skipped" | undefined;
  /** From 1, in the order in which they are taken apart. */
  readonly number: number;
}

/**
 * A page left at "running" or "queued" by a job that has ended counts as neither redrawn nor
 * queued, so its buttons work again.
 */
function factsOf({ id, status }: Subpage, { job, info }: CardContext): Facts {
  const isActive = isEditorJobActive(job);
  // Stays -1 when the page isn't in the plan or there is no plan. With a plan, such a page becomes
  // "skipped"; its number is then 0, which no view shows. The third page in the plan has index 2
  // and number 3.
  const at = info?.pages.findIndex((page) => page.id === id) ?? -1;
  return {
    isActive,
    isRedrawn: isActive && status === "running",
    isQueued: isActive && status === "queued",
    isSplitting: isActive && (job.step === "subpages_decompose" || job.step === "save"),
    split: info && (info.pages[at]?.state ?? "skipped"),
    number: at + 1,
  };
}

export function subpageCard(subpage: Subpage, context: CardContext): TemplateResult {
  const { state, page } = context;
  const { id, name, error } = subpage;
  const facts = factsOf(subpage, context);
  const { isRedrawn, isSplitting, split } = facts;
  const isOn = isConfirmed(state, subpage);
  const isMaking = isRedrawn || split === "current";
  // Once there is a plan, it decides whether the card is dimmed. Before that the user's tick does.
  const isOff = split ? split === "skipped" : !isOn;
  // The checkbox goes through the live directive because a click changes the element without the
  // template knowing; a comparison with the last rendered value could leave a stale tick. A page
  // without a picture can't be ticked or unticked.
  return html`<article
    class=${`card ${isMaking ? "is-making" : ""} ${isOff ? "is-off" : ""}`}
    data-subpage-card=${id}
    data-tone=${isMaking ? "accent" : nothing}
  >
    ${coverView(subpage, facts, context)}
    <div class="card-name">
      <label class="check" title="勾选后将在确认时对此子界面执行拆件与级联"
        ><input
          type="checkbox"
          .checked=${live(isOn)}
          ?disabled=${isSplitting || !subpage.conceptImageUrl}
          @change=${() => toggleSelected(subpage, page)}
        /><span class="cut" title=${name}>${name}</span></label
      >${statusBadge(subpage, facts, context)}
    </div>
    ${triggerView(subpage)}
    ${error ? html`<p class="field-error">${error}</p>` : nothing} ${configView(subpage, facts, context)}
    ${actionsView(subpage, facts, context)}
  </article>`;
}

/**
 * A page without a known trigger still gets its paragraph, only empty.
 */
const triggerView = ({ isLoginPage, triggerWidgetName: trigger }: Subpage): TemplateResult =>
  isLoginPage
    ? html`<p class="note cut" title="游戏启动入口页，点击开始自动进入主界面">
        ${unseenSign("🔑")}入口登录页 → 主界面
      </p>`
    : html`<p class="note cut" title="由主界面对应按钮级联打开">${trigger ? `← ${trigger}` : ""}</p>`;

/**
 * Goes from the most specific state to the least: the split first, then a redraw or a wait in the
 * queue, then failure, and last whether a picture exists.
 */
function statusBadge(subpage: Subpage, facts: Facts, { info }: CardContext): TemplateResult {
  const { isRedrawn, isQueued, split, number } = facts;
  const badge = (tone: string, text: unknown) => html`<span class="badge" data-tone=${tone}>${text}</span>`;
  // Hides the imported directive of the same name within this function; here it is only the
  // blinking dot.
  const live = html`<span class="glyph">● <i class="dot live"></i></span>`;
  switch (split) {
    case "done":
      return badge("good", html`${unseenSign("✓")}已拆件`);
    case "current":
      return badge("accent", html`${live}拆件中 ${number}/${info?.pages.length}`);
    case "pending":
      return badge("info", html`${unseenSign("⏳")}待拆件 #${number}`);
    case "stopped":
      return badge("warn", html`${unseenSign("■")}未完成`);
    case "skipped":
      return badge("slate", "已跳过");
    // The one case that doesn't return: without a split state the drawing status below decides.
    case undefined:
  }
  if (isRedrawn) return badge("accent", html`${live}重绘中…`);
  // A position of 0 means that the host named none, and is shown as the first place.
  if (isQueued) return badge("info", html`${unseenSign("⏳")}排队第 ${subpage.queuePosition || 1} 位`);
  // Comes before the check for a picture, so a failed page that still has a design is shown as
  // failed.
  if (subpage.status === "failed") return badge("bad", "生成失败");
  return subpage.conceptImageUrl ? badge("good", html`${unseenSign("✓")}待确认`) : badge("slate", "等待绘制");
}

function coverView(subpage: Subpage, facts: Facts, context: CardContext): TemplateResult {
  const { name, conceptImageUrl: url, triggerWidgetName: trigger, width, height, error } = subpage;
  const { isRedrawn, isQueued, split } = facts;
  // Reached only through the cover button, which exists only when there is a picture. A width or
  // height of 0 is shown as 1920 or 1080.
  const enlarge = () =>
    context.page.confirm.openSubpageLightbox(
      `子界面设计图 · ${name}`,
      url,
      `触发入口：${trigger || name} · ${width || 1920}×${height || 1080}`,
    );
  // Needed before the placeholder, which appears only if there is neither a picture nor anything
  // laid over the cover.
  const over = overlayView(subpage, facts, context);
  const missing =
    url || isRedrawn || isQueued || over !== nothing
      ? nothing
      : html`<p class="cover-text note">
          ${error ? "绘制失败，可点下方「重绘此页」配置提示词/参考图/布局重试" : "尚未生成设计图"}
        </p>`;
  // The picture stays in place and can be enlarged during a redraw or a split; only the zoom badge
  // gives way to the overlay.
  return html`<div class="card-cover">
    ${
      url
        ? html`<button class="cover-art" title="点击放大" aria-label=${`放大 ${name}`} @click=${enlarge}>
              <img src=${url} alt="" loading="lazy" /></button
            >${
              isRedrawn || split === "current"
                ? nothing
                : html`<span class="card-play-badge"
                    >${glyph("🔍", "zoom-in", "")}<span class="unseen">点击放大</span></span
                  >`
            }`
        : nothing
    }
    ${missing}${over}
  </div>`;
}

/** What is done to the design, laid over it. */
function overlayView(subpage: Subpage, facts: Facts, { info }: CardContext): unknown {
  const { name, queuePosition } = subpage;
  const { isRedrawn, isQueued, split, number } = facts;
  const ribbon = (text: unknown) =>
    html`<p class="badges foot"><span class="badge solid num">${text}</span></p>`;
  // A split state exists only along with the info, but testing both lets the type checker rely on
  // info inside. Each case returns, so the redraw and queue views below are for pages without a
  // split state.
  if (info && split)
    switch (split) {
      case "current":
        return splittingView(name, number, info);
      case "done": {
        // A page can be done without a review result. It then gets the plain ribbon without a
        // score.
        const review = entryOf(info.reviewResults, subpage.id);
        if (!review) return ribbon(html`${unseenSign("✓")}第 ${number} 页 · 已拆件`);
        return review.passed
          ? ribbon(html`${unseenSign("✓")}第 ${number} 页 · 已拆件 · 质检 ${review.score} 分`)
          : ribbon(html`${glyph("⚠", "warn")}第 ${number} 页 · 质检 ${review.score} 分，有问题待修改`);
      }
      case "pending":
        return ribbon(html`${unseenSign("⏳")}待拆件 · 第 ${number} / ${info.pages.length} 页`);
      case "stopped":
        return ribbon(html`${unseenSign("■")}拆件未完成`);
      case "skipped":
        return html`<p class="cover-text note">未勾选 · 已跳过</p>`;
    }
  if (isRedrawn)
    return html`<div class="cover-text">
      <span class="spinner"></span><strong>正在重绘「${name}」…</strong
      ><span class="note">锁定主界面画风 · AI 绘制中</span>
    </div>`;
  return isQueued ? ribbon(html`${unseenSign("⏳")}已排队 · 第 ${queuePosition || 1} 位`) : nothing;
}

/**
 * Shows the progress of the page being taken apart. The fraction runs from 0 to 1 and the bar to
 * 100, so 0.456 becomes 46.
 */
function splittingView(name: string, number: number, info: DecomposeInfo): TemplateResult {
  const phases = decomposePhasesFor(info);
  // With index 2 the first two steps are done and the third is current. If the phase isn't in the
  // list, the index is -1 and no step is marked.
  const lit = phases.findIndex(({ id }) => id === phaseOnCard(info));
  return html`<div class="cover-text">
    <span class="note num">第 ${number} / ${info.pages.length} 页</span
    ><strong>正在拆件「${name}」…</strong>
    <ol class="steps">
      ${phases.map(
        ({ label }, at) =>
          html`<li data-state=${at < lit ? "done" : at === lit ? "current" : ""}>${label}</li>`,
      )}
    </ol>
    <progress class="bar" max="100" .value=${Math.round(info.fraction * 100)} aria-label="本页进度"></progress>
    <span class="note num">${phaseDetail(info)}</span>
  </div>`;
}

/** What the next redraw will go by. */
function configView(subpage: Subpage, { isSplitting, isRedrawn }: Facts, { state, page }: CardContext) {
  // The user's choices come first here, and what the job recorded for the page fills in where
  // there are none.
  const layoutId = layoutIdOf(state, subpage);
  // A layout that is no longer in the list keeps the name recorded with the page. An empty name is
  // shown as free composition.
  const layoutName =
    state.layouts.find(({ id }) => id === layoutId)?.name ?? (layoutId === "free" ? "" : subpage.layoutName);
  // A draft list replaces the recorded one even when it is empty, so a user who removed all
  // pictures sees no count.
  const images = (state.subpageDraftRefImages[subpage.id] ?? subpage.referenceImageUrls).length;
  const prompt = promptOf(state, subpage).trim();
  // Stays usable while the page waits in the queue, unlike during its redraw or a split.
  return html`<button
    class="config"
    data-subpage-config=${subpage.id}
    title="点击打开「重绘此页」对话框：可配置提示词、粘贴/上传参考图、选择布局并执行 AI 分析"
    ?disabled=${isSplitting || isRedrawn}
    @click=${() => openSubpageRegenDialog(subpage.id, page)}
  >
    <span class="cut"
      >${layoutName ? html`${unseenSign("⊞")}布局：${layoutName}` : html`${unseenSign("✦")}自由构图`}${
        images > 0 ? html` · ${unseenSign("🖼")}参考图 ${images} 张` : nothing
      }${prompt ? html` · ${unseenSign("✎")}${prompt}` : nothing}</span
    ><span>${glyph("✎", "edit")} 配置</span>
  </button>`;
}

/**
 * The first button has three forms: a disabled one during the redraw, one that leaves the queue,
 * and one that opens the redraw dialog. While the job is at work, the last offers to queue the
 * redraw instead of starting it at once.
 */
function actionsView(subpage: Subpage, facts: Facts, { state, page, flow }: CardContext): TemplateResult {
  const { id, queuePosition } = subpage;
  const { isActive, isRedrawn, isQueued, isSplitting } = facts;
  // The busy check and flow.during must use the same key. The id in it keeps a click on one card
  // from disabling the button on the others.
  const unqueue = `unqueue:${id}`;
  const isBusy = state.busy.has(unqueue);
  return html`<div class="card-actions">
    ${
      isRedrawn
        ? html`<button class="btn small" disabled aria-busy="true">${unseenSign("⟳")}正在重绘中…</button>`
        : isQueued
          ? html`<button
              class="btn small"
              data-subpage-unqueue=${id}
              aria-busy=${isBusy}
              ?disabled=${isSplitting || isBusy}
              @click=${() => flow.during(unqueue, () => unqueueSubpageConcept(id, flow))}
            >
              ${unseenSign("✕")}取消排队 (#${queuePosition || 1})
            </button>`
          : html`<button
              class="btn small"
              data-subpage-regen=${id}
              ?disabled=${isSplitting}
              @click=${() => openSubpageRegenDialog(id, page)}
            >
              ${isActive ? html`${glyph("＋", "plus")} 排队重绘…` : html`${glyph("↻", "refresh")} 重绘此页…`}
            </button>`
    }
    <button
      class="btn quiet small"
      data-subpage-upload=${id}
      ?disabled=${isSplitting || isRedrawn}
      @click=${() => chooseReplacement(id, page)}
    >
      ${glyph("📤", "upload")} 上传替换
    </button>
  </div>`;
}
