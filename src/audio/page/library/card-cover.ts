import { html, type TemplateResult } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { glyph } from "../../../common/page/icon.ts";
import { buildWaveBars } from "./wave-bars.ts";

export interface Cover {
  /** For whoever hears the page. */
  readonly name: string;
  readonly waveform: readonly number[] | undefined;
  readonly bars: number;
  readonly category: string;
  readonly meta: string;
  readonly hint: string;
  readonly playing: boolean;
  readonly toggle: () => void;
}

/** The picture of a card is its sound; a click plays it. */
export const coverView = (cover: Cover): TemplateResult =>
  html`<button class="card-cover audio-card-cover" aria-label=${cover.name} title=${cover.hint} @click=${cover.toggle}>
    <span class="card-wave-progress"></span>
    ${guard([cover.waveform], () => buildWaveBars(cover.waveform, cover.bars))}
    <span class="badges">
      <span class="badge solid">${cover.category}</span><span class="badge solid num push">${cover.meta}</span>
    </span>
    <span class="card-play-badge">${cover.playing ? glyph("Ⅱ", "pause", "") : glyph("▶", "play", "")}</span>
    <span class="cover-hint">${cover.hint}</span>
  </button>`;

export const tagsView = (tags: readonly string[] = [], first?: TemplateResult): TemplateResult =>
  html`<p class="tags">${first}${tags.map((tag) => html`<span>#${tag}</span>`)}</p>`;
