import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { background } from "../../common/background.ts";
import { api, post } from "../../common/page/host.ts";
import { icon } from "../../common/page/icon.ts";
import { fileDrop } from "../../common/page/pictures.ts";
import { Player } from "../../common/page/player.ts";
import { saveAs } from "../../common/page/save-as.ts";
import { toast } from "../../common/page/toast.ts";
import type { MasteringParams, SoundAnalysis } from "../contract.ts";
import { sliderRow } from "./layers.ts";
import { attempt, type Library, type MasterPreset } from "./library.ts";
import type { MusicDialog } from "./music-dialog.ts";
import {
  dialogOf,
  dialogView,
  glyph,
  isChecked,
  messageOf,
  paintWave,
  RESULT_COLOURS,
  seconds,
  showDialog,
  SOURCE_COLOURS,
  tabs,
} from "./parts.ts";

interface Source {
  readonly id: string;
  readonly name: string;
  readonly originalUrl: string;
  readonly analysis?: Partial<SoundAnalysis> & { readonly sampleRate?: number };
}

interface Report {
  readonly title?: string;
  readonly summary?: string;
  readonly sections?: readonly { readonly heading: string; readonly lines: readonly string[] }[];
  readonly recommendedMaster?: Partial<MasteringParams>;
}

interface Result {
  readonly masteredUrl: string;
  readonly downloadUrl: string;
  readonly before?: SoundAnalysis;
  readonly after?: SoundAnalysis;
}

type Side = "a" | "b";

const DEFAULTS: MasteringParams = {
  lowShelfDb: -1,
  midPeakDb: 0,
  highShelfDb: 1.5,
  thresholdDb: -18,
  ratio: 2.5,
  attackMs: 25,
  releaseMs: 150,
  monoBass: true,
  stereoWidth: 1.15,
};
/** What a recommendation leaves out. */
const FLAT: MasteringParams = { ...DEFAULTS, lowShelfDb: 0, midPeakDb: 0, highShelfDb: 0 };

const PLAIN_PRESETS = {
  clear: "清晰",
  pop: "流行",
  warm: "温暖",
  classical: "古典",
  electronic: "电子",
  game_battle: "游戏战斗",
};

const signed = (value: number) => `${value > 0 ? "+" : ""}${value.toFixed(1)} dB`;
const whole = (value: number) => String(Math.round(value));

type NumberParam = Exclude<keyof MasteringParams, "monoBass">;
interface Control {
  readonly field: NumberParam;
  readonly id: string;
  readonly label: string;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly show: (value: number) => string;
}
const control = (
  field: NumberParam,
  id: string,
  label: string,
  [min, max, step]: readonly [number, number, number],
  show: (value: number) => string,
): Control => ({ field, id, label, min, max, step, show });

const SECTIONS: readonly { readonly title: string; readonly controls: readonly Control[] }[] = [
  {
    title: "频谱均衡器",
    controls: [
      control("lowShelfDb", "mst-low-shelf", "低频架式 (250Hz)", [-10, 10, 0.5], signed),
      control("midPeakDb", "mst-mid-peak", "中频峰值 (2.5kHz)", [-10, 10, 0.5], signed),
      control("highShelfDb", "mst-high-shelf", "高频架式 (8kHz)", [-10, 10, 0.5], signed),
    ],
  },
  {
    title: "动态压缩",
    controls: [
      control("thresholdDb", "mst-threshold", "阈值", [-34, -4, 1], (value) => `${whole(value)} dB`),
      control("ratio", "mst-ratio", "压缩比", [1, 8, 0.1], (value) => `${value.toFixed(1)}:1`),
      control("attackMs", "mst-attack", "起音 (Attack)", [4, 100, 1], (value) => `${whole(value)}ms`),
      control("releaseMs", "mst-release", "释放 (Release)", [40, 400, 5], (value) => `${whole(value)}ms`),
    ],
  },
  {
    title: "空间感",
    controls: [
      control(
        "stereoWidth",
        "mst-stereo-width",
        "立体声宽度",
        [0.5, 1.6, 0.05],
        (value) => `${value.toFixed(2)}x`,
      ),
    ],
  },
];

