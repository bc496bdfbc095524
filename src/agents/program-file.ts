import { statSync } from "node:fs";

/** When a program was last changed; undefined for what is none. Windows lets nobody look at a Store program's alias, which
 * may stand on the search path before the program that is meant. */
export function programTime(file: string): number | undefined {
  try {
    const found = statSync(file);
    return found.isFile() ? found.mtimeMs : undefined;
  } catch {
    return undefined;
  }
}

export const isProgram = (file: string): boolean => programTime(file) !== undefined;
