// The pages of effect atlases: fetched and decoded in order of need, and let go again when they hold too much memory.
import { background } from "../../common/background.ts";
import type { EffectLayer } from "../../sources/contract.ts";
import type { ReadAtlas } from "./atlas-reader.ts";
import { paintEffect } from "./effect-parameters.mjs";

const decodesAtOnce = 3;
const budget = 192 * 1024 * 1024;
/** A page asked for this recently, in milliseconds, is on screen or about to be: it stays whatever it costs. */
const youngest = 1400;

type Slot = ImageBitmap | false;

/** A layer with its pages as the effect painter reads them: false after a failure, absent until decoded. */
export interface StageLayer extends EffectLayer {
  images?: Record<number, Slot>;
  pending?: Record<number, Promise<void>>;
}

export interface Texture {
  /** Where the picture is shown: layers and their page numbers. */
  readonly links: Map<StageLayer, Set<number>>;
  readonly ready: Promise<ImageBitmap | undefined>;
  touched: number;
  image?: ImageBitmap;
  failed?: true;
}

/** An effect's textures by file, and the scale at which each may be decoded. */
export interface TextureOwner {
  readonly id: string;
  readonly images: Map<string, Texture>;
  previewScales?: ReadonlyMap<string, number>;
}

interface Decode {
  readonly owner: TextureOwner;
  readonly file: string;
  run(): Promise<void>;
}

const bytesOf = (image: ImageBitmap | undefined) => (image ? image.width * image.height * 4 : 0);

export class Textures {
  readonly #read: ReadAtlas;
  readonly #notice: (text: string, isError?: boolean) => void;
  readonly #redraw: () => void;
  #queue: Decode[] = [];
  #running = 0;
  #textureBytes = 0;
  /** Decoded textures, so that the least recently used can be found. */
  readonly #held = new Map<Texture, { owner: TextureOwner; file: string }>();

  constructor(read: ReadAtlas, notice: (text: string, isError?: boolean) => void, redraw: () => void) {
    this.#read = read;
    this.#notice = notice;
    this.#redraw = redraw;
  }

  /** Asks for one page of a layer. The layer's slot is filled once the page has arrived or failed. */
  async queueTexture(owner: TextureOwner, layer: StageLayer, page: number, priority = false): Promise<void> {
    const file = layer.atlases[page]?.path;
    if (file === undefined) return;
    const texture = owner.images.get(file) ?? this.#add(owner, file, priority);
    if (priority) this.#hurry(owner, file);
    texture.touched = performance.now();
    const pages = texture.links.get(layer) ?? new Set();
    texture.links.set(layer, pages.add(page));
    const slots = (layer.images ??= {});
    if (slots[page] !== undefined) return;
    const pending = (layer.pending ??= {});
    await (pending[page] ??= texture.ready.then((image) => {
      slots[page] = image ?? false;
      delete pending[page];
      this.#redraw();
    }));
  }

  /** Forgets the pages that could not be read, so that they are tried again. */
  retry(owner: TextureOwner): void {
    for (const [file, texture] of owner.images)
      if (texture.failed) {
        owner.images.delete(file);
        emptySlots(texture, false);
      }
  }

  #add(owner: TextureOwner, file: string, priority: boolean): Texture {
    let resolve = (_image: ImageBitmap | undefined) => {};
    const ready = new Promise<ImageBitmap | undefined>((done) => (resolve = done));
    const texture: Texture = { links: new Map(), ready, touched: performance.now() };
    owner.images.set(file, texture);
    const run = async () => {
      try {
        const answer = await this.#read(owner.id, file, owner.previewScales?.get(file) ?? 1);
        const { image, ratio } = "image" in answer ? answer : { image: answer };
        if (ratio) paintEffect.actionAtlasRatios?.set(image, ratio);
        texture.image = image;
        texture.touched = performance.now();
        this.#textureBytes += bytesOf(image);
        this.#held.set(texture, { owner, file });
        resolve(image);
        this.#keepBudget();
      } catch {
        texture.failed = true;
        this.#notice(`图集载入失败：${file}`, true);
        resolve(undefined);
      }
    };
    if (priority) this.#queue.unshift({ owner, file, run });
    else this.#queue.push({ owner, file, run });
    this.#pump();
    return texture;
  }

  #hurry(owner: TextureOwner, file: string): void {
    const at = this.#queue.findIndex((decode) => decode.owner === owner && decode.file === file);
    if (at > 0) this.#queue.unshift(...this.#queue.splice(at, 1));
  }

  #pump(): void {
    while (this.#running < decodesAtOnce) {
      const next = this.#queue.shift();
      if (!next) return;
      this.#running++;
      const ended = next.run().finally(() => {
        this.#running--;
        this.#pump();
      });
      background("decode an atlas page", ended);
    }
  }

  #keepBudget(): void {
    if (this.#textureBytes <= budget) return;
    const old = performance.now() - youngest;
    const byAge = [...this.#held].filter(([texture]) => texture.touched < old);
    for (const [texture, { owner, file }] of byAge.sort(([a], [b]) => a.touched - b.touched)) {
      if (this.#textureBytes <= budget) return;
      this.#held.delete(texture);
      owner.images.delete(file);
      this.#textureBytes -= bytesOf(texture.image);
      if (texture.image) emptySlots(texture, texture.image);
      texture.image?.close();
    }
  }
}

function emptySlots(texture: Texture, value: Slot): void {
  for (const [layer, pages] of texture.links)
    for (const page of pages) if (layer.images?.[page] === value) delete layer.images[page];
}
