// Bundles the project's TypeScript files that fit a name and loads them: the pictures and the measurements.
import { build } from "esbuild";
import { rm } from "node:fs/promises";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { findFiles, root } from "./files.mjs";

/** @param {string} ending for example ".look.ts" @param {string} part only files whose path holds it */
export async function loadModules(ending, part = "") {
  const files = [...(await findFiles("src", /\.ts$/)), ...(await findFiles("services", /\.ts$/))].filter(
    (file) => file.endsWith(ending) && file.includes(part),
  );
  const loaded = [];
  for (const file of files) {
    // The bundle lies beside its source, so that import.meta.dirname holds.
    const bundle = path.join(root, file.replace(/\.ts$/, ".bundle.mjs"));
    try {
      await build({
        entryPoints: [path.join(root, file)],
        outfile: bundle,
        bundle: true,
        platform: "node",
        format: "esm",
        target: "node20.19",
        packages: "external",
        logLevel: "warning",
      });
      loaded.push({ file, module: await import(pathToFileURL(bundle).href) });
    } finally {
      await rm(bundle, { force: true });
    }
  }
  return loaded;
}
