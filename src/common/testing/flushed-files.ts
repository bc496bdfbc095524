import { open, stat } from "node:fs/promises";
import type { FileHandle } from "node:fs/promises";
import { onTestFinished } from "vitest";

/** Watches what is written through to the disk until the test ends. Answers whether that holds for a file: all others are
 * empty after a power cut. */
export async function watchFlushes(): Promise<(file: string) => Promise<boolean>> {
  const handle = await open(process.execPath);
  const methods = Object.getPrototypeOf(handle) as { sync: FileHandle["sync"] };
  await handle.close();
  const { sync } = methods;
  const flushed = new Set<number>();
  methods.sync = async function (this: FileHandle) {
    await sync.call(this);
    flushed.add((await this.stat()).ino);
  };
  onTestFinished(() => {
    methods.sync = sync;
  });
  return async (file) => flushed.has((await stat(file)).ino);
}
