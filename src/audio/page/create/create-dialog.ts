import { errorMessage } from "../../../common/error-message.ts";
import { choose, field, textIn } from "../../../common/page/form-fields.ts";
import { post } from "../../../common/page/host.ts";
import { toast } from "../../../common/page/toast.ts";
import type { ListedSound, SampleEntry, SoundRecipe } from "../../contract.ts";
import type { AudioJob, Taxonomy } from "../answers.ts";
import type { Jobs } from "../jobs/jobs.ts";
import type { Library } from "../library/library.ts";
import type { CreateMode, HqKind, Quality } from "../state.ts";
import type { PageStore } from "../store.ts";
import type { Studio } from "../studio/studio.ts";
import { mergeTags } from "../tags.ts";
import type { HighQuality } from "./high-quality.ts";
import { blankRecipe, newRecipeId, type Wish } from "./new-recipe.ts";
import { submitDialog } from "./submit-dialog.ts";

export const CREATE_DIALOG = "create-sound-dialog";
export const CREATE_ERROR = "create-error";
export const SUBMITTED = { id: CREATE_DIALOG, submit: "create-submit-btn", error: CREATE_ERROR };
const DESCRIPTION = "create-ai-prompt";

/** Where a new sound begins: a description for the agent, a copy of another sound, or one blank layer. */
export class CreateDialog {
  readonly #store: PageStore;
  readonly #library: Library;
  readonly #jobs: Jobs;
  readonly #studio: Studio;
  readonly #hq: HighQuality;

  constructor(store: PageStore, library: Library, jobs: Jobs, studio: Studio, hq: HighQuality) {
    this.#store = store;
    this.#library = library;
    this.#jobs = jobs;
    this.#studio = studio;
    this.#hq = hq;
  }

  openCreateDialog(
    seed?: SampleEntry,
    { quality = "normal", hqKind = "sfx" }: { quality?: Quality; hqKind?: HqKind } = {},
  ): void {
    const { tag, category } = this.#store.state;
    this.#store.set({
      createSeedSample: seed,
      createTags: new Set(tag ? [tag] : []),
      createMode: seed ? "blank" : "ai",
      createQuickCategory: false,
    });
    this.setCreateQualityMode(seed ? "normal" : quality, hqKind);
    this.#store.showDialog(CREATE_DIALOG);
    field("create-name").value = seed ? `${seed.name} · 混音` : "";
    for (const id of ["create-quick-cat-input", "create-tag-input", DESCRIPTION]) field(id).value = "";
    choose("create-category", category === "all" ? (seed?.category ?? "impact") : category);
    choose("create-preset-select", "");
    this.#hq.reset();
    const isHq = this.#store.state.createQuality === "hq";
    field(isHq ? "hq-natural-prompt" : seed ? "create-name" : DESCRIPTION).focus();
    this.#hq.refreshHqStatus();
  }

  createSoundFromSample(sample: SampleEntry): void {
    this.openCreateDialog(sample);
  }

  setCreateMode(createMode: CreateMode): void {
    this.#store.set({ createMode });
  }

  /** High quality is there only while the cloud service is. */
  setCreateQualityMode(quality: Quality = "normal", kind?: HqKind): void {
    const isHq = quality === "hq" && this.#store.state.hq.status.available;
    this.#store.set({ createQuality: isHq ? "hq" : "normal" });
    this.#store.say(CREATE_ERROR);
    if (isHq) this.#hq.enter(kind);
  }

  describe(text: string): void {
    field(DESCRIPTION).value = text;
  }

  // ---- a category made on the way

  showQuickCategory(createQuickCategory: boolean): void {
    this.#store.set({ createQuickCategory });
    if (!createQuickCategory) return;
    this.#store.draw();
    field("create-quick-cat-input").focus();
  }

  async createQuickCategory(): Promise<void> {
    const name = textIn("create-quick-cat-input");
    if (!name) return;
    this.#store.say(CREATE_ERROR);
    await this.#store.during("create-quick-cat-save", async () => {
      try {
        const { categories, customCategories } = await post<Taxonomy>("/api/taxonomy", {
          kind: "category",
          action: "create",
          name,
        });
        this.#store.set({ categories, customCategories, createQuickCategory: false });
        this.#store.draw();
        choose("create-category", customCategories.find((own) => own.name === name)?.id ?? "impact");
        field("create-quick-cat-input").value = "";
        toast(`已创建并选用分类“${name}”`, { tone: "good" });
      } catch (error) {
        this.#store.say(CREATE_ERROR, errorMessage(error));
      }
    });
  }

  // ---- submit

  async submitCreateDialog(): Promise<void> {
    const { createQuality, createMode, createTags, createSeedSample } = this.#store.state;
    if (createQuality === "hq") return this.#hq.submitHqCreate();
    this.#store.say(CREATE_ERROR);
    const wish: Wish = {
      name: textIn("create-name"),
      category: field("create-category").value || "impact",
      tags: mergeTags(createTags, field("create-tag-input").value),
    };
    await submitDialog(this.#store, { ...SUBMITTED, otherwise: "创建失败" }, async (close) => {
      if (createMode === "ai") return this.#order(wish, close);
      const recipe = createMode === "preset" ? this.#copy(wish) : blankRecipe(wish, createSeedSample);
      await this.#build(recipe, close);
    });
  }

  /** The agent designs the sound in a job of its own; nobody waits for it here. */
  async #order(wish: Wish, close: () => boolean): Promise<void> {
    const prompt = textIn(DESCRIPTION);
    if (!prompt) throw new Error("请输入你想要生成的音效描述");
    const job = await post<AudioJob>("/api/ai/generate", {
      ...wish,
      prompt,
      mode: "create",
      autoSave: true,
    });
    this.#jobs.add(job);
    close();
    toast(`已加入制作任务「${job.name}」，可在右侧全局任务栏或“制作任务”中查看 5 步进度`, { tone: "good" });
  }

  #copy(wish: Wish): SoundRecipe {
    const chosen = field("create-preset-select").value;
    const source = this.#store.state.sounds.find(({ id }) => id === chosen);
    if (!source?.recipe) throw new Error("请选择一个起点模板");
    return { ...source.recipe, ...wish, id: newRecipeId(), name: wish.name || `${source.name}（副本）` };
  }

  async #build(recipe: SoundRecipe, close: () => boolean): Promise<void> {
    const { sound } = await post<{ sound: ListedSound }>("/api/sounds/save", { recipe });
    await this.#library.reloadQuietly();
    const isAwaited = close(); // else another sound may be open in the studio by now
    toast(`已创建音效“${sound.name}”`, { tone: "good" });
    if (isAwaited) this.#studio.openDetailStudio(sound);
  }
}
