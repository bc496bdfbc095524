/*
 * Runs the dialog that starts a new sound. Its private fields hold the form, and input handlers
 * change them through #set, which also asks the library for a redraw, so view can be rebuilt from
 * the fields at any time. openCreateDialog must come first, as it clears what the last use left
 * behind. submitCreateDialog then takes one of three ways: the high-quality pane, a job for the
 * agent, or a recipe built here and saved at once. Failures on these ways end up in one error
 * line.
 */
import { html } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { background } from "../../common/background.ts";
import { post } from "../../common/page/host.ts";
import { toast } from "../../common/page/toast.ts";
import type { AudioJobView, ListedSound, SampleEntry } from "../contract.ts";
import { HqPane, type HqKind } from "./hq-pane.ts";
import type { Jobs } from "./jobs.ts";
import { clone, type Library, mergeTags, type TaxonomyAnswer } from "./library.ts";
import {
  type Choice,
  dialogOf,
  dialogView,
  errorLine,
  glyph,
  messageOf,
  onEnter,
  promptChips,
  select,
  showDialog,
  tabs,
  valueOf,
} from "./parts.ts";
import type { Studio } from "./studio.ts";
import { renderTagPickerChips } from "./tag-picker.ts";

type CreateMode = "ai" | "preset" | "blank";

/**
 * The ids must stay in step with CreateMode: the tab handler casts the chosen id to that type
 * without checking it.
 */
const MODES = [
  { id: "ai", name: "AI 智能编排" },
  { id: "preset", name: "从模板创建" },
  { id: "blank", name: "空白多轨工程" },
];
/**
 * The id hq is the one #setQuality looks for; another id counts as normal.
 */
export const QUALITIES: readonly Choice[] = [
  { id: "normal", name: "普通模式" },
  { id: "hq", name: "高品质模式", sign: ["✦", "spark"] },
];

/**
 * Pairs of a short title and the full description. Choosing one replaces the whole prompt rather
 * than adding to it.
 */
const PROMPTS = [
  ["武侠剑斩", "锋利武侠长剑连斩，带破空气浪与清脆剑鸣，干净利落，无8位电子感"],
  ["陨石重击", "陨石重砸地面，先有高空坠落呼啸，随后沉重次低音冲击和碎石崩裂"],
  ["寒冰凝结", "冰霜灵气聚能并凝结炸裂，水晶共振叠加寒风呼啸，空灵通透"],
  ["现代玉磬UI", "现代仙侠游戏技能解锁确认音，清透玉磬与微光泛音，柔和克制"],
] as const;

/**
 * Draws one random byte per digit and keeps its low four bits, so the argument counts characters,
 * not bytes: the byte 167 (a7) becomes 7. As 256 is a multiple of 16, the digits are equally
 * likely.
 */
export const randomHex = (digits: number): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(digits)), (byte) => (byte & 15).toString(16)).join("");

/** The first layer of a project of one's own: a sample, or a breath of air. */
function firstLayer(sample: SampleEntry | undefined) {
  // Shared by both kinds of layer. The id can be fixed because a new recipe starts with exactly
  // one layer.
  const common = { id: "l-1", startMs: 0, pan: 0, muted: false, solo: false };
  // Has no highpassHz on purpose of the two returns, which each add their own: 60 for a sample, 70
  // for the synthesised air.
  const fx = { lowpassHz: 0, drive: 0.1, delayMs: 140, delayFeedback: 0.2, delayMix: 0, reverbSend: 0.04 };
  if (sample)
    return {
      ...common,
      name: sample.name,
      kind: "sample",
      sampleId: sample.id,
      sampleName: sample.name,
      pitchSemitones: 0,
      speed: 1,
      reverse: false,
      gainDb: 0,
      fadeInMs: 4,
      fadeOutMs: 28,
      fx: { highpassHz: 60, ...fx },
    };
  // Reached without a sample, so this layer carries its own synthesis settings and needs no source
  // file.
  return {
    ...common,
    name: "破空气浪层",
    kind: "synth",
    synthType: "whoosh",
    durationMs: 460,
    params: {
      startHz: 240,
      peakHz: 3000,
      endHz: 300,
      peakPosition: 0.4,
      resonance: 2.1,
      bladeEdge: 0.3,
      panSweep: 0.5,
    },
    gainDb: -1,
    fadeInMs: 6,
    fadeOutMs: 40,
    fx: { highpassHz: 70, ...fx },
  };
}

