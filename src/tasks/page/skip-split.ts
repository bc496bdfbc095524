import type { TaskRecord } from "../contract.ts";

/** How a design that couldn't be taken apart is opened as it is, or its further pages. */
export function skipSplit(
  { steps, subItems }: TaskRecord,
  selectedSubpageIds: readonly string[] = subItems.filter((page) => page.hasPreview).map(({ id }) => id),
): readonly [action: string, payload: object] {
  const isMainPage = steps.some(({ id, state }) => id === "decompose" && state === "stopped");
  return isMainPage
    ? ["confirm_ui", { skipSplit: true }]
    : ["confirm_ui_subpages", { skipSplit: true, selectedSubpageIds }];
}
