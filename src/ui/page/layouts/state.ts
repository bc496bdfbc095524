import type { PickerContext } from "./contract.ts";

export interface LayoutsState {
  /** What the layout picker was opened for; it stays when the picker closes. */
  readonly subpageLayoutPickerCtx: PickerContext | undefined;
}

export const LAYOUTS: LayoutsState = { subpageLayoutPickerCtx: undefined };
