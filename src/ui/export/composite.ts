import type { UiWidget, UiWidgetType } from "../contract.ts";

const WHOLE: ReadonlySet<UiWidgetType> = new Set([
  "panel",
  "image",
  "text-label",
  "slot-grid",
  "joystick",
  "effect-layer",
]);

/** Whether a widget's text can be a layer of its own, apart from its plate. */
export const isComposite = ({ type }: Pick<UiWidget, "type">): boolean => !WHOLE.has(type);
