import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { ZipArchive } from "../zip-archive.ts";

/** Writes all that an archive holds into a folder. */
export async function unpackZip(zip: Buffer, folder: string): Promise<void> {
  const archive = await ZipArchive.open(zip);
  for (const entry of archive.entries) {
    const file = path.join(folder, entry.name);
    await mkdir(path.dirname(file), { recursive: true });
    await writeFile(file, await archive.read(entry));
  }
  archive.close();
}
