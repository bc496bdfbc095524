// Draws effects as small animations, for cards of effects whose workshop has left none.
import {
  layerAt,
  type AtlasEffectPacket,
  type EffectLayer,
  type LayerSample,
} from "../model/atlas-effect.ts";
import { createBloomPass, createPartBloomPass } from "./action-effect-bloom.served.ts";
import type { BloomSettings } from "./bloom.ts";
import { cardTiming } from "./card-timing.ts";
import {
  around,
  effectCorners,
  effectMatrix,
  type EffectModule,
  type EffectParameters,
} from "./effect-corners.ts";
import { clearSurface, createSurface, type Painting } from "./surface.ts";

export const CARD = { width: 216, height: 144 } as const;
const { width, height } = CARD;

/** Something that can be drawn at any moment of its own clock. */
export interface CardArt {
  /** Seconds. */
  readonly duration: number;
  readonly speed: number;
  /** A canvas filter for all of it. */
  readonly filter: string;
  readonly bloom?: BloomSettings | undefined;
  readonly paint: (art: Painting, seconds: number) => void | Promise<void>;
}

/** Encodes it as an animation on a card's ground. */
export async function generateGif(
  { duration, speed, filter, bloom, paint }: CardArt,
  signal: AbortSignal,
): Promise<Blob> {
  const { times, delay } = cardTiming(duration, speed);
  const art = createSurface(width, height);
  const output = createSurface(width, height, true);
  const paintBloom = createBloomPass();
  const worker = new Worker("/action-card-gif-worker.js", { type: "module" });
  try {
    for (const time of times) {
      signal.throwIfAborted();
      clearSurface(art);
      await paint(art, time);
      output.filter = "none";
      output.fillStyle = "#151b18";
      output.fillRect(0, 0, width, height);
      output.filter = filter;
      output.drawImage(art.canvas, 0, 0);
      paintBloom(output, art.canvas, bloom, filter);
      const { buffer } = output.getImageData(0, 0, width, height).data;
      await encode(worker, { type: "frame", width, height, delay, pixels: buffer }, signal, [buffer]);
    }
    const { bytes } = await encode(worker, { type: "finish" }, signal);
    if (!bytes) throw new Error("GIF 编码失败");
    return new Blob([bytes], { type: "image/gif" });
  } finally {
    worker.terminate();
  }
}

/** Draws an atlas effect whole, as large as the card allows. `addressOf` says where an atlas of it lies. */
export async function effectGif(
  runtime: EffectModule,
  packet: AtlasEffectPacket,
  addressOf: (file: string) => string,
  signal: AbortSignal,
): Promise<Blob> {
  if (!packet.layers?.length) throw new Error("没有可预览的图层");
  const layers: readonly PaintedLayer[] = packet.layers;
  const parameters = runtime.normalizeParameters(packet.parameters);
  const { duration } = packet;
  const { speed, bloom } = parameters;
  const view = fittedView(runtime, layers, cardTiming(duration, speed).times, parameters);
  const paintPartBloom = createPartBloomPass();
  const pages = new Pages(addressOf);
  const paint = async (art: Painting, time: number) => {
    await pages.show(layers, samplesAt(layers, time), signal);
    runtime.paintEffect(art, packet, time, parameters, width, height, view, { paintPartBloom });
  };
  try {
    const filter = runtime.effectFilter(parameters);
    return await generateGif({ duration, speed, filter, bloom, paint }, signal);
  } finally {
    pages.close();
  }
}

/** A layer with its atlas pages as the effect painter reads them. */
interface PaintedLayer extends EffectLayer {
  images?: Record<number, ImageBitmap>;
}

interface Sample extends LayerSample {
  readonly layer: PaintedLayer;
}

const samplesAt = (layers: readonly PaintedLayer[], time: number): Sample[] =>
  layers.flatMap((layer) => {
    const sample = layerAt(layer, time);
    return sample ? [{ ...sample, layer }] : [];
  });

interface View {
  readonly x: number;
  readonly y: number;
  readonly zoom: number;
}

/** The view that shows all that an effect draws at these moments, with some air around it. */
function fittedView(
  runtime: EffectModule,
  layers: readonly PaintedLayer[],
  times: readonly number[],
  parameters: EffectParameters,
): View {
  const base = effectMatrix(runtime, parameters);
  const box = around(times.flatMap((time) => effectCorners(runtime, layers, time, parameters, base)));
  if (!box) return { x: 0, y: 0, zoom: 1 };
  const zoom = Math.min((width * 0.88) / Math.max(1, box.width), (height * 0.87) / Math.max(1, box.height));
  return { x: (-(box.left + box.right) * zoom) / 2, y: (-(box.top + box.bottom) * zoom) / 2, zoom };
}

/** The pages that the current frame shows; the others are let go at once. */
class Pages {
  readonly #addressOf: (file: string) => string;
  readonly #images = new Map<string, ImageBitmap>();

  constructor(addressOf: (file: string) => string) {
    this.#addressOf = addressOf;
  }

  async show(
    layers: readonly PaintedLayer[],
    samples: readonly Sample[],
    signal: AbortSignal,
  ): Promise<void> {
    const fileOf = ({ layer, entry }: Sample) => layer.atlases[entry.page]?.path ?? "";
    const needed = new Set(samples.map(fileOf));
    for (const [file, image] of this.#images)
      if (!needed.has(file)) {
        this.#images.delete(file);
        image.close();
      }
    for (const layer of layers) layer.images = {};
    for (const sample of samples) {
      const file = fileOf(sample);
      const image = this.#images.get(file) ?? (await this.#load(file, signal));
      sample.layer.images = { ...sample.layer.images, [sample.entry.page]: image };
    }
  }

  async #load(file: string, signal: AbortSignal): Promise<ImageBitmap> {
    const answer = await fetch(this.#addressOf(file), { signal });
    if (!answer.ok) throw new Error("特效图集不可用");
    const image = await createImageBitmap(await answer.blob());
    this.#images.set(file, image);
    signal.throwIfAborted();
    return image;
  }

  close(): void {
    for (const image of this.#images.values()) image.close();
  }
}

/** Asks the encoder and waits for its answer; it takes one request at a time. */
function encode(
  worker: Worker,
  request: GifRequest,
  signal: AbortSignal,
  transfer: Transferable[] = [],
): Promise<GifAnswer> {
  return new Promise((done, fail) => {
    if (signal.aborted) return fail(signal.reason as Error);
    const listeners = new AbortController();
    const settle = (answer: GifAnswer | Error) => {
      listeners.abort();
      if (answer instanceof Error) fail(answer);
      else if (answer.type === "error") fail(new Error(answer.message));
      else done(answer);
    };
    const listen = { signal: listeners.signal };
    worker.addEventListener("message", ({ data }: MessageEvent<GifAnswer>) => settle(data), listen);
    worker.addEventListener("error", ({ message }) => settle(new Error(message || "GIF 编码失败")), listen);
    signal.addEventListener("abort", () => settle(signal.reason as Error), listen);
    worker.postMessage(request, transfer);
  });
}
