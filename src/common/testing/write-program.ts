import { copyFile, writeFile } from "node:fs/promises";
import path from "node:path";

/** Windows doesn't read a script's first line. Where it is tried, a program that does lies beside Node; it starts the
 * script that has its name without the ending. */
export const starter = path.join(path.dirname(process.execPath), "script.exe");

/** What a script begins with that this Node runs. Linux takes no program there whose path has a space. */
export const runByNode =
  process.platform === "win32"
    ? `#!${process.execPath}\n`
    : `#!/bin/sh\n":" //; exec "${process.execPath}" "$0" "$@"\n`;

/** Writes a script for Node that starts like any program, and answers what to start. */
export async function writeProgram(file: string, source: string): Promise<string> {
  await writeFile(file, runByNode + source, { mode: 0o755 });
  if (process.platform !== "win32") return file;
  await copyFile(starter, `${file}.exe`);
  return `${file}.exe`;
}
