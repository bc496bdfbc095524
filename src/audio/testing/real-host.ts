import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { accountKey } from "../../common/sha256.ts";
import { python } from "../../common/testing/python.ts";
import { AudioHost } from "../audio-host.ts";

const libraryRoot = path.resolve("out/audio_library");

/** A host with the real engines, for as long as `work` takes. */
export async function withHost<T>(
  prepare: (folder: string, root: string) => Promise<object>,
  work: (host: AudioHost, get: (address: string) => Promise<Response>) => Promise<T>,
): Promise<T> {
  const folder = await mkdtemp(path.join(tmpdir(), "audio-bench-"));
  const storage = path.join(folder, "storage");
  const root = path.join(storage, accountKey("one"));
  await mkdir(root, { recursive: true });
  const host = new AudioHost({ storage, libraryRoot, pythonPath: python, ...(await prepare(folder, root)) });
  try {
    await host.start("one");
    const headers = { "X-Tovik-Client-Token": host.token ?? "" };
    return await work(host, (address) => fetch(new URL(address, host.url ?? ""), { headers }));
  } finally {
    await host.stop();
    await rm(folder, { recursive: true });
  }
}
