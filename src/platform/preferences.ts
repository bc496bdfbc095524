import { readFile } from "node:fs/promises";
import path from "node:path";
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

/** Sets the browser's preferences before it starts. */
export async function writePreferences(profile: string): Promise<void> {
  const file = path.join(profile, "Default/Preferences");
  // The browser starts anew from a file that it can't read, and so do we.
  const kept: Record<string, object> = await readFile(file, "utf8")
    .then(JSON.parse)
    .catch(() => ({}));
  const wanted = Object.entries(WANTED).map(([name, part]) => [
    name,
    typeof part === "object" ? { ...kept[name], ...part } : part,
  ]);
  await save(file, { ...kept, ...Object.fromEntries(wanted) });
}
