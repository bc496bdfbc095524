import type { ActionAssetSummary, ActionProject } from "../contract.ts";
import { background } from "../../common/background.ts";
import { reasonText } from "../../common/failure-text.ts";
import { fetchFromHost } from "../../common/page/host.ts";
import { clamp } from "../model/action-model.served.ts";
import { soundsBetween, startVoice, voiceOf, type Voice } from "../stage/play-sound.ts";

export interface SoundHost {
  asset(id: string): ActionAssetSummary | undefined;
  /** What the user knows a sound by, also one that is gone. */
  nameOf(id: string): string;
  notice(text: string, isError?: boolean): void;
  /** Whether the timeline's dubbing is silent. */
  isMuted(): boolean;
  /** Told which sound is being tried out, and how far it is, from 0 to 1. */
  onAuditionChange(id: string | undefined, progress: number): void;
}

/** The page's sound: the timeline's dubbing in step with playback, and one sound at a time to try out. */
export class ActionAudioEngine {
  auditionId: string | undefined;
  readonly #host: SoundHost;
  #ctx: AudioContext | undefined;
  /** By address: a changed sound has a new one. */
  readonly #buffers = new Map<string, AudioBuffer>();
  readonly #loading = new Map<string, Promise<AudioBuffer | undefined>>();
  readonly #voices = new Set<AudioBufferSourceNode>();
  /** Counts what stops all sound, so that a sound which arrives late knows that nobody waits for it any more. */
  #run = 0;
  /** The same for auditions. */
  #auditionToken = 0;
  #auditionSource: AudioBufferSourceNode | undefined;

  constructor(host: SoundHost) {
    this.#host = host;
  }

  ensureContext(): AudioContext {
    this.#ctx ??= new AudioContext();
    if (this.#ctx.state === "suspended") background("resume the sound", this.#ctx.resume());
    return this.#ctx;
  }

  audioUrlFor(id: string): string {
    const asset = this.#host.asset(id);
    if (asset && "audioUrl" in asset && asset.audioUrl) return asset.audioUrl;
    if (!id) return "";
    return /^(cc0|usr)-/i.test(id)
      ? `/audio-sample/${encodeURIComponent(id)}`
      : `/audio/${encodeURIComponent(id)}.wav`;
  }

  load(id: string): Promise<AudioBuffer | undefined> {
    const address = this.audioUrlFor(id);
    const known = this.#buffers.get(address);
    if (known || !address) return Promise.resolve(known);
    const pending = this.#loading.get(address);
    if (pending) return pending;
    const load = this.#fetch(id, address).finally(() => this.#loading.delete(address));
    this.#loading.set(address, load);
    return load;
  }

  async #fetch(id: string, address: string): Promise<AudioBuffer | undefined> {
    try {
      const answer = await fetchFromHost(address);
      if (!answer.ok) {
        this.#host.notice(`配音「${this.#host.nameOf(id)}」加载失败 (${answer.status})`, true);
        return undefined;
      }
      const buffer = await this.ensureContext().decodeAudioData(await answer.arrayBuffer());
      this.#buffers.set(address, buffer);
      return buffer;
    } catch (error) {
      this.#host.notice(`配音解码失败：${reasonText(error)}`, true);
      return undefined;
    }
  }

  /** Loads what a project lets hear. */
  preloadProject(project: ActionProject): void {
    for (const id of soundsOf(project)) background("load a sound", this.load(id));
  }

  /** Starts a sound that has been loaded. The rate is held within what still sounds like it. */
  #playBuffer(
    buffer: AudioBuffer,
    voice: Voice,
    onEnded?: () => void,
  ): { source: AudioBufferSourceNode; seconds: number } {
    const speed = clamp(voice.speed || 1, 0.25, 4);
    const started = startVoice(this.ensureContext(), buffer, { ...voice, speed });
    const { source } = started;
    this.#voices.add(source);
    source.onended = () => {
      this.#voices.delete(source);
      onEnded?.();
    };
    return started;
  }

  /** Lets a whole sound be heard, also while the timeline is muted. */
  async audition(id: string, voice: Pick<Voice, "volume" | "pan" | "speed"> = {}): Promise<void> {
    this.stopAll();
    const mine = ++this.#auditionToken;
    const isCurrent = () => mine === this.#auditionToken;
    this.auditionId = id;
    this.#host.onAuditionChange(id, 0);
    const buffer = await this.load(id);
    if (!isCurrent()) return;
    if (!buffer) return this.stopAudition();
    const { source, seconds } = this.#playBuffer(buffer, voice, () => isCurrent() && this.stopAudition());
    this.#auditionSource = source;
    const started = performance.now();
    const report = () => {
      if (!isCurrent()) return;
      const progress = clamp((performance.now() - started) / (Math.max(0.05, seconds) * 1000), 0, 1);
      this.#host.onAuditionChange(id, progress);
      if (progress < 1) requestAnimationFrame(report);
    };
    requestAnimationFrame(report);
  }

  async toggleAudition(id: string, voice?: Pick<Voice, "volume" | "pan" | "speed">): Promise<void> {
    if (id === this.auditionId) this.stopAudition();
    else await this.audition(id, voice);
  }

  stopAudition(): void {
    this.#auditionToken++;
    if (this.auditionId === undefined) return;
    if (this.#auditionSource) this.#end(this.#auditionSource);
    this.#auditionSource = undefined;
    this.auditionId = undefined;
    this.#host.onAuditionChange(undefined, 0);
  }

  stopAll(): void {
    this.#run++;
    this.stopAudition();
    for (const voice of this.#voices) this.#end(voice);
  }

  #end(voice: AudioBufferSourceNode): void {
    voice.onended = null;
    voice.stop();
    voice.disconnect();
    this.#voices.delete(voice);
  }

  /** Starts the dubbing that playback has passed since the frame shown before. */
  triggerBetween(project: ActionProject, previous: number, current: number): void {
    if (this.#host.isMuted()) return;
    const run = this.#run;
    for (const event of soundsBetween(project, previous, current)) {
      const play = async () => {
        const buffer = await this.load(event.asset);
        if (buffer && run === this.#run && !this.#host.isMuted())
          this.#playBuffer(buffer, voiceOf(event, project.fps));
      };
      background("play a sound", play());
    }
  }
}

const soundsOf = (project: ActionProject): Set<string> =>
  new Set(
    project.events.filter((event) => event.type === "audio" && event.asset).map((event) => event.asset),
  );
