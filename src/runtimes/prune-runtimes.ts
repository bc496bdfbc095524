import { lstat, readdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "../common/error-message.ts";
import { ordinary } from "../common/ordinary-path.ts";

/** Removes the unpacked runtimes of earlier archives. Anything odd stays, and fails the start that met it: it may be
 * somebody's files. */
export async function pruneRetiredRuntimes(base: string, current: string): Promise<void> {
  for (const name of await readdir(base)) {
    if (!/^[0-9a-f]{64}$/.test(name) || name === current) continue;
    const folder = path.resolve(base, name);
    if (!(await lstat(folder)).isDirectory()) throw new Error("旧版运行缓存包含异常路径");
    await ordinary(folder, "旧版缓存不能是目录链接");
    const marker = await readFile(path.join(folder, ".ready"), "utf8").catch(missingIs(undefined));
    if (marker !== undefined && marker !== name) throw new Error("旧版缓存标识异常，拒绝清理");
    const inside = await readdir(folder, { recursive: true, withFileTypes: true });
    if (inside.some((entry) => entry.isSymbolicLink())) throw new Error("旧版运行缓存包含链接");
    await rm(folder, { recursive: true, maxRetries: 3 });
  }
}
