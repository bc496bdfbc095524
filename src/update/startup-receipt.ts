import { lstat } from "node:fs/promises";
import path from "node:path";
import { STARTUP_RECEIPT, STARTUP_TOKEN } from "../common/client-files.ts";
import { missingIs } from "../common/error-message.ts";
import { ordinary } from "../common/ordinary-path.ts";
import { save } from "../common/save.ts";
import type { StartupReceipt } from "./contract.ts";
import type { ReleaseNumbers } from "./release-manifest.ts";
import { isFolderOf } from "./update-folders.ts";

/** The receipt's file in an install's folder. */
export const RECEIPT_FILE = "startup.json";

export const isStartupToken = (token: unknown): token is string =>
  typeof token === "string" && /^[0-9a-f]{48}$/.test(token);

/** Takes the receipt that an install gave to this start out of the environment, so that no later process inherits it. */
export function take(environment: Record<string, string | undefined>): StartupReceipt | undefined {
  const { [STARTUP_RECEIPT]: file, [STARTUP_TOKEN]: token } = environment;
  delete environment[STARTUP_RECEIPT];
  delete environment[STARTUP_TOKEN];
  return file === undefined && token === undefined ? undefined : checked({ file, token });
}

/** Tells the install that waits for it which release has come up. */
export async function acknowledge(receipt: StartupReceipt, running: ReleaseNumbers): Promise<void> {
  const { file, token } = checked(receipt); // it may come from a later start
  await ordinary(path.dirname(file), "更新回执目录包含链接");
  if ((await lstat(file).catch(missingIs(undefined)))?.isSymbolicLink())
    throw new Error("更新回执不能是链接");
  const { version, revision } = running;
  await save(file, { phase: "ready", token, version, revision, pid: process.pid }, { compact: true });
}

function checked({ file, token }: { readonly file: unknown; readonly token: unknown }): StartupReceipt {
  const named =
    typeof file === "string" &&
    path.isAbsolute(file) &&
    path.basename(file) === RECEIPT_FILE &&
    isFolderOf("install", path.dirname(file));
  if (!named || !isStartupToken(token)) throw new Error("更新启动回执无效");
  return { file, token };
}
