export interface ZipInput {
  /** `page.psd` when empty. */
  readonly name?: string | undefined;
  readonly data?: Uint8Array | ArrayBuffer | ArrayLike<number> | undefined;
}

/** A file in an archive, as its two heads describe it. */
export interface ZipFileFacts {
  readonly name: string;
  readonly crc32: number;
  readonly bytes: number;
  /** How many bytes the archive holds of it. */
  readonly packedBytes: number;
  /** Made smaller by deflate; otherwise stored as it is. */
  readonly deflated: boolean;
  readonly time: Date;
}

const UTF8_NAMES = 0x0800;
const VERSION = 20;

/** What both heads of a file share, with its name. */
function describe({ name, crc32, bytes, packedBytes, deflated, time }: ZipFileFacts) {
  const encoded = new TextEncoder().encode(name.replaceAll("\\", "/"));
  const clock = time.getHours() * 2048 + time.getMinutes() * 32 + (time.getSeconds() >> 1);
  const date =
    ((Math.max(0, time.getFullYear() - 1980) & 127) << 9) + (time.getMonth() + 1) * 32 + time.getDate();
  const fields = [
    u16(VERSION),
    u16(UTF8_NAMES),
    u16(deflated ? 8 : 0),
    u16(clock),
    u16(date),
    u32(crc32),
    u32(packedBytes),
    u32(bytes),
    u16(encoded.length),
    u16(0), // extra field
  ].flat();
  return { fields, encoded };
}

/** What stands in front of a file's data. */
export function zipFileHead(file: ZipFileFacts): Uint8Array<ArrayBuffer> {
  const { fields, encoded } = describe(file);
  return Uint8Array.from([...u32(0x04034b50), ...fields, ...encoded]);
}

const MOST_FILES = 0xffff;
const LONGEST_NAME = 0xffff;
const MOST_BYTES = 0xffff_ffff;

/** What stands at the archive's end: a list of its files and where the head of each begins. Fails when the archive
 * holds more than the format can tell, since nobody could open it. */
export function zipDirectory(
  files: readonly { readonly file: ZipFileFacts; readonly offset: number }[],
  start: number,
): Uint8Array<ArrayBuffer> {
  if (files.length > MOST_FILES) throw new Error("压缩包内的文件超过 65,535 个，请分批导出");
  if (start > MOST_BYTES || files.some(({ file }) => Math.max(file.bytes, file.packedBytes) > MOST_BYTES))
    throw new Error("压缩包超过 4 GB，请分批导出");
  const entries = files.map(({ file, offset }) => {
    const { fields, encoded } = describe(file);
    if (encoded.length > LONGEST_NAME) throw new Error("压缩包内有文件名过长，请缩短后重试");
    return Uint8Array.from([
      ...u32(0x02014b50),
      ...u16(VERSION), // made by
      ...fields,
      ...u16(0), // comment
      ...u16(0), // disk
      ...u16(0), // internal attributes
      ...u32(0), // external attributes
      ...u32(offset),
      ...encoded,
    ]);
  });
  const end = [
    ...u32(0x06054b50),
    ...u16(0), // this disk
    ...u16(0), // the directory's disk
    ...u16(files.length),
    ...u16(files.length),
    ...u32(lengthOf(entries)),
    ...u32(start),
    ...u16(0), // comment
  ];
  return join([...entries, Uint8Array.from(end)]);
}

/** A ZIP archive of files as they are, without compression. It holds none of them: whoever makes the archive puts each
 * head before its file, and the end behind all. */
export class StoreZip {
  readonly #files: { file: ZipFileFacts; offset: number }[] = [];
  readonly #time: Date;
  #end = 0;

  constructor(time = new Date()) {
    this.#time = time;
  }

  /** Answers the head of the next file. */
  add(name: string, data: Uint8Array): Uint8Array<ArrayBuffer> {
    const sizes = { bytes: data.length, packedBytes: data.length, deflated: false };
    const file = { name, crc32: crc32(data), ...sizes, time: this.#time };
    const head = zipFileHead(file);
    this.#files.push({ file, offset: this.#end });
    this.#end += head.length + data.length;
    return head;
  }

  finish(): Uint8Array<ArrayBuffer> {
    return zipDirectory(this.#files, this.#end);
  }
}

export function packStoreZip(inputs: readonly ZipInput[] = [], time = new Date()): Uint8Array<ArrayBuffer> {
  const zip = new StoreZip(time);
  const pieces = inputs.flatMap((input) => {
    const data = asBytes(input.data);
    return [zip.add(input.name || "page.psd", data), data];
  });
  return join([...pieces, zip.finish()]);
}

const u16 = (value: number): number[] => [value & 255, (value >>> 8) & 255];
const u32 = (value: number): number[] => [...u16(value), ...u16(value >>> 16)];

const lengthOf = (pieces: readonly Uint8Array[]): number =>
  pieces.reduce((length, piece) => length + piece.length, 0);

function join(pieces: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(lengthOf(pieces));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}

function asBytes(data: ZipInput["data"]): Uint8Array {
  if (data instanceof Uint8Array) return data;
  if (data instanceof ArrayBuffer) return new Uint8Array(data);
  return Uint8Array.from(data ?? []);
}

let tables: Uint32Array | undefined;

/** What a byte does to the sum by itself, then what it does with one, two and three more behind it. */
function makeTables(): Uint32Array {
  const made = new Uint32Array(4 * 256);
  for (let index = 0; index < made.length; index++) {
    let value = index < 256 ? index : (made[index - 256] ?? 0);
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
    made[index] = value;
  }
  return made;
}

/** The checksum of the ZIP and PNG formats. */
export function crc32(data: Uint8Array): number {
  const known = (tables ??= makeTables());
  const effect = (byte: number, followers: number) => known[followers * 256 + (byte & 255)] ?? 0;
  const view = new DataView(data.buffer, data.byteOffset, data.length);
  let sum = -1;
  let at = 0;
  // Four bytes at a time: an archive of many pages would hold up its page.
  for (; at + 4 <= data.length; at += 4) {
    sum ^= view.getInt32(at, true);
    sum = effect(sum, 3) ^ effect(sum >>> 8, 2) ^ effect(sum >>> 16, 1) ^ effect(sum >>> 24, 0);
  }
  for (; at < data.length; at++) sum = (sum >>> 8) ^ effect(sum ^ view.getUint8(at), 0);
  return ~sum >>> 0;
}
