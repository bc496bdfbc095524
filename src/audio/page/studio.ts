/*
 * Runs the dialog in which one sound is taken apart: it works on a copy of the recipe, has the
 * host render it, and plays, saves and exports the result. Edits are counted, and they either just
 * redraw the page or also start a delayed render, whose answer replaces the analysis and the audio
 * address that the view and the player use. Rendering, saving and refining wait for the host, so
 * three counters tell late answers from current ones: one for openings, one for renders, one for
 * edits. Opening a sound comes first, since without a recipe there is nothing to edit, render or
 * save.
 */
import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { background } from "../../common/background.ts";
import { post } from "../../common/page/host.ts";
import { icon } from "../../common/page/icon.ts";
import { Player } from "../../common/page/player.ts";
import { saveAs } from "../../common/page/save-as.ts";
import { toast } from "../../common/page/toast.ts";
import type { AudioJobStep, AudioJobView, ListedSound, SoundAnalysis } from "../contract.ts";
import type { Audition } from "./audition.ts";
import { pollAiJob, renderInlineSteps } from "./follow-job.ts";
import type { Jobs } from "./jobs.ts";
import { type Layer, renderInspector, renderLayersTimeline } from "./layers.ts";
import { attempt, clone, type Library, mergeTags, parseExtraTags } from "./library.ts";
import {
  glyph,
  isChecked,
  isOpen,
  messageOf,
  onEnter,
  paintWave,
  seconds,
  select,
  showDialog,
  SOURCE_COLOURS,
  valueOf,
} from "./parts.ts";
import { LayerPickers } from "./pickers.ts";
import { renderTagPickerChips } from "./tag-picker.ts";

/** The recipe that is worked on. What the studio does not show passes through as it came. */
export interface Recipe {
  id: string;
  name: string;
  category: string;
  /**
   * Read-only because after opening it can be the library's own array; an edit puts a new one in
   * its place.
   */
  tags: readonly string[];
  master: { roomType?: string; reverbWet?: number; compression?: number; [member: string]: unknown };
  /**
   * Changed in place by the toggles and by addLayer, so the array must belong to this recipe
   * alone.
   */
  layers: Layer[];
  [member: string]: unknown;
}

/**
 * Milliseconds without a further edit before a render starts.
 */
const RENDER_PAUSE = 280;

/** One sound taken apart: its layers, its room and its sound after every change. */
export class Studio {
  readonly #library: Library;
  readonly #jobs: Jobs;
  readonly #audition: Audition;
  readonly #player = new Player();
  readonly #pickers: LayerPickers;

  recipe: Recipe | undefined;
  #soundId = "";
  #analysis: SoundAnalysis | undefined;
  #audioUrl = "";
  #selectedLayerId: string | undefined;
  /** Numbers each opening, so that a late answer finds out that it is no longer wanted. */
  #opening = 0;
  /**
   * Number of the latest render. Opening, saving and refining raise it too, without rendering, to
   * make answers that are still under way out of date.
   */
  #renderSeq = 0;
  #renderTimer: ReturnType<typeof setTimeout> | undefined;
  /** Counts edits: a save is clean only when none came meanwhile. */
  #edits = 0;
  /**
   * The edit count that the last save covered; the recipe is dirty while the two differ.
   */
  #savedEdits = 0;
  #isSaving = false;
  #status = "就绪";
  #isLooping = false;
  #newTag = "";
  #wish = "";
  #note = "";
  #steps: readonly AudioJobStep[] = [];
  /**
   * Known only once the host has accepted the job; until then a cancel does nothing.
   */
  #refineJobId: string | undefined;
  #isRefining = false;
  #painted: { readonly canvas: HTMLCanvasElement | null; readonly analysis: unknown } | undefined;

  constructor(library: Library, jobs: Jobs, audition: Audition) {
    this.#library = library;
    this.#jobs = jobs;
    this.#audition = audition;
    this.#pickers = new LayerPickers(library, audition, this);
  }

