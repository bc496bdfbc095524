import { AsyncLocalStorage } from "node:async_hooks";
import { KeyLock } from "../../common/key-lock.ts";

interface Holding<Key> {
  /** Keeps apart what is done side by side inside the work that holds the key. */
  readonly inner: KeyLock<Key>;
  isOver: boolean;
}

/** A lock whose holder may ask for the same key again, through whatever it calls. */
export class ReentrantLock<Key> {
  readonly #outer = new KeyLock<Key>();
  readonly #held = new AsyncLocalStorage<ReadonlyMap<Key, Holding<Key>>>();

  run<T>(key: Key, work: () => Promise<T>): Promise<T> {
    const held = this.#held.getStore();
    const mine = held?.get(key);
    // What the holder has left running in the background has no more right than others.
    const lock = mine && !mine.isOver ? mine.inner : this.#outer;
    return lock.run(key, async () => {
      const holding: Holding<Key> = { inner: new KeyLock(), isOver: false };
      try {
        return await this.#held.run(new Map([...(held ?? []), [key, holding]]), work);
      } finally {
        holding.isOver = true;
      }
    });
  }
}
