import type { TaskRecord } from "../contract.ts";

/** A picture's text: loading, not there, or its data address. */
export type Thumb = { readonly at: "loading" | "none" } | { readonly at: "ready"; readonly image: string };

interface Entry {
  /** The task's preview token that the picture was asked for with. */
  token: string;
  thumb: Thumb;
}

/** How many characters of pictures stay beyond those that are on screen. One may have 34 million. */
const KEPT = 48_000_000;

/** The pictures of the queue dialog, so that each is asked for once for every state of its task. */
export class MediaCache {
  readonly #load: (task: TaskRecord, subKey: string) => Promise<string | undefined>;
  readonly #changed: () => void;
  readonly #entries = new Map<string, Entry>();
  #drawn = new Set<string>();

  constructor(load: (task: TaskRecord, subKey: string) => Promise<string | undefined>, changed: () => void) {
    this.#load = load;
    this.#changed = changed;
  }

  /** To be called before the pictures are drawn anew. */
  beginDrawing(): void {
    this.#drawn = new Set();
  }

  /** A picture as it can be drawn now. A newer one takes its place when it has come. */
  draw(task: TaskRecord, subKey: string): Thumb {
    const key = `${task.key}:${subKey}`;
    this.#drawn.add(key);
    const known = this.#entries.get(key);
    if (known?.token === task.previewToken) return known.thumb;
    const entry: Entry = { token: task.previewToken, thumb: known?.thumb ?? { at: "loading" } };
    this.#entries.delete(key); // the newest stand last
    this.#entries.set(key, entry);
    this.#load(task, subKey)
      .catch(() => undefined)
      .then((image) => {
        if (this.#entries.get(key) !== entry) return;
        entry.thumb = image ? { at: "ready", image } : { at: "none" };
        this.#changed();
      })
      .catch(reportError);
    return entry.thumb;
  }

  /** Lets go of the oldest pictures beyond the bound, but of none that was drawn last. */
  trim(): void {
    const size = ({ thumb }: Entry) => (thumb.at === "ready" ? thumb.image.length : 0);
    let total = [...this.#entries.values()].reduce((sum, entry) => sum + size(entry), 0);
    for (const [key, entry] of this.#entries) {
      if (total <= KEPT) return;
      if (this.#drawn.has(key) || size(entry) === 0) continue;
      this.#entries.delete(key);
      total -= size(entry);
    }
  }
}
