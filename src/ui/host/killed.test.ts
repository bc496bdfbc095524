import { execFile } from "node:child_process";
import { cp, mkdir } from "node:fs/promises";
import path from "node:path";
import { promisify } from "node:util";
import { build } from "esbuild";
import { expect, test } from "vitest";
import { accountKey } from "../../common/sha256.ts";
import { MOMENT_STEP } from "../../common/testing/moment-step.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { Documents } from "./documents.ts";
import { loadPrefs } from "./prefs.ts";

const run = promisify(execFile);
const KILLED = process.platform === "win32" ? null : "SIGKILL"; // Windows knows no signals

test("a host killed at any file call of a save loses no project", { timeout: 300_000 }, async () => {
  const folder = await temporaryFolder();
  const program = path.join(folder, "host.mjs");
  await build({
    entryPoints: [path.join(import.meta.dirname, "../testing/saving-host.ts")],
    outfile: program,
    bundle: true,
    platform: "node",
    format: "esm",
    banner: {
      js: 'import { createRequire as requireFrom } from "node:module"; const require = requireFrom(import.meta.url);',
    },
  });
  const rootIn = (storage: string) => path.join(storage, accountKey("one"));
  const before = path.join(folder, "before");
  await mkdir(rootIn(before), { recursive: true });
  for (const id of ["ui-first", "ui-second"])
    await new Documents(rootIn(before)).saveProject({ id, name: "old", description: "描述".repeat(100_000) });

  /** Whether the host lived to save everything. */
  const saveUntil = async (call: number): Promise<boolean> => {
    const storage = path.join(folder, String(call));
    await cp(before, storage, { recursive: true });
    const hasSaved = await run(process.execPath, [program, storage, String(call)], { timeout: 60_000 }).then(
      ({ stdout }) => stdout === "saved",
      (error: { signal?: string | null }) => {
        if (error.signal !== KILLED) throw error;
        return false;
      },
    );
    const documents = new Documents(rootIn(storage));
    expect(await documents.list("projects")).toHaveLength(2);
    const [first, second] = await Promise.all(
      ["ui-first", "ui-second"].map((id) => documents.readProject(id)),
    );
    const { favorites } = await loadPrefs(rootIn(storage));
    const states = [first?.name, second?.pages[0]?.name, favorites[0]];
    expect(states.join()).toMatch(/^(old|new),(主界面|new),(ui-first)?$/);
    if (hasSaved) expect(states).toEqual(["new", "new", "ui-first"]);
    return hasSaved;
  };
  let kills = 0;
  for (let call = 1; ; call += 4 * MOMENT_STEP) {
    const saved = await Promise.all([0, 1, 2, 3].map((more) => saveUntil(call + more * MOMENT_STEP)));
    kills += saved.filter((one) => !one).length;
    if (saved.includes(true)) break;
  }
  expect(kills * MOMENT_STEP).toBeGreaterThanOrEqual(50);
});
