/*
 * Draws three dialogs of the studio and carries out what is chosen in them: a sample or a
 * synthesiser becomes a new layer, and variations of the whole recipe can be heard or downloaded.
 * A choice goes from the row's button through an add method to the studio's addLayer, which
 * selects the layer and has it rendered. The filters and the state of the variations are plain
 * fields, so a change to them shows only after the library is asked to draw.
 */
import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";
import { post } from "../../common/page/host.ts";
import type { SampleEntry, SoundAnalysis } from "../contract.ts";
import type { Audition } from "./audition.ts";
import { downloadLink } from "./cards.ts";
import { clone, type Library, type Synth } from "./library.ts";
import { dialogOf, dialogView, glyph, messageOf, seconds, select, showDialog, valueOf } from "./parts.ts";
import type { Studio } from "./studio.ts";

/**
 * Caps the rows drawn, not the search: the filter runs over the whole library first, so of 200
 * matches the first 60 show and a narrower query brings up others.
 */
const MOST = 60;

/**
 * The seed also forms the id by which a row knows that it is playing, so two entries with one seed
 * would both be marked. Without an analysis the row shows dashes.
 */
interface Variation {
  readonly seed: number;
  readonly label: string;
  readonly audioUrl: string;
  readonly downloadUrl: string;
  readonly analysis?: SoundAnalysis;
}

/**
 * The tag decides which other member exists: an error only after a failure, a list only when
 * ready, and that list may be empty.
 */
type Variations =
  | { readonly at: "rendering" }
  | { readonly at: "failed"; readonly error: string }
  | { readonly at: "ready"; readonly list: readonly Variation[] };

const common = {
  startMs: 0,
  pan: 0,
  muted: false,
  solo: false,
  fadeInMs: 4,
};
/**
 * Builds a fresh object for each call, so no two layers hold the same fx. Layers are changed in
 * place, and a shared object would carry an edit from one to the next.
 */
const effects = (reverbSend: number) => ({
  highpassHz: 60,
  lowpassHz: 0,
  drive: 0.1,
  delayMs: 140,
  delayFeedback: 0.25,
  delayMix: 0,
  reverbSend,
});

/** The studio's small dialogs: new layers from samples and synthesisers, and variations of the whole. */
export class LayerPickers {
  readonly #library: Library;
  readonly #audition: Audition;
  readonly #studio: Studio;
  #search = "";
  #category = "all";
  #variations: Variations = { at: "rendering" };
  /**
   * Numbers the requests for variations; an answer counts only while its number is the latest.
   */
  #requests = 0;

  constructor(library: Library, audition: Audition, studio: Studio) {
    this.#library = library;
    this.#audition = audition;
    this.#studio = studio;
  }

  /**
   * Clears the filters of the last visit and draws at once, so that the dialog opens unfiltered
   * rather than on the old search.
   */
  openSamplePicker(): void {
    this.#search = "";
    this.#category = "all";
    this.#library.drawNow();
    showDialog("sample-picker-dialog", "picker-sample-search");
  }

  openSynthPicker(): void {
    showDialog("synth-picker-dialog");
  }

