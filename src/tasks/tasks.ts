export { AUDIO_STEPS, normalizeAudioTask } from "./audio-task.ts";
export { getTaskDetail } from "./detail.ts";
export { normalizeEffectsTask } from "./effects-task.ts";
export { MAP_STEP_SETS, normalizeMapTask } from "./map-task.ts";
export { getTaskMedia } from "./media.ts";
export { operateTask } from "./operate.ts";
export { pumpQueue } from "./pump.ts";
export { normalizeSkeletonTask, SKELETON_STEPS } from "./skeleton-task.ts";
export {
  activeSlotCount,
  assertCapacity,
  cancelSlotWaiter,
  drainSlotWaiters,
  hasFreeSlot,
  MAX_PARALLEL_TASKS,
  prioritizeSlotWaiter,
  tryAcquireSlot,
  waitForExecutionSlot,
} from "./slots.ts";
export { collectTasks } from "./snapshot.ts";
export { continueTask, deleteTask, stopTask } from "./task-control.ts";
export { EFFECTS_ACTIVE_STATUSES } from "./task-record.ts";
export { normalizeUiTask } from "./ui-task.ts";
