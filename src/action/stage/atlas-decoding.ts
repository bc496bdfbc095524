export interface DecodeRequest {
  readonly id: number;
  readonly blob: Blob;
  readonly scale: number;
}

export interface DecodedAtlas {
  readonly image: ImageBitmap;
  /** What is left of the full width and height, when the page was reduced. */
  readonly ratio?: readonly [x: number, y: number];
}

/** Pages of at least this many pixels are worth reducing. */
const largePage = 4 * 1024 * 1024;
const longestSide = 16384;

/** The size that a PNG file names in its head. */
async function pngSize(file: Blob): Promise<[number, number] | undefined> {
  const head = new DataView(await file.slice(0, 24).arrayBuffer());
  if (head.byteLength < 24 || head.getUint32(0) !== 0x89504e47 || head.getUint32(4) !== 0x0d0a1a0a)
    return undefined;
  return head.getUint32(12) === 0x49484452 ? [head.getUint32(16), head.getUint32(20)] : undefined;
}

export async function decodeAtlas(file: Blob, scale: number): Promise<DecodedAtlas> {
  const [width, height] = (await pngSize(file)) ?? [0, 0];
  if (width * height < largePage || width > longestSide || height > longestSide)
    return { image: await createImageBitmap(file) };
  const image = await createImageBitmap(file, {
    resizeWidth: Math.ceil(width * scale),
    resizeHeight: Math.ceil(height * scale),
    resizeQuality: "medium",
  });
  return { image, ratio: [image.width / width, image.height / height] };
}
