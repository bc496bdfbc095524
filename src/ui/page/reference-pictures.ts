import type { PictureAnswer, PictureTask } from "./ui-picture-worker.served.ts";

const PICTURE_NAME = /\.(png|jpe?g|webp|gif|bmp|tiff?|jfif|avif|svg|ico|dib)$/i;

/** Also what a file manager or a chat program names in ways of its own. */
export function isLikelyImageFile({ type, name, size }: File): boolean {
  if (type.startsWith("image/")) return true;
  if (!type && !name) return size > 32; // a picture from the clipboard
  return (!type || type === "application/octet-stream") && PICTURE_NAME.test(name);
}

/** What a list of reference pictures may hold. */
export const isAcceptedDataUrl = (text: string): boolean =>
  /^data:image\/(png|jpe?g|webp|gif);base64,/i.test(text.slice(0, 40));

export type ReadPicture = Omit<PictureAnswer, "id">;

const NONE: ReadPicture = { dataUrl: "", thumb: "" };

let worker: Worker | undefined;
let lastTask = 0;
const waiting = new Map<number, (picture: ReadPicture) => void>();

function startWorker(): Worker {
  const started = new Worker("./ui-picture-worker.mjs", { type: "module" });
  started.addEventListener("message", ({ data: { id, ...picture } }: MessageEvent<PictureAnswer>) => {
    waiting.get(id)?.(picture);
    waiting.delete(id);
  });
  started.addEventListener("error", () => {
    for (const answer of waiting.values()) answer(NONE);
    waiting.clear();
    worker = undefined;
  });
  return started;
}

/** A picture as a data URL that a request can carry; empty when it is none. */
export const normalizeImageFileToDataUrl = async (file: File | Blob): Promise<string> =>
  (await readPicture(file)).dataUrl;

export async function readPicture(file: File | Blob): Promise<ReadPicture> {
  const isDrawing = file.type === "image/svg+xml" || ("name" in file && /\.svg$/i.test(file.name));
  const source = isDrawing ? await draw(file).catch(() => undefined) : file;
  if (!source) return NONE;
  worker ??= startWorker();
  const task: PictureTask = { id: ++lastTask, source };
  worker.postMessage(task, source instanceof ImageBitmap ? [source] : []);
  return new Promise((resolve) => waiting.set(task.id, resolve));
}

export async function normalizeDataUrlToSupportedImage(dataUrl: string): Promise<ReadPicture> {
  if (!dataUrl.startsWith("data:image/")) return NONE;
  const blob = await fetch(dataUrl).then(
    (answer) => answer.blob(),
    () => undefined,
  );
  return blob ? readPicture(blob) : NONE;
}

/** Workers can't draw vector pictures. */
async function draw(file: Blob): Promise<ImageBitmap> {
  const url = URL.createObjectURL(new Blob([file], { type: "image/svg+xml" }));
  try {
    const image = new Image();
    image.src = url;
    await image.decode();
    const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
    canvas.getContext("2d")?.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.transferToImageBitmap();
  } finally {
    URL.revokeObjectURL(url);
  }
}
