import { once } from "node:events";
import path from "node:path";
import { Worker } from "node:worker_threads";
import { background } from "../common/background.ts";
import { appFolder } from "../common/build.ts";
import type { FileDigest } from "../common/sha256.ts";

type Answer =
  | { readonly digest: FileDigest }
  | { readonly failure: { readonly message: string; readonly code?: string } };

/** Threads without work, each with the timer that ends it: the next file mostly comes at once. */
const idle = new Map<Worker, NodeJS.Timeout>();

/** Size and digest of a file. A client has hundreds of megabytes, so threads work them out while the main loop goes on. */
export async function hashFile(file: string): Promise<FileDigest> {
  const [known] = idle.keys();
  const thread = known ?? new Worker(path.join(appFolder, "update/hash-thread.mjs"));
  clearTimeout(idle.get(thread));
  idle.delete(thread);
  thread.ref();
  thread.postMessage(file);
  const [answer] = (await once(thread, "message")) as [Answer];
  thread.unref();
  idle.set(thread, setTimeout(end, 1000, thread).unref());
  if ("digest" in answer) return answer.digest;
  throw Object.assign(new Error(answer.failure.message), { code: answer.failure.code });
}

function end(thread: Worker): void {
  idle.delete(thread);
  background("Digests", thread.terminate());
}
