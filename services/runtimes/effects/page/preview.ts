import { createBloomPass, createPartBloomPass } from "../../../../src/common/stage/bloom.ts";
import { clearSurface, createSurface } from "../../../../src/common/stage/surface.ts";
import {
  effectFilter,
  normalizeParameters,
  paintEffect,
  type EffectParameters,
  type LoadedEffect,
} from "./effect-parameters.mjs";

const loads = new Map<string, Promise<LoadedEffect>>();

/** An effect with its atlases, read once for each address and revision. */
export function loadEffect(base: string, revision: string): Promise<LoadedEffect> {
  const key = `${base} ${revision}`;
  const known = loads.get(key);
  if (known) return known;
  const load = read(base, revision);
  loads.set(key, load);
  load.catch(() => loads.delete(key)); // the next one tries again
  return load;
}

async function read(base: string, revision: string): Promise<LoadedEffect> {
  const address = (name: string) => `${base}/${encodeURI(name)}?r=${encodeURIComponent(revision)}`;
  const response = await fetch(address("effect.manifest.json"));
  if (!response.ok) throw new Error("特效读取失败");
  const effect = (await response.json()) as LoadedEffect; // the workshop's own document
  const layers = await Promise.all(
    effect.layers.map(async (layer) => ({
      ...layer,
      images: await Promise.all(
        layer.atlases.map(async ({ path }) => {
          const picture = await fetch(address(path));
          return createImageBitmap(await picture.blob());
        }),
      ),
    })),
  );
  return { ...effect, layers };
}

const paintBloom = createBloomPass();
const paintPartBloom = createPartBloomPass();

/** Plays an effect on a canvas until it is told to stop. */
export class EffectPlayer {
  readonly canvas: HTMLCanvasElement;
  readonly #surface = createSurface(1, 1);
  #effect: LoadedEffect | undefined;
  #parameters: EffectParameters = normalizeParameters();
  #frame = 0;
  /** The moment that the canvas shows, in seconds. */
  #at = 0;
  /** Told the share of the effect that has played. */
  onProgress: (share: number) => void = () => undefined;

  constructor(canvas: HTMLCanvasElement) {
    this.canvas = canvas;
  }

  get playing(): boolean {
    return this.#frame !== 0;
  }

  show(effect: LoadedEffect, parameters: unknown): void {
    this.#effect = effect;
    this.#parameters = normalizeParameters(parameters);
    if (!this.playing) this.#draw(this.#at);
  }

  /** Goes on from the moment that is shown. */
  play(): void {
    this.stop();
    const began = performance.now() - this.#at * 1000;
    const next = (now: number) => {
      const long = this.duration;
      const rest = this.#effect?.loop ? 0 : 0.25; // between two rounds of what ends by itself
      const seconds = ((now - began) / 1000) % (long + rest);
      this.#draw(seconds);
      this.onProgress(Math.min(1, seconds / long));
      this.#frame = requestAnimationFrame(next);
    };
    this.#frame = requestAnimationFrame(next);
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }

  seek(share: number): void {
    this.stop();
    this.#draw(share * this.duration);
  }

  /** How many seconds the effect takes as it is tuned. */
  get duration(): number {
    return (this.#effect?.duration ?? 1) / this.#parameters.speed;
  }

  #draw(seconds: number): void {
    const context = this.canvas.getContext("2d");
    const effect = this.#effect;
    if (!context || !effect) return;
    this.#at = seconds;
    const { width, height } = this.canvas;
    const [across, down] = effect.canvas ?? [600, 600];
    const zoom = Math.min(width / across, height / down);
    const parameters = this.#parameters;
    clearSurface(this.#surface, width, height);
    paintEffect(
      this.#surface,
      effect,
      seconds * parameters.speed,
      parameters,
      width,
      height,
      { x: 0, y: 0, zoom },
      { paintPartBloom },
    );
    const filter = effectFilter(parameters);
    const drawn = this.#surface.canvas as OffscreenCanvas; // that is what createSurface makes
    context.clearRect(0, 0, width, height);
    context.filter = filter;
    context.drawImage(drawn, 0, 0);
    context.filter = "none";
    paintBloom(context, drawn, parameters.bloom, filter);
  }
}
