import type { DecodedAtlas, DecodeRequest } from "./atlas-decoding.ts";

/** Answers one page of an effect's atlas, at a reduced size if the scale allows it. */
export type ReadAtlas = (asset: string, file: string, scale: number) => Promise<ImageBitmap | DecodedAtlas>;

export const assetAddress = (asset: string, file: string): string =>
  `/assets/${asset}/${file.split("/").map(encodeURIComponent).join("/")}`;

interface Job {
  readonly blob: Blob;
  readonly done: (decoded: DecodedAtlas | Promise<DecodedAtlas>) => void;
  readonly fail: (error: Error) => void;
}

const decodeHere = async (blob: Blob): Promise<DecodedAtlas> => ({ image: await createImageBitmap(blob) });

/** Reads atlas pages from the page's host. Large ones are decoded by a worker; once it fails, all are decoded here. */
export class AtlasReader {
  #worker: Worker | "unavailable" | undefined;
  readonly #jobs = new Map<number, Job>();
  #nextJob = 0;

  readonly read: ReadAtlas = async (asset, file, scale) => {
    const answer = await fetch(assetAddress(asset, file));
    if (!answer.ok) throw new Error("请求失败");
    const blob = await answer.blob();
    return blob.type === "image/png" && scale <= 0.83
      ? this.#decodePreviewAtlas(blob, scale)
      : createImageBitmap(blob);
  };

  #decodePreviewAtlas(blob: Blob, scale: number): Promise<DecodedAtlas> {
    const worker = this.#openWorker();
    if (!worker) return decodeHere(blob);
    const id = this.#nextJob++;
    return new Promise((done, fail) => {
      this.#jobs.set(id, { blob, done, fail });
      worker.postMessage({ id, blob, scale } satisfies DecodeRequest);
    });
  }

  #openWorker(): Worker | undefined {
    if (this.#worker) return this.#worker === "unavailable" ? undefined : this.#worker;
    try {
      const worker = new Worker("/action-atlas-worker.mjs", { type: "module" });
      worker.onmessage = ({ data }: MessageEvent<DecodedAtlas & { id: number; error?: string }>) => {
        const job = this.#jobs.get(data.id);
        this.#jobs.delete(data.id);
        if (!job) data.image?.close();
        else if (data.error) job.fail(new Error(data.error));
        else job.done(data);
      };
      worker.onerror = () => this.#giveUpWorker(worker);
      this.#worker = worker;
      return worker;
    } catch {
      this.#worker = "unavailable";
      return undefined;
    }
  }

  #giveUpWorker(worker: Worker): void {
    worker.terminate();
    this.#worker = "unavailable";
    const waiting = [...this.#jobs.values()];
    this.#jobs.clear();
    for (const { blob, done } of waiting) done(decodeHere(blob));
  }
}
