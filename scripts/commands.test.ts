import { build } from "esbuild";
import { readFile } from "node:fs/promises";
import { isBuiltin } from "node:module";
import { expect, test } from "vitest";

test("every command starts on a machine that has no package yet, to install them", async () => {
  const { scripts } = JSON.parse(await readFile("package.json", "utf8")) as {
    scripts: Record<string, string>;
  };
  const files = Object.values(scripts).flatMap((script) => script.match(/scripts\/\w+\.mjs/) ?? []);
  expect(files).toContain("scripts/start.mjs");
  const { metafile } = await build({
    entryPoints: [...new Set(files)],
    outdir: "out",
    write: false,
    bundle: true,
    splitting: true, // what is imported later lies in files of its own
    platform: "node",
    format: "esm",
    packages: "external",
    metafile: true,
  });
  const needed = (output: string): string[] =>
    (metafile.outputs[output]?.imports ?? [])
      .filter(({ kind }) => kind === "import-statement")
      .flatMap(({ path, external }) => (external ? path : needed(path)));
  for (const [output, { entryPoint }] of Object.entries(metafile.outputs))
    if (entryPoint && files.includes(entryPoint))
      expect([entryPoint, needed(output).filter((name) => !isBuiltin(name))]).toEqual([entryPoint, []]);
});
