import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import type { Trouble } from "../../services/release/release-server.ts";
import { sha256 } from "../common/sha256.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { downloadFile, type DownloadOptions, type DownloadProgress } from "./download-file.ts";
import { serveReleases } from "../../services/release/testing/serve-releases.ts";
import { transfer } from "./transfer.ts";
import { UpdateError } from "./update-error.ts";

const bytes = Buffer.from(Array.from({ length: 100_000 }, (_, at) => at * 7));
const expected = { bytes: bytes.length, sha256: sha256(bytes) };
const SEGMENT = 40_000;

/** Downloads from a server with troubles, and answers the tries with the first byte of each. */
async function download(troubles: readonly Trouble[], options: Partial<DownloadOptions> = {}) {
  const folder = await temporaryFolder();
  await writeFile(path.join(folder, "package.zip"), bytes);
  const server = await serveReleases(folder, troubles);
  const file = path.join(folder, "received");
  const resumed: number[] = [];
  const reports: DownloadProgress[] = [];
  const done = downloadFile({
    file,
    url: `${server.url}package.zip`,
    expected,
    segmentBytes: SEGMENT,
    idleMs: troubles.includes("stall") ? 2000 : 20_000,
    retryDelay: 1,
    onRetry: ({ resumeBytes }) => resumed.push(resumeBytes),
    onProgress: (progress) => reports.push(progress),
    ...options,
  });
  return { done, file, resumed, reports };
}

test.for<[what: string, troubles: readonly Trouble[], tries: number]>([
  ["in segments", [], 1],
  ["on after a cut", ["cut"], 2],
  ["on when a server falls silent", ["stall"], 2],
  ["from a server that knows no parts", ["whole"], 1],
  ["anew when the rest comes as a whole", ["cut", "whole"], 2],
  ["anew when a byte was wrong", ["spoil"], 2],
])("downloads %s", async ([, troubles, tries]) => {
  const { done, file, resumed, reports } = await download(troubles);
  expect(await done).toBe(bytes.length);
  expect((await readFile(file)).equals(bytes)).toBe(true);
  expect(reports.at(-1)).toMatchObject({ receivedBytes: 100_000, progress: 100, retryAttempt: tries - 1 });
  expect(resumed).toHaveLength(tries - 1);
  // What had come is not asked for again, unless it was wrong.
  for (const from of resumed) expect(from > 0).toBe(troubles[0] !== "spoil");
});

test("gives up when trouble doesn't end, and at once where another try can't help", async () => {
  const cut = await download(["cut", "cut", "cut"]);
  await expect(cut.done).rejects.toMatchObject({ retryable: true });
  expect(cut.resumed).toHaveLength(2);
  const endless = await download(["endless"]);
  await expect(endless.done).rejects.toMatchObject({ code: "UPDATE_SIZE", retryable: false });
  expect(endless.resumed).toEqual([]);
  const missing = await download([], { file: "/missing/folder/file" });
  await expect(missing.done).rejects.toMatchObject({ code: "ENOENT" });
});

/** What a server answers that nobody controls. */
const answering =
  (status: number, headers: Record<string, string> = {}, body: BodyInit | null = "x"): typeof fetch =>
  async () =>
    new Response(body, { status, headers });

test.for<[what: string, fetcher: typeof fetch, code: string, tries: number]>([
  [
    "a part that wasn't asked for",
    answering(206, { "content-range": "bytes 1-9/100000" }),
    "UPDATE_RANGE",
    1,
  ],
  ["a part of another file", answering(206, { "content-range": "bytes 0-9/100001" }), "UPDATE_RANGE", 1],
  ["more than was asked for", answering(206, { "content-range": "bytes 0-40000/100000" }), "UPDATE_RANGE", 1],
  ["a success without content", answering(204, {}, null), "UPDATE_RANGE", 1],
  ["a length above the file's", answering(200, { "content-length": "100001" }), "UPDATE_SIZE", 1],
  ["a missing file", answering(404), "HTTP_404", 1],
  ["a busy server", answering(503), "HTTP_503", 3],
  [
    "less than announced",
    answering(206, { "content-range": "bytes 0-9/100000" }, ""),
    "UPDATE_INCOMPLETE",
    3,
  ],
])("refuses %s", async ([, fetcher, code, tries]) => {
  const { done, resumed } = await download([], { fetcher });
  await expect(done).rejects.toMatchObject({ code });
  expect(resumed).toHaveLength(tries - 1);
});

test("a cancellation wins over everything, also where the connection never answers", async () => {
  const cancelled = new UpdateError("UPDATE_CANCELLED", "下载已取消");
  for (const fetcher of [
    () => new Promise<never>(() => {}),
    answering(200, {}, new ReadableStream({ pull: () => new Promise(() => {}) })),
    answering(503), // it pauses then
  ]) {
    const cancellation = new AbortController();
    const { done } = await download([], {
      fetcher,
      idleMs: 60_000,
      retryDelay: 60_000,
      signal: cancellation.signal,
    });
    setTimeout(() => cancellation.abort(cancelled), 50);
    await expect(done).rejects.toBe(cancelled);
  }
  const { done } = await download([], { signal: AbortSignal.abort() });
  await expect(done).rejects.toMatchObject({ code: "UPDATE_CANCELLED", message: "下载已取消，可重新下载" });
});

test("a server that doesn't even begin to answer counts as stalled", async () => {
  const { done } = await download([], { fetcher: () => new Promise(() => {}), idleMs: 20 });
  await expect(done).rejects.toMatchObject({
    code: "UPDATE_STALLED",
    message: "下载连续 1 秒没有收到数据，请稍后重试",
  });
});

test("nine failures end a download, however much came between them", async () => {
  let asked = 0;
  const everyOther: typeof fetch = (...request) =>
    ++asked % 2 === 1 ? answering(503)(...request) : fetch(...request);
  const { done, resumed } = await download([], { fetcher: everyOther, segmentBytes: 5000 });
  await expect(done).rejects.toMatchObject({ code: "HTTP_503" });
  expect(resumed).toEqual([0, 5000, 10_000, 15_000, 20_000, 25_000, 30_000, 35_000]);
});

test("a line that breaks after the last byte changes nothing: the digest decides", async () => {
  const breaking =
    (content: Uint8Array): typeof fetch =>
    async () => {
      const sent = [content];
      const pull = (body: ReadableStreamDefaultController) =>
        sent.length > 0 ? body.enqueue(sent.pop()) : body.error(new TypeError("terminated"));
      return new Response(new ReadableStream({ pull }, { highWaterMark: 0 }));
    };
  const { done, resumed } = await download([], { fetcher: breaking(bytes) });
  expect([await done, resumed]).toEqual([bytes.length, []]);
  const other = await download([], { fetcher: breaking(new Uint8Array(bytes.length)) });
  await expect(other.done).rejects.toMatchObject({ code: "UPDATE_HASH" });
});

test("a disk that takes too long ends the request as a silent server does", async () => {
  const request = transfer({
    fetcher: answering(200, {}, new Uint8Array(10)),
    url: "",
    headers: {},
    idleMs: 20,
    onResponse: async () => 10,
    onChunk: () => pause(100),
    onTick: () => {},
  });
  await expect(request).rejects.toMatchObject({ code: "UPDATE_STALLED" });
});
