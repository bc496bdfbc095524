import path from "node:path";

/** Puts folders at the front of the search path, unless they are on it. */
export function prependPath(env: NodeJS.ProcessEnv, folders: readonly string[]): NodeJS.ProcessEnv {
  const name = Object.keys(env).find((key) => key.toLowerCase() === "path") ?? "PATH";
  const parts = (env[name] ?? "").split(path.delimiter).filter(Boolean);
  const form = (folder: string) => (process.platform === "win32" ? folder.toLowerCase() : folder);
  const known = new Set(parts.map(form));
  const added = folders.filter((folder) => !known.has(form(folder)));
  return { ...env, [name]: [...added, ...parts].join(path.delimiter) };
}
