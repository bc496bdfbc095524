/*
 * Checks that FolderFacts notices a document that was moved into place, rewritten in place or
 * removed.
 */
import { mkdtemp, rm, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { save } from "../../common/save.ts";
import { FolderFacts } from "./job-files.ts";

test("a folder tells at once what the client has written, and soon what others have changed in place", async () => {
  // Only the clock that ages the cached facts is faked; the disk's own times stay real.
  vi.useFakeTimers({ toFake: ["performance"] });
  const folder = await mkdtemp(path.join(tmpdir(), "folder-"));
  onTestFinished(async () => {
    vi.useRealTimers();
    await rm(folder, { recursive: true });
  });
  const names = new FolderFacts((document) => (document as { name: string }).name);
  const file = path.join(folder, "a.json");
  await save(file, { name: "one" });
  await utimes(folder, 1, 1); // two changes within one tick of the disk's clock look like one
  expect(await names.read(folder)).toEqual(["one"]);

  await save(file, { name: "two" });
  expect(await names.read(folder)).toEqual(["two"]);

  await writeFile(file, '{"name":"three"}');
  // Writing in place leaves the folder's time as it was, so the cached facts must first reach
  // their full age.
  vi.advanceTimersByTime(10_000);
  expect(await names.read(folder)).toEqual(["three"]);

  await rm(file);
  expect(await names.read(folder)).toEqual([]);
});
