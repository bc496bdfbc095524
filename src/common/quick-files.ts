// For whoever asks for hundreds of files at once: the same functions of node:fs/promises take two to three times as long.
import * as files from "node:fs";
import { promisify } from "node:util";

export const lstat = promisify(files.lstat);
export const stat = promisify(files.stat);
export const readFile = promisify(files.readFile);
