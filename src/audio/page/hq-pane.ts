/*
 * Holds a cloud order for sound effects or music while the user composes it, and renders the part
 * of the dialog that edits it. Event handlers pass edits of the order through #change, which
 * applies them, raises the order number, drops the previewed plan and redraws through the library.
 * Previewing posts the order and keeps the returned plan only if the number has not moved
 * meanwhile; submitting posts the same payload, plus the plan if there is one, then refreshes the
 * job list. The catalogue of other workshops' works loads in the background on entering and feeds
 * the reference cards, while the chosen references are kept apart from it.
 */
import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";
import { background } from "../../common/background.ts";
import { api, post } from "../../common/page/host.ts";
import {
  extractImageFilesFromClipboardEvent,
  fileDrop,
  type Picture,
  readClipboardImageFiles,
} from "../../common/page/pictures.ts";
import { toast } from "../../common/page/toast.ts";
import type { AudioJobView } from "../contract.ts";
import type { Jobs } from "./jobs.ts";
import type { Library } from "./library.ts";
import { glyph, isChecked, messageOf, promptChips, select, tabs, valueOf } from "./parts.ts";
import { appendRefImagesFromFiles, renderRefThumbStrip } from "./picture-strip.ts";

export type HqKind = "sfx" | "music";

interface Reference {
  readonly refType: string;
  readonly id: string;
  readonly name: string;
  readonly previewUrl?: string;
  readonly artStyle?: string;
  readonly artStyleLabel?: string;
  readonly screenTypeLabel?: string;
  readonly description?: string;
  readonly actionName?: string;
  readonly source?: string;
  readonly actions?: readonly string[];
}

interface Catalog {
  readonly uiProjects: readonly Reference[];
  readonly mapProjects: readonly Reference[];
  readonly actionProjects: readonly Reference[];
  readonly characters: readonly Reference[];
}

/**
 * One entry of a plan as the host returns it. Every field is optional, so the list in #planView
 * falls back for missing ones, and submitting sends the entries back just as they came.
 */
interface Planned {
  readonly name?: string;
  readonly title?: string;
  readonly instrumental?: boolean;
  readonly type?: string;
  readonly style?: string;
  readonly prompt?: string;
}

type RefTab = "map" | "character" | "ui";

const MOST_REFS = 6;
/**
 * A pair, so that it can be spread straight into the two arguments of glyph.
 */
type Sign = readonly [sign: string, icon: string];
const REF_ICONS: Readonly<Record<string, Sign>> = {
  map: ["🗺", "ws-map"],
  ui: ["🖼", "ws-ui"],
  action: ["⚔", "ws-action"],
  character: ["🧍", "ws-skeleton"],
};
/**
 * The array order is the order of the tabs on screen. There is no tab for "action": #refsOf puts
 * those works under "character".
 */
const REF_TABS: readonly {
  readonly id: RefTab;
  readonly name: string;
  readonly workshop: string;
  readonly sign: Sign;
}[] = [
  { id: "map", name: "参考地图", workshop: "地图工坊", sign: ["🗺", "ws-map"] },
  { id: "character", name: "参考角色与动作", workshop: "角色/动作工坊", sign: ["🧍", "ws-skeleton"] },
  { id: "ui", name: "参考 UI", workshop: "UI 工坊", sign: ["🖼", "ws-ui"] },
];
const REF_LABELS: Readonly<Record<string, string>> = {
  map: "地图",
  ui: "UI",
  action: "动作技能",
  character: "角色",
};
/**
 * Pairs of chip label and prompt text. Picking a chip replaces the whole prompt with the second
 * element and does not append to it.
 */
