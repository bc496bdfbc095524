// What a job has made so far stands in its record. When it was stopped, or couldn't save its work, it goes on from there:
// the agent isn't asked, and paid, for the same thing twice.
import { fileExists } from "../../common/file-exists.ts";
import type { Run } from "../host/contract.ts";

/** What a job has made: parts that fit into JSON, by their names. It goes when the job is done. */
export function madeBy({ job }: Run): Record<string, unknown> & { drawing?: string } {
  job.meta.made ??= {};
  return job.meta.made as Record<string, unknown>; // the host's own record
}

/** Makes one of these parts, unless an earlier run has made it and it is still there. */
export async function makeOnce<Part>(
  run: Run,
  name: string,
  make: () => Promise<Part>,
  isThere: (part: Part) => Promise<boolean> = async () => true,
): Promise<Part> {
  const known = madeBy(run)[name] as Part | undefined;
  if (known !== undefined && (await isThere(known))) return known;
  const part = await make();
  run.goOn();
  madeBy(run)[name] = part;
  return part;
}

/** Saves the finished picture of an editor's job and answers its address, by which an open editor knows it again. */
export const savePictureOnce = (run: Run, name: string, picture: Uint8Array): Promise<string> => {
  const { assets } = run.account;
  return makeOnce(
    run,
    "picture",
    async () => (await assets.saveProjectFile(run.job.projectId, name, picture)).url,
    (url) => fileExists(assets.resolveLocalAssetPath(url) ?? ""),
  );
};
