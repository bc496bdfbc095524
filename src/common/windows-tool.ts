import { systemProgram } from "./process-tree.ts";

/** How to run one of Windows' own tools so that it answers in UTF-8: in the system's code page, which it uses by itself,
 * Chinese names can't be read. The interpreter reads the words, so none may come from outside. */
export const windowsTool = (name: string, ...words: readonly string[]) =>
  ({
    command: systemProgram("cmd.exe"),
    args: [
      "/d",
      "/s",
      "/c",
      `"${systemProgram("chcp.com")} 65001>nul & ${[systemProgram(name), ...words].join(" ")}"`,
    ],
    options: { windowsVerbatimArguments: true, windowsHide: true },
  }) as const;
