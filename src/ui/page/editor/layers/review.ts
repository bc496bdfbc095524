import { html, nothing, type TemplateResult } from "lit-html";
import { glyph, icon } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiDecomposeReview, UiPage } from "../../../contract.ts";
import type { Page } from "../../page.ts";

/** What the reviewer of the split design thinks of the page, in the head of the layer list. */
export function reviewMark({ decomposeReview: review }: UiPage): unknown {
  if (!review) return nothing;
  const { passed, score, issues, summary } = review;
  const otherwise = passed ? "拆件质检已通过" : "拆件质检仍有问题，点击「⚠ 待修正」筛选查看";
  return html`<span id="layer-review" class="badge cut" data-tone=${passed ? "good" : "warn"} title=${summary || otherwise}
    >${passed ? `质检 ${score}分 ✓` : `⚠ ${issues.length} 项待修正`}</span
  >`;
}

/** A page has passed once no error is left. */
function keepIssues(
  review: UiDecomposeReview,
  keep: (issue: UiDecomposeReview["issues"][number]) => boolean,
): void {
  review.issues = review.issues.filter(keep);
  if (!review.issues.some(({ severity }) => severity === "error")) review.passed = true;
}

const CORRECTED = "已标记为已修正";

/** All that was found in a layer is done. */
export function resolveLayerIssue({ openDocument }: Page): void {
  const widget = openDocument.getSelectedWidget();
  const review = openDocument.getActivePage()?.decomposeReview;
  if (!widget) return;
  widget.reviewIssue = "";
  if (review) keepIssues(review, ({ widgetId }) => widgetId !== widget.id);
  openDocument.commitEdit();
  toast(CORRECTED, { tone: "good" });
}

function resolveIssue({ openDocument }: Page, index: number): void {
  const page = openDocument.getActivePage();
  const review = page?.decomposeReview;
  const issue = review?.issues[index];
  if (!review || !issue) return;
  keepIssues(review, (other) => other !== issue);
  const widget = page.widgets.find(({ id }) => id === issue.widgetId);
  if (widget && !review.issues.some(({ widgetId }) => widgetId === widget.id)) widget.reviewIssue = "";
  openDocument.commitEdit();
  toast(CORRECTED, { tone: "good" });
}

/** The whole report, for the page's card in the inspector. */
export function reviewReport(page: Page): unknown {
  const shown = page.openDocument.getActivePage();
  const review = shown?.decomposeReview;
  if (!review) return nothing;
  const { passed, score, rounds, fixRounds, textRenderMode, summary, issues } = review;
  const select = (widgetId: string) => {
    if (!shown.widgets.some(({ id }) => id === widgetId)) return;
    page.editor.selectWidget(widgetId);
    page.editor.revealWidgetInLayerList(widgetId);
  };
  return html`<section id="page-review-report" class="review" data-tone=${passed ? "good" : "warn"}>
    <h4>${glyph("🛡", "shield")} ${passed ? "拆件质检通过" : "拆件质检未完全通过"}</h4>
    <p class="badges">
      <span class="badge">${score} 分</span><span class="badge">审核 ${rounds} 次 · 返工 ${fixRounds} 轮</span
      ><span class="badge">${textRenderMode === "image" ? "图片文字" : "可编辑文字"}</span>
    </p>
    ${summary ? html`<p class="note">${summary}</p>` : nothing}
    ${
      issues.length === 0
        ? html`<p class="note">没有待修正的问题。</p>`
        : html`<ul>
            ${issues.map(({ widgetId, severity, problem, fix }, index): TemplateResult => {
              const text = html`${icon(severity === "error" ? "error" : "warn", "small")}<span>${problem}</span>`;
              return html`<li data-tone=${severity === "error" ? "bad" : "warn"}>
                ${
                  widgetId
                    ? html`<button class="review-problem" title="点击选中该图层" @click=${() => select(widgetId)}>
                        ${text}
                      </button>`
                    : html`<span class="review-problem">${text}</span>`
                }
                ${fix ? html`<p class="note">建议：${fix}</p>` : nothing}
                <button
                  class="btn small quiet"
                  title="确认已手动修改好，移除此问题"
                  @click=${() => resolveIssue(page, index)}
                >
                  ${glyph("✓", "check")} 已修正
                </button>
              </li>`;
            })}
          </ul>`
    }
  </section>`;
}
