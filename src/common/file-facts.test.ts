import { mkdtemp, rename, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { FileFacts } from "./file-facts.ts";

test("files are parsed once, and again only when they changed", async () => {
  const folder = await mkdtemp(path.join(tmpdir(), "facts-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const file = (name: string) => path.join(folder, name);
  const picked: string[] = [];
  const facts = new FileFacts((document) => {
    const { name } = document as { name: string };
    picked.push(name);
    return name;
  });
  const read = async (...names: string[]) => {
    const found = await facts.read(folder, names.map(file));
    return { names: [...found.facts.values()], whole: found.whole };
  };

  await writeFile(file("a"), '\uFEFF{"name":"one"}');
  await writeFile(file("b"), '{"name":"two"}');
  expect(await read("a", "gone", "b")).toEqual({ names: ["one", "two"], whole: true });
  await Promise.all([read("a", "b"), read("a", "b")]);
  expect(picked).toEqual(["one", "two"]);

  await writeFile(file("next"), '{"name":"six"}'); // as long as before, moved into its place
  await rename(file("next"), file("b"));
  expect((await read("a", "b")).names).toEqual(["one", "six"]);

  await writeFile(file("b"), '{"name":');
  expect(await read("a", "b")).toEqual({ names: ["one"], whole: false });
  expect(picked).toEqual(["one", "two", "six"]);
});
