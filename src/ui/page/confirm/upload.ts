import { fileInput, PICTURES } from "../../../common/page/form-fields.ts";
import type { Page, View } from "../page.ts";

const INPUT = "upload-subpage-concept-input";

/** Lets the user choose the picture that takes the place of a page's design. */
export function chooseReplacement(uploadSubpageTargetId: string, { store }: Page): void {
  store.set({ uploadSubpageTargetId });
  document.getElementById(INPUT)?.click();
}

export const uploadView: View = (_state, page) =>
  fileInput({
    id: INPUT,
    accept: PICTURES,
    async take([file]) {
      const { uploadSubpageTargetId: target } = page.store.state;
      page.store.set({ uploadSubpageTargetId: undefined });
      if (file && target) await page.confirm.uploadSubpageConcept(target, file);
    },
  });
