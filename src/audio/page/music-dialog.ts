import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { background } from "../../common/background.ts";
import { post } from "../../common/page/host.ts";
import {
  extractImageFilesFromClipboardEvent,
  fileDrop,
  isTooLarge,
  type Picture,
  readClipboardImageFiles,
  readPicture,
} from "../../common/page/pictures.ts";
import { toast } from "../../common/page/toast.ts";
import type { AudioJobView, ListedBgm } from "../contract.ts";
import { type CreateDialog, QUALITIES } from "./create-dialog.ts";
import type { Jobs } from "./jobs.ts";
import type { Library } from "./library.ts";
import {
  type Choice,
  dialogOf,
  dialogView,
  errorLine,
  glyph,
  messageOf,
  promptChips,
  select,
  showDialog,
  tabs,
  valueOf,
} from "./parts.ts";

type BgmMode = "image" | "text" | "suite";

const MODES: readonly (Choice & { readonly submit: string })[] = [
  { id: "image", name: "以图生乐（上传图片）", sign: ["✦", "image"], submit: "以图生乐 · 加入任务列表" },
  { id: "text", name: "文字 AI 编曲", sign: ["♫", "ws-audio"], submit: "AI 编曲 · 加入任务列表" },
  { id: "suite", name: "变奏套件（零AI离线）", sign: ["◈", "layers"], submit: "离线生成 3 首变奏套件" },
];
const SCENES = ["主城国风", "史诗战斗", "秘境探索", "城镇日常", "剧情氛围", "游戏配乐"].map((name) => ({
  id: name,
  name,
}));
const BARS = [
  { id: "8", name: "8 小节（标准无缝循环）" },
  { id: "12", name: "12 小节（丰富段落）" },
  { id: "16", name: "16 小节（完整主题）" },
  { id: "24", name: "24 小节（史诗多段落：引子→推进→高潮）" },
];
const PROMPTS = [
  ["仙侠竹林主城", "云雾缭绕的仙侠竹林主城，D五声音阶，古筝流水琶音与竹笛悠扬主旋律，温暖通透，无缝循环"],
  ["Boss 史诗激战", "史诗级暗黑Boss激战，138BPM，战场Taiko大鼓与交响铜管主奏，弦乐急促推进，热血紧张"],
  ["寒渊秘境探索", "极寒冰渊秘境探索，缓慢深沉的大提琴与空灵编钟风铃，冷冽神秘，留白充足"],
  ["城镇酒馆日常", "黄昏热闹的奇幻城镇酒馆，轻快原声钢琴与电钢和声，轻松惬意"],
] as const;

interface SuiteAnswer {
  readonly variations?: readonly unknown[];
}

/** New music: from a picture, from words, or out of a piece that is there. */
export class MusicDialog {
  readonly #library: Library;
  readonly #jobs: Jobs;
  readonly #create: CreateDialog;
  #mode: BgmMode = "image";
  #name = "";
  #scene = "主城国风";
  #bpm = "0";
  #bars = "8";
  #prompt = "";
  #source = "";
  #picture: Picture | undefined;
  #reads = 0;
  #error = "";
  #isBusy = false;
  /** Pieces whose suite is being rendered from their card. */
  readonly suitesFor = new Set<string>();

  constructor(library: Library, jobs: Jobs, create: CreateDialog) {
    this.#library = library;
    this.#jobs = jobs;
    this.#create = create;
  }

