/*
 * Runs ReplacedFiles against real folders. prepare writes a release and an installed client into a
 * temporary folder, lists the release's sizes and hashes, and gives back a reader that turns the
 * client into a map of names and contents. The tests call replaceAll, in most cases then
 * restoreAll, and compare that map with what the client should hold.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { copyFile, link, mkdir, readdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { sha256 } from "../common/sha256.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { ReplacedFiles } from "./replaced-files.ts";

/** A client with some files, and a release that is to replace them. */
async function prepare(installed: Record<string, string>, release: Record<string, string>) {
  const folder = await temporaryFolder();
  const places = {
    source: path.join(folder, "source"),
    client: path.join(folder, "client"),
    kept: path.join(folder, "kept"),
  };
  for (const [place, files] of [
    [places.source, release],
    [places.client, installed],
  ] as const)
    for (const [name, content] of Object.entries(files)) {
      await mkdir(path.dirname(path.join(place, name)), { recursive: true });
      await writeFile(path.join(place, name), content);
    }
  const table = Object.entries(release).map(([name, content]) => {
    // The length in characters equals the bytes on the disk just for ASCII contents, so a test
    // with other letters would list a wrong size.
    return [name, { bytes: content.length, sha256: sha256(content) }] as const;
  });
  const read = async () => {
    const entries = await readdir(places.client, { recursive: true, withFileTypes: true });
    const files = entries
      .filter((entry) => entry.isFile())
      .map((entry) => path.join(entry.parentPath, entry.name));
    const contents = await Promise.all(files.map((file) => readFile(file, "utf8")));
    return Object.fromEntries(
      files.map((file, at) => [path.relative(places.client, file).replaceAll("\\", "/"), contents[at]]),
    );
  };
  return { folder, places, read, replaced: new ReplacedFiles(places, Object.fromEntries(table)) };
}

const old = { "a.txt": "old a", "same.txt": "same", "user.txt": "the user's own" };
const release = { "a.txt": "new a", "same.txt": "same", "deep/b.txt": "new b" };

test("replaces what differs, leaves what shares a file with the client alone, and brings all of it back", async () => {
  const { folder, places, read, replaced } = await prepare(old, release);
  const fallback = path.join(folder, "fallback.txt");
  // A hard link gives the old content a second name. A rename over a.txt leaves that name alone,
  // whereas writing into a.txt would change fallback.txt too.
  await link(path.join(places.client, "a.txt"), fallback);
  await replaced.replaceAll();
  expect(await read()).toEqual({ ...old, ...release });
  expect(await readFile(fallback, "utf8")).toBe("old a");
  await replaced.restoreAll();
  expect(await read()).toEqual(old);
});

test("takes no file that changed since it was looked at", async () => {
  const { places, read, replaced } = await prepare(old, release);
  // "other" has five bytes like "new b", so the hash alone tells them apart. By then a.txt already
  // has its finished copy beside it, which restoreAll has to clear away.
  await writeFile(path.join(places.source, "deep/b.txt"), "other");
  await expect(replaced.replaceAll()).rejects.toThrow("替换文件校验失败：deep/b.txt");
  await replaced.restoreAll();
  expect(await read()).toEqual(old);
});

test("an install that goes on for an interrupted one brings back what that had replaced", async () => {
  const { places, read, replaced } = await prepare(old, release);
  await replaced.replaceAll();
  // The client's a.txt is "new a" by now, so this instance finds nothing to change and keeps
  // nothing itself. "old a" can come back just because restoreAll looks into the kept folder that
  // the first instance filled.
  const next = new ReplacedFiles(places, { "a.txt": { bytes: 5, sha256: sha256("new a") } });
  await next.replaceAll();
  await next.restoreAll();
  expect((await read())["a.txt"]).toBe("old a");
});

test("waits for a program that still runs one of the files, in a folder that it holds open", async () => {
  const { places, read, replaced } = await prepare(old, { ...release, "run.exe": "new program" });
  const program = path.join(places.client, "run.exe");
  await copyFile(process.execPath, program);
  const running = spawn(program, ["-e", "setTimeout(() => {}, 2000)"], { cwd: places.client });
  await once(running, "spawn");
  // Windows refuses to rename over a program that runs, so there this has to go on trying until
  // the two seconds are over.
  await replaced.replaceAll();
  expect((await read())["run.exe"]).toBe("new program");
  running.kill();
});
