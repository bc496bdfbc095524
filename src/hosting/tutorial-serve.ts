import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { contentType } from "../common/content-type.ts";
import { isMissing } from "../common/error-message.ts";
import { isRelativeName } from "../common/relative-name.ts";
import type { Reply } from "../common/reply.ts";

const resource = path.join(path.dirname(process.execPath), "resources/tutorial");

/** Where the tutorial's files lie, for the hall and for every workshop. An installed client may have them among its
 * resources. */
export const TUTORIAL_DIR: string = existsSync(path.join(resource, "tutorial-modal.js"))
  ? resource
  : path.join(appFolder, "tutorial/page");

const route = "/tutorial/";
const refuse = (status: number, body: string): Reply => ({
  status,
  type: "text/plain; charset=utf-8",
  body,
});

/** Answers an address that begins with /tutorial/, from where a workshop's page loads the tutorial. */
export async function serveTutorialAsset(asked: string): Promise<Reply> {
  const name = asked.slice(route.length);
  if (!isRelativeName(name) || name.includes("..")) return refuse(403, "Forbidden");
  try {
    const body = await readFile(path.join(TUTORIAL_DIR, name));
    return { type: contentType(name), body, headers: { "Cache-Control": "no-cache" } };
  } catch (error) {
    if (isMissing(error)) return refuse(404, "Not Found");
    throw error;
  }
}