const MODES = [
  { id: "assessment", name: "模板声学评估" },
  { id: "arrangement", name: "AI 音乐方案（变奏/套件）" },
  { id: "notation", name: "音频文字谱识别 & 乐谱" },
  { id: "image2music", name: "以图生乐（上传图片）" },
];

const LARGEST = 52 * 1024 * 1024;

/** Nine values out of a preset or a recommendation. */
const chainOf = (given: Partial<MasteringParams>, otherwise: MasteringParams): MasteringParams => ({
  ...(Object.fromEntries(
    Object.entries(otherwise).map(([name, value]) => [
      name,
      Number(given[name as NumberParam] ?? value) || 0,
    ]),
  ) as unknown as MasteringParams),
  monoBass: given.monoBass !== false,
});

/** One track at a time through equaliser, compressor and stereo stage, heard beside what it was. */
export class MasteringConsole {
  readonly #library: Library;
  readonly #music: MusicDialog;
  readonly #player = new Player();
  /** Silences the page's other players. */
  onStart: () => void = () => {};

  source: Source | undefined;
  #activePreset = "clear";
  #mode = "assessment";
  #params: MasteringParams = DEFAULTS;
  #result: Result | undefined;
  #side: Side = "a";
  #report: Report | undefined;
  #recommended: Partial<MasteringParams> | undefined;
  #isBusy = false;
  #isAnalysing = false;
  #isLooping = true;
  #status = "就绪";
  /** Numbers each load: what answers for an earlier source is dropped. */
  #load = 0;
  #evaluation = 0;
  /** Each version is fetched once and played from here, so that the other can go on at the same place. */
  readonly #sounds = new Map<string, Promise<string>>();
  #painted: readonly unknown[] = [];

  constructor(library: Library, music: MusicDialog) {
    this.#library = library;
    this.#music = music;
  }

