import { createHash, type Hash } from "node:crypto";
import { open, type FileHandle } from "node:fs/promises";
import { setTimeout as pause } from "node:timers/promises";
import { errorMessage } from "../common/error-message.ts";
import { fetchOutside } from "../common/fetch-outside.ts";
import type { FileDigest } from "../common/sha256.ts";
import { transfer } from "./transfer.ts";
import { goOn, UpdateError } from "./update-error.ts";

export interface DownloadProgress {
  readonly receivedBytes: number;
  readonly totalBytes: number;
  /** 0 to 100. */
  readonly progress: number;
  readonly bytesPerSecond: number;
  /** Whole seconds since the last data. */
  readonly idleSeconds: number;
  readonly retryAttempt: number;
}

export interface DownloadOptions {
  readonly file: string;
  readonly url: string;
  /** What a signed document tells of the file. */
  readonly expected: FileDigest;
  readonly fetcher?: typeof fetch;
  readonly signal?: AbortSignal | undefined;
  readonly idleMs?: number;
  /** The shortest pause before another try, in milliseconds. */
  readonly retryDelay?: number;
  /** How much one request asks for. */
  readonly segmentBytes?: number;
  /** How many failures in a row end the download. */
  readonly maxFailures?: number;
  readonly onProgress?: (progress: DownloadProgress) => void;
  /** Told before each further try; the next request begins at `resumeBytes`. */
  readonly onRetry?: (retry: {
    readonly attempt: number;
    readonly resumeBytes: number;
    readonly reason: string;
  }) => void;
}

const MOST_RETRIES = 8;

/** Downloads a file piece by piece, goes on after an interruption where it stopped, and answers the file's size once it
 * is the very file that was expected. */
export async function downloadFile(options: DownloadOptions): Promise<number> {
  const { expected, signal, retryDelay = 750, maxFailures = 3, onRetry } = options;
  const download = new Download(options);
  let failures = 0;
  while (download.offset < expected.bytes) {
    goOn(signal);
    try {
      await download.fetchSegment();
      failures = 0;
    } catch (error) {
      goOn(signal);
      failures++;
      if (!isRetryable(error) || failures >= maxFailures || download.retries >= MOST_RETRIES)
        throw last(error);
      download.retries++;
      onRetry?.({ attempt: download.retries, resumeBytes: download.offset, reason: errorMessage(error) });
      await pause(retryDelay * Math.min(failures, 3), undefined, { signal }).catch(() => goOn(signal));
    }
  }
  if (expected.bytes === 0)
    throw new UpdateError("UPDATE_INCOMPLETE", "更新包未完整下载", { retryable: true });
  return expected.bytes;
}

/** A failure after which nothing goes on by itself doesn't say so either. */
function last(error: unknown): unknown {
  if (error instanceof UpdateError) error.message = error.message.replace(/，(将|正在).*$/, "，请稍后重试");
  return error;
}

const isRetryable = (error: unknown): boolean => error instanceof UpdateError && error.retryable;

/** The part of the file that is there: its first `offset` bytes, and their digest. */
class Download {
  readonly #options: DownloadOptions;
  offset = 0;
  retries = 0;
  #digest: Hash = createHash("sha256");
  #speed = { at: performance.now(), offset: 0, bytesPerSecond: 0 };
  #reported = -Infinity;

  constructor(options: DownloadOptions) {
    this.#options = options;
  }

  async fetchSegment(): Promise<void> {
    const { file, url, expected, signal, fetcher = fetchOutside, idleMs = 20_000 } = this.#options;
    const start = this.offset;
    const end = Math.min(expected.bytes, start + (this.#options.segmentBytes ?? 8 * 1024 * 1024)) - 1;
    const handle = await open(file, start === 0 ? "w" : "r+");
    try {
      let body = 0;
      const received = await transfer({
        fetcher,
        url,
        headers: { Range: `bytes=${start}-${end}`, "Accept-Encoding": "identity" },
        signal,
        idleMs,
        onResponse: async (response) => {
          if (response.status === 206)
            return (body = partLength(response, { start, end, total: expected.bytes }));
          if (response.status !== 200) throw new UpdateError("UPDATE_RANGE", "服务器返回了不支持的下载响应");
          if (start > 0) await this.#restart(handle);
          return (body = expected.bytes);
        },
        onChunk: (chunk) => this.#append(handle, chunk),
        onTick: (idle) => this.#report(idle),
      }).catch((error: unknown) => {
        goOn(signal);
        // A connection that breaks after the last byte has brought all that is needed.
        if (this.offset === expected.bytes && isRetryable(error)) return body;
        throw error;
      });
      if (received !== body)
        throw new UpdateError("UPDATE_INCOMPLETE", "更新连接提前结束，将从已下载位置继续", {
          retryable: true,
        });
      if (this.offset === expected.bytes && this.#digest.digest("hex") !== expected.sha256) {
        await this.#restart(handle);
        throw new UpdateError("UPDATE_HASH", "更新包摘要不符，将重新下载并校验", { retryable: true });
      }
    } finally {
      await handle.close();
    }
  }

  async #append(handle: FileHandle, chunk: Uint8Array): Promise<void> {
    for (let done = 0; done < chunk.length;) {
      const { bytesWritten } = await handle.write(chunk, done, chunk.length - done, this.offset + done);
      if (bytesWritten === 0) throw new UpdateError("EIO", "更新文件无法继续写入");
      done += bytesWritten;
    }
    this.#digest.update(chunk);
    this.offset += chunk.length;
    this.#report(0, this.offset === this.#options.expected.bytes);
  }

  async #restart(handle: FileHandle): Promise<void> {
    await handle.truncate(0);
    this.offset = 0;
    this.#digest = createHash("sha256");
    this.#speed = { at: performance.now(), offset: 0, bytesPerSecond: 0 };
    this.#report(0, true);
  }

  #report(idle: number, now = false): void {
    const time = performance.now();
    const since = time - this.#speed.at;
    if (since >= 1000) {
      const gained = Math.max(0, this.offset - this.#speed.offset);
      this.#speed = { at: time, offset: this.offset, bytesPerSecond: (gained * 1000) / since };
    }
    if (!now && time - this.#reported < 150) return;
    this.#reported = time;
    const { bytes } = this.#options.expected;
    this.#options.onProgress?.({
      receivedBytes: this.offset,
      totalBytes: bytes,
      progress: Math.floor((this.offset / bytes) * 100),
      bytesPerSecond: idle >= 1000 ? 0 : this.#speed.bytesPerSecond,
      idleSeconds: Math.floor(idle / 1000),
      retryAttempt: this.retries,
    });
  }
}

/** How many bytes a partial answer has, which must lie in the part that was asked for. */
function partLength(
  response: Response,
  asked: { readonly start: number; readonly end: number; readonly total: number },
): number {
  const range = /^bytes (\d+)-(\d+)\/(\d+)$/.exec(response.headers.get("content-range") ?? "");
  const [first = -1, last = -1, total = -1] = range?.slice(1).map(Number) ?? [];
  if (first !== asked.start || last < first || last > asked.end || total !== asked.total)
    throw new UpdateError("UPDATE_RANGE", "服务器返回的续传范围无效，已停止安装");
  return last - first + 1;
}
