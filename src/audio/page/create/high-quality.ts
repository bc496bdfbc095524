import { background } from "../../../common/background.ts";
import { errorMessage } from "../../../common/error-message.ts";
import { reasonText } from "../../../common/failure-text.ts";
import { field, textIn } from "../../../common/page/form-fields.ts";
import { api, post } from "../../../common/page/host.ts";
import { isTooLarge, readClipboardImageFiles, readPicture } from "../../../common/page/pictures.ts";
import { toast } from "../../../common/page/toast.ts";
import type { AudioJob, CrossRefCatalog, HqServiceStatus, PlannedItem, Reference } from "../answers.ts";
import type { Jobs } from "../jobs/jobs.ts";
import type { HqKind, HqState, SelectedRef } from "../state.ts";
import type { PageStore } from "../store.ts";
import { CREATE_ERROR, SUBMITTED } from "./create-dialog.ts";
import { submitDialog } from "./submit-dialog.ts";

const MOST_REFS = 6;
const MOST_IMAGES = 4;
/** The host takes requests of 32 MiB; the rest is for words. */
const MOST_PICTURE_TEXT = 32_000_000;
const REQUEST = "hq-natural-prompt";

/** Orders sounds and music from the cloud, made to go with the user's work in other workshops. */
export class HighQuality {
  readonly #store: PageStore;
  readonly #jobs: Jobs;
  #statusLoading = false;
  /** Counts changes of the request, so that a plan is never taken for a request that has changed since. */
  #request = 0;

  constructor(store: PageStore, jobs: Jobs) {
    this.#store = store;
    this.#jobs = jobs;
  }

  // ---- whether the service is there

  takeHqStatus(status: Partial<HqServiceStatus> | undefined): void {
    if (status) this.#showStatus(status);
    else this.refreshHqStatus();
  }

  refreshHqStatus(): void {
    if (this.#statusLoading) return;
    this.#statusLoading = true;
    const failed = (error: unknown) => ({
      available: false,
      unavailable_reason: errorMessage(error, "无法连接服务器"),
    });
    const asked = api<Partial<HqServiceStatus>>("/api/hq/status")
      .catch(failed)
      .then((status) => {
        this.#statusLoading = false;
        this.#showStatus(status);
      });
    background("cloud status", asked);
  }

  #showStatus(status: Partial<HqServiceStatus>): void {
    const { hq } = this.#store.state;
    this.#store.setHq({ status: { ...hq.status, ...status } });
    if (!this.#store.state.hq.status.available) this.#store.set({ createQuality: "normal" });
  }

  // ---- the request

  /** Every change of the request drops the plan that was made from it, and one that is still on its way. */
  change(change: Partial<HqState> = {}): void {
    this.#request++;
    this.#store.setHq({ ...change, plannedItems: undefined });
  }

  /** Changes only what the user sees of the references. */
  show(change: Partial<Pick<HqState, "refTab" | "refSearch">>): void {
    this.#store.setHq(change);
  }

  /** For a new opening of the dialog; references and pictures stay. */
  reset(): void {
    field(REQUEST).value = "";
    this.change();
  }

  enter(kind?: HqKind): void {
    if (kind) this.change({ kind });
    this.refreshHqStatus();
    const { catalogLoaded } = this.#store.state.hq;
    if (!catalogLoaded) background("references", this.loadCrossRefCatalog());
  }

  ask(text: string): void {
    field(REQUEST).value = text;
    this.change();
  }

  #collectHqPayload() {
    const { kind, selectedRefs, images } = this.#store.state.hq;
    const payload = {
      kind,
      naturalPrompt: textIn(REQUEST),
      countMode: field("hq-sfx-count-mode").value,
      instrumental: field("hq-instrumental").checked,
      refs: selectedRefs.map(({ refType, id, actionName }) => ({ refType, id, actionName })),
      images: images.map(({ filename, dataBase64 }) => ({ filename, dataBase64 })),
    };
    const empty = !payload.naturalPrompt && selectedRefs.length === 0 && images.length === 0;
    return empty ? undefined : payload;
  }

  async previewHqPlan(): Promise<void> {
    this.#store.say(CREATE_ERROR);
    const payload = this.#collectHqPayload();
    if (!payload)
      return this.#store.say(CREATE_ERROR, "请先输入自然语言需求，或勾选参考地图 / 角色 / UI / 上传参考图");
    const request = this.#request;
    await this.#store.during("hq-preview-plan-btn", async () => {
      try {
        const { items = [] } = await post<{ items?: readonly PlannedItem[] }>("/api/hq/plan", payload);
        if (request === this.#request) this.#store.setHq({ plannedItems: items });
      } catch (error) {
        if (request === this.#request) this.#store.say(CREATE_ERROR, errorMessage(error, "拆解失败"));
      }
    });
  }

