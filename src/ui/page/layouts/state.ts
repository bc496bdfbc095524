import type { UiLayoutCategory } from "../../contract.ts";
import type { PickerContext } from "./picker.ts";

export interface LayoutsState {
  /** What the layout picker was opened for; it stays when the picker closes. */
  readonly subpageLayoutPickerCtx: PickerContext | undefined;
  /** What the dialog for a new layout offers follows from it. */
  readonly newLayoutCategory: UiLayoutCategory;
}

export const LAYOUTS: LayoutsState = {
  subpageLayoutPickerCtx: undefined,
  newLayoutCategory: "main",
};