const PROMPTS: Readonly<Record<HqKind, readonly (readonly [string, string])[]>> = {
  sfx: [
    ["动作三件套音效", "参考当前选中的角色与动作，生成起手破风挥砍、技能爆发冲击、命中打击反馈 3 条音效"],
    ["地图氛围与交互音", "参考当前地图场景，生成无缝循环环境氛围音、对应地表脚步声、机关开启声"],
    ["UI 交互全套音效", "参考当前 UI 界面风格，生成按钮点击确认音、鼠标悬停微提示音、面板展开音、弹窗关闭音"],
    ["单条重剑斩击", "重剑破空斩击叠加清脆钢刃共振与低频震荡冲击，干净无杂音"],
  ],
  music: [
    ["仙侠主城主题曲", "参考当前地图画面，生成一首仙侠竹林主城背景音乐，古筝流水琶音与竹笛主旋律，温暖空灵"],
    ["Boss 史诗战斗曲", "史诗级暗黑 Boss 激战背景音乐，震撼 Taiko 战鼓与交响铜管弦乐，紧凑热血高燃"],
    ["秘境地牢探索曲", "神秘幽暗地牢探索配乐，深沉大提琴铺底配合空灵晶石回响，氛围感拉满"],
    ["奇幻酒馆日常曲", "奇幻温馨城镇酒馆日常配乐，原声木吉他、钢琴与轻快长笛，轻松治愈"],
  ],
};

/**
 * The ids travel to the host as countMode, and #countMode starts as "auto", so that id has to stay
 * in this list.
 */
const COUNTS = [
  { id: "auto", name: "按自然语言自动识别（单条或批量）" },
  { id: "single", name: "仅生成 1 条音效" },
];

/**
 * refType is a plain string from the host, so an unknown one gets the spark sign instead of
 * undefined, which could not be spread into glyph.
 */
const iconOf = ({ refType }: Reference) => REF_ICONS[refType] ?? (["✦", "spark"] as const);

/** What a card says under its name. */
function aboutOf(item: Reference): string {
  // The || also passes over an empty label, so a work with artStyleLabel "" and artStyle "pixel"
  // shows "pixel".
  const style = item.artStyleLabel || item.artStyle;
  if (item.refType === "map") return style || "地图场景";
  if (item.refType === "ui") return `${item.screenTypeLabel || "UI"} · ${style ?? ""}`;
  if (item.refType === "action") return `动作技能 · ${item.actionName || item.source || ""}`;
  return `${item.source || "角色"} · ${item.actions?.length ?? 0} 个动作`;
}

/** Orders of sounds and music from the cloud: in words, with works of the other workshops and pictures. */
export class HqPane {
  readonly #library: Library;
  readonly #jobs: Jobs;
  /**
   * Set this through #change or enter: a bare assignment would keep a plan that was made for the
   * other kind, and #planView reads the plan's entries according to the kind.
   */
  kind: HqKind = "sfx";
  naturalPrompt = "";
  #countMode = "auto";
  #instrumental = true;
  /**
   * The tab and the search text only decide which cards are visible. They are not part of the
   * order, so their handlers redraw without #change and a previewed plan survives them.
   */
  #refTab: RefTab = "map";
  #refSearch = "";
  #catalog: Catalog = { uiProjects: [], mapProjects: [], actionProjects: [], characters: [] };
  /**
   * "empty" means that no load has succeeded yet, which includes a failed first try; enter loads
   * only in this state.
   */
  #catalogState: "empty" | "loading" | "loaded" = "empty";
  /**
   * Copies of catalogue entries, each with its own actionName, in the order they were picked.
   * Reloading the catalogue does not touch them, so a chosen work stays chosen even when the new
   * catalogue lacks it.
   */
  #selected: readonly Reference[] = [];
  #images: readonly Picture[] = [];
  /**
   * Empty means no plan. A non-empty list changes the submit label and is sent along with the
   * order.
   */
  #planned: readonly Planned[] = [];
  /** Raised by every change of the order: a plan for an older one is worth nothing. */
  #order = 0;
  #isPlanning = false;
  /** Shows what is wrong in the dialog's own line. */
  onError: (message: string) => void = () => {};

  constructor(library: Library, jobs: Jobs) {
    this.#library = library;
    this.#jobs = jobs;
  }

