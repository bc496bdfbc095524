/** Tells listeners what happens. One that fails is reported and doesn't keep the others from hearing of it. */
export class Emitter<Happenings> {
  readonly #listeners = new Map<keyof Happenings, Set<(detail: never) => void>>();

  on<Name extends keyof Happenings>(name: Name, listener: (detail: Happenings[Name]) => void): () => void {
    const listeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, listeners);
    const own = (detail: Happenings[Name]) => listener(detail); // the same function may listen twice
    listeners.add(own);
    return () => void listeners.delete(own);
  }

  emit<Name extends keyof Happenings>(name: Name, detail: Happenings[Name]): void {
    for (const listener of this.#listeners.get(name) ?? []) {
      try {
        (listener as (detail: Happenings[Name]) => void)(detail);
      } catch (error) {
        console.error(`${String(name)}:`, error);
      }
    }
  }
}
