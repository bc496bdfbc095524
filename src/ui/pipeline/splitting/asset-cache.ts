import { createHash, randomUUID } from "node:crypto";
import type { UiAccount } from "../../host/contract.ts";

/** Stores a picture under a name that `<6 hex>`-like marks keep apart from all others, and answers its address. */
export type SaveAsset = (name: (mark: string) => string, bytes: Uint8Array) => Promise<string>;

/** Stores the pictures of one page. The same picture is stored once, also when the page is built again. */
export function assetCache({ assets }: UiAccount, projectId: string): SaveAsset {
  const known = new Map<string, string>();
  return async (name, bytes) => {
    const digest = createHash("sha1").update(bytes).digest("hex");
    const stored = known.get(digest);
    if (stored) return stored;
    const { url } = await assets.saveProjectFile(projectId, name(randomUUID().replaceAll("-", "")), bytes);
    known.set(digest, url);
    return url;
  };
}
