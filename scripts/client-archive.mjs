// Writes the one file that an installed client's modules, pages and runtimes lie in.
import { readdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";

/** A line names the files and their sizes, then come their contents, all in one order and uncompressed: an update then
 * carries little more than what has changed.
 * @param {string} app the folder of the built client
 * @param {string} archive */
export async function writeClientArchive(app, archive) {
  const entries = await readdir(app, { recursive: true, withFileTypes: true });
  const names = entries
    .filter((entry) => entry.isFile() && !/^builtin-release\.json$|\.map$/.test(entry.name))
    .map((entry) => path.relative(app, path.join(entry.parentPath, entry.name)).replaceAll(path.sep, "/"))
    .sort();
  const contents = await Promise.all(names.map((name) => readFile(path.join(app, name))));
  const sizes = Object.fromEntries(names.map((name, at) => [name, contents[at]?.length]));
  await writeFile(archive, Buffer.concat([Buffer.from(`${JSON.stringify(sizes)}\n`), ...contents]));
}
