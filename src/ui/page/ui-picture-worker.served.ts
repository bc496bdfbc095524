// Makes pictures fit to go with a brief. It runs in a worker: to decode and encode a photograph takes a second, in
// which the page would stand still.

/** A data URL up to this length goes as it is. */
const LONGEST_AS_IS = 5_500_000;
/** A PNG that is longer becomes a JPEG, unless parts of it are transparent. */
const LONGEST_PNG = 4_800_000;
const MAX_EDGE = 2048;

export interface PictureTask {
  readonly id: number;
  /** A file, or a picture that only the page could draw. */
  readonly source: Blob | ImageBitmap;
}

export interface PictureAnswer {
  readonly id: number;
  /** Empty when it is no picture that could be used. */
  readonly dataUrl: string;
}

addEventListener("message", ({ data: { id, source } }: MessageEvent<PictureTask>) => {
  const answer = (dataUrl: string) => postMessage({ id, dataUrl } satisfies PictureAnswer);
  normalise(source).then(answer, () => answer(""));
});

async function normalise(source: Blob | ImageBitmap): Promise<string> {
  const isKnown = source instanceof Blob && /^image\/(png|jpe?g|webp|gif)$/i.test(source.type);
  const length = source instanceof Blob ? (source.size * 4) / 3 + 40 : Infinity;
  if (isKnown && source.type !== "image/gif" && length <= LONGEST_AS_IS) return readAsDataUrl(source);
  try {
    return await rasterise(source);
  } catch (error) {
    if (isKnown) return readAsDataUrl(source);
    throw error;
  }
}

async function rasterise(source: Blob | ImageBitmap): Promise<string> {
  const picture = source instanceof Blob ? await createImageBitmap(source) : source;
  const scale = Math.min(1, MAX_EDGE / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(picture.width * scale)),
    Math.max(1, Math.round(picture.height * scale)),
  );
  const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
  context.imageSmoothingQuality = "high";
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const png = await readAsDataUrl(await canvas.convertToBlob({ type: "image/png" }));
  return png.length > LONGEST_PNG && isOpaque(context)
    ? readAsDataUrl(await canvas.convertToBlob({ type: "image/jpeg", quality: 0.92 }))
    : png;
}

/** Judged by every fourth pixel of the upper left corner, where cut-out pictures are clear. */
function isOpaque(context: OffscreenCanvasRenderingContext2D): boolean {
  const { width, height } = context.canvas;
  const { data } = context.getImageData(0, 0, Math.min(256, width), Math.min(256, height));
  for (let at = 3; at < data.length; at += 16) if ((data[at] ?? 255) < 250) return false;
  return true;
}

function readAsDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(reader.result as string));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("unreadable")));
    reader.readAsDataURL(blob);
  });
}
