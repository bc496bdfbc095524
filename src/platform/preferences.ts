import { readFileSync } from "node:fs";
import path from "node:path";
import { isDeepStrictEqual } from "node:util";
import { fieldsOf, type Fields } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";
import { save } from "../common/save.ts";

type Preferences = { readonly [name: string]: boolean | Preferences };

/** The window shows a client. The browser neither covers it with bars and questions of its own, nor remembers a zoom
 * that came about by a slip, nor keeps the passwords that people type. */
const WANTED: Preferences = {
  autofill: { profile_enabled: false, credit_card_enabled: false },
  credentials_enable_autosignin: false,
  credentials_enable_service: false,
  download_bubble: { partial_view_enabled: false },
  partition: { per_host_zoom_levels: {} },
  profile: { password_manager_enabled: false },
  translate: { enabled: false },
};

/** Sets the browser's preferences before it starts. Mostly they are as wanted since the last time: then this is done at
 * once, and the browser has started before the rest of the client loads. */
export async function writePreferences(profile: string): Promise<void> {
  const file = path.join(profile, "Default/Preferences");
  const kept = readKept(file);
  const wanted = Object.entries(WANTED).map(([name, part]) => [
    name,
    typeof part === "object" ? { ...fieldsOf(kept[name]), ...part } : part,
  ]);
  const preferences = { ...kept, ...Object.fromEntries(wanted) };
  if (!isDeepStrictEqual(preferences, kept)) await save(file, preferences);
}

/** The browser starts anew from a file that it can't read, and so do we. */
function readKept(file: string): Fields {
  try {
    return fieldsOf(parseJson(readFileSync(file, "utf8")));
  } catch {
    return {};
  }
}
