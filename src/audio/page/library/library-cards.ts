import { html, nothing, type TemplateResult } from "lit-html";
import { background } from "../../../common/background.ts";
import { firstPress } from "../../../common/page/first-press.ts";
import { glyph, icon } from "../../../common/page/icon.ts";
import { saveAs } from "../../../common/page/save-as.ts";
import { telling } from "../../../common/page/telling.ts";
import type { ListedBgm, ListedSound, SampleEntry } from "../../contract.ts";
import type { Units } from "../units.ts";
import { coverView, tagsView } from "./card-cover.ts";

/** What a card shows beside its record. */
export interface CardState {
  readonly playing: boolean;
  readonly busy: boolean;
  readonly category: string;
}

const seconds = (value = 0, digits = 2) => `${value.toFixed(digits)}s`;

const favorite = (marked: boolean, [on, off]: readonly [string, string], toggle: () => void) =>
  html`<button
    class=${`icon-btn small mark card-fav-btn ${marked ? "active" : ""}`}
    aria-pressed=${marked}
    aria-label=${marked ? on : off}
    title=${marked ? on : off}
    @click=${toggle}
  >
    ${marked ? glyph("♥", "heart-on") : glyph("♡", "heart")}
  </button>`;

export function soundCard(sound: ListedSound, card: CardState, units: Units): TemplateResult {
  const { audition, library, studio, info } = units;
  const { id, name, builtin, archived, analysis, audioUrl } = sound;
  const layers = sound.recipe?.layers.length ?? 0;
  const open = () => background("open a sound", studio.openListed(sound));
  return html`<article
    class=${`card audio-card ${card.playing ? "is-playing" : ""}`}
    data-sound-id=${id}
    data-audition-id=${`sound:${id}`}
  >
    ${coverView({
      name: `点击试听音效 ${name}`,
      waveform: analysis?.waveform,
      bars: 36,
      category: card.category,
      meta: `${seconds(analysis?.durationSec)} · ${layers}层`,
      hint: "点击直接试听",
      playing: card.playing,
      toggle: () => audition.toggleCardAudition(`sound:${id}`, audioUrl, name),
    })}
    <div class="card-name">
      <button class="cut audio-card-name" title=${`${name}（点击打开详情编排）`} @click=${open}>${name}</button>
      ${favorite(sound.favorite === true, ["取消收藏", "收藏音效"], () => library.toggleSoundFavorite(sound))}
    </div>
    <p class="card-desc audio-card-desc cut-2">
      ${sound.description || (builtin ? "音频工坊预置非 8 位分层示例" : "自定义多层拟音音效")}
    </p>
    ${tagsView(sound.tags?.slice(0, 4))}
    <div class="card-actions audio-card-actions">
      ${
        sound.deleted
          ? html`<button class="btn small" ?disabled=${card.busy} @click=${() => library.trash(id, false)}>
                ${icon("restore", "small")}恢复</button
              ><button
                class="btn danger small"
                ?disabled=${card.busy}
                @click=${firstPress(() => library.permanentDeleteSound(sound))}
              >
                彻底删除
              </button>`
          : html`<button class="btn small" data-open-detail=${id} @click=${open}>${icon("sliders", "small")}详情</button
              ><button
                class="btn quiet small"
                title="编辑名称、分类与标签"
                @click=${() => info.openInfoDialog(sound)}
              >
                ${icon("edit", "small")}信息</button
              ><button
                class="btn quiet small"
                ?disabled=${card.busy}
                @click=${() => library.archive(id, !archived)}
              >
                ${archived ? "取消归档" : "归档"}</button
              >${
                builtin
                  ? nothing
                  : html`<button
                      class="btn quiet small"
                      ?disabled=${card.busy}
                      @click=${firstPress(() => library.trash(id, true))}
                    >
                      删除
                    </button>`
              }`
      }
    </div>
  </article>`;
}

export interface BgmCardState extends CardState {
  readonly composing: boolean;
}

