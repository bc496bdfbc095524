import type { EffectSummary } from "../contract.ts";
import { background } from "../../common/background.ts";
import { isSample } from "../model/action-model.served.ts";
import { generateGif } from "./effect-gif.ts";
import { PreviewCache } from "../../common/page/preview-cache.ts";

const cache = new PreviewCache(36, 24 * 1024 * 1024);
const loadsAtOnce = 2;
const unavailable = "预览暂不可用";

interface Card {
  readonly element: HTMLElement;
  readonly effect: EffectSummary;
  readonly key: string;
  visible: boolean;
  /** The address of the shown picture. */
  address?: string | undefined;
  loading?: AbortController | undefined;
  failed?: boolean;
}

/** A stored animation or poster from the host; without one it is drawn here. */
async function loadPreview(effect: EffectSummary, signal: AbortSignal): Promise<Blob> {
  if (isSample(effect.id)) return generateGif(effect, signal);
  const ask = async (kind: string) => {
    const answer = await fetch(`/api/effects/${kind}/${effect.id}`, { signal });
    return answer.status === 200 ? answer.blob() : undefined;
  };
  const gif = await ask("gif").catch(() => undefined);
  signal.throwIfAborted();
  if (gif?.type === "image/gif") return gif;
  if (effect.runtimeType !== "realtime-shader-v1") return generateGif(effect, signal);
  const poster = await ask("poster");
  if (!poster?.type.startsWith("image/")) throw new Error(unavailable);
  return poster;
}

/** Gives the effect cards of a list their moving pictures, as they come into view. */
export class EffectCards {
  readonly #cards = new Map<Element, Card>();
  readonly #watch: IntersectionObserver;
  #running = 0;

  constructor(root: HTMLElement) {
    const onChange = (entries: IntersectionObserverEntry[]) => {
      for (const { target, isIntersecting } of entries) {
        const card = this.#cards.get(target);
        if (!card) continue;
        card.visible = isIntersecting;
        if (!isIntersecting) stop(card);
      }
      this.#schedule();
    };
    this.#watch = new IntersectionObserver(onChange, { root });
  }

  observe(element: HTMLElement, effect: EffectSummary): void {
    const old = this.#cards.get(element);
    if (old) stop(old);
    const key = `${effect.id}|${effect.previewRevision ?? effect.duration}|${effect.name}`;
    const card: Card = { element, effect, key, visible: false };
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

  #schedule(): void {
    for (const card of this.#cards.values()) {
      if (!card.visible || card.address || card.loading || card.failed) continue;
      const known = cache.get(card.key);
      if (known) show(card, known);
      else if (this.#running < loadsAtOnce) background("preview an effect", this.#load(card));
      else return;
    }
  }

  async #load(card: Card): Promise<void> {
    const loading = new AbortController();
    card.loading = loading;
    card.element.textContent = "正在载入预览…";
    this.#running++;
    try {
      const image = await loadPreview(card.effect, loading.signal);
      loading.signal.throwIfAborted();
      cache.store(card.key, image);
      show(card, image);
    } catch {
      if (!loading.signal.aborted) fail(card);
    } finally {
      this.#running--;
      if (card.loading === loading) card.loading = undefined;
      this.#schedule();
    }
  }
}

function stop(card: Card): void {
  card.loading?.abort();
  card.loading = undefined;
  if (!card.address) return;
  URL.revokeObjectURL(card.address);
  card.address = undefined;
  card.element.replaceChildren();
}

function fail(card: Card): void {
  card.failed = true;
  card.element.textContent = unavailable;
}

function show(card: Card, image: Blob): void {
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
