import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";
import { glyph, icon } from "../../../../common/page/icon.ts";
import type { Page } from "../../page.ts";
import { pasteImagesFromSystemClipboard, pictureDrop, targetOf } from "../references/paste.ts";
import {
  bucketOf,
  MAX_PROMPT_REF_IMAGES,
  openMultiRefPickerForScope,
  removeRefImage,
  type RefBucket,
} from "../references/ref-images.ts";
import type { BriefScope, RefScope } from "../state.ts";
import { restoreUiAnalyzeSnapshot, runOptimizeUiWizardPrompt } from "./analyse.ts";
import { briefIn, COMPOSERS } from "./composers.ts";

export interface ComposerExtras {
  /** Buttons after those for pictures. */
  readonly tools?: unknown;
  readonly placeholder?: string;
  readonly onInput?: () => void;
  readonly onKey?: (event: KeyboardEvent) => void;
}

/** Tools, words and pictures are one field; below it stands what the agent made of them. */
export function composerView(scope: BriefScope, page: Page, extras: ComposerExtras = {}): TemplateResult {
  const { busy } = page.store.state;
  const composer = COMPOSERS[scope];
  const { refs, analyseButton } = composer;
  const brief = briefIn(scope, page);
  const bucket = bucketOf(refs, page);
  const hasPictures = bucket.read().length > 0;
  const isBusy = busy.has(analyseButton);
  const { over, leave, drop } = pictureDrop(refs, page);
  return html`<div
      class="composer"
      data-ref-dropzone=${refs}
      @dragover=${over}
      @dragleave=${leave}
      @drop=${drop}
    >
      <div class="composer-tools">
        <button
          id=${composer.addButton}
          class="btn quiet small"
          @click=${() => openMultiRefPickerForScope(refs, page)}
        >
          ${glyph("🖼", "image")} 添加参考图
        </button>
        <button
          class="btn quiet small"
          data-paste-prompt-ref=${refs}
          @click=${() => pasteImagesFromSystemClipboard(targetOf(refs, page))}
        >
          ${glyph("📋", "paste")} 粘贴图片
        </button>
        ${extras.tools ?? nothing}
        <button
          id=${composer.clearButton}
          class="btn quiet small"
          ?hidden=${!hasPictures}
          @click=${() => bucketOf(refs, page).write([])}
        >
          清空参考图
        </button>
        <button
          id=${analyseButton}
          class="btn small push"
          title=${composer.analyseTip}
          aria-busy=${isBusy}
          ?disabled=${isBusy}
          @click=${() => runOptimizeUiWizardPrompt(scope, page)}
        >
          ${glyph("✦", "spark")} ${isBusy ? busyText(scope, hasPictures, page) : "AI 分析"}
        </button>
      </div>
      <textarea
        id=${composer.field}
        class="input"
        maxlength=${composer.maxLength ?? nothing}
        aria-label=${composer.label}
        placeholder=${extras.placeholder ?? composer.placeholder}
        .value=${live(brief.read())}
        @input=${(event: Event) => {
          briefIn(scope, page).write((event.target as HTMLTextAreaElement).value);
          extras.onInput?.();
        }}
        @keydown=${extras.onKey ?? nothing}
      ></textarea>
      ${renderSingleRefStrip(composer.strip, refs, bucket, page)}
    </div>
    ${feedbackView(scope, page)}`;
}

function busyText(scope: BriefScope, hasPictures: boolean, { store }: Page): string {
  const { wiz } = store.state;
  if (scope !== "main" && scope !== "login") return hasPictures ? "AI 看图分析中…" : "AI 分析中…";
  const looks = hasPictures || wiz.referenceImages.length > 0 || wiz.referenceMapKey !== "";
  return looks ? "AI 看图分析选参中…" : "AI 分析选参中…";
}

function renderSingleRefStrip(id: string, scope: RefScope, bucket: RefBucket, page: Page): TemplateResult {
  const images = bucket.read();
  const preview = (name: string, dataUrl: string) =>
    page.confirm.openSubpageLightbox(
      `参考图预览 · ${name}`,
      dataUrl,
      "AI 分析与界面生图将参考此图片的画风、材质与构图灵感",
    );
  return html`<div id=${id} class="refs" ?hidden=${images.length === 0}>
    ${repeat(
      images,
      (image) => image.id,
      ({ id: imageId, name, dataUrl, thumb }, at) => {
        const title = name || `参考图 ${at + 1}`;
        return html`<span class="ref"
          ><button
            class="finder"
            data-preview-prompt-ref=${`${scope}:${at}`}
            title=${`${title}（点击放大预览）`}
            @click=${() => preview(title, dataUrl)}
          >
            <img src=${thumb} alt="" /></button
          ><b class="num">#${at + 1}</b
          ><button
            class="icon-btn"
            data-del-prompt-ref=${`${scope}:${imageId}`}
            title="移除此参考图"
            aria-label="移除此参考图"
            @click=${() => removeRefImage(bucketOf(scope, page), imageId)}
          >
            ${glyph("✕", "close")}
          </button></span
        >`;
      },
    )}
    ${
      images.length > 0 && images.length < MAX_PROMPT_REF_IMAGES
        ? html`<button
            class="ref-add"
            data-add-prompt-ref=${scope}
            title="继续添加参考图（也可按 Ctrl+V 直接粘贴）"
            @click=${() => openMultiRefPickerForScope(scope, page)}
          >
            ${glyph("＋", "plus")} 继续加图<span class="note num"
              >${images.length}/${MAX_PROMPT_REF_IMAGES} · 可粘贴</span
            >
          </button>`
        : nothing
    }
  </div>`;
}

function feedbackView(scope: BriefScope, page: Page): unknown {
  const { feedback } = COMPOSERS[scope];
  const analysis = page.store.state.analyses[scope];
  if (!feedback) return nothing;
  return html`<div id=${feedback.box} class="analysis" role="status" ?hidden=${!analysis}>
    ${icon("spark", "small")}
    <p class="grow">
      <span id=${feedback.summary}>${analysis?.summary}</span
      ><span id=${feedback.params} class="note" ?hidden=${!analysis?.note}>${analysis?.note}</span>
    </p>
    <button
      id=${feedback.undoButton}
      class="btn quiet small"
      title=${feedback.undoTip || nothing}
      @click=${() => restoreUiAnalyzeSnapshot(scope, page)}
    >
      ${glyph("↩", "undo")} ${feedback.undo}
    </button>
  </div>`;
}
