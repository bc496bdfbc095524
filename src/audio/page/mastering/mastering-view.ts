/*
 * Lays out the mastering page: file source, A/B player, metrics and report on one side, the
 * processing chain on the other. Each part is a plain function of the mastering state, and buttons
 * call the mastering or music unit. The player and the metrics both read the analysis through one
 * selector, so their figures switch together between original and processed version. Report text
 * goes through three stages: no source, source without report, and report.
 */
import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { field, fileInput } from "../../../common/page/form-fields.ts";
import { glyph, icon } from "../../../common/page/icon.ts";
import { fileDrop } from "../../../common/page/pictures.ts";
import type { SoundAnalysis } from "../../contract.ts";
import type { MasteringState, PageState, ReportMode } from "../state.ts";
import { timeText } from "../studio/studio-view.ts";
import type { Units } from "../units.ts";
import { chainView } from "./mastering-chain.ts";

/** The analysis of the version that is shown. */
export const shownAnalysis = ({ ab, after, source }: MasteringState): SoundAnalysis | undefined =>
  (ab === "b" && after) || source?.analysis;

export function masteringView(state: PageState, units: Units): TemplateResult {
  const { mst, view } = state;
  // The section is hidden rather than removed in other views, so what lives only in the page, such
  // as the canvas drawing and the loop checkbox, outlasts a switch of view.
  return html`<section id="mastering-studio" class="mastering tool" ?hidden=${view !== "mastering"}>
    <div class="mastering-main">
      ${sourceView(mst, units)} ${playerView(mst, units)} ${metricsView(mst)} ${reportView(mst, units)}
    </div>
    ${chainView(state, units)}
  </section>`;
}

function sourceView({ source, busy, status }: MasteringState, { mastering, music }: Units): TemplateResult {
  // Handles dropped files and looks at the first one only; an empty drop does nothing.
  const take = async ([file]: readonly File[]) => {
    if (!file) return;
    // The type is the browser's own guess and may be empty. Anything not reported as an image,
    // including an unknown type, goes to the audio upload.
    if (!file.type.startsWith("image/")) return mastering.uploadMasteringFile(file);
    // The dialog is opened before the image is handed over, and the load is awaited so that its
    // failure reaches whoever awaits this handler.
    music.openCreateBgmDialog("image");
    await music.loadBgmReferenceImageFile(file);
  };
  const box = fileDrop(take);
  // The status text appears here only while busy without a source; once a source is loaded, its
  // name and length stay in place. The pick button forwards its click to the file input, whose
  // files go straight to the audio upload without the image check above.
  return html`<div
    id="mst-dropzone"
    class=${`image-box ${source ? "is-loaded" : ""}`}
    @dragover=${box.over}
    @dragleave=${box.leave}
    @drop=${box.drop}
  >
    <div class="mst-source">
      ${icon("wave", "large")}
      <div class="grow">
        <strong>AI 音频模板处理引擎</strong>
        <p id="mst-source-meta" class="note">
          ${
            source
              ? `已载入：${source.name}（${source.analysis.durationSec.toFixed(2)}s）`
              : busy
                ? status
                : "将音频拖到此处，或从作品库载入"
          }
        </p>
      </div>
      <span class="badge" data-tone="good">● 防白噪防削波保护中</span>
    </div>
    <div class="btn-row">
      <button
        id="mst-pick-file-btn"
        class="btn"
        @click=${() => field("mst-file-input").click()}
      >
        ${glyph("↥", "upload", "")} 选择音频文件
      </button>
      <button
        id="mst-load-lib-btn"
        class="btn"
        @click=${() => mastering.openMasteringLibraryDialog()}
      >
        ${glyph("▤", "folder", "")} 从作品库载入
      </button>
      <button id="mst-img2music-btn" class="btn quiet" @click=${() => music.openCreateBgmDialog("image")}>
        ${glyph("✦", "image", "")} 以图生乐（上传图片）
      </button>
    </div>
    <p class="note">支持 WAV、MP3、FLAC、OGG（最大 50MB），或上传图片直接「以图生乐」创作游戏 BGM</p>
    ${fileInput({
      id: "mst-file-input",
      accept: ".wav,.mp3,.flac,.ogg,.m4a",
      take: ([file]) => file && mastering.uploadMasteringFile(file),
    })}
  </div>`;
}

