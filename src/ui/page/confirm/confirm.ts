import { subpagesOf } from "../concept-job.ts";
import type { Page, View } from "../page.ts";
import { normalizeImageFileToDataUrl } from "../reference-pictures.ts";
import { ConceptFlow, stepOf } from "./concept-flow.ts";
import { designStep } from "./design-view.ts";
import { galleryStep } from "./gallery-view.ts";
import { lightboxView, openSubpageLightbox } from "./lightbox.ts";
import { regenDialogView } from "./regen-dialog.ts";
import { uploadSubpageConceptDataUrl } from "./subpages.ts";
import { uploadView } from "./upload.ts";

/** All that the wizard shows and does once a design was asked for. */
export class Confirm extends ConceptFlow {
  readonly #page: Page;

  constructor(page: Page) {
    super(page);
    this.#page = page;
  }

  /** The wizard's later steps. */
  stepView(): { readonly body: unknown; readonly foot: unknown } {
    const { state } = this.#page.store;
    const { conceptJob: job, submitting } = state;
    return submitting === undefined && job && stepOf(job) > 2 && subpagesOf(job).length > 0
      ? galleryStep(job, state, this.#page, this)
      : designStep(state, this.#page, this);
  }

  regenDialogView(): unknown {
    return regenDialogView(this.#page.store.state, this.#page, this);
  }

  /** Puts a picture of the user's in the place of a sub-page's design. */
  uploadSubpageConceptDataUrl(subpageId: string, dataUrl: string): Promise<void> {
    return uploadSubpageConceptDataUrl(subpageId, dataUrl, this);
  }

  async uploadSubpageConcept(subpageId: string, file: File): Promise<void> {
    const dataUrl = await normalizeImageFileToDataUrl(file);
    if (dataUrl) await uploadSubpageConceptDataUrl(subpageId, dataUrl, this);
    else this.tellFailure("无法识别该图片格式", "上传替换失败：", 4000);
  }

  /** Shows a picture as large as the window allows. */
  openSubpageLightbox(title: string, url: string, note = ""): void {
    openSubpageLightbox(title, url, note, this.#page);
  }
}

export const confirmViews: readonly View[] = [
  (_state, page) => page.confirm.regenDialogView(),
  uploadView,
  lightboxView,
];
