import type { UiProject } from "../contract.ts";
import { renderLayoutGuideDataUrl } from "./ui-style-preview.served.ts";

/** A layout as a drawing is to follow it, brought to the drawing's size where it was made for another. */
export const layoutWish = (
  layout: UiProject | undefined,
  layoutSnapshot: UiProject | undefined = layout,
) => ({
  layoutId: layout?.id ?? "free",
  layoutName: layout?.name ?? "",
  layoutSnapshot: layoutSnapshot ?? null,
  layoutGuideDataUrl: renderLayoutGuideDataUrl(layoutSnapshot),
});
