/*
 * Puts the package installer and the `Environment` class built on it to work on real temporary
 * folders. Packages are made in memory as an entry and its bytes, then given to `installPackage`,
 * and the tests look at the folder that results or at the refusal. The refused packages must leave
 * the root empty, which holds because everything is checked before the first write. The last tests
 * pack a shell script as the Python, stub the server, and steer the search by `TOVIK_PYTHON_EXE`.
 */
import { existsSync } from "node:fs";
import { chmod, mkdir, readdir, readFile, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { gzipSync } from "node:zlib";
import { afterEach, expect, test, vi } from "vitest";
import { environmentPackage, indexBlock } from "../../services/release/environment-package.ts";
import { sha256 } from "../common/sha256.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { Environment } from "./environment.ts";
import { installPackage } from "./install-package.ts";

// `Environment` reads `TOVIK_PYTHON_EXE` anew at each preparation, so a stub that stayed would
// steer the next test.
afterEach(() => vi.unstubAllEnvs());

const DATA = "data";
/**
 * An entry that truly describes `DATA`, with 4 bytes. `more` is spread last, so a test can falsify
 * a single fact and leave the others right.
 */
const file = (name: string, more: object = {}) => ({
  path: name,
  bytes: DATA.length,
  sha256: sha256(DATA),
  ...more,
});
const index = (files: readonly object[], more: object = {}) => ({
  schema: 2,
  id: "skills",
  version: "1",
  files,
  ...more,
});
const packed = (content: Buffer | string) => {
  // Length and digest are taken from the compressed bytes, so the outer check passes and a refusal
  // must come from what is inside.
  const bytes = gzipSync(content);
  return { entry: { id: "skills", version: "1", bytes: bytes.length, sha256: sha256(bytes) }, bytes };
};
/** A package of these index entries, with one piece of data for each. */
const packOf = (files: readonly object[], more: object = {}) =>
  packed(Buffer.concat([indexBlock(index(files, more)), Buffer.from(DATA.repeat(files.length))]));

test("a package installs, its programs can run, and an installed one makes room", async () => {
  const root = path.join(await temporaryFolder(), "environment");
  const folder = await temporaryFolder();
  await mkdir(path.join(folder, "bin"));
  await writeFile(path.join(folder, "bin/tool"), "#!/bin/sh\necho hi\n");
  await writeFile(path.join(folder, "empty"), "");
  // The installer writes its own record after the package's files, so a packed file of this name
  // doesn't survive as the record.
  await writeFile(path.join(folder, "installed.json"), "not the record");
  const { entry, bytes } = await environmentPackage("skills", "1.0", folder);
  const installed = await installPackage(root, entry, bytes);
  expect(installed).toBe(path.join(root, "skills-1.0"));
  expect(await readFile(path.join(installed, "bin/tool"), "utf8")).toBe("#!/bin/sh\necho hi\n");
  const record = JSON.parse(await readFile(path.join(installed, "installed.json"), "utf8")) as {
    files: unknown;
  };
  expect(record).toMatchObject({ id: "skills", version: "1.0", sha256: entry.sha256 });
  expect(record.files).toContainEqual({ path: "empty", bytes: 0, sha256: sha256("") });

  // Marks the first installation. The second install renames that folder to a `.previous-` name,
  // so the mark must be gone from the target and turn up there.
  await writeFile(path.join(installed, "mine"), "");
  await installPackage(root, entry, bytes);
  expect(existsSync(path.join(installed, "mine"))).toBe(false);
  const previous = (await readdir(root)).find((name) => name.startsWith("skills-1.0.previous-"));
  expect(previous && existsSync(path.join(root, previous, "mine"))).toBeTruthy();
});

test("the document form carries its files in itself", async () => {
  const root = await temporaryFolder();
  const files = [file("a", { data: Buffer.from(DATA).toString("base64") })];
  // There is no length in front here: the first byte is `{`, by which `unpack` takes the whole
  // content as one JSON document.
  const { entry, bytes } = packed(JSON.stringify(index(files, { schema: 1 })));
  expect(await readFile(path.join(await installPackage(root, entry, bytes), "a"), "utf8")).toBe(DATA);
});

test("an index of any length reads as one", async () => {
  for (let length = 0; length < 256; length++) {
    // A block starts with its length, low byte first, and a first byte of 123 would be `{` and
    // pass for a document. The bare JSON has 8 characters and the x's, so 115 of them make just
    // 123. 256 lengths in a row bring the low byte through each value.
    const block = indexBlock({ a: "x".repeat(length) });
    expect(block[0]).not.toBe("{".charCodeAt(0));
    // The files are read from `4 + length` on, so the length must cover all that the block holds
    // after its first four bytes.
    expect(block.readUInt32LE(0)).toBe(block.length - 4);
  }
});

const long = Buffer.alloc(4);
// More than the 2 MiB allowed for an index, and more than the four bytes that are there.
long.writeUInt32LE(3_000_000);

// The rows follow the order of the checks. `ab` is too short to hold a length. `a` and `A` are one
// name once folded to lower case. With 9 bytes stated, the slice gives just the 4 that are left,
// and the lengths differ. With 0 bytes stated and the digest of nothing, the file itself passes,
// but the reading stops 4 bytes before the end.
for (const [name, { entry, bytes }, message] of [
  ["is another file", { ...packOf([file("a")]), bytes: gzipSync("x") }, "环境安装包摘要或长度不一致"],
  ["has no index", packed("ab"), "环境包索引无效"],
  ["has an index beyond its end", packed(long), "环境包索引无效"],
  ["is for another tool", packOf([file("a")], { id: "godot" }), "环境安装包格式不支持"],
  ["is empty", packOf([]), "环境安装包格式不支持"],
  ["leaves its folder", packOf([file("../a")]), "环境安装包路径无效"],
  ["names a device", packOf([file("b/NUL.txt")]), "环境安装包路径无效"],
  ["has a file twice", packOf([file("a"), file("A")]), "环境包文件重复或无效"],
  ["lacks a file's data", packOf([file("a")], { schema: 1 }), "环境包文件重复或无效"],
  ["has other data than it says", packOf([file("a", { sha256: sha256("x") })]), "环境包文件校验失败"],
  ["ends early", packOf([file("a", { bytes: 9 })]), "环境包文件校验失败"],
  [
    "has more data than it says",
    packOf([file("a", { bytes: 0, sha256: sha256("") })]),
    "环境包存在未登记数据",
  ],
] as const)
  test(`a package that ${name} is refused and leaves nothing`, async () => {
    const root = await temporaryFolder();
    await expect(installPackage(root, entry, bytes)).rejects.toMatchObject({ message });
    expect(await readdir(root)).toEqual([]);
  });

test.skipIf(process.platform === "win32")("nothing is installed through a link, or over one", async () => {
  const folder = await temporaryFolder();
  const { entry, bytes } = packOf([file("a")]);
  await mkdir(path.join(folder, "real"));
  await symlink(path.join(folder, "real"), path.join(folder, "link"));
  await expect(installPackage(path.join(folder, "link"), entry, bytes)).rejects.toThrow(
    "环境目录不能包含链接",
  );
  // The package would go to this very name, id and version joined, so the target itself is a link
  // while the root is an ordinary folder.
  await symlink(path.join(folder, "real"), path.join(folder, "skills-1"));
  await expect(installPackage(folder, entry, bytes)).rejects.toThrow("现有环境目录不能包含链接");
  expect(await readdir(path.join(folder, "real"))).toEqual([]);
  expect((await readdir(folder)).sort()).toEqual(["link", "real", "skills-1"]); // nor is half a package left
});

/** A program that answers like a Python with the image packages, or like one without. */
async function fakePython(ready: boolean): Promise<string> {
  const folder = await temporaryFolder();
  // The name matters: after an install, `Environment` looks for `python.exe` in the package's
  // folder.
  const program = path.join(folder, "python.exe");
  // The check calls the program with `-I`, `-c` and the code, so `$3` is the code, which holds the
  // ready mark. Echoing it is enough to pass; leaving with code 1 fails.
  await writeFile(program, ready ? `#!/bin/sh\necho "$3" | tr -d '"'\n` : "#!/bin/sh\nexit 1\n");
  await chmod(program, 0o755);
  return program;
}

async function environment(python: string, change: object = {}) {
  // Packs the folder of the given Python, so what gets installed is a copy of the same script.
  // `change` falsifies the manifest's entry and leaves the bytes alone.
  const { entry, bytes } = await environmentPackage("python", "1", path.dirname(python));
  const directory = await temporaryFolder();
  const told: string[] = [];
  const manifest = vi.fn(async () => ({
    schema: 1,
    platform: "win32-x64",
    packages: [{ ...entry, ...change }],
  }));
  const own = new Environment(directory, {
    effectsOnly: true,
    manifest,
    download: async () => bytes,
    progress: (text) => told.push(text),
  });
  return { own, directory, manifest, told };
}

test.skipIf(process.platform === "win32")(
  "a Python for pictures is installed once, and one that is there is used",
  async () => {
    // No program lies there, so the first check fails and the package has to be installed.
    vi.stubEnv("TOVIK_PYTHON_EXE", "/gone");
    const { own, directory, manifest, told } = await environment(await fakePython(true));
    // The second call starts while the first is under way and must get the same result object, not
    // an equal one.
    const [first, second] = await Promise.all([own.prepareEffects(), own.prepareEffects()]);
    const python = path.join(directory, "environment/python-1/python.exe");
    expect(first).toEqual({ python, requiresGodot: false, requiresGlobalSkills: false });
    expect(second).toBe(first);
    // By now the first preparation is over, so this is a new run. It finds the saved path working
    // and needs no manifest, which keeps the count at 1.
    await own.prepareEffects();
    expect(manifest.mock.calls.length).toBe(1);
    expect(told).toEqual(["正在准备特效素材处理环境…"]);
    expect(await own.load()).toEqual({ python });

    const present = await fakePython(true);
    vi.stubEnv("TOVIK_PYTHON_EXE", present);
    // A new directory has no settings, so the path from the variable is tried, and it works.
    const other = await environment(present);
    expect((await other.own.prepareEffects()).python).toBe(present);
    expect(other.manifest.mock.calls.length).toBe(0);
  },
);

test.skipIf(process.platform === "win32")("what the server offers must be registered and work", async () => {
  vi.stubEnv("TOVIK_PYTHON_EXE", "");
  const notReady = "服务器素材处理环境包尚未就绪，无法开始制作";
  // Each change breaks one condition on the entry, and all end in the same message before any
  // download.
  for (const change of [
    { id: "godot" },
    { url: "https://else/python" },
    { bytes: 0 },
    { sha256: "A".repeat(64) },
  ])
    await expect((await environment(await fakePython(true), change)).own.prepareEffects()).rejects.toThrow(
      notReady,
    );
  // The package itself installs well here; it is the second check, on the installed program, that
  // fails.
  await expect((await environment(await fakePython(false))).own.prepareEffects()).rejects.toThrow(
    "素材处理环境校验失败，暂未开始生成，请重新配置",
  );
});