function playerView(mst: MasteringState, { mastering }: Units): TemplateResult {
  const { source, ab, masteredUrl, playing, before, after } = mst;
  // An empty URL means that nothing has been rendered yet, which also locks the B button and the
  // toggle.
  const result = masteredUrl !== "";
  // Choosing "b" is not enough: without a result the player still presents A, so the pressed state
  // never points at a version that cannot be played.
  const isB = ab === "b" && result;
  // Falls back to the source's analysis when B is chosen but has no analysis yet.
  const analysis = shownAnalysis(mst);
  const toggle = !result
    ? "⇄ 对比工具（渲染模板后启用）"
    : isB
      ? "⇄ 对比工具（当前：模板 B）"
      : "⇄ 对比工具（当前：原声 A）";
  // The timecode is set as a text property, because writing text over a normal lit child would
  // destroy the markers lit needs for updates. live checks the text actually on the page, so a
  // render restores the starting text even if it was changed outside lit. The comparison badges
  // need both before and after. The play button makes the same call whether or not audio is
  // playing; only its label and glyph differ.
  return html`<div id="mst-player" class="mst-player" ?hidden=${!source}>
    <div class="mst-track">
      <div class="grow">
        <strong id="mst-track-name" class="cut" title=${source?.name ?? ""}>${source?.name}</strong>
        <p id="mst-track-specs" class="note num">
          ${analysis?.sampleRate || 48000}Hz · 立体声 · ${(analysis?.durationSec ?? 0).toFixed(2)}s ·
          ${analysis?.key || "--"} · ${analysis?.bpm || "--"} BPM
        </p>
      </div>
      <div class="segmented" aria-label="对比版本">
        <button id="mst-mode-a" aria-pressed=${!isB} @click=${() => mastering.switchMasteringAB("a")}>
          A 原声
        </button>
        <button
          id="mst-mode-b"
          aria-pressed=${isB}
          ?disabled=${!result}
          @click=${() => mastering.switchMasteringAB("b")}
        >
          B 模板处理后
        </button>
      </div>
    </div>
    <div class="wave well">
      <canvas id="mst-wave-canvas" width="900" height="116"></canvas>
      <i id="mst-playhead" class="playhead-bar" ?hidden=${!playing}></i>
    </div>
    <div class="transport">
      <button
        id="mst-play-btn"
        class="icon-btn filled"
        aria-label=${playing ? "停止播放" : "播放"}
        @click=${() => mastering.playMasteringAudio()}
      >
        ${playing ? glyph("Ⅱ", "pause", "") : glyph("▶", "play", "")}
      </button>
      <button
        id="mst-stop-btn"
        class="icon-btn"
        aria-label="停止"
        @click=${() => mastering.stopMasteringPlayback()}
      >
        ${glyph("■", "stop", "")}
      </button>
      <span
        id="mst-timecode"
        class="num"
        .textContent=${live(`${timeText()} / ${timeText(analysis?.durationSec)}`)}
      ></span>
      <label class="check"><input id="mst-loop" type="checkbox" checked />循环对比</label>
      <span class="grow"></span>
      <button
        id="mst-ab-toggle"
        class="btn"
        ?disabled=${!result}
        @click=${() => mastering.switchMasteringAB(isB ? "a" : "b")}
      >
        ${toggle}
      </button>
    </div>
    <div id="mst-compare" class="badges" ?hidden=${!before || !after}>
      <span class="badge num">响度: ${before?.lufsEst ?? "--"} → <b>${after?.lufsEst ?? "--"}</b> LUFS</span>
      <span class="badge num">峰值: ${before?.peakDb ?? "--"} → <b>${after?.peakDb ?? "--"}</b> dBFS</span>
      <span class="badge num">削波: <b>${after?.clippingSamples ?? 0}</b></span>
    </div>
  </div>`;
}

