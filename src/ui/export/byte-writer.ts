const MOST_BYTES = 0xffff_ffff; // what a length of four bytes can tell

/** Bytes written one after another. Numbers are big-endian. */
export class ByteWriter {
  #bytes: Uint8Array<ArrayBuffer>;
  #view: DataView;
  #end = 0;

  constructor(capacity = 131_072) {
    this.#bytes = new Uint8Array(capacity);
    this.#view = new DataView(this.#bytes.buffer);
  }

  get position(): number {
    return this.#end;
  }

  u8(value: number): void {
    const at = this.#take(1);
    this.#view.setUint8(at, value);
  }

  u16(value: number): void {
    const at = this.#take(2);
    this.#view.setUint16(at, value);
  }

  i16(value: number): void {
    const at = this.#take(2);
    this.#view.setInt16(at, value);
  }

  u32(value: number): void {
    const at = this.#take(4);
    this.#view.setUint32(at, value);
  }

  i32(value: number): void {
    const at = this.#take(4);
    this.#view.setInt32(at, value);
  }

  /** Four characters; blanks fill a short key. */
  key(key: string): void {
    for (let i = 0; i < 4; i++) this.u8(i < key.length ? key.charCodeAt(i) & 255 : 32);
  }

  zeros(count: number): void {
    const at = this.#take(count);
    this.#bytes.fill(0, at, at + count);
  }

  bytes(bytes: Uint8Array): void {
    const at = this.#take(bytes.length);
    this.#bytes.set(bytes, at);
  }

  /** Lets `write` put up to `most` bytes at a place and answer where it stopped. */
  fill(most: number, write: (target: Uint8Array, at: number) => number): void {
    const at = this.#take(most);
    this.#end = write(this.#bytes, at);
  }

  /** Adds zeros until what began at `start` is a multiple long. */
  pad(start: number, multiple: number): void {
    this.zeros((multiple - ((this.#end - start) % multiple)) % multiple);
  }

  /** A section behind its own length, which counts the zeros that make it a multiple long. */
  section(write: () => void, multiple = 1): void {
    const start = this.#end + 4;
    this.u32(0);
    write();
    this.pad(start, multiple);
    this.setU32(start - 4, this.#end - start);
  }

  setU16(at: number, value: number): void {
    this.#view.setUint16(at, value);
  }

  setU32(at: number, value: number): void {
    this.#view.setUint32(at, value);
  }

  /** Forgets what was written since. */
  rewind(position: number): void {
    this.#end = position;
  }

  finish(): Uint8Array<ArrayBuffer> {
    return this.#bytes.subarray(0, this.#end);
  }

  #take(count: number): number {
    const at = this.#end;
    this.#end += count;
    if (this.#end > this.#bytes.length) this.#grow();
    return at;
  }

  #grow(): void {
    if (this.#end > MOST_BYTES) throw new Error("文件超过 4 GB，请精简图层后重试");
    let capacity = this.#bytes.length;
    while (capacity < this.#end) capacity = Math.min(2 * capacity, MOST_BYTES);
    const grown = new Uint8Array(capacity);
    grown.set(this.#bytes);
    this.#bytes = grown;
    this.#view = new DataView(grown.buffer);
  }
}
