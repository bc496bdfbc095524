const open = new Set<Lifetime>();

/** Owns what a part of the client has started: its end runs every cleanup, newest first, and aborts the signal. */
export class Lifetime implements Disposable {
  readonly #abort = new AbortController();
  readonly #ends: (() => void)[] = [];
  readonly signal = this.#abort.signal;

  constructor() {
    open.add(this);
  }

  defer(end: () => void): void {
    if (this.signal.aborted) end(); // a late arrival must not outlive its owner
    else this.#ends.push(end);
  }

  [Symbol.dispose](): void {
    open.delete(this);
    this.#abort.abort();
    const errors: unknown[] = [];
    for (const end of this.#ends.splice(0).reverse()) {
      try {
        end();
      } catch (error) {
        errors.push(error);
      }
    }
    if (errors.length > 0) throw new AggregateError(errors, "Cleanup failed");
  }
}

/** How many lifetimes have not ended; tests use it to find what was left running. */
export const openLifetimes = (): number => open.size;
