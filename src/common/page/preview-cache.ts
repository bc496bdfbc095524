/** Finished previews, bounded by number and by bytes. The oldest go first; a replaced one keeps its place. */
export class PreviewCache {
  readonly #images = new Map<string, Blob>();
  readonly #most: number;
  readonly #mostBytes: number;
  #bytes = 0;

  constructor(most: number, mostBytes: number) {
    this.#most = most;
    this.#mostBytes = mostBytes;
  }

  get(key: string): Blob | undefined {
    return this.#images.get(key);
  }

  store(key: string, image: Blob): void {
    this.#bytes += image.size - (this.#images.get(key)?.size ?? 0);
    this.#images.set(key, image);
    for (const [oldest, { size }] of this.#images) {
      if (this.#images.size <= this.#most && this.#bytes <= this.#mostBytes) return;
      this.#images.delete(oldest);
      this.#bytes -= size;
    }
  }
}
