import { background } from "../../../common/background.ts";
import { reasonText } from "../../../common/failure-text.ts";
import { api, post } from "../../../common/page/host.ts";
import { fileToDataUrl } from "../../../common/page/pictures.ts";
import { telling } from "../../../common/page/telling.ts";
import { toast } from "../../../common/page/toast.ts";
import { keepUnchanged } from "../../../common/page/unchanged.ts";
import type { AiStatus, ListedBgm, ListedSound, SoundOverlay } from "../../contract.ts";
import type { AudioJob, Bootstrap, Category, HqServiceStatus } from "../answers.ts";
import type { View } from "../state.ts";
import type { PageStore } from "../store.ts";
import { offeredFilters } from "./library-lists.ts";

const AI_STATUS_MS = 15_000;
const LARGEST_SAMPLE = 16 * 1024 * 1024;

export interface LibraryNeeds {
  readonly expectJobs: () => (jobs: readonly AudioJob[]) => readonly AudioJob[];
  readonly announce: (completed: readonly AudioJob[]) => void;
  /** Takes what is known of the cloud service, or asks for it. */
  readonly takeHqStatus: (status: Partial<HqServiceStatus> | undefined) => void;
}

/** What the account has: sounds, music and samples, and what can be done with each in a gallery. */
export class Library {
  readonly #store: PageStore;
  readonly #needs: LibraryNeeds;
  #asked = 0;
  #taken = 0;
  /** Counts what was changed in the page's own list: an answer that was on its way then doesn't know it. */
  #changes = 0;

  constructor(store: PageStore, needs: LibraryNeeds) {
    this.#store = store;
    this.#needs = needs;
  }

