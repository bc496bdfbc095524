import { build } from "esbuild";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { flushFiles, lockFile, save } from "./save.ts";
import { watchFlushes } from "./testing/flushed-files.ts";
import { MOMENT_STEP } from "./testing/moment-step.ts";

let folder = "";
beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), "save-"));
});
afterAll(() => rm(folder, { recursive: true }));

test("replaces a document whole and leaves nothing beside it", async () => {
  const file = path.join(folder, "new/settings.json");
  await save(file, { theme: "dark", recent: [1] });
  await save(file, { theme: "light" });
  expect(await readFile(file, "utf8")).toBe('{\n  "theme": "light"\n}');
  await save(file, { theme: "light" }, { compact: true, temporary: "settings.json.tmp" });
  expect(await readFile(file, "utf8")).toBe('{"theme":"light"}');
  expect(await readdir(path.dirname(file))).toEqual(["settings.json"]);
});

test("a failed write keeps the old document and removes the temporary file", async () => {
  const file = path.join(folder, "taken/record.json");
  await mkdir(path.join(file, "inside"), { recursive: true });
  await expect(save(file, 1, { retries: [1] })).rejects.toThrow();
  expect(await readdir(path.dirname(file))).toEqual(["record.json"]);
});

test("a document has its name on the disk by the time that it is saved", async () => {
  const isFlushed = await watchFlushes();
  const files = Array.from({ length: 9 }, (_, number) =>
    path.join(folder, `named-${number % 3}/${number}.json`),
  );
  await Promise.all(files.map((file) => save(file, 1)));
  for (const file of files)
    expect(await isFlushed(path.dirname(file)), file).toBe(process.platform !== "win32"); // which does so by itself
});

test("copies reach the disk, however many", async () => {
  const isFlushed = await watchFlushes();
  const copies = Array.from({ length: 9 }, (_, number) => path.join(folder, `copy-${number}.wav`));
  await Promise.all(copies.map((copy) => writeFile(copy, "RIFF")));
  await flushFiles(...copies);
  for (const copy of copies) expect(await isFlushed(copy)).toBe(true);
  await expect(flushFiles(...copies, path.join(folder, "gone.wav"))).rejects.toThrow("ENOENT");
});

test("changes of one file run one after another", async () => {
  const file = path.join(folder, "count.json");
  await save(file, 0);
  const addOne = () =>
    lockFile(file, async () => save(file, Number(JSON.parse(await readFile(file, "utf8"))) + 1));
  await Promise.all(Array.from({ length: 30 }, addOne));
  expect(await readFile(file, "utf8")).toBe("30");
});

test("a process ended in mid-write never leaves half a file", { timeout: 300_000 }, async () => {
  const script = path.join(folder, "writer.mjs");
  const built = await build({
    stdin: {
      resolveDir: import.meta.dirname,
      contents: `import { save } from "./save.ts";
        const file = process.argv[2];
        for (let round = 0; ; round++) {
          await save(file, { round, rows: Array(20_000).fill(round) });
          if (round === 0) process.stdout.write("ready");
        }`,
    },
    bundle: true,
    platform: "node",
    format: "esm",
    write: false,
  });
  await writeFile(script, built.outputFiles[0]?.contents ?? "");

  let leftOvers = 0;
  const endOnce = async (number: number) => {
    const file = path.join(folder, `ended/${number}/document.json`);
    const writer = spawn(process.execPath, [script, file], { stdio: ["ignore", "pipe", "inherit"] });
    const exit = once(writer, "exit");
    await once(writer.stdout, "data");
    await new Promise((resolve) => setTimeout(resolve, Math.random() * 12));
    writer.kill("SIGKILL");
    await exit;
    const { round, rows } = JSON.parse(await readFile(file, "utf8")) as { round: number; rows: number[] };
    expect(rows).toHaveLength(20_000);
    expect(rows.at(-1)).toBe(round);
    leftOvers += (await readdir(path.dirname(file))).length - 1;
  };
  const numbers = Array.from({ length: 240 / MOMENT_STEP }, (_, number) => number);
  await Promise.all(
    Array.from({ length: 8 }, async () => {
      for (let next = numbers.pop(); next !== undefined; next = numbers.pop()) await endOnce(next);
    }),
  );
  // Temporary files that stayed are the proof that writes were cut.
  expect(leftOvers).toBeGreaterThan(20 / MOMENT_STEP);
});
