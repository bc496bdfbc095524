import { createHash, randomUUID } from "node:crypto";
import type { Run } from "../../host/contract.ts";
import { writeInTurn } from "../write-in-turn.ts";

/** Stores a picture and answers its address. Its name gets a mark that keeps it apart from all others. */
export type SaveAsset = (name: (mark: string) => string, bytes: Uint8Array) => Promise<string>;

/** Stores the pictures of one page. The same picture is stored once, also when the page is built again. */
export function assetCache(run: Run): SaveAsset {
  const { account, job } = run;
  const known = new Map<string, string>();
  return async (name, bytes) => {
    const digest = createHash("sha1").update(bytes).digest("hex");
    const stored = known.get(digest);
    if (stored) return stored;
    const file = name(randomUUID().replaceAll("-", ""));
    const { url } = await writeInTurn(run, () => account.assets.saveProjectFile(job.projectId, file, bytes));
    known.set(digest, url);
    return url;
  };
}
