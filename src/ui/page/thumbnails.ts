/**
 * Canvases for the pictures of a list, each drawn once for each state of its document, when it first comes into view. A
 * list that is filtered anew gets them back as they are.
 */
export class Thumbnails<Shown extends object> {
  readonly #draw: (canvas: HTMLCanvasElement, shown: Shown) => void;
  readonly #mark: (canvas: HTMLCanvasElement, shown: Shown) => void;
  readonly #canvases = new WeakMap<Shown, HTMLCanvasElement>();
  readonly #waiting = new WeakMap<Element, Shown>();
  readonly #watch = new IntersectionObserver((entries) => this.#drawVisible(entries), {
    rootMargin: "300px",
  });

  /** `mark` gives a new canvas its attributes. */
  constructor(
    draw: (canvas: HTMLCanvasElement, shown: Shown) => void,
    mark: (canvas: HTMLCanvasElement, shown: Shown) => void = () => {},
  ) {
    this.#draw = draw;
    this.#mark = mark;
  }

  of(shown: Shown): HTMLCanvasElement {
    const known = this.#canvases.get(shown);
    if (known) return known;
    const canvas = document.createElement("canvas");
    this.#mark(canvas, shown);
    this.#canvases.set(shown, canvas);
    this.#waiting.set(canvas, shown);
    this.#watch.observe(canvas);
    return canvas;
  }

  #drawVisible(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const shown = this.#waiting.get(target);
      if (!isIntersecting || !shown) continue;
      this.#waiting.delete(target);
      this.#watch.unobserve(target);
      this.#draw(target as HTMLCanvasElement, shown);
    }
  }
}
