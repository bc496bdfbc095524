export { UiStage, type UiStageOptions } from "./stage.ts";
export { UiSoundPlayer } from "./sound-player.ts";
