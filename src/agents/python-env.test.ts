/*
 * Checks which interpreter the search picks from a given list, and which list is collected from a
 * machine. The picking tests mostly put printed texts in place of real processes, so a candidate's
 * command is just a key to its text; one test runs the real probe instead. The list test builds a
 * tree of empty files and passes the platform in, so the Windows rules can be checked on another
 * system too.
 */
import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { python } from "../common/testing/python.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { collectCandidates, discoverPythonEnv, managedPythonExe, type Candidate } from "./python-env.ts";

/**
 * Builds the line that the probe script prints. It leaves PIL out, so these interpreters count as
 * having no Pillow, and the search goes through the whole list before it settles.
 */
const report = (
  version: string,
  numpy: string | null,
  scipy: string | null,
  executable = `/py${version}`,
) => {
  const [major, minor, micro] = version.split(".").map(Number);
  return `TOVIK_PY_PROBE:${JSON.stringify({ executable, major, minor, micro, version, packages: { numpy, scipy } })}`;
};

/** Looks at interpreters that print these texts, in this order; undefined stands for one that can't be run. */
const discover = (printed: readonly (string | undefined)[], dataDir?: string) =>
  discoverPythonEnv({
    dataDir,
    candidates: printed.map((_, at) => ({ command: String(at), prefixArgs: [], source: "path" })),
    // The command is an index into the printed texts: "1" gives the second. The throw becomes a
    // rejected promise, which the search treats like empty output.
    probeExec: async ({ command }) => {
      const text = printed[Number(command)];
      if (text === undefined) throw new Error("ENOENT");
      return text;
    },
  });

// The expected text is the version, a space, then the missing names: "3.9.1 " lacks nothing, and a
// leading space means that no interpreter was taken. In the third case numpy is "", which counts
// as absent just like null, so both interpreters are partial and the earlier one stays.
for (const [name, printed, expected] of [
  [
    "the first that has everything",
    [undefined, report("3.9.1", "1", "ok"), report("3.13.0", "2", "2")],
    "3.9.1 ",
  ],
  [
    "one that has everything, before one that lacks a package",
    [report("3.12.0", "1", null), report("3.9.0", "1", "1")],
    "3.9.0 ",
  ],
  [
    "the first that only lacks a package",
    [report("3.12.0", "1", null), report("3.13.0", "", "1")],
    "3.12.0 scipy",
  ],
  [
    "none that is too old or too new",
    [report("3.8.9", "1", "1"), report("2.7.0", "1", "1"), report("4.0.0", "1", "1")],
    " Python 3.9+,numpy,scipy",
  ],
  [
    "one whose report stands among other words",
    [`hello\r\nx ${report("3.10.2", "1", "1")}\r\nbye`],
    "3.10.2 ",
  ],
  [
    "none that prints nonsense",
    ["TOVIK_PY_PROBE:{", "TOVIK_PY_PROBE:[3,12]", "TOVIK_PY_PROBE:{}"],
    " Python 3.9+,numpy,scipy",
  ],
] as const)
  test(`the search takes ${name}`, async () => {
    const found = await discover(printed);
    expect(`${found.version} ${found.missing.join()}`).toBe(expected);
    expect(found.ready).toBe(found.missing.length === 0);
    // Python itself has an item too, so finding nothing gives three missing items for three
    // missing names.
    expect(found.items.filter(({ status }) => status === "missing").length).toBe(found.missing.length);
  });

test("of the interpreters found by themselves one with Pillow goes first, but never before a chosen one", async () => {
  const probe = (source: string, packages: object) =>
    `TOVIK_PY_PROBE:${JSON.stringify({ executable: source, major: 3, minor: 12, version: "3.12.0", packages })}`;
  const ready = { numpy: "2", scipy: "1" };
  const first = async (sources: Readonly<Record<string, object>>) => {
    const candidates = Object.keys(sources).map(
      (source) => ({ command: source, prefixArgs: [], source }) as unknown as Candidate,
    );
    const probeExec = async ({ command }: Candidate) => probe(command, sources[command] ?? {});
    return (await discoverPythonEnv({ candidates, probeExec })).executable;
  };
  const withPillow = { ...ready, PIL: "11" };
  // Here system is ready without Pillow, path has Pillow but no scipy, and launcher has all three:
  // system is held in reserve until launcher ends the search.
  expect(await first({ system: ready, path: { numpy: "2", PIL: "11" }, launcher: withPillow })).toBe(
    "launcher",
  );
  expect(await first({ path: { PIL: "11" }, system: ready })).toBe("system");
  // Pillow would speak for path, but a chosen source that is ready ends the search before path is
  // looked at.
  for (const source of ["managed", "saved", "env"])
    expect(await first({ [source]: ready, path: withPillow })).toBe(source);
});

test("an interpreter is the client's own only inside the client's folder", async () => {
  const inside = report("3.12.8", "1", "1", "/data/python-runtime/python3");
  expect((await discover([inside], "/data")).managed).toBe(true);
  expect((await discover([inside], "/other")).managed).toBe(false);
});

test("this machine's own Python is found and has what the workshops need", async () => {
  const found = await discoverPythonEnv({ env: { ...process.env, TOVIK_PYTHON_EXE: python } });
  expect(found).toMatchObject({ ready: true, pythonReady: true, missing: [] });
  expect(found.executable).toMatch(/python/);
});

test("candidates come in the order of trust, each once, newest-looking names first", async () => {
  const folder = await temporaryFolder();
  const place = async (...parts: string[]) => {
    const file = path.join(folder, ...parts);
    await mkdir(path.dirname(file), { recursive: true });
    await writeFile(file, "");
    return file;
  };
  const managed = managedPythonExe(folder);
  await place(path.relative(folder, managed));
  // Stands in the expected order: folder by folder as they are scanned, and within one folder in
  // descending text order, where Python39 comes above Python313 because "9" sorts after "3".
  const installed = [
    await place("Programs/Python/Python39/python.exe"),
    await place("Programs/Python/Python313/python.exe"),
    await place("Programs/Python/PYTHON312/python.exe"),
    await place("Python/pythoncore-3.14/python.exe"),
    await place("files/Python310/python.exe"),
  ];
  await place("Programs/Python/Launcher/python.exe");
  const env = {
    LOCALAPPDATA: folder,
    ProgramFiles: path.join(folder, "files"),
    TOVIK_PYTHON_EXE: " C:\\own.exe ",
  };
  // The saved path equals the managed one, so one entry stays, under the earlier source. The
  // variable's value loses its blanks and is kept although no such file was made.
  const windows = await collectCandidates({ dataDir: folder, savedPath: managed, env }, "win32");
  expect(windows.map(({ source, command, prefixArgs }) => [source, command, ...prefixArgs])).toEqual([
    ["managed", managed],
    ["env", "C:\\own.exe"],
    ...installed.map((program) => ["system", program]),
    ["path", "python"],
    ["launcher", "py", "-3"],
  ]);
  const others = await collectCandidates({ savedPath: "/gone", env: {} }, "linux");
  expect(others.map(({ command }) => command)).toEqual(["python3", "python"]);
});