  async submitHqCreate(): Promise<void> {
    this.#store.say(CREATE_ERROR);
    const { status, plannedItems } = this.#store.state.hq;
    if (!status.available) {
      this.#showStatus(status);
      return this.#store.say(CREATE_ERROR, "高品质音频服务暂未开启，请使用普通模式");
    }
    const payload = this.#collectHqPayload();
    if (!payload)
      return this.#store.say(
        CREATE_ERROR,
        "请用自然语言输入想要的音效或背景音乐要求，或先选择参考作品 / 上传参考图",
      );
    await submitDialog(this.#store, { ...SUBMITTED, otherwise: "提交高品质生成任务失败" }, async (close) => {
      const { jobs } = await post<{ jobs: readonly AudioJob[] }>("/api/hq/generate", {
        ...payload,
        ...(plannedItems?.length && { plannedItems }),
      });
      if (close()) this.change();
      toast(`已提交 ${jobs.length} 个高品质任务，生成后自动下载入库`, { tone: "good" });
      await this.#jobs.refreshJobs();
    });
  }

  // ---- work of other workshops

  async loadCrossRefCatalog(feedback = false): Promise<void> {
    if (this.#store.state.hq.catalogLoading) return;
    this.#store.setHq({ catalogLoading: true });
    try {
      const answer = await api<Partial<CrossRefCatalog>>("/api/cross-ref/catalog");
      const { uiProjects = [], mapProjects = [], actionProjects = [], characters = [] } = answer;
      const catalog = {
        uiProjects,
        mapProjects,
        actionProjects,
        characters,
        connected: answer.connected ?? {},
      };
      this.#store.setHq({ catalog, catalogLoaded: true });
      const people = characters.length + actionProjects.length;
      if (feedback)
        toast(
          `已同步跨工坊参考：地图 ${mapProjects.length} · 角色/动作 ${people} · UI ${uiProjects.length}`,
          { tone: "good" },
        );
    } catch (error) {
      if (feedback) toast(`读取跨工坊参考失败：${reasonText(error)}`, { tone: "bad" });
    } finally {
      this.#store.setHq({ catalogLoading: false });
    }
  }

  toggleHqRefSelection({ refType, id, name, actionName = "", actions = [] }: Reference): void {
    const { selectedRefs } = this.#store.state.hq;
    const others = selectedRefs.filter((ref) => ref.refType !== refType || ref.id !== id);
    if (others.length < selectedRefs.length) return this.change({ selectedRefs: others });
    if (others.length >= MOST_REFS) return toast("最多可同时勾选 6 个参考对象", { tone: "warn" });
    const action = refType === "character" ? (actions[0] ?? actionName) : actionName;
    this.change({ selectedRefs: [...others, { refType, id, name, actionName: action, actions }] });
  }

  setRefAction(ref: SelectedRef, actionName: string): void {
    const { selectedRefs } = this.#store.state.hq;
    this.change({
      selectedRefs: selectedRefs.map((each) => (each === ref ? { ...each, actionName } : each)),
    });
  }

  // ---- pictures

  /** Answers how many of the files were taken. */
  async appendRefImagesFromFiles(files: readonly File[]): Promise<number> {
    let added = 0;
    for (const file of files) {
      if (!file.type.startsWith("image/")) continue;
      if (this.#isFull()) break;
      if (isTooLarge(file)) {
        toast("单张参考图不能超过 10MB", { tone: "warn" });
        continue;
      }
      const picture = await readPicture(file).catch(() => undefined);
      if (!picture) {
        toast("读取图片失败", { tone: "bad" });
        continue;
      }
      if (this.#isFull()) break; // others may have come while this one was read
      const all = [...this.#store.state.hq.images, picture];
      if (all.reduce((length, { dataBase64 }) => length + dataBase64.length, 0) > MOST_PICTURE_TEXT) {
        toast("参考图合计不能超过 24MB", { tone: "warn" });
        continue;
      }
      this.change({ images: all });
      added++;
    }
    return added;
  }

  #isFull(): boolean {
    const full = this.#store.state.hq.images.length >= MOST_IMAGES;
    if (full) toast("最多可添加 4 张参考图", { tone: "warn" });
    return full;
  }

  /** Takes pictures and says so; `said` tells how they came. */
  async take(files: readonly File[], said = ""): Promise<void> {
    const added = await this.appendRefImagesFromFiles(files);
    if (said && added > 0) toast(`${said} ${added} 张参考图`, { tone: "good" });
  }

  async paste(): Promise<void> {
    const files = await readClipboardImageFiles();
    if (files.length > 0) return this.take(files, "已从剪贴板粘贴");
    toast("剪贴板中未检测到图片，也可点击参考图区域按 Ctrl+V 粘贴截图");
    field("hq-img-box").focus();
  }
}