  /** Changes the order, which the previewed plan then no longer fits. */
  #change(work: () => void): void {
    // The work runs before the draw so that the redraw shows the new state. Raising the number
    // also makes a plan request that is still under way count as outdated when it answers.
    work();
    this.#order++;
    this.#planned = [];
    this.#library.draw();
  }

  /** A new opening of the dialog: references and pictures stay. */
  reset(): void {
    this.#change(() => (this.naturalPrompt = ""));
  }

  enter(kind?: HqKind): void {
    // Without a kind the current one stays, and with it the plan. With a kind the plan is dropped,
    // even if the kind is the same as before.
    if (kind) this.#change(() => (this.kind = kind));
    // Both requests run in the background, so the pane can be shown before either answers. The
    // catalogue is asked for only until one load has succeeded; after that the refresh button is
    // the way to renew it.
    background("the quality service", this.#library.refreshHqStatus());
    if (this.#catalogState === "empty") background("references", this.loadCrossRefCatalog());
  }

  get title(): string {
    return this.kind === "music" ? "高品质创作 · 背景音乐 BGM" : "高品质创作 · 音效 / 音乐";
  }

  get submitLabel(): string {
    const what = this.kind === "music" ? "背景音乐" : "音效";
    // With a plan the label carries its length, so three planned sounds give "生成 3 条高品质音效";
    // without one it names no number.
    return this.#planned.length > 0 ? `生成 ${this.#planned.length} 条高品质${what}` : `生成高品质${what}`;
  }

  async loadCrossRefCatalog(withFeedback = false): Promise<void> {
    // A second call during a load returns at once, without a toast even when feedback was asked
    // for.
    if (this.#catalogState === "loading") return;
    // Remembered for the failure path. A failed first load goes back to "empty", so the next enter
    // tries again; a failed refresh goes back to "loaded" and the old catalogue stays in use.
    const before = this.#catalogState;
    this.#catalogState = "loading";
    this.#library.draw();
    try {
      // The defaults turn a list missing from the answer into an empty one, so the counts and
      // filters below need no checks.
      const {
        uiProjects = [],
        mapProjects = [],
        actionProjects = [],
        characters = [],
      } = await api<Partial<Catalog>>("/api/cross-ref/catalog");
      this.#catalog = { uiProjects, mapProjects, actionProjects, characters };
      this.#catalogState = "loaded";
      const people = characters.length + actionProjects.length;
      if (withFeedback)
        toast(`已同步跨工坊参考：地图 ${mapProjects.length} · 角色/动作 ${people} · UI ${uiProjects.length}`);
    } catch (error) {
      this.#catalogState = before;
      if (withFeedback) toast(`读取跨工坊参考失败：${messageOf(error)}`);
    }
    this.#library.draw();
  }

  #refsOf(tab: RefTab): readonly Reference[] {
    if (tab === "map") return this.#catalog.mapProjects;
    return tab === "ui"
      ? this.#catalog.uiProjects
      : [...this.#catalog.actionProjects, ...this.#catalog.characters];
  }

  /**
   * Compares type and id, not the object: the chosen entries are copies, and a reload brings new
   * objects. The type is needed because works of different types may share an id.
   */
  #isSelected = (item: Reference): boolean =>
    this.#selected.some(({ refType, id }) => refType === item.refType && id === item.id);

  #toggle(item: Reference): void {
    // filter returns a new array, so the push below leaves the current selection untouched until
    // #change swaps it in.
    const others = this.#selected.filter(({ refType, id }) => refType !== item.refType || id !== item.id);
    // Equal lengths mean nothing was removed, so the item was not chosen and is to be added. With
    // six chosen, a seventh leaves six others and is refused, while clicking one of the six leaves
    // five and skips the limit. The toast spells out the 6 itself, so it must change along with
    // MOST_REFS.
    if (others.length === this.#selected.length) {
      if (others.length >= MOST_REFS) return toast("最多可同时勾选 6 个参考对象");
      // A character starts with its first action: actions ["idle", "run"] give "idle". Other types
      // keep their own actionName, or "" if they have none.
      const actionName =
        (item.refType === "character" ? item.actions?.[0] : undefined) || item.actionName || "";
      others.push({ ...item, actionName });
    }
    this.#change(() => (this.#selected = others));
  }

  /**
   * Preview and submit both build their request here, so a plan is made from the same fields that
   * are later ordered. The prompt is trimmed before it is cut to 1000 characters, so leading
   * blanks do not use up the limit. References shrink to type, id and action, and pictures to file
   * name and data. countMode and instrumental are sent for both kinds, although the view shows
   * only one of them at a time.
   */
  collectHqPayload() {
    return {
      kind: this.kind,
      naturalPrompt: this.naturalPrompt.trim().slice(0, 1000),
      countMode: this.#countMode,
      instrumental: this.#instrumental,
      refs: this.#selected.map(({ refType, id, actionName = "" }) => ({ refType, id, actionName })),
      images: this.#images.map(({ filename, dataBase64 }) => ({ filename, dataBase64 })),
    };
  }

  get #isEmpty(): boolean {
    // A prompt of blanks counts as empty, but one reference or one picture is enough for an order
    // without words.
    return !this.naturalPrompt.trim() && this.#selected.length === 0 && this.#images.length === 0;
  }

  async previewHqPlan(): Promise<void> {
    this.onError("");
    if (this.#isEmpty) return this.onError("请先输入自然语言需求，或勾选参考地图 / 角色 / UI / 上传参考图");
    // Taken before the request. If the order is number 4 here and the user types one letter while
    // waiting, it becomes 5, and the answer for 4 is ignored, whether it is a plan or an error.
    const order = this.#order;
    this.#isPlanning = true;
    this.#library.draw();
    try {
      const { items = [] } = await post<{ items?: readonly Planned[] }>(
        "/api/hq/plan",
        this.collectHqPayload(),
      );
      if (order === this.#order) this.#planned = items;
    } catch (error) {
      if (order === this.#order) this.onError(messageOf(error, "拆解失败"));
    } finally {
      // Reset even for an outdated answer, since the preview button stays disabled while this is
      // true.
      this.#isPlanning = false;
      this.#library.draw();
    }
  }

  /** Sends the order; true when jobs have come of it. */
  async submitHqCreate(): Promise<boolean> {
    if (this.#isEmpty) {
      this.onError("请用自然语言输入想要的音效或背景音乐要求，或先选择参考作品 / 上传参考图");
      return false;
    }
    // Is false when there is no plan, and spreading false adds nothing, so plannedItems is then
    // absent from the request instead of being an empty list.
    const planned = this.#planned.length > 0 && { plannedItems: this.#planned };
    try {
      const { jobs = [] } = await post<{ jobs?: readonly AudioJobView[] }>("/api/hq/generate", {
        ...this.collectHqPayload(),
        ...planned,
      });
      // Changes no field, but drops the plan that was just used and outdates a preview still under
      // way. Prompt, references and pictures stay for a further order.
      this.#change(() => {});
      // refreshJobs swallows a failed request itself, so a job list that cannot be read does not
      // turn a placed order into an error here.
      await this.#jobs.refreshJobs();
      toast(`已提交 ${jobs.length} 个高品质任务，生成后会自动下载入库`);
      return true;
    } catch (error) {
      this.onError(messageOf(error, "提交高品质生成任务失败"));
      return false;
    }
  }

  async #take(files: readonly File[], how?: string): Promise<void> {
    // The count is passed as a function because the callback replaces #images with each added
    // picture; a number taken beforehand would soon be out of date.
    const added = await appendRefImagesFromFiles(
      () => this.#images.length,
      files,
      (picture) => this.#change(() => (this.#images = [...this.#images, picture])),
    );
    // The file picker passes no wording, so pictures chosen there appear without a toast.
    if (added > 0 && how) toast(`${how} ${added} 张参考图`);
  }

  async #pasteFromClipboard(): Promise<void> {
    const files = await readClipboardImageFiles();
    if (files.length > 0) return this.#take(files, "已从剪贴板粘贴");
    toast("剪贴板中未检测到图片，也可点击参考图区域按 Ctrl+V 粘贴截图");
    // Puts the focus on the box, whose paste listener then receives the Ctrl+V that the toast
    // suggests.
    document.getElementById("hq-img-box")?.focus();
  }

  view() {
    const isMusic = this.kind === "music";
    // Shared by the textarea and the prompt chips, so typing and picking a chip both drop the
    // plan.
    const setPrompt = (text: string) => this.#change(() => (this.naturalPrompt = text));
    return html`
      ${tabs(
        "hqKind",
        "生成内容",
        [
          { id: "sfx", name: "生成游戏音效", sign: ["⚡", "bolt"] },
          { id: "music", name: "生成背景音乐 BGM", sign: ["♫", "ws-audio"] },
        ],
        this.kind,
        (id) => this.#change(() => (this.kind = id === "music" ? "music" : "sfx")),
      )}
      <label class="field">
        <span
          >${
            isMusic
              ? "用自然语言描述你想要的背景音乐（曲风、配器、情绪、适用场景）"
              : "用自然语言写你需要哪些音效（可写 1 条，也可一次写多条，将自动参考所选作品）"
          }</span
        >
        <textarea
          id="hq-natural-prompt"
          class="input"
          rows="3"
          maxlength="1000"
          .value=${live(this.naturalPrompt)}
          @input=${(event: Event) => setPrompt(valueOf(event))}
        ></textarea>
      </label>
      ${promptChips("hqPrompt", PROMPTS[this.kind], setPrompt)}
      ${
        isMusic
          ? html`
            <label class="check">
              <input
                type="checkbox"
                id="hq-instrumental"
                .checked=${live(this.#instrumental)}
                @change=${(event: Event) => this.#change(() => (this.#instrumental = isChecked(event)))}
              />
              纯音乐（适合游戏 BGM）
            </label>
          `
          : select("hq-sfx-count-mode", "生成数量", COUNTS, this.#countMode, (id) =>
              this.#change(() => (this.#countMode = id)),
            )
      }
      ${this.#referencesView()} ${this.#picturesView()} ${this.#planView()}
    `;
  }

  #referencesView() {
    const filter = this.#refSearch.trim().toLowerCase();
    // Missing fields join as empty strings, so they never match as the word "undefined". An empty
    // search is contained in every text and keeps all items; " Boss " is looked up as "boss".
    const items = this.#refsOf(this.#refTab).filter(
      ({ name, artStyleLabel, artStyle, screenTypeLabel, actionName, description }) =>
        [name, artStyleLabel || artStyle, screenTypeLabel, actionName, description]
          .join(" ")
          .toLowerCase()
          .includes(filter),
    );
    const workshop = REF_TABS.find(({ id }) => id === this.#refTab)?.workshop;
    return html`
      <section class="hq-refs">
        <div class="filter-row">
          ${tabs(
            "hqRefTab",
            "参考作品",
            REF_TABS.map(({ id, name, sign }) => ({ id, name: `${name} ${this.#refsOf(id).length}`, sign })),
            this.#refTab,
            (id) => {
              this.#refTab = id as RefTab;
              this.#library.draw();
            },
          )}
          <input
            id="hq-ref-search"
            class="input grow"
            type="search"
            placeholder="筛选名称或风格…"
            .value=${live(this.#refSearch)}
            @input=${(event: Event) => {
              this.#refSearch = valueOf(event);
              this.#library.draw();
            }}
          />
          <button
            type="button"
            id="hq-ref-refresh"
            class="btn quiet small"
            @click=${() => this.loadCrossRefCatalog(true)}
          >
            ${glyph("↻", "refresh")} 刷新
          </button>
        </div>
        <div id="hq-ref-grid" class="ref-grid">
          ${
            items.length === 0
              ? html`
                <p class="note">
                  ${
                    this.#catalogState === "loading"
                      ? "正在加载跨工坊作品…"
                      : `暂未找到「${workshop}」作品，可直接上传参考图或用自然语言描述需求。`
                  }
                </p>
              `
              : repeat(
                  items,
                  ({ refType, id }) => `${refType}:${id}`,
                  (item) => this.#referenceView(item),
                )
          }
        </div>
        <div id="hq-selected-chips" class="chips" ?hidden=${this.#selected.length === 0}>
          ${this.#selected.map((item) => this.#chipView(item))}
        </div>
      </section>
    `;
  }

  #referenceView(item: Reference) {
    const isChosen = this.#isSelected(item);
    return html`
      <button
        type="button"
        class="ref-card"
        aria-pressed=${isChosen}
        title=${item.name}
        @click=${() => this.#toggle(item)}
      >
        ${
          item.previewUrl
            ? html`<img src=${item.previewUrl} alt="" loading="lazy" />`
            : html`<span class="ref-icon">${glyph(...iconOf(item))}</span>`
        }
        <strong class="cut">${isChosen ? "✓ " : ""}${item.name}</strong>
        <span class="note cut">${aboutOf(item)}</span>
      </button>
    `;
  }

  #chipView(item: Reference) {
    // Swaps the chip's entry for a copy with the new action. It is found by identity, which holds
    // because each change redraws the chips with the current entries.
    const choose = (actionName: string) =>
      this.#change(
        () =>
          (this.#selected = this.#selected.map((each) => (each === item ? { ...each, actionName } : each))),
      );
    // May be undefined, false or 0 as well as a count; only a character with at least one action
    // gets the select.
    const hasActions = item.refType === "character" && item.actions?.length;
    return html`
      <span class="chip">
        ${glyph(...iconOf(item))} ${REF_LABELS[item.refType] ?? "参考"}：${item.name}
        ${
          hasActions
            ? select(
                "",
                "选择参考的角色动作",
                (item.actions ?? []).map((name) => ({ id: name, name })),
                item.actionName || (item.actions?.[0] ?? ""),
                choose,
              )
            : nothing
        }
        <button
          type="button"
          class="icon-btn small"
          aria-label="取消参考"
          title="取消参考"
          @click=${() => this.#toggle(item)}
        >
          ${glyph("×", "close")}
        </button>
      </span>
    `;
  }

  #picturesView() {
    const drop = fileDrop({ onFiles: (files) => background("pictures", this.#take(files, "已拖入")) });
    const paste = (event: ClipboardEvent) => {
      const files = extractImageFilesFromClipboardEvent(event);
      // Without a picture the event is left alone, so the browser's normal paste goes on.
      if (files.length === 0) return;
      event.preventDefault();
      background("pictures", this.#take(files, "已粘贴"));
    };
    const choose = (event: Event) => {
      // Read at once, because currentTarget is set only while the event is being dispatched.
      const input = event.currentTarget as HTMLInputElement;
      const files = [...(input.files ?? [])]; // before the input is emptied, which empties its list too
      // With the value emptied, choosing the same file again still fires a change event.
      input.value = "";
      return this.#take(files);
    };
    return html`
      <div
        id="hq-img-box"
        class="drop-box"
        tabindex="0"
        aria-label="上传或粘贴参考图"
        @paste=${paste}
        @dragover=${drop.over}
        @dragleave=${drop.leave}
        @drop=${drop.drop}
      >
        <span class="grow note">上传或粘贴参考图，最多 4 张</span>
        <button
          type="button"
          id="hq-upload-img-btn"
          class="btn small"
          @click=${() => document.getElementById("hq-ref-img-input")?.click()}
        >
          ${glyph("🖼", "image")} 添加参考图
        </button>
        <button
          type="button"
          id="hq-paste-img-btn"
          class="btn quiet small"
          @click=${() => this.#pasteFromClipboard()}
        >
          ${glyph("📋", "copy")} 粘贴图片
        </button>
        <button
          type="button"
          id="hq-clear-img-btn"
          class="btn quiet small"
          ?hidden=${this.#images.length === 0}
          @click=${() => this.#change(() => (this.#images = []))}
        >
          清空
        </button>
        <input
          type="file"
          id="hq-ref-img-input"
          accept="image/png,image/jpeg,image/webp"
          multiple
          hidden
          @change=${choose}
        />
        ${renderRefThumbStrip("hq-ref-thumbs", this.#images, (picture) =>
          this.#change(() => (this.#images = this.#images.filter((each) => each !== picture))),
        )}
      </div>
    `;
  }

  #planView() {
    // The current kind also fits the plan, since switching kinds through #change clears it. For
    // music, only an explicit instrumental of false is shown as having vocals; for effects, a type
    // other than "loop" is shown as a single shot.
    const isMusic = this.kind === "music";
    return html`
      <div class="filter-row">
        <button
          type="button"
          id="hq-preview-plan-btn"
          class="btn"
          ?disabled=${this.#isPlanning}
          @click=${() => this.previewHqPlan()}
        >
          ${glyph("✦", "spark")} ${this.#isPlanning ? "正在智能拆解…" : "预览生成计划"}
        </button>
        ${
          this.#planned.length > 0
            ? html`<span class="note">将生成 ${this.#planned.length} 条，可直接提交或修改要求</span>`
            : nothing
        }
      </div>
      <ol id="hq-plan-preview" class="plan" ?hidden=${this.#planned.length === 0}>
        ${this.#planned.map(
          (item) => html`
            <li>
              <strong>${item.name || item.title || "高品质音频"}</strong>
              <span class="badge"
                >${
                  isMusic
                    ? item.instrumental === false
                      ? "带人声"
                      : "纯音乐"
                    : item.type === "loop"
                      ? "循环环境"
                      : "单发音效"
                }</span
              >
              <small class="note cut-2">${(isMusic && item.style) || item.prompt}</small>
            </li>
          `,
        )}
      </ol>
    `;
  }
}
