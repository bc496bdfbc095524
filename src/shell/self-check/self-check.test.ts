/*
 * Runs the built client as a process of its own with its self-check switched on, and judges it by
 * its exit code and the files it leaves. `checkItself` gives each run a fresh data folder and
 * collects both reports. One test expects a sound client to pass; the other spoils a copy in one
 * place and expects just that to be reported.
 */
import { appendFile, cp, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { expect, test } from "vitest";
import { appFolder } from "../../common/build.ts";
import { runProcess } from "../../common/run-process.ts";
import { python } from "../../common/testing/python.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { readCatalog } from "../workshops/catalog.ts";

/** Much more than a run takes: a wait of its own that fails first says where. */
const LIMIT = 10 * 60_000;

/** Has a built client check itself off screen. */
async function checkItself(app: string) {
  const data = await temporaryFolder();
  await writeFile(path.join(data, "template-settings.json"), JSON.stringify({ pythonPath: python }));
  const run = await runProcess(process.execPath, [path.join(app, "bootstrap.mjs"), "--smoke-test"], {
    env: { ...process.env, HOME: data, TOVIK_CLIENT_QA_DIR: data, TOVIK_OFF_SCREEN: "1" },
    timeoutMs: LIMIT,
  });
  // A file that can't be read gives undefined, as the error report does after a good run. Broken
  // JSON still throws, because the second callback covers the reading alone.
  const read = (name: string) =>
    readFile(path.join(data, name), "utf8").then(
      (text) => JSON.parse(text) as Record<string, unknown>,
      () => undefined,
    );
  return {
    exitCode: "code" in run ? run.code : run.ended,
    results: await read("system-hall-smoke.json"),
    failure: await read("system-hall-smoke-error.json"),
    picture: async (name: string) => PNG.sync.read(await readFile(path.join(data, name))),
  };
}

test(
  "the client finds itself in order in every workshop",
  async () => {
    const { exitCode, results, failure, picture } = await checkItself(appFolder);
    // Compared together so that a failing test prints the client's own report and not just a wrong
    // exit code.
    expect({ exitCode, failure }).toEqual({ exitCode: 0, failure: undefined });
    expect(Object.values(results ?? {})).not.toContain(false);
    // Checks that are skipped leave no result, so the absence of false is not enough; these names
    // prove that the parts in question ran.
    expect(results).toHaveProperty("updateBadgeOpensDialog");
    for (const block of ["audio", "action", "skeleton"])
      expect(results).toHaveProperty(`${block}StopsOnReturn`);
    expect((await picture("system-list.png")).width).toBe(1500);
    for (const name of ["editor-dialog.png", "skeleton-page.png"])
      expect((await picture(name)).height).toBeLessThan(1000);
  },
  LIMIT,
);

test(
  "a client with one thing wrong ends with 1 and says what it is",
  async () => {
    // Works on a copy, since the other test uses the built client as it is.
    const app = path.join(await temporaryFolder(), "app");
    await cp(appFolder, app, { recursive: true });
    // `checkHall` wants 21px for this heading, so 20px makes `cardTextSizes` false and leaves the
    // other results alone.
    await appendFile(path.join(app, "shell/hall/template-shell.css"), ".system-card h2 { font-size: 20px }");
    const { systems } = await readCatalog(app);
    // With only effects enabled and the release profile, the audio and action checks are skipped,
    // and the character workshop must refuse entry, which yields `releaseSkeletonBlocked`.
    const released = systems.map((entry) => ({ ...entry, enabled: entry.id === "effects" }));
    await writeFile(
      path.join(app, "system-catalog.json"),
      JSON.stringify({ profile: "release", systems: released }),
    );

    const { exitCode, results, failure } = await checkItself(app);
    expect(exitCode).toBe(1);
    const { cardTextSizes, ...others } = results ?? {};
    expect(cardTextSizes).toBe(false);
    expect(Object.values(others)).not.toContain(false);
    expect(others).toHaveProperty("releaseSkeletonBlocked");
    // The results are judged after the walk has ended and signed out, so no workshop is open and
    // `page` is null. The report repeats the same results as the results file.
    expect(failure).toMatchObject({
      error: expect.stringContaining("系统列表检查失败"),
      results,
      page: null,
    });
  },
  LIMIT,
);
