import { background } from "../../common/background.ts";
import { clamp } from "../../common/model/numbers.ts";
import { voiceOf } from "../../common/model/ui-voices.ts";
import { Flights } from "../../common/single-flight.ts";
import type { UiSoundBinding } from "../contract.ts";

const CLICK = "builtin-sfx-click-jade";

/** What the sound picker offers. A sound without an address is a built-in voice. */
export interface AuditionedSound {
  readonly id: string;
  readonly url?: string;
  /** In seconds. */
  readonly duration?: number;
}

/** The page's interaction sounds: files, built-in voices, and one sound at a time to try out in the picker. */
export class UiSoundPlayer {
  /** The sound being tried out. */
  auditionId: string | null = null;
  /** Learns which sound is being tried out and how far it is, from 0 to 1; the page sets it. */
  onAuditionChange: ((id: string | null, progress: number) => void) | null = null;
  #ctx: AudioContext | undefined;
  readonly #bufferCache = new Map<string, AudioBuffer>();
  readonly #loading = new Flights<string, AudioBuffer>();
  #auditionSource: AudioBufferSourceNode | undefined;
  /** Counts starts and stops, so that what an earlier audition had begun knows that it is over. */
  #auditionToken = 0;

  /** Null in a page without sound. */
  ensureContext(): AudioContext | null {
    if (!("AudioContext" in globalThis)) return null;
    this.#ctx ??= new AudioContext();
    if (this.#ctx.state === "suspended") background("resume the sound", this.#ctx.resume());
    return this.#ctx;
  }

  /** Resolves once a file has started. */
  async playBinding(binding: Partial<UiSoundBinding> | null | undefined): Promise<void> {
    if (!binding) return;
    const { soundId, url, volume = Number.NaN, pitch = Number.NaN } = binding;
    const loud = Number.isFinite(volume) ? clamp(volume, 0, 1) : 0.72;
    const high = Number.isFinite(pitch) ? clamp(pitch, 0.5, 2) : 1;
    if (url) await this.playUrl(url, loud, high);
    else this.playBuiltin(soundId || CLICK, loud, high);
  }

  /** Plays a file; a click stands in for one that can't be had. */
  async playUrl(url: string, volume: number, pitch: number): Promise<void> {
    const context = this.ensureContext();
    if (!context || !url) return;
    try {
      startFile(context, await this.#load(context, url), volume, pitch);
    } catch (error) {
      console.error("play a sound:", error);
      this.playBuiltin(CLICK, volume * 0.8, pitch);
    }
  }

  /** Has every file fetched anew when it plays next: it may have been edited, under the same address. */
  forgetFiles(): void {
    this.#bufferCache.clear();
  }

  #load(context: AudioContext, url: string): Promise<AudioBuffer> {
    const known = this.#bufferCache.get(url);
    if (known) return Promise.resolve(known);
    return this.#loading.share(url, async () => {
      const answer = await fetch(url);
      if (!answer.ok) throw new Error(`${url} answered ${answer.status}`);
      const buffer = await context.decodeAudioData(await answer.arrayBuffer());
      this.#bufferCache.set(url, buffer);
      return buffer;
    });
  }

  playBuiltin(soundId: string, volume: number, pitch: number): void {
    const context = this.ensureContext();
    if (!context) return;
    const master = new GainNode(context, { gain: Math.max(0.02, volume * 0.35) });
    master.connect(context.destination);
    for (const [delay, length, wave, from, to, peak] of voiceOf(soundId)) {
      const start = context.currentTime + delay;
      const end = start + length;
      const tone = new OscillatorNode(context, { type: wave });
      tone.frequency.setValueAtTime(from * pitch, start);
      if (to !== from) tone.frequency.exponentialRampToValueAtTime(Math.max(40, to * pitch), end);
      const swell = new GainNode(context);
      swell.gain.setValueAtTime(0.0001, start);
      swell.gain.linearRampToValueAtTime(peak, start + Math.min(0.015, length / 4));
      swell.gain.exponentialRampToValueAtTime(0.0001, end);
      tone.connect(swell).connect(master);
      tone.start(start);
      tone.stop(end + 0.02);
    }
  }

  /** Tries a sound out, or ends that. */
  toggleAudition(sound: AuditionedSound): void {
    if (!sound.id) return;
    const wasOn = sound.id === this.auditionId;
    this.stopAudition();
    if (wasOn) return;
    const token = ++this.#auditionToken;
    this.auditionId = sound.id;
    this.onAuditionChange?.(sound.id, 0);
    if (sound.url) {
      background("try out a sound", this.#auditionFile(sound.url, token));
      return;
    }
    this.playBuiltin(sound.id, 0.82, 1);
    const length = this.#followAudition(sound.duration ?? 0.32, token);
    setTimeout(() => token === this.#auditionToken && this.stopAudition(), length + 60);
  }

  async #auditionFile(url: string, token: number): Promise<void> {
    const isOver = () => token !== this.#auditionToken;
    try {
      const context = this.ensureContext();
      if (!context) return this.stopAudition();
      const buffer = await this.#load(context, url);
      if (isOver()) return;
      if (context.state === "suspended") await context.resume().catch(() => {});
      if (isOver()) return;
      const source = startFile(context, buffer, 0.85, 1);
      this.#auditionSource = source;
      source.onended = () => isOver() || this.stopAudition();
      this.#followAudition(buffer.duration, token);
    } catch (error) {
      if (!isOver()) this.stopAudition();
      throw error;
    }
  }

  /** Reports each frame how far the audition is; answers how long it takes, in milliseconds. */
  #followAudition(seconds: number, token: number): number {
    const length = Math.max(120, seconds * 1000);
    const started = performance.now();
    const report = () => {
      if (token !== this.#auditionToken) return;
      const progress = clamp((performance.now() - started) / length, 0, 1);
      this.onAuditionChange?.(this.auditionId, progress);
      if (progress < 1) requestAnimationFrame(report);
    };
    requestAnimationFrame(report);
    return length;
  }

  /** A built-in voice plays out its few tenths of a second. */
  stopAudition(): void {
    this.#auditionToken++;
    if (this.#auditionSource) {
      this.#auditionSource.onended = null;
      this.#auditionSource.stop();
      this.#auditionSource.disconnect();
      this.#auditionSource = undefined;
    }
    if (this.auditionId === null) return;
    this.auditionId = null;
    this.onAuditionChange?.(null, 0);
  }
}

function startFile(
  context: AudioContext,
  buffer: AudioBuffer,
  volume: number,
  pitch: number,
): AudioBufferSourceNode {
  const source = new AudioBufferSourceNode(context, { buffer, playbackRate: pitch });
  source.connect(new GainNode(context, { gain: volume })).connect(context.destination);
  source.start();
  return source;
}
