import { randomBytes } from "node:crypto";
import path from "node:path";

/** Both lie in the folder of the updates: a stage holds a whole release, an install what goes with its installation. */
type Kind = "stage" | "install";

export const newFolder = (kind: Kind, root: string, revision: number): string =>
  path.join(root, `${kind}-${revision}-${randomBytes(6).toString("hex")}`);

/** Whether a path from a record or from the environment ends in such a folder's name. */
export const isFolderOf = (kind: Kind, folder: string): boolean =>
  new RegExp(`^${kind}-\\d+-[0-9a-f]{12}$`).test(path.basename(folder));
