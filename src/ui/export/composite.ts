import type { UiWidget, UiWidgetType } from "../contract.ts";

const NON_COMPOSITE_TYPES: ReadonlySet<UiWidgetType> = new Set([
  "panel",
  "image",
  "text-label",
  "slot-grid",
  "joystick",
  "effect-layer",
]);

/** Whether a widget's text can be a layer of its own, apart from its plate. */
export const isComposite = ({ type }: Pick<UiWidget, "type">): boolean => !NON_COMPOSITE_TYPES.has(type);