  #set(change: () => void): void {
    change();
    this.#library.draw();
  }

  get #scores(): readonly ListedBgm[] {
    return this.#library.bgm.filter(({ spec }) => spec);
  }

  openCreateBgmDialog(mode: BgmMode = "image"): void {
    this.clearBgmReferenceImage();
    this.#mode = mode;
    this.#name = this.#prompt = this.#error = "";
    this.#bpm = "0";
    this.#bars = "8";
    this.#source = this.#scores[0]?.id ?? "";
    this.#library.drawNow();
    showDialog("create-bgm-dialog");
    background("the quality service", this.#library.refreshHqStatus());
  }

  clearBgmReferenceImage(): void {
    this.#reads++;
    this.#set(() => (this.#picture = undefined));
  }

  async loadBgmReferenceImageFile(file: File): Promise<boolean> {
    if (isTooLarge(file)) {
      this.#set(() => (this.#error = "参考图片不能超过 10MB"));
      return false;
    }
    const read = ++this.#reads;
    try {
      const picture = await readPicture(file, "reference.png");
      if (read === this.#reads)
        this.#set(() => {
          this.#picture = picture;
          this.#error = "";
        });
      return true;
    } catch {
      this.#set(() => (this.#error = "读取图片失败"));
      return false;
    }
  }

  async submitCreateBgmDialog(): Promise<void> {
    this.#set(() => {
      this.#error = "";
      this.#isBusy = true;
    });
    try {
      await (this.#mode === "suite" ? this.#makeSuite() : this.#compose());
    } catch (error) {
      this.#error = messageOf(error);
    } finally {
      this.#set(() => (this.#isBusy = false));
    }
  }

  async #makeSuite(): Promise<void> {
    const source = this.#scores.find(({ id }) => id === this.#source);
    if (!source) throw new Error("请先选择一个源 BGM 模板");
    const { variations = [] } = await post<SuiteAnswer>("/api/bgm/variations", { id: source.id });
    dialogOf("create-bgm-dialog").close();
    await this.#library.reloadBootstrap();
    this.#library.switchView("bgm");
    toast(`已基于「${source.name || source.id}」离线生成 ${variations.length} 首变奏套件`);
  }

  async #compose(): Promise<void> {
    const prompt = this.#prompt.trim();
    const picture = this.#mode === "image" ? this.#picture : undefined;
    if (!prompt && !picture)
      throw new Error(
        this.#mode === "image"
          ? "请上传一张参考图片，或输入画面情绪与编曲描述"
          : "请输入你想要生成的 BGM 编曲描述",
      );
    const job = await post<AudioJobView>("/api/bgm/ai-generate", {
      name: this.#name.trim(),
      category: this.#scene,
      bpm: Number(this.#bpm) || 0,
      bars: Number(this.#bars) || 8,
      prompt,
      imageBase64: picture?.dataBase64 ?? "",
      imageFilename: picture?.filename ?? "",
    });
    this.#jobs.add(job);
    dialogOf("create-bgm-dialog").close();
    this.#library.switchView("bgm");
    toast(`「${job.name}」已加入制作任务与右侧全局任务栏（共 5 步）`);
  }

  /** Three companions for a piece, asked for from its card. */
  async generateBgmSuite(id: string, name: string): Promise<void> {
    this.#set(() => this.suitesFor.add(id));
    toast(`正在为「${name}」离线渲染 3 首配套变奏套件…`);
    try {
      const { variations = [] } = await post<SuiteAnswer>("/api/bgm/variations", { id });
      await this.#library.reloadBootstrap();
      toast(`已生成 ${variations.length} 首配套变奏并加入背景音乐库`);
    } catch (error) {
      toast(`生成变奏套件失败：${messageOf(error)}`);
    } finally {
      this.#set(() => this.suitesFor.delete(id));
    }
  }

  #chooseQuality(quality: string): void {
    if (quality !== "hq") return;
    dialogOf("create-bgm-dialog").close();
    this.#create.openCreateDialog(undefined, { quality: "hq", hqKind: "music" });
  }

  view() {
    const isSuite = this.#mode === "suite";
    const mode = MODES.find(({ id }) => id === this.#mode);
    return dialogView({
      id: "create-bgm-dialog",
      eyebrow: "NEW MUSIC",
      title: "创作背景音乐 BGM / 以图生乐",
      width: "720px",
      body: html`
        <div id="bgm-quality-tabs" ?hidden=${!this.#library.hqStatus.available}>
          ${tabs("bgmQuality", "创作品质", QUALITIES, "normal", (id) => this.#chooseQuality(id))}
        </div>
        ${tabs("bgmMode", "创作方式", MODES, this.#mode, (id) =>
          this.#set(() => {
            this.#mode = id as BgmMode;
            this.#error = "";
          }),
        )}
        ${this.#mode === "image" ? this.#pictureView() : nothing}
        ${
          isSuite
            ? html`
              <div class="field">
                <span>源 BGM 模板</span>
                ${select(
                  "bgm-suite-source",
                  "源 BGM 模板",
                  this.#scores.map(({ id, name, bpm, key }) => ({
                    id,
                    name: `${name} (${bpm} BPM · ${key})`,
                  })),
                  this.#source,
                  (id) => this.#set(() => (this.#source = id)),
                )}
              </div>
              <p class="note">由原曲派生探索轻盈、高潮史诗与变调氛围 3 个版本，在本机渲染，不使用 AI。</p>
            `
            : this.#wishView()
        }
        ${errorLine("bgm-create-error", this.#error)}
      `,
      foot: html`
        <button
          type="button"
          id="bgm-create-cancel"
          class="btn quiet"
          @click=${() => dialogOf("create-bgm-dialog").close()}
        >
          取消
        </button>
        <button
          type="button"
          id="bgm-create-submit"
          class="btn primary"
          ?disabled=${this.#isBusy}
          aria-busy=${this.#isBusy}
          @click=${() => this.submitCreateBgmDialog()}
        >
          ${mode?.submit}
        </button>
      `,
    });
  }

  #wishView() {
    const text = (set: (value: string) => void) => (event: Event) => this.#set(() => set(valueOf(event)));
    const setPrompt = (value: string) => this.#set(() => (this.#prompt = value));
    return html`
      <label class="field">
        <span>画面情绪与编曲描述</span>
        <textarea
          id="bgm-create-prompt"
          class="input"
          rows="3"
          placeholder="例如：雨夜古镇，洞箫独奏，节奏舒缓"
          .value=${live(this.#prompt)}
          @input=${text((value) => (this.#prompt = value))}
        ></textarea>
      </label>
      ${promptChips("bgmPrompt", PROMPTS, setPrompt)}
      <div class="form-row">
        <label class="field">
          <span>名称</span>
          <input
            id="bgm-create-name"
            class="input"
            maxlength="80"
            placeholder="可留空，由 AI 命名"
            .value=${live(this.#name)}
            @input=${text((value) => (this.#name = value))}
          />
        </label>
        <div class="field">
          <span>场景分类</span>
          ${select("bgm-create-category", "场景分类", SCENES, this.#scene, (id) =>
            this.#set(() => (this.#scene = id)),
          )}
        </div>
      </div>
      <div class="form-row">
        <label class="field">
          <span>参考速度 BPM（0 表示由 AI 自动决定）</span>
          <input
            id="bgm-create-bpm"
            class="input"
            type="number"
            min="0"
            max="180"
            step="1"
            .value=${live(this.#bpm)}
            @input=${text((value) => (this.#bpm = value))}
          />
        </label>
        <div class="field">
          <span>循环长度</span>
          ${select("bgm-create-bars", "循环长度", BARS, this.#bars, (id) => this.#set(() => (this.#bars = id)))}
        </div>
      </div>
    `;
  }

  #pictureView() {
    const take = (file: File | undefined, done?: string) =>
      background(
        "a picture",
        (async () => {
          if (file && (await this.loadBgmReferenceImageFile(file)) && done) toast(done);
        })(),
      );
    const drop = fileDrop({ onFiles: ([file]) => take(file) });
    const choose = (event: Event) => {
      const input = event.currentTarget as HTMLInputElement;
      const file = input.files?.[0];
      input.value = "";
      take(file);
    };
    const paste = (event: ClipboardEvent) => {
      const [file] = extractImageFilesFromClipboardEvent(event);
      if (!file) return;
      event.preventDefault();
      take(file, "已粘贴参考图");
    };
    const pasteFromClipboard = async () => {
      const [file] = await readClipboardImageFiles();
      if (file) return take(file, "已从剪贴板粘贴参考图");
      toast("剪贴板中未检测到图片，也可点击参考图区域按 Ctrl+V 粘贴");
      document.getElementById("bgm-image-dropzone")?.focus();
    };
    return html`
      <div
        id="bgm-image-dropzone"
        class="drop-box"
        tabindex="0"
        aria-label="参考图"
        @paste=${paste}
        @dragover=${drop.over}
        @dragleave=${drop.leave}
        @drop=${drop.drop}
      >
        ${
          this.#picture
            ? html`
              <figure id="bgm-image-preview-wrap" class="bgm-picture">
                <img src=${this.#picture.dataBase64} alt="参考图" />
                <figcaption id="bgm-image-filename" class="note cut">${this.#picture.filename}</figcaption>
              </figure>
              <button
                type="button"
                id="bgm-clear-image-btn"
                class="btn quiet small"
                @click=${() => this.clearBgmReferenceImage()}
              >
                移除图片
              </button>
            `
            : html`
              <span id="bgm-image-empty" class="grow note">拖入、粘贴或选择一张场景图或角色图，最大 10MB</span>
              <button
                type="button"
                id="bgm-pick-image-btn"
                class="btn small"
                @click=${() => document.getElementById("bgm-image-input")?.click()}
              >
                ${glyph("🖼", "image")} 添加参考图
              </button>
              <button type="button" id="bgm-paste-image-btn" class="btn quiet small" @click=${pasteFromClipboard}>
                ${glyph("📋", "copy")} 粘贴图片
              </button>
            `
        }
        <input
          type="file"
          id="bgm-image-input"
          accept="image/png,image/jpeg,image/webp"
          hidden
          @change=${choose}
        />
      </div>
    `;
  }
}
