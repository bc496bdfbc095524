import { background } from "../background.ts";
import { PreviewCache } from "./preview-cache.ts";

const cache = new PreviewCache(36, 24 * 1024 * 1024);
const loadsAtOnce = 2;

/** What a card says that has no picture. */
export const UNAVAILABLE = "预览暂不可用";

/** An effect as a workshop lists it. */
export interface ListedEffect {
  readonly id: string;
  readonly name: string;
  readonly duration?: number | undefined;
  /** Another one stands for another picture. */
  readonly previewRevision?: number | string | undefined;
}

interface Card<Effect> {
  readonly element: HTMLElement;
  readonly effect: Effect;
  readonly key: string;
  visible: boolean;
  /** The address of the shown picture. */
  address?: string | undefined;
  loading?: AbortController | undefined;
  failed?: boolean;
}

/** Gives the effect cards of a list their moving pictures, as they come into view. Where a picture comes from is the
 * workshop's affair. */
export class PreviewCards<Effect extends ListedEffect> {
  readonly #cards = new Map<Element, Card<Effect>>();
  readonly #watch: IntersectionObserver;
  readonly #loadPreview: (effect: Effect, signal: AbortSignal) => Promise<Blob>;
  #running = 0;

  constructor(root: HTMLElement, loadPreview: (effect: Effect, signal: AbortSignal) => Promise<Blob>) {
    this.#loadPreview = loadPreview;
    const onChange = (entries: IntersectionObserverEntry[]) => {
      for (const { target, isIntersecting } of entries) {
        const card = this.#cards.get(target);
        if (!card) continue;
        card.visible = isIntersecting;
        if (!isIntersecting) stop(card);
      }
      this.#pump();
    };
    this.#watch = new IntersectionObserver(onChange, { root });
  }

  observe(element: HTMLElement, effect: Effect): void {
    const old = this.#cards.get(element);
    if (old) {
      stop(old);
      this.#watch.unobserve(element); // or nobody would tell whether it is in view
    }
    const key = `${effect.id}|${effect.previewRevision ?? effect.duration ?? 0}|${effect.name}`;
    const card: Card<Effect> = { element, effect, key, visible: false };
    this.#cards.set(element, card);
    const known = cache.get(key);
    if (known) show(card, known);
    this.#watch.observe(element);
  }

  clear(): void {
    this.#watch.disconnect();
    for (const card of this.#cards.values()) stop(card);
    this.#cards.clear();
  }

  #pump(): void {
    for (const card of this.#cards.values()) {
      if (!card.visible || card.address || card.loading || card.failed) continue;
      const known = cache.get(card.key);
      if (known) show(card, known);
      else if (this.#running < loadsAtOnce) background("preview an effect", this.#load(card));
      else return;
    }
  }

  async #load(card: Card<Effect>): Promise<void> {
    const loading = new AbortController();
    card.loading = loading;
    card.element.textContent = "正在载入预览…";
    this.#running++;
    try {
      const image = await this.#loadPreview(card.effect, loading.signal);
      loading.signal.throwIfAborted();
      cache.store(card.key, image);
      show(card, image);
    } catch {
      if (!loading.signal.aborted) fail(card);
    } finally {
      this.#running--;
      if (card.loading === loading) card.loading = undefined;
      this.#pump();
    }
  }
}

function stop(card: Card<unknown>): void {
  card.loading?.abort();
  card.loading = undefined;
  if (!card.address) return;
  URL.revokeObjectURL(card.address);
  card.address = undefined;
  card.element.replaceChildren();
}

function fail(card: Card<unknown>): void {
  card.failed = true;
  card.element.textContent = UNAVAILABLE;
}

function show(card: Card<unknown>, image: Blob): void {
  const picture = new Image();
  picture.alt = "";
  const address = URL.createObjectURL(image);
  card.address = address;
  picture.onerror = () => {
    if (card.address !== address) return;
    stop(card);
    fail(card);
  };
  picture.src = address;
  card.element.replaceChildren(picture);
}
