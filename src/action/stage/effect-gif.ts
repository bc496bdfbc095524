// Draws an effect as a small animation, for effects whose workshop has not left one.
import { createBloomPass, createPartBloomPass } from "../../common/stage/action-effect-bloom.served.ts";
import { clearSurface, createSurface } from "../../common/stage/surface.ts";
import type { AtlasEffectPacket } from "../../sources/contract.ts";
import type { EffectSummary } from "../contract.ts";
import { isSample, layerAt, type LayerSample } from "../model/action-model.served.ts";
import { demoEffect } from "./action-stage.served.ts";
import { assetAddress } from "./atlas-reader.ts";
import { cardTiming } from "./card-timing.ts";
import { around, effectCorners, effectMatrix } from "./effect-corners.ts";
import {
  effectFilter,
  normalizeParameters,
  paintEffect,
  type EffectParameters,
} from "./effect-parameters.mjs";
import type { StageLayer } from "./textures.ts";

const width = 216;
const height = 144;

interface Sample extends LayerSample {
  readonly layer: StageLayer;
}

/**
 * Layers without a sample at this time drop out. The others keep their layer beside the sample, so
 * that `Pages` can put images on it.
 */
const samplesAt = (layers: readonly StageLayer[], time: number): Sample[] =>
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
  layers: readonly StageLayer[],
  times: readonly number[],
  parameters: EffectParameters,
): View {
  const base = effectMatrix(parameters);
  const box = around(times.flatMap((time) => effectCorners(layers, time, parameters, base)));
  // Nothing is drawn at any of the moments, so there is nothing to fit.
  if (!box) return { x: 0, y: 0, zoom: 1 };
  // The tighter side decides, and a box without width or height counts as 1 to avoid dividing by
  // zero. A box from -100 to 300 across and 100 high gives min(190.08 / 400, 125.28 / 100) =
  // 0.4752; x is then -(200 * 0.4752) / 2 = -47.52, which brings its middle to the centre.
  const zoom = Math.min((width * 0.88) / Math.max(1, box.width), (height * 0.87) / Math.max(1, box.height));
  return { x: (-(box.left + box.right) * zoom) / 2, y: (-(box.top + box.bottom) * zoom) / 2, zoom };
}

async function fetchPacket(id: string, signal: AbortSignal): Promise<AtlasEffectPacket> {
  const answer = await fetch(`/api/assets/${id}`, { signal });
  if (!answer.ok) throw new Error("特效数据不可用");
  const packet = (await answer.json()) as AtlasEffectPacket; // checked by the host
  // Fails before a worker or a surface has been made for it.
  if (!packet.layers?.length) throw new Error("没有可预览的图层");
  return packet;
}

/** The pages that the current frame shows; the others are let go at once. */
class Pages {
  readonly #id: string;
  readonly #images = new Map<string, ImageBitmap>();

  constructor(id: string) {
    this.#id = id;
  }

  /**
   * Closes what this frame no longer needs before it loads what is new, so that bitmaps do not
   * pile up over the frames. Samples that share a file share its bitmap.
   */
  async show(layers: readonly StageLayer[], samples: readonly Sample[], signal: AbortSignal): Promise<void> {
    const fileOf = ({ layer, entry }: Sample) => layer.atlases[entry.page]?.path ?? "";
    const needed = new Set(samples.map(fileOf));
    for (const [file, image] of this.#images)
      if (!needed.has(file)) {
        this.#images.delete(file);
        image.close();
      }
    // Layers may still point at bitmaps closed just now, and a closed bitmap cannot be drawn. All
    // start empty and get back what this frame shows.
    for (const layer of layers) layer.images = {};
    for (const sample of samples) {
      const file = fileOf(sample);
      const image = this.#images.get(file) ?? (await this.#load(file, signal));
      sample.layer.images = { ...sample.layer.images, [sample.entry.page]: image };
    }
  }

  async #load(file: string, signal: AbortSignal): Promise<ImageBitmap> {
    const answer = await fetch(assetAddress(this.#id, file), { signal });
    if (!answer.ok) throw new Error("特效图集不可用");
    const image = await createImageBitmap(await answer.blob());
    // Kept before the abort check, so that `close` also reaches a bitmap that arrived too late.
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
    // A signal that has already fired sends no further abort event, so the promise would wait for
    // the encoder.
    if (signal.aborted) return fail(signal.reason as Error);
    const listeners = new AbortController();
    const settle = (answer: GifAnswer | Error) => {
      // Takes off all three listeners at once, whichever came first. Otherwise they would also
      // hear the answer to the next request on the same worker.
      listeners.abort();
      if (answer instanceof Error) fail(answer);
      else if (answer.type === "error") fail(new Error(answer.message));
      else done(answer);
    };
    const listen = { signal: listeners.signal };
    worker.addEventListener("message", ({ data }: MessageEvent<GifAnswer>) => settle(data), listen);
    worker.addEventListener("error", ({ message }) => settle(new Error(message || "GIF 编码失败")), listen);
    signal.addEventListener("abort", () => settle(signal.reason as Error), listen);
    // Buffers in `transfer` move to the worker and can no longer be read on this side.
    worker.postMessage(request, transfer);
  });
}

/**
 * Draws the frames one after another, sends their pixels to the worker and finally asks it for the
 * finished file. A sample has no packet: its layers stay empty, its length comes from the summary
 * and `demoEffect` draws it.
 */
export async function generateGif(effect: EffectSummary, signal: AbortSignal): Promise<Blob> {
  const packet = isSample(effect.id) ? undefined : await fetchPacket(effect.id, signal);
  const layers: readonly StageLayer[] = packet?.layers ?? [];
  const parameters = normalizeParameters(packet?.parameters);
  const duration = packet?.duration ?? effect.duration;
  const { times, delay } = cardTiming(duration, parameters.speed);
  const view = fittedView(layers, times, parameters);

  const art = createSurface(width, height);
  const output = createSurface(width, height, true);
  const paintBloom = createBloomPass();
  const paintPartBloom = createPartBloomPass();
  const filter = effectFilter(parameters);
  const pages = new Pages(effect.id);
  const worker = new Worker("/action-card-gif-worker.js", { type: "module" });
  try {
    for (const time of times) {
      signal.throwIfAborted();
      clearSurface(art);
      if (packet) {
        await pages.show(layers, samplesAt(layers, time), signal);
        paintEffect(art, packet, time, parameters, width, height, view, { paintPartBloom });
      } else {
        art.save();
        art.translate(width / 2, height / 2);
        demoEffect(art, effect.id, time / duration, 0.66);
        art.restore();
      }
      // The filter of the previous frame is still set. It has to go before the background is
      // filled, or it would change that colour too.
      output.filter = "none";
      output.fillStyle = "#151b18";
      output.fillRect(0, 0, width, height);
      output.filter = filter;
      output.drawImage(art.canvas, 0, 0);
      if (packet) paintBloom(output, art.canvas, parameters.bloom, filter);
      const { buffer } = output.getImageData(0, 0, width, height).data;
      // `getImageData` made this buffer for this frame alone, so it can be given away. Waiting for
      // the answer keeps the frames in order and one request under way.
      await encode(worker, { type: "frame", width, height, delay, pixels: buffer }, signal, [buffer]);
    }
    const { bytes } = await encode(worker, { type: "finish" }, signal);
    if (!bytes) throw new Error("GIF 编码失败");
    return new Blob([bytes], { type: "image/gif" });
  } finally {
    // Runs after success, failure and abort alike, so neither the worker nor the last bitmaps stay
    // behind.
    worker.terminate();
    pages.close();
  }
}
