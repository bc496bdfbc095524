export interface Play {
  readonly loop?: boolean;
  /** Where to begin, in seconds. */
  readonly from?: number;
  /** Once a display frame while it plays; the length is 0 until it is known. */
  readonly onProgress: (position: number, length: number) => void;
  /** It has stopped by itself: at its end, or with an error after it had begun. */
  readonly onEnd: (error?: unknown) => void;
}

/** Plays one sound at a time. */
export class Player {
  #audio: HTMLAudioElement | undefined;
  #frame = 0;

  get isPlaying(): boolean {
    return this.#audio !== undefined;
  }
  /** In seconds. */
  get position(): number {
    return this.#audio?.currentTime ?? 0;
  }

  /** Begins anew; fails when the sound can't be started. */
  async play(url: string, { loop = false, from = 0, onProgress, onEnd }: Play): Promise<void> {
    this.stop();
    const audio = new Audio(url);
    this.#audio = audio;
    audio.loop = loop;
    const isCurrent = () => this.#audio === audio;
    const end = (error?: unknown) => {
      if (!isCurrent()) return;
      this.stop();
      onEnd(error);
    };
    audio.addEventListener("ended", () => end());
    if (from > 0) {
      const ready = new Promise((resolve) =>
        audio.addEventListener("loadedmetadata", resolve, { once: true }),
      );
      const failed = new Promise((resolve) => audio.addEventListener("error", resolve, { once: true }));
      await Promise.race([ready, failed]);
      if (!isCurrent()) return;
      audio.currentTime = Math.max(0, Math.min(from, (audio.duration || from) - 0.05));
    }
    try {
      await audio.play();
    } catch (error) {
      if (!isCurrent()) return; // stopped before it began
      this.stop();
      throw error;
    }
    audio.addEventListener("error", () => end(audio.error ?? new Error()));
    const tick = () => {
      if (!isCurrent()) return;
      onProgress(audio.currentTime, Number.isFinite(audio.duration) ? audio.duration : 0);
      this.#frame = requestAnimationFrame(tick);
    };
    if (isCurrent()) tick();
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    const audio = this.#audio;
    this.#audio = undefined;
    audio?.pause();
    audio?.removeAttribute("src"); // lets go of the connection
  }
}
