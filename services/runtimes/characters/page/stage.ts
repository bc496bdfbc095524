import type { CharacterPacket } from "../model/packet.ts";
import type { Player } from "./player.ts";

/** Plays a character's actions on a canvas of the page. */
export class Stage {
  readonly canvas: HTMLCanvasElement;
  #player: Player | undefined;
  #action = "idle";
  #frame = 0;
  #count = 0;

  constructor(size: number) {
    this.canvas = document.createElement("canvas");
    this.canvas.width = size;
    this.canvas.height = size;
  }

  get actions(): Player["actions"] {
    return this.#player?.actions ?? [];
  }

  get action(): string {
    return this.#action;
  }

  async show(packet: CharacterPacket): Promise<void> {
    const count = ++this.#count;
    const { Player } = await import("./player.js");
    const player = (this.#player ??= new Player(this.canvas));
    if (count !== this.#count) return;
    await player.load(packet);
    if (count !== this.#count) return; // another character was chosen meanwhile
    this.play(this.actions[0]?.name ?? "idle");
  }

  play(action: string): void {
    this.#action = action;
    cancelAnimationFrame(this.#frame);
    const long = this.actions.find(({ name }) => name === action)?.duration ?? 1;
    const began = performance.now();
    const next = (now: number) => {
      if (this.canvas.checkVisibility()) this.#player?.draw(action, ((now - began) / 1000) % long);
      this.#frame = requestAnimationFrame(next);
    };
    this.#frame = requestAnimationFrame(next);
  }

  clear(): void {
    this.#count++;
    cancelAnimationFrame(this.#frame);
    this.#player?.clear();
  }
}
