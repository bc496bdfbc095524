// Finds the project's files by their place and name.
import { existsSync } from "node:fs";
import { readdir } from "node:fs/promises";
import path from "node:path";

const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(
    `This is Node ${process.versions.node}. Please install Node 20.19 or later: https://nodejs.org`,
  );
  process.exit(1);
}

export const root = path.resolve(import.meta.dirname, "..");

/** The files below a folder whose path, written with slashes and relative to the project, fits the pattern.
 * @param {string} folder
 * @param {RegExp} pattern */
export async function findFiles(folder, pattern) {
  const place = path.join(root, folder);
  if (!existsSync(place)) return []; // git keeps no empty folders
  const found = await readdir(place, { recursive: true, withFileTypes: true });
  return found
    .filter((entry) => entry.isFile())
    .map((entry) => path.relative(root, path.join(entry.parentPath, entry.name)).replaceAll(path.sep, "/"))
    .filter((file) => pattern.test(file))
    .sort();
}