  /**
   * For the studio's own display state. Unlike edit, it does not count as a change to the recipe.
   */
  #set(change: () => void): void {
    change();
    this.#library.draw();
  }

  /**
   * Counts are compared, not contents: an edit undone by hand still leaves the recipe dirty.
   */
  get #isDirty(): boolean {
    return this.#edits !== this.#savedEdits;
  }

  openDetailStudio(sound: ListedSound, note = ""): void {
    this.#audition.stopCardAudition();
    this.stopStudioPlayback();
    // A waiting render reads the recipe when it fires, so it would render the sound just opened
    // although nothing in it was edited.
    clearTimeout(this.#renderTimer);
    this.#opening++;
    this.#renderSeq++; // a render of the last sound says nothing about this one
    // A copy, so that edits to the layers and the room stay out of the library's list.
    const recipe = clone(sound.recipe ?? {}) as unknown as Recipe;
    // What the list says about name, category and tags wins over the recipe inside: a sound listed
    // under "fire" whose recipe says "metal" opens as "fire". With neither, the category is
    // "impact". A missing master or layers become empty ones, which the views rely on.
    this.recipe = {
      ...recipe,
      id: recipe.id ?? sound.id,
      name: sound.name || recipe.name,
      category: sound.category || recipe.category || "impact",
      tags: Array.isArray(sound.tags) ? sound.tags : (recipe.tags ?? []),
      master: recipe.master ?? {},
      layers: recipe.layers ?? [],
    };
    this.#soundId = sound.id;
    this.#analysis = sound.analysis;
    this.#audioUrl = sound.audioUrl || "";
    this.#selectedLayerId = this.recipe.layers[0]?.id;
    this.#edits = this.#savedEdits = 0;
    this.#wish = this.#newTag = "";
    this.#steps = [];
    this.#note = note && `AI 思路：${note}`;
    this.#status = `已载入「${sound.name}」，可直接试听、微调图层或由本机 AI 精修`;
    this.#isRefining = false;
    this.#refineJobId = undefined;
    // Drawn at once, before the dialog is shown: for the first sound the dialog has no head or
    // body until then.
    this.#library.drawNow();
    showDialog("detail-studio-dialog");
  }

  /** Takes an edit that the ear doesn't notice. */
  edit(change: () => void): void {
    change();
    this.#edits++;
    this.#library.draw();
  }

  /** Takes an edit and renders it once the user pauses. */
  scheduleRender(immediate = false): void {
    // The caller has already changed the recipe. Each call starts the pause anew, so slider moves
    // at 0, 100 and 200 ms raise the count by three but lead to one render, at about 480 ms.
    this.#edits++;
    clearTimeout(this.#renderTimer);
    const render = () => background("a render", this.renderCurrentPreview());
    // Even an immediate render goes through the timer, so it replaces a waiting one, and several
    // calls in a row still give a single render.
    this.#renderTimer = setTimeout(render, immediate ? 10 : RENDER_PAUSE);
    this.#library.draw();
  }

  /**
   * Sends the recipe as it stands and takes over the analysis and the audio of the answer. A
   * failed request ends in the status line instead of rejecting, and the last good sound stays
   * playable.
   */
  async renderCurrentPreview(): Promise<void> {
    const { recipe } = this;
    if (!recipe) return;
    const sequence = ++this.#renderSeq;
    this.#set(() => (this.#status = "正在渲染 48 kHz 立体声音效…"));
    try {
      const { analysis, audioUrl } = await post<{ analysis: SoundAnalysis; audioUrl: string }>(
        "/api/render",
        {
          recipe,
        },
      );
      // With renders 4 and 5 under way, the answer to 4 finds the counter at 5 and is dropped, in
      // whatever order the two come. A late failure is dropped the same way.
      if (sequence !== this.#renderSeq) return;
      this.#analysis = analysis;
      this.#audioUrl = audioUrl;
      this.#set(() => (this.#status = `渲染就绪 · ${analysis.durationSec}s · 峰值 ${analysis.peakDb} dB`));
    } catch (error) {
      if (sequence === this.#renderSeq) this.#set(() => (this.#status = `渲染失败：${messageOf(error)}`));
    }
  }

  /**
   * Works as a toggle: while a sound plays, it stops it. Without audio it does nothing. The loop
   * setting is read here, so a change of the box counts from the next start.
   */
  async playStudioAudio(): Promise<void> {
    if (this.#player.isPlaying) return this.stopStudioPlayback();
    if (!this.#audioUrl) return;
    const stop = () => this.stopStudioPlayback();
    try {
      // The promise is kept first and awaited later, so that the page is redrawn while the sound
      // plays. Awaiting it is what brings a failure while playing into the catch.
      const playing = this.#player.play(this.#audioUrl, {
        loop: this.#isLooping,
        onProgress: (position, length) => this.#showPlayhead(position, length),
        onEnd: stop,
      });
      this.#library.draw();
      await playing;
    } catch (error) {
      stop();
      this.#set(() => (this.#status = `试听失败：${messageOf(error, "请检查音频设备")}`));
    }
  }

  /**
   * Called when the sound runs out, when playing fails, when the dialog closes and before another
   * sound opens, so it also puts the playhead back to the start.
   */
  stopStudioPlayback(): void {
    this.#player.stop();
    this.#showPlayhead(0, 0);
    this.#library.draw();
  }

  /** Written straight into the page, since it moves with every frame. */
  #showPlayhead(position: number, length: number): void {
    // The fallbacks keep the divisor above zero: without a length the analysed duration counts,
    // and without that a thousandth of a second. Position 0.3 of 1.2 gives 25.00%, and a position
    // past the end stays at 100%.
    const total = length || this.#analysis?.durationSec || 0.001;
    const head = document.getElementById("playhead-bar");
    const left = Math.min(100, Math.max(0, (position / total) * 100));
    head?.style.setProperty("--at", `${left.toFixed(2)}%`);
    const code = document.getElementById("timecode");
    if (code)
      code.textContent = `${seconds(position, 3)}s / ${seconds(length || this.#analysis?.durationSec, 3)}s`;
  }

  async saveDetailSound(): Promise<void> {
    const { recipe } = this;
    if (!recipe || this.#isSaving) return;
    // Taken before the request, to tell afterwards whether another sound was opened, an edit was
    // made or a render began meanwhile.
    const [opening, edits, render] = [this.#opening, this.#edits, this.#renderSeq];
    recipe.name = recipe.name.trim() || "未命名音效";
    // An edited preset asks for a copy. An unedited one, or a sound whose id lacks the prefix, is
    // saved without one.
    const saveAsCopy = recipe.id.startsWith("demo-sfx-") && this.#isDirty;
    this.#set(() => (this.#isSaving = true));
    try {
      const { sound } = await post<{ sound: ListedSound }>("/api/sounds/save", { recipe, saveAsCopy });
      // If another sound was opened meanwhile, the answer leaves the studio alone, but the library
      // is still reloaded and the toast still names the saved sound.
      if (opening === this.#opening) this.#takeSaved(sound, edits, render, saveAsCopy);
      await this.#library.reloadBootstrap();
      toast(saveAsCopy ? `预置已另存为新音效“${sound.name}”` : `已保存音效“${sound.name}”`, { tone: "good" });
    } catch (error) {
      toast(`保存失败：${messageOf(error)}`);
    } finally {
      this.#set(() => (this.#isSaving = false));
    }
  }

  /** The saved sound becomes what is worked on; edits that came during the save stay, unsaved. */
  #takeSaved(sound: ListedSound, edits: number, render: number, isCopy: boolean): void {
    const { recipe } = this;
    if (!recipe) return;
    this.#soundId = sound.id;
    // Not the current count: if 3 edits were sent and there are 5 by now, 3 is noted and the
    // recipe stays dirty.
    this.#savedEdits = edits;
    // Without newer edits the host's version replaces the local one whole. With them that would
    // throw work away, so only the id is taken over, and the next save goes to the sound just
    // saved.
    if (this.#edits === edits) {
      this.recipe = clone(sound.recipe) as unknown as Recipe;
      if (!this.recipe.layers.some(({ id }) => id === this.#selectedLayerId))
        this.#selectedLayerId = this.recipe.layers[0]?.id;
      // A render that was under way when the save began would overwrite the saved sound's audio,
      // so its number is made out of date. One that began during the save has a later number and
      // is left to finish.
      if (render === this.#renderSeq) this.#renderSeq++;
      this.#analysis = sound.analysis;
      this.#audioUrl = sound.audioUrl;
    } else recipe.id = sound.id;
    this.#status = isCopy ? `已另存为独立音效「${sound.name}」` : `已保存「${sound.name}」`;
  }

  /**
   * Sends the wish with the whole recipe, follows the job and puts its recipe into the studio. If
   * another sound is opened meanwhile, the job is still followed to its end, but only the list of
   * jobs is updated.
   */
  async runDetailAiRefine(): Promise<void> {
    const prompt = this.#wish.trim();
    const { recipe } = this;
    if (!prompt || !recipe) return toast("请先输入你希望 AI 微调的方向");
    const opening = this.#opening;
    const isWanted = () => opening === this.#opening;
    // Changes to the studio go through here, the final reset too. Otherwise a job of the last
    // sound could clear the busy mark of a refinement that was begun in the new one.
    const show = (change: () => void) => {
      if (isWanted()) this.#set(change);
    };
    show(() => {
      this.#isRefining = true;
      this.#status = "正在请求本机 AI 精修当前配方…";
    });
    try {
      const wish = { prompt, name: `${recipe.name} · AI精修`, mode: "refine", currentRecipe: recipe };
      const begun = await post<AudioJobView>("/api/ai/generate", wish);
      this.#jobs.add(begun);
      show(() => {
        this.#refineJobId = begun.id;
        this.#steps = begun.steps;
      });
      const job = await pollAiJob(begun.id, (now) =>
        show(() => {
          this.#steps = now.steps;
          if (now.stage) this.#status = `[${now.stepNumber}/${now.totalSteps}] ${now.stage}`;
        }),
      );
      await this.#jobs.refreshJobs();
      // A job that completed without a recipe counts as failed, like any other end; the catch
      // below turns both into the status line.
      if (job.status !== "completed" || !job.recipe) throw new Error(job.error || "AI 精修未完成");
      show(() => this.#takeRefined(job));
    } catch (error) {
      show(() => (this.#status = `AI 精修失败：${messageOf(error)}`));
    } finally {
      show(() => {
        this.#isRefining = false;
        this.#refineJobId = undefined;
      });
    }
  }

  #takeRefined(job: AudioJobView): void {
    // Id and tags stay as they are when the job ends, so that a save goes to the same sound. Name
    // and category come from the job's recipe.
    const { id, tags } = this.recipe ?? { id: "", tags: [] };
    this.recipe = { ...(clone(job.recipe) as unknown as Recipe), id, tags };
    clearTimeout(this.#renderTimer);
    // A render of the former recipe may still be under way; its answer must not replace the job's
    // audio.
    this.#renderSeq++;
    this.#analysis = job.analysis ?? undefined;
    this.#audioUrl = job.audioUrl;
    this.#selectedLayerId = this.recipe.layers[0]?.id;
    // Counts as an edit, so the refined recipe is unsaved until the user saves it.
    this.#edits++;
    this.#note = job.notes && `AI 精修思路：${job.notes}`;
    this.#status = "AI 精修完成，请试听并点击“保存修改”";
  }

  /**
   * Only asks the host. The button and the status change when the followed job ends, in
   * runDetailAiRefine. A failed request is ignored, and the job is followed as before.
   */
  async #cancelRefine(): Promise<void> {
    if (this.#refineJobId) await post(`/api/ai/jobs/${this.#refineJobId}/cancel`).catch(() => undefined);
  }

  /** Puts a layer at the end, selects it and lets it be heard. */
  addLayer(layer: Omit<Layer, "id">): void {
    // Four hex digits, padded because a fraction can be short: 0.5 is "0.8" in base 16, which
    // gives "l-8000".
    const id = `l-${Math.random().toString(16).slice(2, 6).padEnd(4, "0")}`;
    this.recipe?.layers.push({ id, ...layer });
    this.#selectedLayerId = id;
    this.scheduleRender(true);
  }

  #removeLayer(layer: Layer): void {
    const { recipe } = this;
    if (!recipe) return;
    // A recipe keeps at least one layer, so the selection below finds one to fall back on.
    if (recipe.layers.length < 2) return toast("至少保留 1 个图层");
    recipe.layers = recipe.layers.filter((each) => each !== layer);
    if (layer.id === this.#selectedLayerId) this.#selectedLayerId = recipe.layers[0]?.id;
    this.scheduleRender();
  }

  #addTags(): void {
    const { recipe } = this;
    const text = this.#newTag.trim();
    if (!text || !recipe) return;
    const known = new Set(this.#library.tags);
    // New tags also join the library's list, because the chips are drawn from it; those already
    // known there are left out.
    this.#library.tags = [...this.#library.tags, ...parseExtraTags(text).filter((tag) => !known.has(tag))];
    this.edit(() => {
      this.#newTag = "";
      recipe.tags = mergeTags(recipe.tags, text);
    });
  }

  /** The waveform is a picture: drawn when its sound has changed, not with every redraw. */
  paint(): void {
    const canvas = document.getElementById("studio-wave") as HTMLCanvasElement | null;
    // Both are compared by identity: a new canvas element is blank and must be painted even for
    // the same sound.
    if (this.#painted?.canvas === canvas && this.#painted.analysis === this.#analysis) return;
    this.#painted = { canvas, analysis: this.#analysis };
    paintWave(canvas, this.#analysis?.waveform, SOURCE_COLOURS, { least: 0.03, margin: 18 });
    // The timecode includes the length, so a new analysis has to be written there too. During play
    // the progress callback does that.
    if (!this.#player.isPlaying) this.#showPlayhead(0, 0);
  }

  get isOpen(): boolean {
    return isOpen("detail-studio-dialog");
  }

  /**
   * The dialog element is drawn even without a recipe, with just its title, since it must exist
   * before it can be shown. Its close event also covers the Escape key, so playing stops then too.
   */
  view() {
    const { recipe } = this;
    return html`
      <dialog
        id="detail-studio-dialog"
        class="dialog studio tool"
        aria-labelledby="studio-title"
        @close=${() => this.stopStudioPlayback()}
      >
        <h2 id="studio-title" class="unseen">音效详情编排</h2>
        ${recipe ? html`${this.#headView(recipe)} ${this.#bodyView(recipe)}` : nothing}
      </dialog>
      ${this.#pickers.view()}
    `;
  }

  #headView(recipe: Recipe) {
    // Looked up anew at each draw, so the heart follows the library. For a sound that is not in
    // the list the button is hidden.
    const sound = this.#library.sounds.find(({ id }) => id === this.#soundId);
    const toggleFavorite = () =>
      attempt(async () => {
        const isFavorite = sound?.favorite === true;
        const done = isFavorite ? "已取消收藏" : "已加入我的收藏";
        await this.#library.patchSoundMeta(this.#soundId, { favorite: !isFavorite }, done);
      });
    const exportWav = () =>
      attempt(async () => {
        if (!this.#audioUrl) return;
        // The old query is dropped first, so "/a.wav?v=2" becomes "/a.wav?download=1" rather than
        // getting a second question mark.
        const url = `${this.#audioUrl.split("?")[0]}?download=1`;
        await saveAs(url, `${recipe.name.trim() || "sound"}.wav`);
      }, "导出失败：");
    return html`
      <header class="dialog-heading">
        <span class="badge">48 kHz 立体声</span>
        <input
          id="sound-name"
          class="input studio-name"
          aria-label="音效名称"
          maxlength="80"
          .value=${live(recipe.name)}
          @input=${(event: Event) => this.edit(() => (recipe.name = valueOf(event)))}
        />
        ${select(
          "sound-category",
          "分类",
          this.#library.categoryChoices(),
          this.#library.choosable(recipe.category),
          (id) => this.edit(() => (recipe.category = id)),
        )}
        <span class="grow"></span>
        <button
          type="button"
          id="detail-fav-btn"
          class="btn quiet"
          ?hidden=${!sound}
          aria-pressed=${sound?.favorite === true}
          @click=${toggleFavorite}
        >
          <span class="glyph">${sound?.favorite ? "♥" : "♡"}${icon(sound?.favorite ? "heart-on" : "heart")}</span>
          ${sound?.favorite ? "已收藏" : "收藏"}
        </button>
        <button
          type="button"
          id="variations-btn"
          class="btn fold"
          title="生成变体"
          @click=${() => this.#pickers.openVariationsDialog()}
        >
          ${icon("copy")}<span>生成变体</span>
        </button>
        <button type="button" id="export-wav-btn" class="btn fold" title="导出 WAV" @click=${exportWav}>
          ${icon("download")}<span>导出 WAV</span>
        </button>
        <button
          type="button"
          id="save-sound-btn"
          class="btn primary"
          ?disabled=${this.#isSaving}
          aria-busy=${this.#isSaving}
          @click=${() => this.saveDetailSound()}
        >
          ${icon("save")} 保存修改
        </button>
        <button
          type="button"
          class="icon-btn"
          aria-label="关闭"
          title="关闭"
          @click=${(event: Event) => (event.currentTarget as Element).closest("dialog")?.close()}
        >
          ${glyph("×", "close")}
        </button>
      </header>
    `;
  }

  #bodyView(recipe: Recipe) {
    // Undefined when nothing is selected or the selected layer is gone; the inspector then shows a
    // hint.
    const layer = recipe.layers.find(({ id }) => id === this.#selectedLayerId);
    return html`
      <div class="dialog-body">
        ${this.#soundView(recipe)} ${this.#refineView(recipe)}
        <section class="studio-mix">
          <div class="panel">
            <header class="panel-head">
              <h3>多层音轨编排</h3>
              <span id="layers-summary" class="note">${recipe.layers.length} 个图层</span>
              <span class="push btn-row">
                <button
                  type="button"
                  id="add-sample-layer-btn"
                  class="btn small"
                  @click=${() => this.#pickers.openSamplePicker()}
                >
                  ${glyph("＋", "plus")} 真实模板层
                </button>
                <button
                  type="button"
                  id="add-synth-layer-btn"
                  class="btn small"
                  @click=${() => this.#pickers.openSynthPicker()}
                >
                  ${glyph("＋", "plus")} 物理合成层
                </button>
              </span>
            </header>
            <div class="layers" id="layers-timeline">
              ${renderLayersTimeline({
                layers: recipe.layers,
                selectedId: this.#selectedLayerId,
                samples: this.#library.samples,
                synths: this.#library.synths,
                renderedSec: this.#analysis?.durationSec ?? 0,
                select: ({ id }) => this.#set(() => (this.#selectedLayerId = id)),
                toggle: (each, flag) => {
                  each[flag] = !each[flag];
                  this.scheduleRender();
                },
                remove: (each) => this.#removeLayer(each),
              })}
            </div>
          </div>
          <div class="panel">
            <header class="panel-head">
              <h3 class="cut">${layer ? `调音台 · ${layer.name}` : "图层参数调音台"}</h3>
            </header>
            <div class="mixer" id="layer-inspector">
              ${
                layer
                  ? renderInspector(layer, {
                      changed: () => this.scheduleRender(),
                      renamed: () => this.edit(() => {}),
                    })
                  : html`<p class="note">点击左侧任意音轨图层以调整音量、音高、延迟与效果器参数。</p>`
              }
            </div>
          </div>
        </section>
      </div>
    `;
  }

  /**
   * The defaults for room, reverb and compression are only shown: a recipe without them stays
   * without until the user moves the control.
   */
  #soundView(recipe: Recipe) {
    const { master } = recipe;
    const analysis = this.#analysis;
    const isPlaying = this.#player.isPlaying;
    const decibels = (value: number | undefined) => `${value ?? "--"} dB`;
    const percent = (value: number | undefined) => (value === undefined ? "--" : `${value}%`);
    const bands = analysis?.bandEnergy;
    // Each movement writes the value into master before it schedules, so the redraw and the render
    // both see it. With live, the comparison is made against the control itself, which the user
    // may have moved since the last draw.
    const slider = (
      id: string,
      label: string,
      value: number,
      max: number,
      set: (value: number) => void,
    ) => html`
      <label
        >${label}<input
          id=${id}
          class="slider"
          type="range"
          min="0"
          max=${max}
          step="0.02"
          .value=${live(String(value))}
          @input=${(event: Event) => {
            set(Number(valueOf(event)));
            this.scheduleRender();
          }}
      /></label>
    `;
    return html`
      <section class="studio-wave" aria-label="试听与波形分析">
        <dl class="metrics">
          <div><dt>时长</dt><dd>${seconds(analysis?.durationSec, 3)}s</dd></div>
          <div><dt>峰值</dt><dd>${decibels(analysis?.peakDb)}</dd></div>
          <div><dt>响度</dt><dd>${decibels(analysis?.rmsDb)}</dd></div>
          <div><dt>图层</dt><dd>${recipe.layers.length}</dd></div>
        </dl>
        <div class="wave well">
          <canvas id="studio-wave" width="1120" height="156"></canvas>
          <i id="playhead-bar" class="playhead-bar" ?hidden=${!isPlaying}></i>
        </div>
        <div class="transport">
          <button
            type="button"
            id="play-btn"
            class="icon-btn filled"
            aria-label=${isPlaying ? "停止试听" : "试听"}
            autofocus
            @click=${() => this.playStudioAudio()}
          >
            ${isPlaying ? glyph("Ⅱ", "pause") : glyph("▶", "play")}
          </button>
          <button
            type="button"
            id="stop-btn"
            class="icon-btn"
            aria-label="停止"
            @click=${() => this.stopStudioPlayback()}
          >
            ${glyph("■", "stop")}
          </button>
          <span id="timecode" class="num"></span>
          <label class="check"
            ><input
              type="checkbox"
              id="loop-toggle"
              .checked=${live(this.#isLooping)}
              @change=${(event: Event) => (this.#isLooping = isChecked(event))}
            />循环试听</label
          >
          <span class="grow"></span>
          <label
            >空间混响${select(
              "master-room",
              "空间混响",
              this.#library.rooms,
              master.roomType ?? "bamboo_courtyard",
              (id) => {
                master.roomType = id;
                this.scheduleRender();
              },
            )}</label
          >
          ${slider("master-reverb", "混响湿度", master.reverbWet ?? 0.24, 0.85, (v) => (master.reverbWet = v))}
          ${slider("master-comp", "模板压缩", master.compression ?? 0.36, 0.9, (v) => (master.compression = v))}
        </div>
        <div class="studio-status note">
          <span id="studio-status" role="status">${this.#status}</span>
          <span class="num"
            >低频 ${percent(bands?.lowPct)} · 中频 ${percent(bands?.midPct)} · 高频
            ${percent(bands?.highPct)}</span
          >
        </div>
      </section>
    `;
  }

  /**
   * The wish and the new tag are kept outside the recipe, so typing them is no edit; choosing a
   * chip or adding the tag is.
   */
  #refineView(recipe: Recipe) {
    const refine = () => background("a refinement", this.runDetailAiRefine());
    return html`
      <section class="studio-ai" aria-label="本机 AI 精修">
        ${icon("spark")}
        <input
          id="detail-ai-prompt"
          class="input grow"
          aria-label="精修要求"
          placeholder="告诉本机 AI 想怎么改，例如：尾音更沉、加一层碎石"
          .value=${live(this.#wish)}
          @input=${(event: Event) => (this.#wish = valueOf(event))}
          @keydown=${onEnter(refine)}
        />
        <button
          type="button"
          id="detail-ai-refine-btn"
          class="btn"
          ?disabled=${this.#isRefining}
          @click=${refine}
        >
          AI 精修当前音效
        </button>
        <button
          type="button"
          id="detail-ai-cancel-btn"
          class="btn quiet"
          ?hidden=${!this.#isRefining}
          @click=${() => this.#cancelRefine()}
        >
          取消
        </button>
        ${renderInlineSteps(this.#steps)}
        ${this.#note ? html`<p id="detail-ai-note" class="note">${this.#note}</p>` : nothing}
      </section>
      <section class="studio-tags" aria-label="音效标签">
        <span class="note">音效标签</span>
        ${renderTagPickerChips("detail-tags", this.#library.tags, new Set(recipe.tags), (tags) =>
          this.edit(() => (recipe.tags = [...tags])),
        )}
        <input
          id="detail-tag-add"
          class="input"
          maxlength="24"
          placeholder="新标签，回车添加"
          aria-label="新标签"
          .value=${live(this.#newTag)}
          @input=${(event: Event) => (this.#newTag = valueOf(event))}
          @keydown=${onEnter(() => this.#addTags())}
        />
        <button
          type="button"
          id="rerender-btn"
          class="btn quiet small"
          @click=${() => this.renderCurrentPreview()}
        >
          ${icon("refresh", "small")} 重新渲染试听
        </button>
      </section>
    `;
  }
}