  #set(change: () => void): void {
    change();
    this.#library.draw();
  }

  async uploadMasteringFile(file: File): Promise<void> {
    if (file.size > LARGEST) return toast("上传音频不能超过 50MB");
    await this.#take("解析上传音频中…", "音频载入失败", async () => {
      const { source } = await api<{ source: Source }>(
        `/api/mastering/upload?filename=${encodeURIComponent(file.name)}`,
        { method: "POST", body: file, headers: { "Content-Type": "application/octet-stream" } },
      );
      return { source, done: `已载入「${source.name}」到模板精修台` };
    });
  }

  async sendLibraryToMastering(type: "bgm" | "sound", id: string): Promise<void> {
    this.#library.switchView("mastering");
    await this.#take("正在从作品库载入…", "载入失败", async () => {
      const { source } = await post<{ source: Source }>("/api/mastering/from-library", { type, id });
      return { source, done: `已将「${source.name}」送入模板精修台` };
    });
  }

  async #take(
    status: string,
    failed: string,
    load: () => Promise<{ readonly source: Source; readonly done: string }>,
  ): Promise<void> {
    const number = ++this.#load;
    this.#set(() => {
      this.#isBusy = true;
      this.#status = status;
    });
    try {
      const { source, done } = await load();
      if (number !== this.#load) return;
      this.#setMasteringLoadedSource(source);
      toast(done);
      background("an analysis", this.runMasteringEvaluate());
    } catch (error) {
      if (number === this.#load) toast(`${failed}：${messageOf(error)}`);
    } finally {
      if (number === this.#load)
        this.#set(() => {
          this.#isBusy = false;
          this.#status = "就绪";
        });
    }
  }

  #setMasteringLoadedSource(source: Source): void {
    this.stopMasteringPlayback();
    for (const sound of this.#sounds.values())
      background(
        "a sound",
        sound.then((address) => URL.revokeObjectURL(address)).catch(() => undefined),
      );
    this.#sounds.clear();
    this.source = source;
    this.#result = undefined;
    this.#side = "a";
    this.#report = undefined;
    this.#recommended = source.analysis?.recommendedMaster;
  }

  async runMasteringProcess(): Promise<void> {
    const { source } = this;
    if (!source || this.#isBusy) return;
    const load = this.#load;
    this.#set(() => {
      this.#isBusy = true;
      this.#status = "模板处理渲染中…";
    });
    try {
      const wish = { sourceId: source.id, params: this.#params };
      const result = await post<Result>("/api/mastering/process", wish);
      if (load !== this.#load) return;
      this.#result = result;
      this.#side = "b";
      toast("模板处理完成，已切换到「B 模板处理后」，可点击 A/B 实时对比", { tone: "good" });
    } catch (error) {
      if (load === this.#load) toast(`模板渲染失败：${messageOf(error)}`);
    } finally {
      if (load === this.#load)
        this.#set(() => {
          this.#isBusy = false;
          this.#status = "模板就绪";
        });
    }
  }

  async runMasteringEvaluate(): Promise<void> {
    const { source } = this;
    if (!source) return;
    const [evaluation, mode] = [++this.#evaluation, this.#mode];
    const isWanted = () => evaluation === this.#evaluation && source === this.source && mode === this.#mode;
    this.#set(() => (this.#isAnalysing = true));
    try {
      const wish = { sourceId: source.id, mode };
      const answer = await post<{ report?: Report; analysis?: SoundAnalysis }>(
        "/api/mastering/evaluate",
        wish,
      );
      if (!isWanted()) return;
      this.#report = answer.report;
      this.#recommended = answer.report?.recommendedMaster ?? answer.analysis?.recommendedMaster;
    } catch (error) {
      if (isWanted()) toast(`声学分析失败：${messageOf(error)}`);
    } finally {
      if (evaluation === this.#evaluation) this.#set(() => (this.#isAnalysing = false));
    }
  }

  #soundOf(url: string): Promise<string> {
    const known = this.#sounds.get(url);
    if (known) return known;
    const sound = api<Response>(url)
      .then((response) => response.blob())
      .then((blob) => URL.createObjectURL(blob));
    this.#sounds.set(url, sound);
    sound.catch(() => this.#sounds.delete(url));
    return sound;
  }

  /** Plays the shown version; called without a position while it plays, it stops. */
  async playMasteringAudio(from?: number): Promise<void> {
    const { source } = this;
    if (!source) return;
    if (from === undefined && this.#player.isPlaying) return this.stopMasteringPlayback();
    const side = this.#side;
    const url = side === "b" && this.#result ? this.#result.masteredUrl : source.originalUrl;
    try {
      const sound = await this.#soundOf(url);
      if (side !== this.#side || source !== this.source) return;
      this.onStart();
      const playing = this.#player.play(sound, {
        loop: this.#isLooping,
        from: from ?? 0,
        onProgress: (position, length) => this.#showPlayhead(position, length),
        onEnd: () => this.stopMasteringPlayback(),
      });
      this.#library.draw();
      await playing;
    } catch (error) {
      this.stopMasteringPlayback();
      toast(`模板播放失败：${messageOf(error, "请检查音频设备")}`);
    }
  }

  stopMasteringPlayback(): void {
    this.#player.stop();
    this.#showPlayhead(0, 0);
    this.#library.draw();
  }

  #showPlayhead(position: number, length: number): void {
    const total = length || this.source?.analysis?.durationSec || 0;
    const left = Math.min(100, Math.max(0, (position / (total || 0.001)) * 100));
    document.getElementById("mst-playhead")?.style.setProperty("--at", `${left.toFixed(2)}%`);
    const code = document.getElementById("mst-timecode");
    if (code) code.textContent = `${seconds(position, 3)}s / ${seconds(total, 3)}s`;
  }

  switchMasteringAB(side: Side): void {
    if (side === this.#side || (side === "b" && !this.#result)) return;
    const at = this.#player.isPlaying ? this.#player.position : undefined;
    this.#set(() => (this.#side = side));
    if (at !== undefined) background("playing", this.playMasteringAudio(at));
  }

  #choosePreset(preset: MasterPreset): void {
    this.#activePreset = preset.id;
    if (preset.ratio !== undefined) this.#params = chainOf(preset, DEFAULTS);
    this.#library.draw();
    background("mastering", this.runMasteringProcess());
  }

  #change(change: Partial<MasteringParams>): void {
    this.#set(() => {
      this.#activePreset = "";
      this.#params = { ...this.#params, ...change };
    });
  }

  #reset(): void {
    this.#activePreset = "clear";
    this.#params = chainOf(this.#library.masterPresets["clear"] ?? DEFAULTS, DEFAULTS);
    this.#library.draw();
    toast("已重置模板链为「清晰」默认参数");
  }

  #applyRecommendation(): void {
    if (!this.#recommended) return;
    this.#change(chainOf(this.#recommended, FLAT));
    background("mastering", this.runMasteringProcess());
  }

  #saveToLibrary(): Promise<void> {
    return attempt(async () => {
      if (!this.source) return;
      const { name } = await post<{ name: string }>("/api/mastering/save-to-library", {
        sourceId: this.source.id,
        target: "bgm",
        name: `${this.source.name} · 模板版`,
      });
      await this.#library.reloadBootstrap();
      toast(`已将「${name}」保存到背景音乐 BGM 库`, { tone: "good" });
    }, "保存失败：");
  }

  #export(): Promise<void> {
    return attempt(async () => {
      if (this.#result)
        await saveAs(this.#result.downloadUrl, `${this.source?.name || "mastered"}-模板版.wav`);
    }, "导出失败：");
  }

  get #shown(): Source["analysis"] {
    return (this.#side === "b" && this.#result?.after) || this.source?.analysis;
  }

  /** The waveform is drawn when what it shows has changed. */
  paint(): void {
    const canvas = document.getElementById("mst-waveform") as HTMLCanvasElement | null;
    const now = [canvas, this.#shown, this.#side];
    if (now.every((value, index) => value === this.#painted[index])) return;
    this.#painted = now;
    const colours = this.#side === "b" && this.#result ? RESULT_COLOURS : SOURCE_COLOURS;
    paintWave(canvas, this.#shown?.waveform, colours, { least: 0.04, margin: 14 });
    if (!this.#player.isPlaying) this.#showPlayhead(0, 0);
  }

  view() {
    return html`
      <section id="mastering-studio" class="mastering" ?hidden=${this.#library.view !== "mastering"}>
        <div class="mst-main">
          <header class="mst-head">
            <div class="grow">
              <h2>AI 音频模板处理引擎</h2>
              <p id="mst-source-meta" class="note">
                ${
                  this.source
                    ? `已载入：${this.source.name}（${seconds(this.source.analysis?.durationSec, 2)}s）`
                    : "载入一段音频，开始均衡、压缩与声场处理"
                }
              </p>
            </div>
            <span class="badge" data-tone="good">● 防白噪防削波保护中</span>
          </header>
          ${this.#dropView()} ${this.source ? this.#playerView(this.source) : nothing} ${this.#analysisView()}
        </div>
        ${this.#chainView()}
      </section>
    `;
  }

  #dropView() {
    const take = (file: File | undefined) => {
      if (!file) return;
      if (!file.type.startsWith("image/")) return background("an upload", this.uploadMasteringFile(file));
      this.#music.openCreateBgmDialog("image");
      background("a picture", this.#music.loadBgmReferenceImageFile(file));
    };
    const drop = fileDrop({ onFiles: ([file]) => take(file) });
    const choose = (event: Event) => {
      const input = event.currentTarget as HTMLInputElement;
      const file = input.files?.[0];
      input.value = "";
      take(file);
    };
    return html`
      <div
        id="mst-dropzone"
        class=${`drop-box ${this.source ? "" : "is-large"}`}
        @dragover=${drop.over}
        @dragleave=${drop.leave}
        @drop=${drop.drop}
      >
        <div class="grow">
          <strong>将音频拖到此处，或从作品库载入</strong>
          <p class="note">支持 WAV、MP3、FLAC、OGG（最大 50MB），或上传图片直接「以图生乐」创作游戏 BGM</p>
        </div>
        <button
          type="button"
          id="mst-pick-file-btn"
          class="btn"
          @click=${() => document.getElementById("mst-file-input")?.click()}
        >
          ${glyph("↥", "upload")} 选择音频文件
        </button>
        <button type="button" id="mst-load-lib-btn" class="btn" @click=${() => showDialog("mst-lib-dialog")}>
          ${glyph("▤", "folder")} 从作品库载入
        </button>
        <button
          type="button"
          id="mst-img2music-btn"
          class="btn quiet"
          @click=${() => this.#music.openCreateBgmDialog("image")}
        >
          ${glyph("✦", "image")} 以图生乐（上传图片）
        </button>
        <input
          type="file"
          id="mst-file-input"
          accept=".wav,.mp3,.flac,.ogg,.m4a"
          hidden
          @change=${choose}
        />
      </div>
    `;
  }

  #playerView(source: Source) {
    const shown = this.#shown;
    const hasResult = this.#result !== undefined;
    const isB = this.#side === "b" && hasResult;
    const { before, after } = this.#result ?? {};
    const toggle = hasResult ? (isB ? "当前：模板 B" : "当前：原声 A") : "渲染模板后启用";
    return html`
      <section class="panel mst-player">
        <div class="filter-row">
          <strong id="mst-track-name" class="cut">${source.name}</strong>
          <span id="mst-track-spec" class="note num push"
            >${shown?.sampleRate ?? 48000}Hz · 立体声 · ${seconds(shown?.durationSec, 2)}s ·
            ${shown?.key || "--"} · ${shown?.bpm || "--"} BPM</span
          >
        </div>
        <div class="wave well">
          <canvas id="mst-waveform" width="900" height="116"></canvas>
          <i id="mst-playhead" class="playhead-bar" ?hidden=${!this.#player.isPlaying}></i>
        </div>
        <div class="transport">
          <button
            type="button"
            id="mst-play-btn"
            class="icon-btn filled"
            aria-label=${this.#player.isPlaying ? "停止播放" : "播放"}
            @click=${() => this.playMasteringAudio()}
          >
            ${this.#player.isPlaying ? glyph("Ⅱ", "pause") : glyph("▶", "play")}
          </button>
          <button
            type="button"
            id="mst-stop-btn"
            class="icon-btn"
            aria-label="停止"
            @click=${() => this.stopMasteringPlayback()}
          >
            ${glyph("■", "stop")}
          </button>
          <span id="mst-timecode" class="num"></span>
          <label class="check"
            ><input
              type="checkbox"
              id="mst-loop"
              .checked=${live(this.#isLooping)}
              @change=${(event: Event) => (this.#isLooping = isChecked(event))}
            />循环对比</label
          >
          <span class="grow"></span>
          <div class="segmented" role="group" aria-label="A/B 对比">
            <button
              type="button"
              id="mst-mode-a"
              aria-pressed=${!isB}
              @click=${() => this.switchMasteringAB("a")}
            >
              A 原声
            </button>
            <button
              type="button"
              id="mst-mode-b"
              aria-pressed=${isB}
              ?disabled=${!hasResult}
              @click=${() => this.switchMasteringAB("b")}
            >
              B 模板处理后
            </button>
          </div>
          <button
            type="button"
            id="mst-ab-toggle"
            class="btn quiet"
            ?disabled=${!hasResult}
            @click=${() => this.switchMasteringAB(isB ? "a" : "b")}
          >
            ${glyph("⇄", "refresh")} 对比工具（${toggle}）
          </button>
        </div>
        ${
          before && after
            ? html`
              <div id="mst-delta" class="btn-row">
                <span class="badge num">响度: ${before.lufsEst} → <b>${after.lufsEst} LUFS</b></span>
                <span class="badge num">峰值: ${before.peakDb} → <b>${after.peakDb} dBFS</b></span>
                <span class="badge num">削波: <b>${after.clippingSamples ?? 0}</b></span>
              </div>
            `
            : nothing
        }
        ${this.#metricsView()}
      </section>
    `;
  }

  #metricsView() {
    const { lufsEst, crestFactorDb, peakDb, bands, ...states } = this.#shown ?? {};
    const percent = (...shares: readonly (number | undefined)[]) =>
      Math.round(shares.reduce<number>((sum, share) => sum + (share ?? 0), 0));
    const boxes = [
      {
        title: "动态压缩",
        value: `${lufsEst ?? "--"} LUFS · ${crestFactorDb ?? "--"}dB`,
        state: states.dynamicStatus || "良好",
        good: "良好",
      },
      {
        title: "频谱平衡",
        value: `低${percent(bands?.sub, bands?.low)}% 中${percent(bands?.mid)}% 高${percent(bands?.high, bands?.air)}%`,
        state: states.spectralStatus || "均衡",
        good: "均衡",
      },
      {
        title: "峰值安全",
        value: `${peakDb ?? "--"} dBFS`,
        state: states.peakStatus || "安全",
        good: "安全",
      },
    ];
    return html`
      <div class="mst-metrics">
        ${boxes.map(
          ({ title, value, state, good }) => html`
            <div>
              <span class="note">${title}</span>
              <strong class="num">${value}</strong>
              <span class="badge" data-tone=${state === good ? "good" : "amber"}>${state}</span>
            </div>
          `,
        )}
      </div>
    `;
  }

  #analysisView() {
    const { source } = this;
    const { analysis } = source ?? {};
    const chooseMode = (id: string) => {
      if (id === "image2music") return this.#music.openCreateBgmDialog("image");
      this.#set(() => (this.#mode = id));
      background("an analysis", this.runMasteringEvaluate());
    };
    return html`
      <section class="panel mst-analysis">
        <div class="filter-row">
          ${tabs("mstMode", "分析内容", MODES, this.#mode, chooseMode)}
          <button
            type="button"
            id="mst-analyze-btn"
            class="btn push"
            ?disabled=${!source || this.#isBusy || this.#isAnalysing}
            @click=${() => this.runMasteringEvaluate()}
          >
            ${this.#isAnalysing ? "分析中…" : html`${glyph("⚡", "bolt")} 运行声学分析`}
          </button>
        </div>
        <div id="mst-report" class="mst-report">
          ${
            this.#report
              ? reportView(this.#report)
              : source
                ? html`<p>
                  已载入「${source.name}」（${analysis?.key || "--"} · ${analysis?.bpm || "--"}
                  BPM），点击「运行声学分析」获取 EQ/动态建议或详细文字谱，或直接在右侧调节模板链！
                </p>`
                : html`<p class="note">载入音频后，这里会给出声学评估、配套版本规划或和弦与乐谱。</p>`
          }
        </div>
        <button
          type="button"
          id="mst-apply-rec-btn"
          class="btn"
          ?hidden=${!this.#report || !this.#recommended}
          @click=${() => this.#applyRecommendation()}
        >
          ${glyph("✦", "spark")} 一键应用建议参数并渲染模板
        </button>
      </section>
    `;
  }

  #chainView() {
    const own = Object.values(this.#library.masterPresets);
    const presets: readonly MasterPreset[] =
      own.length > 0 ? own : Object.entries(PLAIN_PRESETS).map(([id, label]) => ({ id, label }));
    const hasResult = this.#result !== undefined;
    return html`
      <aside class="panel mst-chain tool" aria-label="模板处理链">
        <header class="panel-head">
          <h3>模板处理链</h3>
          <span id="mst-chain-status" class="note push" role="status">${this.#status}</span>
        </header>
        <div class="mixer">
          <div id="mst-presets" class="chips">
            ${presets.map(
              (preset) => html`
                <button
                  type="button"
                  class="chip"
                  title=${preset.desc || preset.label}
                  aria-pressed=${preset.id === this.#activePreset}
                  @click=${() => this.#choosePreset(preset)}
                >
                  ${preset.label}
                </button>
              `,
            )}
          </div>
          ${SECTIONS.map(
            ({ title, controls }) => html`
              <h4 class="eyebrow">${title}</h4>
              ${title === "空间感" ? this.#monoView() : nothing}
              ${controls.map((each) =>
                sliderRow(
                  each.label,
                  this.#params[each.field],
                  each,
                  (value) => this.#change({ [each.field]: value }),
                  {
                    id: each.id,
                    text: each.show(this.#params[each.field]),
                  },
                ),
              )}
            `,
          )}
          <button
            type="button"
            id="mst-render-btn"
            class="btn primary wide"
            ?disabled=${!this.source || this.#isBusy}
            aria-busy=${this.#isBusy}
            @click=${() => this.runMasteringProcess()}
          >
            ${glyph("⚡", "bolt")} 应用模板处理并试听
          </button>
          <div class="btn-row">
            <button type="button" id="mst-reset-btn" class="btn quiet small" @click=${() => this.#reset()}>
              重置为默认
            </button>
            <button
              type="button"
              id="mst-save-lib-btn"
              class="btn small"
              ?disabled=${!hasResult}
              @click=${() => this.#saveToLibrary()}
            >
              ${icon("save", "small")} 保存到 BGM 库
            </button>
            <button
              type="button"
              id="mst-export-btn"
              class="btn small"
              ?disabled=${!hasResult}
              @click=${() => this.#export()}
            >
              ${icon("download", "small")} 导出模板 WAV
            </button>
          </div>
        </div>
      </aside>
    `;
  }

  #monoView() {
    return html`
      <label class="check"
        ><input
          type="checkbox"
          id="mst-mono-bass"
          .checked=${live(this.#params.monoBass)}
          @change=${(event: Event) => this.#change({ monoBass: isChecked(event) })}
        />低频单声道化 (120Hz)</label
      >
    `;
  }

  libraryDialog() {
    const { bgm, sounds } = this.#library;
    const load = (type: "bgm" | "sound", id: string) => () => {
      dialogOf("mst-lib-dialog").close();
      return this.sendLibraryToMastering(type, id);
    };
    const row = (name: string, about: string, choose: () => Promise<void>) => html`
      <div class="row">
        <div class="grow">
          <strong class="cut">${name}</strong>
          <span class="note cut">${about}</span>
        </div>
        <button type="button" class="btn small" @click=${choose}>载入模板台</button>
      </div>
    `;
    return dialogView({
      id: "mst-lib-dialog",
      eyebrow: "LIBRARY",
      title: "从作品库载入到模板精修台",
      width: "640px",
      body: html`
        <p class="note">选中的音乐或音效会进入模板处理链，进行均衡、压缩、声场扩展与 A/B 对比。</p>
        <div class="list">
          ${bgm.map((piece) =>
            row(
              piece.name,
              `BGM · ${piece.bpm} BPM · ${piece.key} · ${seconds(piece.analysis?.durationSec, 1)}s`,
              load("bgm", piece.id),
            ),
          )}
          ${sounds
            .filter(({ deleted }) => !deleted)
            .map((sound) =>
              row(
                sound.name,
                `音效 · ${this.#library.categoryName(sound.category)} · ${seconds(sound.analysis?.durationSec, 2)}s`,
                load("sound", sound.id),
              ),
            )}
        </div>
      `,
    });
  }
}

const reportView = ({ title, summary, sections = [] }: Report) => html`
  <h3>${title || "声学分析报告"}</h3>
  <p class="note">${summary}</p>
  ${sections.map(
    ({ heading, lines }) => html`
      <h4>${heading}</h4>
      <ul>
        ${lines.map((line) => html`<li>${line}</li>`)}
      </ul>
    `,
  )}
`;