  async init(): Promise<void> {
    await this.load();
    setInterval(() => background("AI status", this.#refreshAiStatus()), AI_STATUS_MS);
  }

  async load(): Promise<void> {
    this.#store.set({ loadError: "" });
    try {
      await this.reloadBootstrap();
    } catch (error) {
      const loadError = reasonText(error);
      this.#store.set({ loadError });
      toast(`音频工坊初始化失败：${loadError}`, { tone: "bad" });
    }
  }

  async #refreshAiStatus(): Promise<void> {
    const status = await api<AiStatus>("/api/ai/status").catch(() => undefined);
    if (status) this.#store.set({ aiStatus: keepUnchanged(this.#store.state.aiStatus, status) });
  }

  /** Loads everything again. An answer that was overtaken by a newer one is dropped. */
  async reloadBootstrap(): Promise<void> {
    const number = ++this.#asked;
    const changes = this.#changes;
    const takeJobs = this.#needs.expectJobs();
    const answer = await api<Bootstrap>("/api/bootstrap");
    if (answer.notices?.length) toast(answer.notices.join("；"), { tone: "warn", ms: 15_000 });
    if (number < this.#taken) return;
    if (changes !== this.#changes) return this.reloadBootstrap();
    this.#taken = number;
    const { state } = this.#store;
    this.#store.set({
      loaded: true,
      samples: keepUnchanged(state.samples, answer.samples ?? []),
      sounds: keepUnchanged(state.sounds, answer.sounds),
      bgm: keepUnchanged(state.bgm, answer.bgm),
      categories: keepUnchanged(state.categories, answer.categories),
      customCategories: keepUnchanged(state.customCategories, answer.customCategories),
      tags: keepUnchanged(state.tags, answer.tags),
      synths: keepUnchanged(state.synths, answer.synths),
      rooms: keepUnchanged(state.rooms, answer.rooms),
      masterPresets: keepUnchanged(state.masterPresets, answer.masterPresets ?? {}),
      aiStatus: keepUnchanged(state.aiStatus, answer.aiStatus ?? state.aiStatus),
    });
    this.#needs.takeHqStatus(answer.hqStatus);
    this.#needs.announce(takeJobs(answer.jobs));
  }

  /** Loads again after a change that has succeeded: a failure now must not read as the change's own. */
  async reloadQuietly(): Promise<void> {
    await this.reloadBootstrap().catch((error: unknown) => {
      toast(`音频库刷新失败：${reasonText(error)}`, { tone: "warn" });
    });
  }

  switchView(view: View): void {
    this.#store.set({
      view,
      category: "all",
      tag: "",
      ...(view === "tasks" && { taskFilter: "running" }),
    });
    if (view === "bgm" || view === "mastering") this.loadBuiltInBgm();
  }

  /** The built-in pieces come when they are first looked for. */
  loadBuiltInBgm(): void {
    const { bgmSynced, bgmLoading } = this.#store.state;
    if (!bgmSynced && !bgmLoading) background("music", this.#syncBgm());
  }

  /** The host renders the built-in pieces that it lacks first, which can take a while. */
  async #syncBgm(): Promise<void> {
    this.#store.set({ bgmLoading: true });
    try {
      const { bgm = [] } = await api<{ bgm?: readonly ListedBgm[] }>("/api/bgm");
      this.#store.set({ bgm: keepUnchanged(this.#store.state.bgm, bgm), bgmSynced: true });
    } catch (error) {
      toast(`同步内置 BGM 失败：${reasonText(error)}`, { tone: "bad" });
    } finally {
      this.#store.set({ bgmLoading: false });
    }
  }

  /** Forgets a filter that the current view no longer offers. */
  settleFilters(): void {
    const { category, tag } = this.#store.state;
    if (category === "all" && !tag) return;
    const { categories, tags } = offeredFilters(this.#store.state);
    if (!categories.some(({ id }) => id === category)) this.#store.set({ category: "all" });
    if (tag && !tags.includes(tag)) this.#store.set({ tag: "" });
  }

  // ---- sounds

  /** Changes a sound's marks or details. Whoever asks tells the user of a failure. */
  async patchSoundMeta(id: string, patch: SoundOverlay, okMsg = ""): Promise<void> {
    const { sound, tags, categories } = await post<{
      sound?: ListedSound;
      tags?: readonly string[];
      categories?: readonly Category[];
    }>("/api/sounds/meta", { id, ...patch });
    this.#changes++;
    const { state } = this.#store;
    this.#store.set({
      ...(tags && { tags: keepUnchanged(state.tags, tags) }),
      ...(categories && { categories: keepUnchanged(state.categories, categories) }),
      ...(sound && { sounds: state.sounds.map((each) => (each.id === sound.id ? sound : each)) }),
    });
    if (okMsg) toast(okMsg, { tone: "good" });
  }

  toggleSoundFavorite({ id, favorite }: ListedSound): void {
    this.#patch(id, { favorite: !favorite }, favorite ? "已取消收藏" : "已加入我的收藏");
  }

  archive(id: string, archived: boolean): void {
    this.#patch(id, { archived }, archived ? "已归档" : "已移回成品库");
  }

  trash(id: string, deleted: boolean): void {
    this.#patch(id, { deleted }, deleted ? "已移入回收站" : "已恢复音效");
  }

  #patch(id: string, patch: SoundOverlay, okMsg: string): void {
    telling(this.#store.during(`sound:${id}`, () => this.patchSoundMeta(id, patch, okMsg)));
  }

  permanentDeleteSound({ id, name }: ListedSound): void {
    const work = async () => {
      await post("/api/sounds/delete", { id, soft: false });
      this.#changes++;
      this.#store.set({ sounds: this.#store.state.sounds.filter((sound) => sound.id !== id) });
      toast(`已彻底删除“${name}”`);
    };
    telling(this.#store.during(`sound:${id}`, work));
  }

  emptyTrash(): void {
    const work = async () => {
      await post("/api/sounds/empty-trash");
      await this.reloadQuietly();
      toast("回收站已清空");
    };
    telling(this.#store.during("empty-trash-btn", work));
  }

  // ---- music

  toggleBgmFavorite({ id, favorite }: ListedBgm): void {
    const work = async () => {
      await post("/api/bgm/meta", { id, favorite: !favorite });
      await this.reloadQuietly();
    };
    telling(this.#store.during(`bgm:${id}`, work));
  }

  deleteBgm({ id, name }: ListedBgm): void {
    const work = async () => {
      await post("/api/bgm/delete", { id });
      await this.reloadQuietly();
      toast(`已删除 BGM「${name}」`);
    };
    telling(this.#store.during(`bgm:${id}`, work));
  }

  // ---- samples

  importSample(file: File): void {
    const work = async () => {
      // Of a file that is much larger the host would only say that the request is.
      if (file.size > LARGEST_SAMPLE) throw new Error("音频文件为空或超过 16 MB");
      const dataBase64 = (await fileToDataUrl(file)).replace(/^data:[^,]*,/, "");
      const { sample } = await post<{ sample: { name: string } }>("/api/samples/import", {
        filename: file.name,
        dataBase64,
        category: "custom",
      });
      await this.reloadQuietly();
      toast(`已导入模板「${sample.name}」`, { tone: "good" });
    };
    telling(this.#store.during("import-sample-btn", work), "导入失败：");
  }
}
