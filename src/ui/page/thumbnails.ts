/**
 * Canvases for the pictures of a list, each drawn once for each state of its document, when it first comes into view. A
 * list that is filtered anew gets them back as they are.
 */
export class Thumbnails<Document extends object> {
  readonly #draw: (canvas: HTMLCanvasElement, document: Document) => void;
  readonly #mark: (canvas: HTMLCanvasElement, document: Document) => void;
  readonly #canvases = new WeakMap<Document, HTMLCanvasElement>();
  readonly #waiting = new WeakMap<Element, Document>();
  readonly #watch = new IntersectionObserver((entries) => this.#drawVisible(entries), {
    rootMargin: "300px",
  });

  /** `mark` gives a new canvas its attributes. */
  constructor(
    draw: (canvas: HTMLCanvasElement, document: Document) => void,
    mark: (canvas: HTMLCanvasElement, document: Document) => void = () => {},
  ) {
    this.#draw = draw;
    this.#mark = mark;
  }

  of(document: Document): HTMLCanvasElement {
    const known = this.#canvases.get(document);
    if (known) return known;
    const canvas = window.document.createElement("canvas");
    this.#mark(canvas, document);
    this.#canvases.set(document, canvas);
    this.#waiting.set(canvas, document);
    this.#watch.observe(canvas);
    return canvas;
  }

  #drawVisible(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const document = this.#waiting.get(target);
      if (!isIntersecting || !document) continue;
      this.#waiting.delete(target);
      this.#watch.unobserve(target);
      this.#draw(target as HTMLCanvasElement, document);
    }
  }
}
