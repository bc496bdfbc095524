/** Scrolls an area while a drag holds the pointer near one of its sides, and tells after every step. */
export class EdgeScroll {
  readonly #area: HTMLElement;
  /** How much of the area's left side is covered. */
  readonly #covered: () => number;
  readonly #scrolled: () => void;
  #pointer = 0;
  #frame = 0;

  constructor(area: HTMLElement, covered: () => number, scrolled: () => void) {
    this.#area = area;
    this.#covered = covered;
    this.#scrolled = scrolled;
  }

  follow(event: PointerEvent): void {
    this.#pointer = event.clientX;
    if (this.#frame === 0) this.#frame = requestAnimationFrame(() => this.#step());
  }

  #step(): void {
    this.#frame = 0;
    const by = edgeStep(this.#area, this.#covered(), this.#pointer, 32, 48);
    if (by === 0) return;
    const before = this.#area.scrollLeft;
    this.#area.scrollLeft += by;
    if (this.#area.scrollLeft !== before) this.#scrolled();
    this.#frame = requestAnimationFrame(() => this.#step());
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }
}

/** How far to scroll for a pointer within `margin` of a side: as far as it has gone into it, `most` at a time. */
export function edgeStep(
  area: HTMLElement,
  covered: number,
  x: number,
  margin: number,
  most: number,
): number {
  const { left, right } = area.getBoundingClientRect();
  const beyondRight = x - (right - margin);
  const beyondLeft = left + covered + margin - x;
  if (beyondRight > 0) return Math.min(most, beyondRight);
  return beyondLeft > 0 ? -Math.min(most, beyondLeft) : 0;
}
