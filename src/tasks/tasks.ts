export { getTaskDetail } from "./detail.ts";
export { getTaskMedia } from "./media.ts";
export { operateTask } from "./operate.ts";
export { pumpQueue } from "./pump.ts";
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
export { TaskCoordinator } from "./task-coordinator.ts";
export { continueTask, deleteTask, stopTask } from "./task-control.ts";
export { AUDIO_STEPS, normalizeAudioTask } from "./workshops/audio.ts";
export { normalizeSkeletonTask, SKELETON_STEPS } from "./workshops/characters.ts";
export { EFFECTS_ACTIVE_STATUSES, normalizeEffectsTask } from "./workshops/effects.ts";
export { MAP_STEP_SETS, normalizeMapTask } from "./workshops/map.ts";
export { normalizeUiTask } from "./workshops/ui.ts";
