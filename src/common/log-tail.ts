/** Keeps the last characters of a long log without copying it at every piece. */
export class LogTail {
  readonly #length: number;
  #text = "";

  constructor(length: number) {
    this.#length = length;
  }

  add(text: string): void {
    this.#text += text;
    if (this.#text.length > 4 * this.#length) this.#text = this.#text.slice(-this.#length);
  }

  toString(): string {
    return this.#text.slice(-this.#length);
  }
}
