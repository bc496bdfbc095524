/*
 * Runs the dialog that starts background music from a picture, a description or an existing piece.
 * The mode and the reference picture live in the page store, while the text fields are read from
 * the page on submit. Picture and text become a job that is added to the task list; a suite is
 * waited for and the library reloaded. Both go through #submit and finish in #done.
 * generateBgmSuite makes the same suite request without the dialog.
 */
import { dialogOf } from "../../../common/page/dialog-view.ts";
import { choose, field, textIn } from "../../../common/page/form-fields.ts";
import { post } from "../../../common/page/host.ts";
import { isTooLarge, readClipboardImageFiles, readPicture } from "../../../common/page/pictures.ts";
import { telling } from "../../../common/page/telling.ts";
import { toast } from "../../../common/page/toast.ts";
import type { AudioJob } from "../answers.ts";
import type { Jobs } from "../jobs/jobs.ts";
import type { Library } from "../library/library.ts";
import type { BgmCreateMode, Quality } from "../state.ts";
import type { PageStore } from "../store.ts";
import type { CreateDialog } from "./create-dialog.ts";
import type { HighQuality } from "./high-quality.ts";
import { submitDialog } from "./submit-dialog.ts";

export const BGM_DIALOG = "create-bgm-dialog";
export const BGM_SUBMIT = "bgm-create-submit";
export const BGM_ERROR = "bgm-create-error";

/**
 * Just the number of variations is used, for the message.
 */
interface Suite {
  readonly variations: readonly unknown[];
}

/** Where background music begins: a picture, a description, or another piece's score. */
export class BgmDialog {
  readonly #store: PageStore;
  readonly #library: Library;
  readonly #jobs: Jobs;
  readonly #hq: HighQuality;
  readonly #create: CreateDialog;
  /**
   * Numbers the picture reads. A read whose number is no longer the current one has been overtaken
   * and its result is dropped.
   */
  #picture = 0;

  constructor(store: PageStore, library: Library, jobs: Jobs, hq: HighQuality, create: CreateDialog) {
    this.#store = store;
    this.#library = library;
    this.#jobs = jobs;
    this.#hq = hq;
    this.#create = create;
  }

  /**
   * Clears the picture and sets the mode before showing the dialog. The plain fields are then
   * reset by hand, because their values are not kept in the store.
   */
  openCreateBgmDialog(mode: BgmCreateMode = "image"): void {
    this.clearBgmReferenceImage();
    this.setBgmCreateMode(mode);
    this.#store.showDialog(BGM_DIALOG);
    field("bgm-create-name").value = "";
    field("bgm-create-prompt").value = "";
    field("bgm-create-bpm").value = "0";
    choose("bgm-create-bars", "8");
    choose("bgm-suite-source", "");
    this.#hq.refreshHqStatus();
  }

  /**
   * The suite mode chooses among existing pieces, so it has the built-in ones loaded. An error
   * from the former mode is cleared, as it may not apply to the new one.
   */
  setBgmCreateMode(bgmCreateMode: BgmCreateMode): void {
    this.#store.set({ bgmCreateMode });
    if (bgmCreateMode === "suite") this.#library.loadBuiltInBgm();
    this.#store.say(BGM_ERROR);
  }

  /**
   * This dialog covers the normal quality alone. Choosing hq closes it and carries on in the other
   * create dialog, set to music.
   */
  setQuality(quality: Quality): void {
    if (quality !== "hq") return;
    dialogOf(BGM_DIALOG).close();
    this.#create.openCreateDialog(undefined, { quality: "hq", hqKind: "music" });
  }

  describe(text: string): void {
    field("bgm-create-prompt").value = text;
  }

  // ---- the reference picture

