import { mkdir } from "node:fs/promises";
import { refuseMissing } from "./refuse-missing.ts";

/** A path up to the folder of an account, which `accountKey` names. */
const ACCOUNT = /^.*?[\\/][0-9a-f]{64}(?=[\\/]|$)/;

/** Makes a folder with those above it, but no account's: a workshop makes that one when it opens. Where it has gone since, all
 * that the user has made went with it, and whatever a job still writes would begin a new one in its place. */
export async function ensureFolder(folder: string): Promise<void> {
  const [account] = ACCOUNT.exec(folder) ?? [];
  if (account !== undefined) await refuseMissing(account);
  await mkdir(folder, { recursive: true });
}
