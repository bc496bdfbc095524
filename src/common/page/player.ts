import { api } from "./host.ts";

export interface PlayOptions {
  readonly loop?: boolean;
  /** Where to begin in a loaded sound, in seconds. */
  readonly from?: number;
  /** It broke off while it played. */
  readonly broken?: () => void;
}

interface Sound {
  readonly position: number;
  /** In seconds; undefined until the file has told. */
  readonly duration: number | undefined;
  start(): Promise<void>;
  end(): void;
}

const RATE = 48_000; // that of the workshop's own files: a loop stays exact to the sample

/** A sound of the host, whole in memory: it begins at once wherever it is wanted, and repeats without a pause. */
export async function loadSound(url: string): Promise<AudioBuffer> {
  const file = await api<Response>(url);
  return new OfflineAudioContext(2, 1, RATE).decodeAudioData(await file.arrayBuffer());
}

/** Plays one sound at a time; the next one ends the last. */
export class Player {
  readonly #changed: (playing: boolean) => void;
  #sound: Sound | undefined;

  /** `changed` learns when something begins to play and when nothing does any more. */
  constructor(changed: (playing: boolean) => void) {
    this.#changed = changed;
  }

  get playing(): boolean {
    return this.#sound !== undefined;
  }

  get position(): number {
    return this.#sound?.position ?? 0;
  }

  get duration(): number | undefined {
    return this.#sound?.duration;
  }

  /** Plays a file of the host, or a loaded sound. Rejects when it can't be started, but not when another one or `stop`
   * came in between. */
  async play(
    file: string | AudioBuffer,
    { loop = false, from = 0, broken }: PlayOptions = {},
  ): Promise<void> {
    this.stop();
    const ended = (isBroken: boolean) => {
      if (this.#sound !== sound) return;
      this.stop();
      if (isBroken) broken?.();
    };
    const sound: Sound =
      typeof file === "string" && !loop ? new Streamed(file, ended) : new Loaded(file, loop, from, ended);
    this.#sound = sound;
    this.#changed(true);
    try {
      await sound.start();
    } catch (error) {
      if (this.#sound !== sound) return;
      this.stop();
      throw error;
    }
  }

  stop(): void {
    const sound = this.#sound;
    if (!sound) return;
    this.#sound = undefined;
    sound.end();
    this.#changed(false);
  }
}

/** Begins while the rest of the file is still coming. */
class Streamed implements Sound {
  readonly #audio: HTMLAudioElement;
  readonly #ended: (isBroken: boolean) => void;

  constructor(url: string, ended: (isBroken: boolean) => void) {
    this.#audio = new Audio(url);
    this.#ended = ended;
  }

  get position(): number {
    return this.#audio.currentTime;
  }

  get duration(): number | undefined {
    const { duration } = this.#audio;
    return duration && Number.isFinite(duration) ? duration : undefined;
  }

  async start(): Promise<void> {
    this.#audio.addEventListener("ended", () => this.#ended(false));
    await this.#audio.play();
    this.#audio.addEventListener("error", () => this.#ended(true));
  }

  end(): void {
    this.#audio.pause();
    this.#audio.removeAttribute("src");
    this.#audio.load(); // lets go of the file
  }
}

/** A media element would fall silent for a tenth of a second each time a loop begins again. */
class Loaded implements Sound {
  readonly #file: string | AudioBuffer;
  readonly #loop: boolean;
  readonly #ended: (isBroken: boolean) => void;
  readonly #context = new AudioContext({ sampleRate: RATE });
  #from: number;
  #startedAt: number | undefined;
  duration: number | undefined;

  constructor(file: string | AudioBuffer, loop: boolean, from: number, ended: (isBroken: boolean) => void) {
    this.#file = file;
    this.#loop = loop;
    this.#from = from;
    this.#ended = ended;
  }

  get position(): number {
    if (this.#startedAt === undefined || !this.duration) return this.#from;
    const position = this.#from + this.#context.currentTime - this.#startedAt;
    return this.#loop ? position % this.duration : Math.min(position, this.duration);
  }

  async start(): Promise<void> {
    const buffer = typeof this.#file === "string" ? await loadSound(this.#file) : this.#file;
    const source = new AudioBufferSourceNode(this.#context, { buffer, loop: this.#loop });
    source.addEventListener("ended", () => this.#ended(false));
    source.connect(this.#context.destination);
    this.duration = buffer.duration;
    this.#from = Math.max(0, Math.min(this.#from, buffer.duration - 0.05)); // it may be shorter than the last one
    source.start(0, this.#from);
    this.#startedAt = this.#context.currentTime;
  }

  end(): void {
    this.#context.close().catch(() => {});
  }
}
