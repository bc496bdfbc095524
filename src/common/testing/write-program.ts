import { copyFile, writeFile } from "node:fs/promises";
import path from "node:path";

/** Writes a script for Node that starts like any program, and answers what to start. Windows doesn't read a script's
 * first line; where it is tried, a starter for that lies beside Node. */
export async function writeProgram(file: string, source: string): Promise<string> {
  await writeFile(file, `#!${process.execPath}\n${source}`, { mode: 0o755 });
  if (process.platform !== "win32") return file;
  await copyFile(path.join(path.dirname(process.execPath), "script.exe"), `${file}.exe`);
  return `${file}.exe`;
}
