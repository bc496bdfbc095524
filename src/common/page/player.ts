export interface PlayOptions {
  readonly loop?: boolean;
  /** Where to begin, in seconds. */
  readonly from?: number;
  /** It broke off while it played. */
  readonly broken?: () => void;
}

/** Plays one sound at a time; the next one ends the last. */
export class Player {
  readonly #changed: (playing: boolean) => void;
  #audio: HTMLAudioElement | undefined;
  /** Where the sound is going to begin, until it stands there. */
  #from: number | undefined;

  /** `changed` learns when something begins to play and when nothing does any more. */
  constructor(changed: (playing: boolean) => void) {
    this.#changed = changed;
  }

  get playing(): boolean {
    return this.#audio !== undefined;
  }

  get position(): number {
    return this.#from ?? this.#audio?.currentTime ?? 0;
  }

  /** In seconds; undefined until the file has told. */
  get duration(): number | undefined {
    const duration = this.#audio?.duration;
    return duration && Number.isFinite(duration) ? duration : undefined;
  }

  /** Rejects when the sound can't be started, but not when another one or `stop` came in between. */
  async play(url: string, { loop = false, from = 0, broken }: PlayOptions = {}): Promise<void> {
    this.stop();
    const audio = new Audio(url);
    this.#audio = audio;
    audio.loop = loop;
    this.#from = from;
    const mine = () => this.#audio === audio;
    let started = false;
    audio.addEventListener("ended", () => mine() && this.stop());
    audio.addEventListener("error", () => {
      if (!started || !mine()) return;
      this.stop();
      broken?.();
    });
    this.#changed(true);
    try {
      if (from > 0) {
        await new Promise((resolve, reject) => {
          audio.addEventListener("loadedmetadata", resolve, { once: true });
          audio.addEventListener("error", () => reject(audio.error), { once: true });
        });
        if (!mine()) return;
        audio.currentTime = Math.max(0, Math.min(from, (this.duration ?? from) - 0.05));
      }
      this.#from = undefined;
      await audio.play();
      started = true;
    } catch (error) {
      if (!mine()) return;
      this.stop();
      throw error;
    }
  }

  stop(): void {
    const audio = this.#audio;
    if (!audio) return;
    this.#audio = this.#from = undefined;
    audio.pause();
    audio.removeAttribute("src");
    audio.load(); // lets go of the file
    this.#changed(false);
  }
}
