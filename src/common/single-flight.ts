/** Callers who want the same thing share one run of `start` until it settles. */
export function singleFlight<T>(start: () => Promise<T>): () => Promise<T> {
  let flight: Promise<T> | undefined;
  return () =>
    (flight ??= start().finally(() => {
      flight = undefined;
    }));
}

/** The same with one flight for each key: an account, a file. */
export class Flights<Key, T> {
  readonly #flights = new Map<Key, Promise<T>>();

  share(key: Key, start: () => Promise<T>): Promise<T> {
    const pending = this.#flights.get(key);
    if (pending) return pending;
    const flight = start().finally(() => this.#flights.delete(key));
    this.#flights.set(key, flight);
    return flight;
  }
}
