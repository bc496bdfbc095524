import { systemProgram } from "../common/process-tree.ts";

export interface Launch {
  readonly command: string;
  readonly args: readonly string[];
  readonly options: { readonly env: NodeJS.ProcessEnv; readonly windowsVerbatimArguments?: boolean };
}

/**
 * How a configured program is started. Two kinds can't be started by themselves on Windows: wrapper scripts, which
 * go through the command interpreter, and scripts of Node, which run under this very Node everywhere.
 */
export function launch(
  program: string,
  args: readonly string[],
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform = process.platform,
): Launch {
  if (/\.[cm]?js$/i.test(program))
    return { command: process.execPath, args: [program, ...args], options: { env } };
  if (platform !== "win32" || !/\.(cmd|bat)$/i.test(program))
    return { command: program, args, options: { env } };
  const quoted = args.map((argument) => `"${argument.replaceAll('"', '""')}"`);
  return {
    command: env.ComSpec || systemProgram("cmd.exe"),
    // The path comes from the environment, so that nothing in it can end the command line early.
    args: ["/d", "/s", "/c", `""%TOVIK_AGY_BIN%" ${quoted.join(" ")}"`],
    options: { env: { ...env, TOVIK_AGY_BIN: program }, windowsVerbatimArguments: true },
  };
}

/** A path from a setting, which people often write in quotes. */
export const configuredPath = (value: string | undefined): string =>
  (value ?? "").trim().replace(/^"/, "").replace(/"$/, "");
