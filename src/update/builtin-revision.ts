import { readFile } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "../common/error-message.ts";
import { fieldsOf } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";

/** The revision of the running client, 0 when it can't tell. An installed client has it beside its archive, where the
 * release tool writes it; `app` is the folder of the built client. */
export async function builtinRevision(app: string): Promise<number> {
  const resources = path.join(path.dirname(process.execPath), "resources");
  const read = (folder: string) => readFile(path.join(folder, "builtin-release.json"), "utf8");
  try {
    const text = (await read(resources).catch(missingIs(undefined))) ?? (await read(app));
    const { revision } = fieldsOf(parseJson(text));
    return Number.isSafeInteger(revision) ? Number(revision) : 0;
  } catch {
    return 0;
  }
}
