import { randomUUID } from "node:crypto";
import { mkdir, rm } from "node:fs/promises";

/** Runs work in a new folder, which is gone after it. `start` is what the folder's path begins with. */
export async function inWorkFolder<T>(start: string, work: (folder: string) => Promise<T>): Promise<T> {
  const folder = start + randomUUID().slice(0, 8);
  await mkdir(folder, { recursive: true });
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 3 }).catch(() => undefined);
  }
}