/** Starts a new sound: described to the agent, copied from another, built from nothing, or ordered from the cloud. */
export class CreateDialog {
  readonly #library: Library;
  readonly #jobs: Jobs;
  readonly #studio: Studio;
  readonly #hq: HqPane;
  #mode: CreateMode = "ai";
  /**
   * What was chosen, not what is in force. Read #isHq to learn whether the high-quality way can
   * really be used.
   */
  #quality: "normal" | "hq" = "normal";
  #name = "";
  #category = "impact";
  /**
   * Replaced as a whole when the picks change, never altered in place.
   */
  #tags: ReadonlySet<string> = new Set();
  /**
   * The free text beside the picked tags; #about merges the two.
   */
  #extraTags = "";
  #prompt = "";
  /**
   * The id of the sound to copy, looked up again on submit.
   */
  #preset = "";
  /**
   * Set when the dialog was opened from a sample, which then becomes the first layer.
   */
  #seed: SampleEntry | undefined;
  /** Undefined while no new category is being named. */
  #newCategory: string | undefined;
  #error = "";
  /**
   * True from the start of a submit to its end; it disables the button and turns further calls
   * away.
   */
  #isBusy = false;

  constructor(library: Library, jobs: Jobs, studio: Studio) {
    this.#library = library;
    this.#jobs = jobs;
    this.#studio = studio;
    this.#hq = new HqPane(library, jobs);
    // Lets the pane report into this dialog's error line, so there is one place for messages.
    this.#hq.onError = (message) => this.#fail(message);
  }

