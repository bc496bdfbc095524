import type { UiWidget } from "../../contract.ts";

/** Widgets over a design that shows them already: they are only there to be clicked. */
export const clickAreas = (widgets: readonly UiWidget[]): UiWidget[] =>
  widgets.map((widget) => ({ ...widget, textMode: "none", showText: false, opacity: 0.14, effects: [] }));
