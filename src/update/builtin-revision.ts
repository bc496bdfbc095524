import { readFile } from "node:fs/promises";
import path from "node:path";
import { BUILTIN_RELEASE } from "../common/client-files.ts";
import { missingIs } from "../common/error-message.ts";
import { fieldsOf } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";

/** The revision of the running client, 0 when it can't tell. An installed client has it beside its archive; `app` is the folder of the built client. */
export async function builtinRevision(app: string): Promise<number> {
  const read = (folder: string, name: string) => readFile(path.join(folder, name), "utf8");
  try {
    const installed = await read(path.dirname(process.execPath), BUILTIN_RELEASE).catch(missingIs(undefined));
    const text = installed ?? (await read(app, path.basename(BUILTIN_RELEASE)));
    const { revision } = fieldsOf(parseJson(text));
    return Number.isSafeInteger(revision) ? Number(revision) : 0;
  } catch {
    return 0;
  }
}
