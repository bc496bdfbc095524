import { mkdir } from "node:fs/promises";
import path from "node:path";
import { ordinaryFolder } from "../../common/ordinary-path.ts";
import { Assets } from "./assets.ts";
import type { AccountPlace, UiAccount } from "./contract.ts";
import { Documents } from "./documents.ts";
import { Library } from "./library.ts";
import { LINKED } from "./paths.ts";
import type { UiSources } from "./sources.ts";
import { clearWorkFolders } from "./work-folder.ts";

/** The account that the host serves, with all that its page may do to it. */
export interface ServedAccount extends UiAccount {
  readonly documents: Documents;
  readonly library: Library;
}

/** Makes an account's folders ready. */
export async function openAccount(place: AccountPlace, sources: UiSources): Promise<ServedAccount> {
  const root = await ordinaryFolder(place.root, LINKED);
  for (const folder of ["projects", "templates", "layouts", "assets", "jobs"])
    await mkdir(path.join(root, folder), { recursive: true });
  await clearWorkFolders(root);
  const documents = new Documents(root);
  const assets = new Assets(root, sources, documents);
  return { ...place, root, sources, documents, assets, library: new Library(root, documents) };
}
