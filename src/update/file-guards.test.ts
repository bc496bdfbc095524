/*
 * Tries the file guards on real archives and folder trees in temporary folders. One small table of
 * two files serves as the release: `unpack` packs texts into an archive, may damage its bytes, and
 * hands it to `extract` with that table. The tree that comes out is what the verifying test then
 * spoils. Within a test the order of steps counts, since each one starts from what the step before
 * left on disk.
 */
import { mkdir, readdir, readFile, rename, rm, stat, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { CLIENT_EXECUTABLE, type FileTable } from "../common/client-files.ts";
import { packStoreZip } from "../common/model/store-zip.ts";
import { sha256 } from "../common/sha256.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import {
  atomicJSON,
  extract,
  removeOwned,
  safeName,
  verifyInstalledFiles,
  verifyTree,
} from "./file-guards.ts";

const contents: Readonly<Record<string, string>> = { [CLIENT_EXECUTABLE]: "starts", "a/b.txt": "text" };
/**
 * `text.length` counts UTF-16 units, which equals the bytes on disk only while the texts stay
 * ASCII: "text" gives 4 either way.
 */
const files: FileTable = Object.fromEntries(
  Object.entries(contents).map(([name, text]) => [name, { bytes: text.length, sha256: sha256(text) }]),
);

test("takes only names that stay in their folder on every system", () => {
  // 239 characters is the longest name allowed; the list below has 240, one too many.
  for (const name of ["a", "a/b.c", "constructor", "刀/斩击 1.wav", "a".repeat(239)])
    expect(safeName(name), name).toBe(true);
  for (const name of [
    "",
    "/a",
    "a/",
    "a//b",
    "../a",
    "a/..",
    "./a",
    "a\\b",
    "C:a",
    "a\n",
    "a.",
    "a /b",
    "a".repeat(240),
    1,
  ])
    expect(safeName(name), String(name)).toBe(false);
});

/** Unpacks an archive with these files. */
async function unpack(names: Readonly<Record<string, string>>, patch = (archive: Buffer) => archive) {
  const folder = await temporaryFolder();
  const archive = path.join(folder, "package.zip");
  const inputs = Object.entries(names).map(([name, text]) => ({ name, data: Buffer.from(text) }));
  await writeFile(archive, patch(Buffer.from(packStoreZip(inputs))));
  const target = path.join(folder, "app");
  // The listing is checked before the first `mkdir`, so a refusal must leave the archive alone in
  // its folder. The error is thrown on for the caller to match its message.
  await extract(archive, target, files).catch(async (error: unknown) => {
    expect(await readdir(folder), "nothing has been written").toEqual(["package.zip"]);
    throw error;
  });
  return target;
}

test("unpacks exactly what is listed, so that it can be started", async () => {
  const tree = await unpack({ "a/": "", ...contents });
  await verifyTree(tree, files);
  if (process.platform !== "win32")
    expect((await stat(path.join(tree, CLIENT_EXECUTABLE))).mode & 0o111).toBe(0o111);

  // Latin-1 maps each byte to one character and back, so binary data survives. Both names need the
  // same length (here 7), or the lengths and offsets stored in the archive would no longer fit.
  const renamed = (from: string, to: string) => (archive: Buffer) =>
    Buffer.from(archive.toString("latin1").replaceAll(from, to), "latin1");
  const asLink = (archive: Buffer) => {
    // The first central directory header. The upper half of its attributes at offset 38 holds the
    // Unix mode: 0xa1ff is 0o120777, a symbolic link.
    const entry = archive.indexOf("PK\u0001\u0002", "latin1");
    archive.writeUInt16LE(0x0314, entry + 4); // made on Unix
    archive.writeUInt32LE(0xa1ff0000, entry + 38);
    return archive;
  };
  // An object can't hold a key twice, so the duplicate `a/b.txt` comes from renaming `a/c.txt`.
  // `constructor` shows that a property inherited by the table's object doesn't count as listed.
  for (const [names, patch, message] of [
    [{}, undefined, "更新ZIP目录无效"],
    [contents, asLink, "更新ZIP包含链接或特殊文件"],
    [contents, renamed("a/b.txt", "../b.tx"), "更新ZIP包含无效路径"],
    [contents, renamed("a/b.txt", "a\\b.txt"), "更新ZIP包含无效路径"],
    [{ ...contents, "a/b.txt ": "" }, undefined, "更新ZIP包含无效路径"],
    [{ ...contents, "a/c.txt": "text" }, renamed("a/c.txt", "a/b.txt"), "更新ZIP包含无效路径"],
    [{ ...contents, "other/": "" }, undefined, "更新ZIP目录未登记"],
    [{ ...contents, constructor: "" }, undefined, "更新ZIP文件未登记"],
    [{ [CLIENT_EXECUTABLE]: "starts" }, undefined, "更新ZIP缺少运行文件"],
  ] as const)
    await expect(unpack(names, patch), message).rejects.toThrow(message);
});

