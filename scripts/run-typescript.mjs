// Bundles the project's TypeScript files that fit a name and loads them: the pictures and the measurements.
import { build } from "esbuild";
import { readFile, rm } from "node:fs/promises";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { findFiles, root } from "./files.mjs";

/** A bundle holds files of many folders: each is told its own.
 * @type {import("esbuild").Plugin} */
const ownFolders = {
  name: "own-folders",
  setup(bundle) {
    bundle.onLoad({ filter: /\.(ts|mjs)$/ }, async ({ path: file }) => ({
      contents: (await readFile(file, "utf8")).replaceAll("import.meta.dirname", () =>
        JSON.stringify(path.dirname(file)),
      ),
      loader: "ts",
    }));
  },
};

/** @param {string} ending for example ".look.ts" @param {string} part only files whose path holds it */
export async function loadModules(ending, part = "") {
  const files = [...(await findFiles("src", /\.ts$/)), ...(await findFiles("services", /\.ts$/))].filter(
    (file) => file.endsWith(ending) && file.includes(part),
  );
  const loaded = [];
  for (const file of files) loaded.push({ file, module: await importTypeScript(file) });
  return loaded;
}

/** @param {string} file */
export async function importTypeScript(file) {
  // The bundle lies inside the project, so that it finds the project's packages.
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
      plugins: [ownFolders],
      logLevel: "warning",
    });
    return await import(pathToFileURL(bundle).href);
  } finally {
    await rm(bundle, { force: true });
  }
}
