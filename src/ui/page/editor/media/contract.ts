import type { EffectSource } from "../../answers.ts";
import type { SoundSlot } from "./state.ts";

/** Effects, sounds and the reference map of an open document. */
export interface Media {
  openEffectsDialog(): void;
  /** Binds an effect to the selected layer, or adds it as a layer of its own. */
  attachEffectFromPicker(effect: EffectSource, asLayer?: boolean): void;
  openAudioDialog(slot?: SoundSlot): void;
  openRefMapSwitcher(): void;
  /** Shows or hides the map under the canvas, or offers one to choose. */
  toggleMapBackdrop(): void;

  // A part of the editor's own view.
  mediaPaneView(): unknown;
  /** Its own dialogs. */
  dialogsView(): unknown;
}