test("knows a release's tree from one that was changed", async () => {
  const tree = await unpack(contents);
  const file = (name: string) => path.join(tree, name);
  await mkdir(file("empty"));
  await verifyTree(tree, files);

  await writeFile(file("constructor"), "");
  await expect(verifyTree(tree, files)).rejects.toThrow("更新包中存在未登记文件");
  await verifyInstalledFiles(tree, files); // an installed client may have more
  await rm(file("constructor"));
  // Still 4 bytes, so only the digest can tell the difference.
  await writeFile(file("a/b.txt"), "Text");
  await expect(verifyTree(tree, files)).rejects.toThrow("更新文件摘要错误：a/b.txt");
  await expect(verifyInstalledFiles(tree, files)).rejects.toThrow("安装文件摘要错误：a/b.txt");
  await rm(file("a/b.txt"));
  await expect(verifyTree(tree, files)).rejects.toThrow("更新包缺少文件");
  await expect(verifyInstalledFiles(tree, files)).rejects.toMatchObject({ code: "ENOENT" });
  await symlink(file(CLIENT_EXECUTABLE), file("a/b.txt"));
  await expect(verifyTree(tree, files)).rejects.toThrow("更新包中包含目录链接");
  await expect(verifyInstalledFiles(tree, files)).rejects.toThrow("安装文件必须是普通文件");
  // `b.txt` in the moved folder is still a link, but parent folders are checked before the file
  // itself, so the folder's message comes first.
  await rename(file("a"), `${tree}-a`);
  await symlink(`${tree}-a`, file("a"));
  await expect(verifyInstalledFiles(tree, files)).rejects.toThrow("更新目录必须是已有物理目录");
});

test("removes and writes within its own folder, through no link", async () => {
  const folder = await temporaryFolder();
  const [own, others] = [path.join(folder, "own"), path.join(folder, "others")];
  await mkdir(path.join(own, "stage/deep"), { recursive: true });
  await mkdir(others);
  await writeFile(path.join(others, "kept"), "kept");
  await symlink(others, path.join(own, "stage/deep/link"));
  await symlink(others, path.join(own, "link"));

  // The boundary itself is refused too: only what lies strictly inside may go.
  for (const target of [own, others, path.join(own, "..")])
    await expect(removeOwned(target, own)).rejects.toThrow("清理路径超出更新目录");
  // By its text this path is inside `own`; only the check against the physical folder finds that
  // it leads out.
  await expect(removeOwned(path.join(own, "link/kept"), own)).rejects.toThrow("更新路径与物理目录不一致");
  await removeOwned(path.join(own, "stage"), own);
  // Here the target itself is a link, so it skips that check and is removed as a link. A missing
  // target, as in the next call, counts as done.
  await removeOwned(path.join(own, "link"), own);
  await removeOwned(path.join(own, "gone"), own);
  expect(await readdir(own)).toEqual([]);

  await atomicJSON(own, "pending.json", { revision: 1 });
  expect(await readFile(path.join(own, "pending.json"), "utf8")).toBe('{\n  "revision": 1\n}');
  await symlink(path.join(others, "kept"), path.join(own, "state.json"));
  await expect(atomicJSON(own, "state.json", {})).rejects.toThrow("更新状态文件不能是链接");
  // Also proves that the removals above left the linked folder's content alone.
  expect(await readFile(path.join(others, "kept"), "utf8")).toBe("kept");
});
