import { fieldsOf, listOf } from "../../common/fields.ts";
import type { UiPage } from "../contract.ts";

/** The pages of a document as it came, which may have none. */
const pagesOf = (project: unknown): readonly UiPage[] => listOf(fieldsOf(project).pages) as UiPage[];

/** The page of that id, or the first when none is named. */
export const _resolveProjectPageStrict = (project: unknown, pageId: unknown): UiPage | undefined =>
  pagesOf(project).find((page) => !pageId || page.id === pageId);

export function _resolvePrimaryMainPage(project: unknown): UiPage | undefined {
  const pages = pagesOf(project);
  return pages.find(({ role, kind }) => role !== "subpage" && kind !== "title-screen") ?? pages[0];
}
