import { lstat, realpath } from "node:fs/promises";
import path from "node:path";
import { contentType } from "../../common/content-type.ts";
import { isInside, readOrdinary } from "../../common/ordinary-path.ts";
import type { TaskMedia } from "../contract.ts";

const IMAGE_BYTES = 25 * 1024 * 1024;
const AUDIO_BYTES = 30 * 1024 * 1024;

/** The first of the pictures that lies in the folder and may be read. */
export const picture = (root: string, files: readonly string[]): Promise<TaskMedia | undefined> =>
  media("image", root, files, IMAGE_BYTES);

export const sound = (root: string, files: readonly string[]): Promise<TaskMedia | undefined> =>
  media("audio", root, files, AUDIO_BYTES);

async function media(
  kind: TaskMedia["kind"],
  root: string,
  files: readonly string[],
  maxBytes: number,
): Promise<TaskMedia | undefined> {
  for (const file of files) {
    const bytes = await readOrdinaryBuffer(root, file, maxBytes);
    if (!bytes) continue;
    const mime = contentType(file);
    return { ok: true, kind, mime, dataUrl: `data:${mime};base64,${bytes.toString("base64")}` };
  }
  return undefined;
}

/** A file's bytes, if it lies in the folder with all links resolved and is itself no link, not empty and not too large. */
async function readOrdinaryBuffer(root: string, file: string, maxBytes: number): Promise<Buffer | undefined> {
  if (!isInside(path.resolve(root), path.resolve(file))) return undefined;
  try {
    const [inside, real, own] = await Promise.all([realpath(root), realpath(file), lstat(file)]);
    if (own.isSymbolicLink() || !isInside(inside, real)) return undefined;
    const bytes = await readOrdinary(real, { atMost: maxBytes, linked: "", invalid: "" });
    return bytes.length > 0 ? bytes : undefined;
  } catch {
    return undefined;
  }
}

/** An id from outside that may become part of a path. */
export const ID_SAFE_RE = /^[a-z0-9][a-z0-9_-]{1,63}$/i;

/** The file behind an address such as "/api/ui-assets/<project>/<path>?v=1", if it is one. */
export function assetFile(
  root: string,
  route: "map-assets" | "ui-assets",
  address: string,
): string | undefined {
  const match = new RegExp(`^/api/${route}/([^/]+)/(.+)$`).exec(address.split("?")[0] ?? "");
  try {
    const id = decodeURIComponent(match?.[1] ?? "");
    const name = decodeURIComponent(match?.[2] ?? "");
    return ID_SAFE_RE.test(id) && name && !name.includes("..")
      ? path.join(root, "assets", id, name)
      : undefined;
  } catch {
    return undefined; // an escape that decodes to nothing names no file
  }
}