  async openVariationsDialog(): Promise<void> {
    const { recipe } = this.#studio;
    if (!recipe) return;
    const request = ++this.#requests;
    this.#variations = { at: "rendering" };
    this.#library.draw();
    showDialog("variations-dialog");
    // Both outcomes become a state, so a failed request is shown in the dialog instead of
    // rejecting, and an answer without variations counts as an empty list.
    const found = await post<{ variations?: readonly Variation[] }>("/api/variations", { recipe, count: 4 })
      .then(({ variations = [] }): Variations => ({ at: "ready", list: variations }))
      .catch((error: unknown): Variations => ({ at: "failed", error: messageOf(error) }));
    // If the dialog is opened twice, the first call holds 1 while the counter is at 2, so its late
    // answer is dropped and the second one's stands.
    if (request !== this.#requests) return;
    this.#variations = found;
    this.#library.draw();
  }

  #addSample(sample: SampleEntry): void {
    dialogOf("sample-picker-dialog").close();
    this.#studio.addLayer({
      ...common,
      name: sample.name,
      kind: "sample",
      sampleId: sample.id,
      sampleName: sample.name,
      pitchSemitones: 0,
      speed: 1,
      reverse: false,
      gainDb: -2,
      fadeOutMs: 24,
      fx: effects(0.24),
    });
  }

  /**
   * A default duration that is missing or 0 becomes 520. The params are cloned because the layer
   * will be edited, while the library's defaults must stay as they are for the next layer.
   */
  #addSynth({ id, name, defaults }: Synth): void {
    dialogOf("synth-picker-dialog").close();
    this.#studio.addLayer({
      ...common,
      name,
      kind: "synth",
      synthType: id,
      durationMs: defaults?.durationMs || 520,
      params: clone(defaults?.params ?? {}),
      gainDb: -3,
      fadeOutMs: 30,
      fx: effects(0.28),
    });
  }

  view() {
    return html`${this.#samplesView()} ${this.#synthsView()} ${this.#variationsView()}`;
  }

  #samplesView() {
    const query = this.#search.trim().toLowerCase();
    // Name, pack and tags are searched as one lower-case line, so the query must occur in it
    // unbroken: in "blade steel swing", "steel swing" is found and "blade swing" is not. A query
    // of mere blanks matches the whole category.
    const found = this.#library.samples.filter(
      ({ category, name, packLabel, tags }) =>
        (this.#category === "all" || category === this.#category) &&
        [name, packLabel, ...tags].join(" ").toLowerCase().includes(query),
    );
    const set = (change: () => void) => {
      change();
      this.#library.draw();
    };
    return dialogView({
      id: "sample-picker-dialog",
      eyebrow: "SAMPLE LAYER",
      title: "添加真实模板图层",
      width: "720px",
      body: html`
        <div class="filter-row">
          <input
            id="picker-sample-search"
            class="input grow"
            type="search"
            placeholder="搜索真实模板（挥砍、冲击、火焰、脚步、雷电、玉磬…）"
            .value=${live(this.#search)}
            @input=${(event: Event) => set(() => (this.#search = valueOf(event)))}
          />
          ${select("picker-sample-cat", "分类", this.#library.categoryChoices(true), this.#category, (id) =>
            set(() => (this.#category = id)),
          )}
        </div>
        <div id="picker-sample-list" class="list">
          ${found.length === 0 ? html`<p class="note">没有匹配的真实模板</p>` : nothing}
          ${repeat(
            found.slice(0, MOST),
            ({ id }) => id,
            (sample) => {
              const id = `picker:${sample.id}`;
              const url = `/samples/${encodeURIComponent(sample.id)}`;
              return this.#row({
                name: sample.name,
                about: `${sample.packLabel || this.#library.categoryName(sample.category)} · ${seconds(sample.durationSec, 2)}s`,
                play: { id, url, label: sample.name },
                action: html`
                  <button type="button" class="btn small" @click=${() => this.#addSample(sample)}>加入图层</button>
                `,
              });
            },
          )}
        </div>
      `,
    });
  }

  #synthsView() {
    return dialogView({
      id: "synth-picker-dialog",
      eyebrow: "SYNTH LAYER",
      title: "添加现代物理建模图层",
      width: "640px",
      body: html`
        <div id="picker-synth-list" class="list">
          ${this.#library.synths.map((synth) =>
            this.#row({
              name: synth.name,
              about: synth.description,
              action: html`
                <button type="button" class="btn small" @click=${() => this.#addSynth(synth)}>加入图层</button>
              `,
            }),
          )}
        </div>
      `,
    });
  }

  #variationsView() {
    const name = this.#studio.recipe?.name ?? "";
    const state = this.#variations;
    return dialogView({
      id: "variations-dialog",
      eyebrow: "VARIATIONS",
      title: "游戏防听觉疲劳智能变体",
      width: "640px",
      body: html`
        <p class="note">
          基于当前多图层配方自动微调音高、起始偏移、滤波明暗与共振，生成 4
          个自然不重复的真实变体，点击即可试听或下载。
        </p>
        <div id="variations-list" class="list">
          ${
            state.at === "rendering"
              ? html`<p aria-busy="true">正在为「${name}」批量渲染 4 组不重复自然变体…</p>`
              : state.at === "failed"
                ? html`<p class="field-error" role="alert">${state.error}</p>`
                : state.list.map(({ seed, label, audioUrl, downloadUrl, analysis }) =>
                    this.#row({
                      name: label,
                      about: `${analysis?.durationSec || "--"}s · 峰值 ${analysis?.peakDb || "--"} dB`,
                      play: { id: `var:${seed}`, url: audioUrl, label: `${name} ${label}` },
                      action: downloadLink("下载 WAV", downloadUrl, `${name}-${label}.wav`),
                    }),
                  )
          }
        </div>
      `,
    });
  }

  /**
   * Shared by all three lists. Without play, as for synthesisers, the row has no audition button.
   * The ids passed in carry a prefix, "picker:" or "var:", so that a sample and a variation with
   * the same number are not both marked as playing.
   */
  #row({
    name,
    about,
    play,
    action,
  }: {
    readonly name: string;
    readonly about: string;
    readonly play?: { readonly id: string; readonly url: string; readonly label: string };
    readonly action: unknown;
  }) {
    const isPlaying = play !== undefined && this.#audition.playingId === play.id;
    return html`
      <div class="row">
        <div class="grow">
          <strong class="cut">${name}</strong>
          <span class="note cut" title=${about}>${about}</span>
        </div>
        ${
          play
            ? html`
              <button
                type="button"
                class="btn quiet small"
                @click=${() => this.#audition.toggleCardAudition(play.id, play.url, play.label)}
              >
                ${isPlaying ? glyph("Ⅱ", "pause") : glyph("▶", "play")} 试听
              </button>
            `
            : nothing
        }
        ${action}
      </div>
    `;
  }
}
