export { localDragDelta } from "./boxes.ts";
export type { Assets, DisplayItem, FrameLoadStatus, Selection } from "./effects.ts";
export { demoEffect, demoFighterPreview } from "./figures.ts";
export { Stage, type StageOptions } from "./stage.ts";