  /** Answers whether the picture was taken. */
  async loadBgmReferenceImageFile(file: File): Promise<boolean> {
    const refuse = (reason: string) => {
      this.#store.say(BGM_ERROR, reason);
      return false;
    };
    // Checked before the number is raised, so an oversized file leaves the present picture, or one
    // still being read, in place.
    if (isTooLarge(file)) return refuse("参考图片不能超过 10MB");
    // If A is read as number 1 and B is chosen as number 2, A finishes to find 1 against 2 and is
    // ignored, even when it finishes last.
    const picture = ++this.#picture;
    const read = await readPicture(file, "reference.png").catch(() => undefined);
    if (picture !== this.#picture) return false; // another one was chosen meanwhile, or none
    // Comes after the number check, so a failed read that was already overtaken reports nothing.
    if (!read) return refuse("读取图片失败");
    this.#store.set({ bgmImageBase64: read.dataBase64, bgmImageFilename: read.filename });
    this.#store.say(BGM_ERROR);
    return true;
  }

  clearBgmReferenceImage(): void {
    // Raised here too; otherwise a read still under way would bring the picture back after it was
    // cleared.
    this.#picture++;
    this.#store.set({ bgmImageBase64: "", bgmImageFilename: "" });
  }

  /**
   * Uses the first file and ignores the rest; an empty list does nothing. The message appears only
   * if the picture was really taken.
   */
  async take(files: readonly File[], said = ""): Promise<void> {
    const [file] = files;
    if (!file) return;
    const taken = await this.loadBgmReferenceImageFile(file);
    if (taken && said) toast(said, { tone: "good" });
  }

  async paste(): Promise<void> {
    const files = await readClipboardImageFiles();
    if (files.length > 0) return this.take(files, "已从剪贴板粘贴参考图");
    toast("剪贴板中未检测到图片，也可点击参考图区域按 Ctrl+V 粘贴");
    // Focuses the drop zone so that the key press suggested in the message lands there.
    field("bgm-image-dropzone").focus();
  }

  // ---- submit

  async submitCreateBgmDialog(): Promise<void> {
    // Mode and picture are fixed at this moment, so later changes to the store do not alter the
    // request.
    const { bgmCreateMode: mode, bgmImageBase64, bgmImageFilename } = this.#store.state;
    this.#store.say(BGM_ERROR);
    if (mode === "suite") return this.#submit((close) => this.#deriveSuite(close));
    const prompt = textIn("bgm-create-prompt");
    // A picture left over from image mode is not sent with a plain description.
    const withPicture = mode === "image" && bgmImageBase64 !== "";
    // In image mode either a picture or a text is enough; the description mode needs the text.
    if (!prompt && !withPicture)
      return this.#store.say(
        BGM_ERROR,
        mode === "image" ? "请上传一张参考图片，或输入画面情绪与编曲描述" : "请输入你想要生成的 BGM 编曲描述",
      );
    // Text that is not a number turns into NaN and falls back to 0 bpm or 8 bars, as does a zero
    // for the bars.
    await this.#submit(async (close) => {
      const job = await post<AudioJob>("/api/bgm/ai-generate", {
        name: textIn("bgm-create-name"),
        category: field("bgm-create-category").value,
        bpm: Number(field("bgm-create-bpm").value) || 0,
        bars: Number(field("bgm-create-bars").value) || 8,
        prompt,
        imageBase64: withPicture ? bgmImageBase64 : "",
        imageFilename: withPicture ? bgmImageFilename : "",
      });
      this.#jobs.add(job);
      this.#done(`「${job.name}」已加入制作任务与右侧全局任务栏（共 5 步）`, close);
    });
  }

  #submit(work: (close: () => boolean) => Promise<void>): Promise<void> {
    return submitDialog(this.#store, { id: BGM_DIALOG, submit: BGM_SUBMIT, error: BGM_ERROR }, work);
  }

  async #deriveSuite(close: () => boolean): Promise<void> {
    const id = field("bgm-suite-source").value;
    if (!id) throw new Error("请先选择一个源 BGM 模板");
    // Looked up just for the closing message, which shows the id if the piece is not in the store.
    const source = this.#store.state.bgm.find((piece) => piece.id === id);
    const { variations } = await post<Suite>("/api/bgm/variations", { id });
    // Reloaded before #done switches the view, so the new pieces are there to be seen.
    await this.#library.reloadQuietly();
    this.#done(`已基于「${source?.name ?? id}」离线生成 ${variations.length} 首变奏套件`, close);
  }

  /**
   * The view changes only if close answers true; the message is shown either way, since the work
   * is done.
   */
  #done(message: string, close: () => boolean): void {
    if (close()) this.#library.switchView("bgm");
    toast(message, { tone: "good" });
  }

  /** The same suite, asked for on a piece's own card. */
  generateBgmSuite(id: string, name: string): void {
    // There is no dialog to hold an error line here, so progress and success are told by toasts.
    const work = async () => {
      toast(`正在为「${name}」离线渲染 3 首配套变奏套件…`);
      const { variations } = await post<Suite>("/api/bgm/variations", { id });
      await this.#library.reloadQuietly();
      toast(`已生成 ${variations.length} 首配套变奏并加入背景音乐库`, { tone: "good" });
    };
    // The key carries the piece's id, so suites of different pieces are tracked apart.
    telling(this.#store.during(`suite:${id}`, work), "生成变奏套件失败：");
  }
}
