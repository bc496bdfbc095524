export interface ZipInput {
  /** `page.psd` when empty. */
  readonly name?: string | undefined;
  readonly data?: Uint8Array | ArrayBuffer | ArrayLike<number> | undefined;
}

const UTF8_NAMES = 0x0800;
const VERSION = 20;

/** Packs files into a ZIP archive as they are, without compression. */
export function packStoreZip(inputs: readonly ZipInput[] = [], now = new Date()): Uint8Array<ArrayBuffer> {
  const time = now.getHours() * 2048 + now.getMinutes() * 32 + (now.getSeconds() >> 1);
  const date =
    ((Math.max(0, now.getFullYear() - 1980) & 127) << 9) + (now.getMonth() + 1) * 32 + now.getDate();

  const files: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  let offset = 0;
  for (const input of inputs) {
    const name = new TextEncoder().encode((input.name || "page.psd").replaceAll("\\", "/"));
    const data = asBytes(input.data);
    // Both headers of a file share these fields.
    const shared = [
      u16(VERSION),
      u16(UTF8_NAMES),
      u16(0), // stored
      u16(time),
      u16(date),
      u32(crc32(data)),
      u32(data.length),
      u32(data.length),
      u16(name.length),
      u16(0), // extra field
    ].flat();
    const header = Uint8Array.from([...u32(0x04034b50), ...shared]);
    files.push(header, name, data);
    directory.push(
      Uint8Array.from([
        ...u32(0x02014b50),
        ...u16(VERSION), // made by
        ...shared,
        ...u16(0), // comment
        ...u16(0), // disk
        ...u16(0), // internal attributes
        ...u32(0), // external attributes
        ...u32(offset),
      ]),
      name,
    );
    offset += header.length + name.length + data.length;
  }
  const end = [
    ...u32(0x06054b50),
    ...u16(0), // this disk
    ...u16(0), // the directory's disk
    ...u16(inputs.length),
    ...u16(inputs.length),
    ...u32(lengthOf(directory)),
    ...u32(offset),
    ...u16(0), // comment
  ];
  return join([...files, ...directory, Uint8Array.from(end)]);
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

let table: Uint32Array | undefined;

/** The checksum of the ZIP and PNG formats. */
export function crc32(data: Uint8Array): number {
  table ??= Uint32Array.from({ length: 256 }, (_, index) => {
    let value = index;
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
    return value;
  });
  let sum = 0xffffffff;
  for (const byte of data) sum = (sum >>> 8) ^ (table[(sum ^ byte) & 255] ?? 0);
  return ~sum >>> 0;
}