function metricsView(mst: MasteringState): TemplateResult {
  const analysis = shownAnalysis(mst);
  // The defaults let the sums below work without an analysis or with a missing band.
  const { sub = 0, low = 0, mid = 0, high = 0, air = 0 } = analysis?.bands ?? {};
  // The tone depends on an exact text match: a missing or empty status counts as good, the good
  // word itself gives "good", and any other text gives "warn". Without an analysis the tile shows
  // a neutral waiting text and "--", whatever value was passed in.
  const box = (label: string, value: string, status: string | undefined, good: string) => {
    const text = analysis ? status || good : "待检测";
    return html`<div class="mst-metric">
      <span class="note">${label}</span>
      <strong class="num">${analysis ? value : "--"}</strong>
      <span class="badge" data-tone=${!analysis ? "slate" : text === good ? "good" : "warn"}>${text}</span>
    </div>`;
  };
  // Five bands are folded into three, adding before rounding: sub 8.4 and low 22.3 give 31%, not
  // 30%. Each group is rounded separately, so the three may not add up to exactly 100.
  return html`<div class="mst-metrics">
    ${box("动态压缩", `${analysis?.lufsEst ?? "--"} LUFS · ${analysis?.crestFactorDb ?? "--"}dB`, analysis?.dynamicStatus, "良好")}
    ${box("频谱平衡", `低${Math.round(sub + low)}% 中${Math.round(mid)}% 高${Math.round(high + air)}%`, analysis?.spectralStatus, "均衡")}
    ${box("峰值安全", `${analysis?.peakDb ?? "--"} dBFS`, analysis?.peakStatus, "安全")}
  </div>`;
}

/**
 * Only real report modes belong here, as each entry becomes a tab that calls setMode. The image
 * tab is written out separately because it opens a dialog and has no pressed state.
 */
const REPORTS: readonly (readonly [ReportMode, string])[] = [
  ["assessment", "模板声学评估"],
  ["arrangement", "AI 音乐方案（变奏/套件）"],
  ["notation", "音频文字谱识别 & 乐谱"],
];

function reportView(mst: MasteringState, { mastering, music }: Units): TemplateResult {
  const { mode, source, busy, evaluating, recommended } = mst;
  // Analysis needs a source and waits for both running jobs, busy and evaluating. The apply button
  // shows up only once a recommendation exists and is locked while busy.
  return html`<div class="mst-report">
    <div class="btn-row">
      <div class="tabs grow" aria-label="分析方式">
        ${REPORTS.map(
          ([id, label]) => html`<button
            class=${mode === id ? "active" : ""}
            data-mst-mode=${id}
            aria-pressed=${mode === id}
            @click=${() => mastering.setMode(id)}
          >
            ${label}
          </button>`,
        )}
        <button data-mst-mode="image2music" @click=${() => music.openCreateBgmDialog("image")}>
          以图生乐（上传图片）
        </button>
      </div>
      <button
        id="mst-analyze-btn"
        class="btn"
        ?disabled=${!source || busy || evaluating}
        aria-busy=${evaluating}
        @click=${() => mastering.runMasteringEvaluate()}
      >
        ${evaluating ? "分析中…" : html`${glyph("⚡", "bolt", "")} 运行声学分析`}
      </button>
    </div>
    <div id="mst-report" class="mst-report-text" aria-live="polite">${reportText(mst)}</div>
    <button
      id="mst-apply-rec-btn"
      class="btn"
      ?hidden=${!recommended}
      ?disabled=${busy}
      @click=${() => mastering.applyRecommendation()}
    >
      ${glyph("✦", "spark", "")} 一键应用建议参数并渲染模板
    </button>
  </div>`;
}

function reportText({ source, report }: MasteringState): unknown {
  if (!source) return html`<p class="note">载入音频后，这里会给出声学体检、音乐方案或文字谱。</p>`;
  // A source without a report gets a hint with its key and tempo; an empty key or a tempo of 0
  // reads as "--".
  if (!report) {
    const { key, bpm } = source.analysis;
    return html`<p class="note">
      已载入「${source.name}」（${key || "--"} · ${bpm || "--"} BPM），点击「运行声学分析」获取
      EQ/动态建议或详细文字谱，或直接在右侧调节模板链！
    </p>`;
  }
  // Sections are optional: without them only the title and summary appear, and an empty title is
  // replaced by a general one.
  return html`<h3>${report.title || "声学分析报告"}</h3>
    <p class="note">${report.summary}</p>
    ${report.sections?.map(
      ({ heading, lines }) =>
        html`<h4>${heading}</h4>
          <ul>
            ${lines.map((line) => html`<li>${line}</li>`)}
          </ul>`,
    )}`;
}