  /**
   * Changes go through here so that the fields and the page do not drift apart; a bare assignment
   * shows up only with the next draw.
   */
  #set(change: () => void): void {
    change();
    this.#library.draw();
  }

  #fail(message: string): void {
    this.#set(() => (this.#error = message));
  }

  /**
   * Resets the whole form, then shows it. With a seed it opens in blank mode with the sample's
   * name and layer prepared; otherwise it opens on the agent's prompt or, if asked for and
   * available, the high-quality pane.
   */
  openCreateDialog(
    seed?: SampleEntry,
    { quality = "normal", hqKind = "sfx" }: { quality?: "normal" | "hq"; hqKind?: HqKind } = {},
  ): void {
    const { tag, category } = this.#library;
    // A seed wins over the wish for high quality, because that way has no use for the sample here.
    const isHq = !seed && quality === "hq" && this.#library.hqStatus.available;
    this.#seed = seed;
    this.#tags = new Set(tag ? [tag] : []);
    this.#name = seed ? `${seed.name} · 混音` : "";
    // The library's current filter comes first, so a sound started while looking at one category
    // lands there. Under the filter "all", the seed's category is taken, and impact when there is
    // no seed.
    this.#category = this.#library.choosable(category === "all" ? (seed?.category ?? "impact") : category);
    this.#newCategory = undefined;
    this.#extraTags = this.#prompt = this.#error = "";
    // Starts on the first sound that is not deleted, so the list has a valid choice unless it has
    // no entries.
    this.#preset = this.#presets[0]?.id ?? "";
    this.#mode = seed ? "blank" : "ai";
    this.#quality = isHq ? "hq" : "normal";
    this.#hq.reset();
    // Follows the reset, which would otherwise come after the pane had been entered with its kind.
    if (isHq) this.#hq.enter(hqKind);
    // The new state is drawn before the dialog is shown, since the field named in the next call
    // depends on which pane is visible.
    this.#library.drawNow();
    showDialog("create-sound-dialog", isHq ? "hq-natural-prompt" : seed ? "create-name" : "create-ai-prompt");
    // Asked without waiting, so the dialog opens on the last known status. If the answer differs,
    // #isHq follows it on the next read.
    background("the quality service", this.#library.refreshHqStatus());
  }

  createSoundFromSample(sample: SampleEntry): void {
    this.openCreateDialog(sample);
  }

  /**
   * Worked out on each read, so a sound deleted while the dialog is open drops out of the choices.
   */
  get #presets(): readonly ListedSound[] {
    return this.#library.sounds.filter(({ deleted }) => !deleted);
  }

  /** The cloud may have gone since it was chosen. */
  get #isHq(): boolean {
    return this.#quality === "hq" && this.#library.hqStatus.available;
  }

  #setQuality(quality: string): void {
    this.#set(() => {
      this.#error = "";
      this.#quality = quality === "hq" ? "hq" : "normal";
    });
    // Checked after the change, because #isHq reads the new quality. Choosing hq while the service
    // is away enters nothing.
    if (this.#isHq) this.#hq.enter();
  }

  /**
   * Creates a category from the small row in the form and selects it. A blank name does nothing; a
   * failure leaves the row open with the typed name, ready for another try.
   */
  async #createCategory(): Promise<void> {
    const name = this.#newCategory?.trim();
    if (!name) return;
    try {
      const answer = await post<TaxonomyAnswer>("/api/taxonomy", {
        kind: "category",
        action: "create",
        name,
      });
      // The library takes the answer before choosable is asked about the new id below.
      this.#library.takeTaxonomy(answer);
      // The answer lists the custom categories rather than pointing out the new one, so it is
      // found by its trimmed name. If no name matches, impact is asked for instead.
      const made = answer.customCategories.find((category) => category.name === name);
      this.#set(() => {
        this.#category = this.#library.choosable(made?.id ?? "impact");
        // Undefined hides the row again, whereas an empty name would keep it open.
        this.#newCategory = undefined;
      });
      toast(`已创建并选用分类“${name}”`);
    } catch (error) {
      this.#fail(messageOf(error));
    }
  }

  /**
   * Picks the way to create, and is the single place where the errors thrown by #describe and
   * #build are caught and shown.
   */
  async submitCreateDialog(): Promise<void> {
    // Guards against a second call while the first is waiting, which would create the sound twice.
    if (this.#isBusy) return;
    const wantedHq = this.#quality === "hq";
    this.#set(() => {
      this.#error = "";
      this.#isBusy = true;
    });
    try {
      // The service can go away while the dialog is open. Rather than quietly making a normal
      // sound, this switches to normal, explains why and stops; the next submit then takes the
      // normal way.
      if (wantedHq && !this.#isHq) {
        this.#quality = "normal";
        throw new Error("高品质音频服务暂未开启，请使用普通模式");
      }
      if (this.#isHq) {
        // A false answer keeps the dialog open with its contents.
        if (await this.#hq.submitHqCreate()) dialogOf("create-sound-dialog").close();
      } else if (this.#mode === "ai") await this.#describe();
      else await this.#build();
    } catch (error) {
      // Assigned without #set, since the finally block draws right afterwards.
      this.#error = messageOf(error, "创建失败");
    } finally {
      // Runs after success and failure alike; without it the button would stay disabled.
      this.#set(() => (this.#isBusy = false));
    }
  }

  /**
   * The part of the form that the agent's job and the built recipe share. The name may be blank
   * here: the agent may choose one, and #build supplies a default.
   */
  get #about() {
    return {
      name: this.#name.trim(),
      category: this.#category || "impact",
      tags: mergeTags([...this.#tags], this.#extraTags),
    };
  }

  /**
   * Hands the description to the server as a job and closes at once; the sound is not finished
   * when this returns. The mode sent here is a fixed word of the request, not the tab chosen in
   * the form.
   */
  async #describe(): Promise<void> {
    const prompt = this.#prompt.trim();
    if (!prompt) throw new Error("请输入你想要生成的音效描述");
    const wish = { prompt, ...this.#about, mode: "create", autoSave: true };
    const job = await post<AudioJobView>("/api/ai/generate", wish);
    this.#jobs.add(job);
    dialogOf("create-sound-dialog").close();
    toast(`已加入制作任务「${job.name}」，可在右侧全局任务栏或“制作任务”中查看 5 步进度`);
  }

  /**
   * Makes the recipe for the preset and blank modes, saves it and opens the result in the studio.
   */
  async #build(): Promise<void> {
    // The name is split off because a blank one must give way to a default, while the other values
    // are spread into the recipe as they are.
    const { name, ...about } = this.#about;
    const id = `sfx-${randomHex(8)}`;
    let recipe: object;
    if (this.#mode === "preset") {
      // Deleted sounds are not searched, so a preset that was deleted after being chosen ends in
      // the error below.
      const source = this.#presets.find((sound) => sound.id === this.#preset);
      if (!source) throw new Error("请选择一个起点模板");
      // The copied recipe is spread first so that the new id, name, category and tags replace the
      // source's own. Without the new id the save would carry the id of the original. The clone
      // keeps the source's nested layers from being shared.
      recipe = { ...clone(source.recipe ?? {}), id, name: name || `${source.name}（副本）`, ...about };
    } else {
      const seed = this.#seed;
      recipe = {
        id,
        name: name || (seed ? `${seed.name} · 混音` : "新建分层音效"),
        ...about,
        description: seed ? `基于真实模板「${seed.name}」创建` : "空白多轨音效工程",
        master: {
          roomType: "dry",
          reverbWet: 0.04,
          reverbDecay: 0.3,
          compression: 0.28,
          warmth: 0.12,
          targetPeakDb: -1,
        },
        layers: [firstLayer(seed)],
      };
    }
    const { sound } = await post<{ sound: ListedSound }>("/api/sounds/save", { recipe });
    // Reloaded before the studio opens, so the sound can be taken from the library's fresh list;
    // the saved answer serves if it is not in there.
    await this.#library.reloadBootstrap();
    dialogOf("create-sound-dialog").close();
    toast(`已创建音效“${sound.name}”`);
    this.#studio.openDetailStudio(this.#library.sounds.find(({ id: each }) => each === sound.id) ?? sound);
  }

  /**
   * Both panes stay in the document and are switched with the hidden attribute, so changing
   * quality back and forth loses no input.
   */
  view() {
    const isHq = this.#isHq;
    // The button tells what will happen: the agent's way queues a job, the other two open the
    // finished sound.
    const label = isHq ? this.#hq.submitLabel : this.#mode === "ai" ? "加入制作任务" : "创建并打开详情";
    return dialogView({
      id: "create-sound-dialog",
      eyebrow: "NEW SOUND",
      title: isHq ? this.#hq.title : "新增音效",
      width: "760px",
      body: html`
        <div id="create-quality-tabs" ?hidden=${!this.#library.hqStatus.available}>
          ${tabs("qualityMode", "创作品质", QUALITIES, isHq ? "hq" : "normal", (id) => this.#setQuality(id))}
        </div>
        <div id="create-hq-pane" class="pane" ?hidden=${!isHq}>${this.#hq.view()}</div>
        <div id="create-normal-pane" class="pane" ?hidden=${isHq}>${this.#normalView()}</div>
        ${errorLine("create-error", this.#error)}
      `,
      foot: html`
        <button
          type="button"
          id="create-cancel-btn"
          class="btn quiet"
          @click=${() => dialogOf("create-sound-dialog").close()}
        >
          取消
        </button>
        <button
          type="button"
          id="create-submit-btn"
          class="btn primary"
          ?disabled=${this.#isBusy}
          @click=${() => this.submitCreateDialog()}
        >
          ${label}
        </button>
      `,
    });
  }

  /**
   * The inputs use live, which compares with the value in the page rather than the last one drawn,
   * so a reset also reaches a field that was typed in. The new category button draws before it
   * focuses, as a hidden input cannot take the focus, and its ??= keeps a half-typed name.
   */
  #normalView() {
    // Turns a setter into an input listener that reads the field's value and redraws.
    const text = (set: (value: string) => void) => (event: Event) => this.#set(() => set(valueOf(event)));
    const setPrompt = (value: string) => this.#set(() => (this.#prompt = value));
    return html`
      ${tabs("createMode", "创建方式", MODES, this.#mode, (id) =>
        this.#set(() => (this.#mode = id as CreateMode)),
      )}
      <div ?hidden=${this.#mode !== "ai"} class="pane">
        <label class="field">
          <span>描述你想要的音效</span>
          <textarea
            id="create-ai-prompt"
            class="input"
            rows="4"
            placeholder="例如：重剑劈开寒冰，先破风，再清脆碎裂，尾音很短"
            .value=${live(this.#prompt)}
            @input=${text((value) => (this.#prompt = value))}
          ></textarea>
        </label>
        ${promptChips("createPrompt", PROMPTS, setPrompt)}
      </div>
      <label class="field" ?hidden=${this.#mode !== "preset"}>
        <span>以哪个音效为起点</span>
        ${select(
          "create-preset-select",
          "起点模板",
          this.#presets.map(({ id, name, category }) => ({
            id,
            name: `${name} (${this.#library.categoryName(category)})`,
          })),
          this.#preset,
          (id) => this.#set(() => (this.#preset = id)),
        )}
      </label>
      <p class="note" ?hidden=${this.#mode !== "blank"}>
        ${
          this.#seed
            ? `第一层使用真实模板「${this.#seed.name}」，之后可在详情中继续叠加。`
            : "从一层破空气浪开始，在详情中叠加模板与合成层。"
        }
      </p>
      <div class="form-row">
        <label class="field">
          <span>名称</span>
          <input
            id="create-name"
            class="input"
            maxlength="80"
            placeholder=${this.#mode === "ai" ? "可留空，由 AI 命名" : "音效名称"}
            .value=${live(this.#name)}
            @input=${text((value) => (this.#name = value))}
          />
        </label>
        <div class="field">
          <span>分类</span>
          <div class="filter-row">
            ${select("create-category", "分类", this.#library.categoryChoices(), this.#category, (id) =>
              this.#set(() => (this.#category = id)),
            )}
            <button
              type="button"
              id="create-quick-cat-btn"
              class="btn quiet small"
              @click=${() => {
                this.#newCategory ??= "";
                this.#library.drawNow();
                document.getElementById("create-quick-cat-input")?.focus();
              }}
            >
              ${glyph("＋", "plus")} 新建分类
            </button>
          </div>
        </div>
      </div>
      <div id="create-quick-cat-row" class="filter-row" ?hidden=${this.#newCategory === undefined}>
        <input
          id="create-quick-cat-input"
          class="input grow"
          maxlength="24"
          aria-label="新分类名称"
          .value=${live(this.#newCategory ?? "")}
          @input=${text((value) => (this.#newCategory = value))}
          @keydown=${onEnter(() => background("a category", this.#createCategory()))}
        />
        <button
          type="button"
          id="create-quick-cat-save"
          class="btn small"
          @click=${() => this.#createCategory()}
        >
          创建并选用
        </button>
        <button
          type="button"
          id="create-quick-cat-cancel"
          class="btn quiet small"
          @click=${() => this.#set(() => (this.#newCategory = undefined))}
        >
          取消
        </button>
      </div>
      <div class="field">
        <span>标签</span>
        ${renderTagPickerChips("create-tag-picks", this.#library.tags, this.#tags, (tags) =>
          this.#set(() => (this.#tags = tags)),
        )}
        <input
          id="create-tag-input"
          class="input"
          placeholder="输入补充标签（逗号分隔）"
          aria-label="补充标签"
          .value=${live(this.#extraTags)}
          @input=${text((value) => (this.#extraTags = value))}
        />
      </div>
    `;
  }
}
