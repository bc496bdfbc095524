import type { Page } from "../../page.ts";
import type * as contract from "./contract.ts";
import type { EffectSource } from "../../answers.ts";
import { attachEffectFromPicker } from "./effect-binding.ts";
import { EffectPicker } from "./effect-picker.ts";
import { mediaPaneView } from "./media-pane.ts";
import { openRefMapSwitcher, refMapView, toggleMapBackdrop } from "./reference-map.ts";
import { SoundPicker } from "./sound-picker.ts";
import type { SoundSlot } from "./state.ts";

export class Media implements contract.Media {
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

  attachEffectFromPicker(effect: EffectSource, asLayer?: boolean): void {
    attachEffectFromPicker(this.#page, effect, asLayer);
  }

  openAudioDialog(slot?: SoundSlot): void {
    this.#sounds.open(slot);
  }

  openRefMapSwitcher(): void {
    openRefMapSwitcher(this.#page);
  }

  toggleMapBackdrop(): void {
    toggleMapBackdrop(this.#page);
  }

  mediaPaneView(): unknown {
    return mediaPaneView(this.#page);
  }

  dialogsView(): unknown {
    const { state } = this.#page.store;
    return [this.#effects.view(state), this.#sounds.view(state), refMapView(state, this.#page)];
  }
}
