// Makes pictures fit to go with a brief. It runs in a worker: to decode and encode a photograph takes a second, in
// which the page would stand still.

/** A data URL up to this length goes as it is. */
const LONGEST_AS_IS = 5_500_000;
/** A PNG that is longer becomes a JPEG, unless parts of it are transparent. */
const LONGEST_PNG = 4_800_000;
const MAX_EDGE = 2048;
/** Twice what the page shows, for dense screens. */
const THUMB_EDGE = 232;

export interface PictureTask {
  readonly id: number;
  /** A file, or a picture that only the page could draw. */
  readonly source: Blob | ImageBitmap;
}

export interface PictureAnswer {
  readonly id: number;
  /** Empty when it is no picture that could be used. */
  readonly dataUrl: string;
  /** The same in small, to be shown: a page that draws eight large ones stands still meanwhile. */
  readonly thumb: string;
}

addEventListener("message", ({ data: { id, source } }: MessageEvent<PictureTask>) => {
  const answer = (picture: Omit<PictureAnswer, "id">) =>
    postMessage({ id, ...picture } satisfies PictureAnswer);
  read(source).then(answer, () => answer({ dataUrl: "", thumb: "" }));
});

async function read(source: Blob | ImageBitmap): Promise<Omit<PictureAnswer, "id">> {
  const picture = await normalise(source);
  const dataUrl = await readAsDataUrl(picture);
  const thumb = await rasterise(picture, THUMB_EDGE).then(readAsDataUrl, () => dataUrl);
  return { dataUrl, thumb };
}

async function normalise(source: Blob | ImageBitmap): Promise<Blob> {
  const isKnown = source instanceof Blob && /^image\/(png|jpe?g|webp|gif)$/i.test(source.type);
  if (isKnown && source.type !== "image/gif" && dataUrlLength(source) <= LONGEST_AS_IS) return source;
  try {
    return await rasterise(source, MAX_EDGE);
  } catch (error) {
    if (isKnown) return source;
    throw error;
  }
}

async function rasterise(source: Blob | ImageBitmap, edge: number): Promise<Blob> {
  const picture = source instanceof Blob ? await createImageBitmap(source) : source;
  const scale = Math.min(1, edge / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(picture.width * scale)),
    Math.max(1, Math.round(picture.height * scale)),
  );
  const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
  context.imageSmoothingQuality = "high";
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const png = await canvas.convertToBlob({ type: "image/png" });
  return dataUrlLength(png) > LONGEST_PNG && isOpaque(context)
    ? canvas.convertToBlob({ type: "image/jpeg", quality: 0.92 })
    : png;
}

const dataUrlLength = ({ size, type }: Blob): number =>
  `data:${type};base64,`.length + 4 * Math.ceil(size / 3);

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
