// A host that is killed in the middle of its work: at the file call whose number it is given, counted from the first
// save, each before it begins and again when it is done.
import files, { type FileHandle } from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { UiHost } from "../host/ui-host.ts";

const [storage = "", last] = process.argv.slice(2);
const host = new UiHost({ storage });
await host.start("one");
const { documents, library } = host.account ?? {};

let calls = 0;
const count = () => {
  if (++calls === Number(last)) process.kill(process.pid, "SIGKILL");
};
function watch(owner: object, names: readonly string[]): void {
  const methods = owner as Record<string, (...args: unknown[]) => Promise<unknown>>;
  for (const name of names) {
    const own = methods[name];
    methods[name] = async function (this: unknown, ...args) {
      count();
      const answer = await own?.apply(this, args);
      count();
      return answer;
    };
  }
}
const handle: FileHandle = await files.open(process.execPath);
watch(Object.getPrototypeOf(handle) as object, ["writeFile", "sync", "close"]);
await handle.close();
watch(files, ["mkdir", "open", "rename", "rm", "readFile", "lstat", "realpath"]);
syncBuiltinESMExports();
calls = 0;

await documents?.saveProject({ ...(await documents.readProject("ui-first")), name: "new" });
await documents?.updateSavedProjectPage("ui-second", "page_main", (page) => void (page.name = "new"));
await documents?.save("layouts", { name: "new" });
await library?.updatePrefs({ action: "favorite", id: "ui-first" });
process.stdout.write("saved");
process.exit();
