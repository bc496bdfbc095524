import type { UiSoundBinding } from "../contract.ts";

export class UiSoundPlayer {
  async playBinding(_binding: UiSoundBinding | null | undefined): Promise<void> {}
}
