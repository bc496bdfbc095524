import { readFile } from "node:fs/promises";
import path from "node:path";
import { contentType } from "../../src/common/content-type.ts";
import { isRelativeName } from "../../src/common/relative-name.ts";

/** On every answer of a workshop's server: its pages load nothing from elsewhere and are shown in no frame. */
export const PAGE_HEADERS = {
  "Cache-Control": "no-store",
  "X-Content-Type-Options": "nosniff",
  "Content-Security-Policy":
    "default-src 'none'; script-src 'self'; worker-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' blob: data:; media-src 'self' blob: data:; font-src 'self'; connect-src 'self'; base-uri 'none'; frame-ancestors 'none'",
};

/** A file of the first folder that has it. */
export async function pageFile(
  name: string,
  ...folders: readonly (string | undefined)[]
): Promise<{ readonly type: string; readonly body: Buffer } | undefined> {
  if (!isRelativeName(name)) return undefined;
  for (const folder of folders) {
    const body = folder && (await readFile(path.join(folder, name)).catch(() => undefined));
    if (body) return { type: contentType(name), body };
  }
  return undefined;
}