export function bgmCard(piece: ListedBgm, card: BgmCardState, units: Units): TemplateResult {
  const { audition, library, mastering, music } = units;
  const { id, name, key, analysis } = piece;
  const loop = piece.loop !== false;
  const toggle = () => audition.toggleCardAudition(`bgm:${id}`, piece.audioUrl, name, { loop });
  const file = `${name}.wav`;
  const save = (event: Event) => {
    event.preventDefault();
    telling(saveAs(piece.downloadWavUrl, file), "导出失败：");
  };
  const played = analysis?.engine === "soundfont";
  return html`<article
    class=${`card audio-card bgm-card ${card.playing ? "is-playing" : ""}`}
    data-bgm-id=${id}
    data-audition-id=${`bgm:${id}`}
  >
    ${coverView({
      name: `点击循环试听背景音乐 ${name}`,
      waveform: analysis?.waveform,
      bars: 36,
      category: card.category,
      meta: `${piece.bpm || 104} BPM · ${seconds(analysis?.durationSec, 1)}`,
      hint: loop ? "点击无缝循环试听" : "点击试听",
      playing: card.playing,
      toggle,
    })}
    <div class="card-name">
      <button class="cut audio-card-name" title=${name} @click=${toggle}>${name}</button>
      ${favorite(piece.favorite === true, ["取消收藏", "收藏 BGM"], () => library.toggleBgmFavorite(piece))}
    </div>
    <p class="card-desc audio-card-desc cut-2">
      ${piece.summary || `${key || "原声调式"} · ${piece.trackCount || 4} 轨原声管弦编排`}
    </p>
    ${tagsView(
      piece.tags?.slice(0, 3),
      html`<span class="bgm-loop-pill"
        >${played ? `${key || "原声"} · 真实采样` : key || "无缝循环"}</span
      >`,
    )}
    <div class="card-actions audio-card-actions">
      <button class="btn small" @click=${() => mastering.sendLibraryToMastering("bgm", id)}>
        ${glyph("⚡", "sliders")} 模板精修
      </button>
      ${
        piece.spec
          ? html`<button
              class="btn quiet small"
              title="一键生成探索/高潮/变调 3 首配套变奏"
              ?disabled=${card.composing}
              aria-busy=${card.composing}
              @click=${() => music.generateBgmSuite(id, name)}
            >
              ${card.composing ? "生成中…" : "变奏套件"}
            </button>`
          : nothing
      }
      <a class="btn quiet small" href=${piece.downloadWavUrl} download=${file} @click=${save}>WAV</a>
      ${
        piece.builtin
          ? nothing
          : html`<button class="btn quiet small" ?disabled=${card.busy} @click=${firstPress(() => library.deleteBgm(piece))}>
              删除
            </button>`
      }
    </div>
  </article>`;
}

export function sampleCard(
  sample: SampleEntry,
  card: CardState,
  { audition, create }: Units,
): TemplateResult {
  const { id, name, rmsDb, brightnessHz } = sample;
  const url = `/samples/${encodeURIComponent(id)}`;
  const toggle = () => audition.toggleCardAudition(`sample:${id}`, url, name);
  const file = name + (/\.[a-z0-9]+$/i.exec(sample.path)?.[0] ?? ".ogg");
  const save = (event: Event) => {
    event.preventDefault();
    telling(saveAs(`${url}?download=1`, file), "导出失败：");
  };
  return html`<article
    class=${`card audio-card ${card.playing ? "is-playing" : ""}`}
    data-audition-id=${`sample:${id}`}
  >
    ${coverView({
      name: `点击试听模板 ${name}`,
      waveform: sample.waveform,
      bars: 32,
      category: card.category,
      meta: seconds(sample.durationSec),
      hint: "点击试听",
      playing: card.playing,
      toggle,
    })}
    <div class="card-name">
      <button class="cut audio-card-name" title=${name} @click=${toggle}>${name}</button>
    </div>
    <p class="card-desc audio-card-desc cut-2">
      ${sample.license || "CC0"} · 响度 ${rmsDb ?? "--"} dB · 亮度 ${brightnessHz ?? "--"} Hz
    </p>
    <div class="card-actions audio-card-actions is-split">
      <a
        class="btn quiet small"
        title=${`下载原音「${name}」`}
        href=${`${url}?download=1`}
        download=${file}
        @click=${save}
        >${glyph("↓", "download")} 下载音效</a
      >
      <button
        class="btn small"
        title=${`基于「${name}」新建音效`}
        @click=${() => create.createSoundFromSample(sample)}
      >
        ${glyph("✦", "spark")} 生成变体
      </button>
    </div>
  </article>`;
}
