import type { Page } from "../../page.ts";
import type { EffectSource } from "../../answers.ts";
import { attachEffectFromPicker } from "./effect-binding.ts";
import { EffectPicker } from "./effect-picker.ts";
import { mediaPaneView } from "./media-pane.ts";
import { openRefMapSwitcher, refMapView, toggleMapBackdrop } from "./reference-map.ts";
import { SoundPicker } from "./sound-picker.ts";
import type { SoundSlot } from "./state.ts";

/** Effects, sounds and the reference map of an open document. */
export class Media {
  readonly #page: Page;
  readonly #effects: EffectPicker;
  readonly #sounds: SoundPicker;

  constructor(page: Page) {
    this.#page = page;
    this.#effects = new EffectPicker(page);
    this.#sounds = new SoundPicker(page);
  }

  openEffectsDialog(): void {
    this.#effects.open();
  }

  /** Binds an effect to the selected layer, or adds it as a layer of its own. */
  attachEffectFromPicker(effect: EffectSource, asLayer?: boolean): void {
    attachEffectFromPicker(this.#page, effect, asLayer);
  }

  openAudioDialog(slot?: SoundSlot): void {
    this.#sounds.open(slot);
  }

  openRefMapSwitcher(): void {
    openRefMapSwitcher(this.#page);
  }

  /** Shows or hides the map under the canvas, or offers one to choose. */
  toggleMapBackdrop(): void {
    toggleMapBackdrop(this.#page);
  }

  mediaPaneView(): unknown {
    return mediaPaneView(this.#page);
  }

  /** Its own dialogs. */
  dialogsView(): unknown {
    const { state } = this.#page.store;
    return [this.#effects.view(state), this.#sounds.view(state), refMapView(state, this.#page)];
  }
}
