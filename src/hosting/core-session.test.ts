import { spawnSync } from "node:child_process";
import { access, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { coreBundle } from "../../services/release/core-bundle.ts";
import { SigningKey } from "../../services/release/signing-key.ts";
import { runProcess } from "../common/run-process.ts";
import { sha256 } from "../common/sha256.ts";
import { python } from "../common/testing/python.ts";
import { verifyAndUnpackBundle } from "./core-bundle.ts";
import { WorkshopCoreSession } from "./core-session.ts";
import { removeLeftScripts } from "./script-folder.ts";

let folder = "";
let key: SigningKey;
let sessions: WorkshopCoreSession[] = [];
beforeEach(async () => {
  folder = await mkdtemp(path.join(tmpdir(), "core-"));
  key = await SigningKey.open(path.join(folder, "private/key.pem"));
  const core = path.join(folder, "core");
  await mkdir(core);
  await writeFile(path.join(core, "engine.py"), `import json, helper\nprint(json.dumps(helper.SOUND))`);
  await writeFile(path.join(core, "helper.py"), `SOUND = {"name": "剑"}`);
  await writeFile(path.join(core, "rules.json"), `{"role":"designer"}`);
  await writeFile(
    path.join(core, "presets.cjs"),
    `const path = require("node:path"); let calls = 0;
     exports.count = () => ++calls; exports.self = path.basename(__filename);`,
  );
});
afterEach(async () => {
  for (const session of sessions.splice(0)) await session.cleanup();
  await rm(folder, { recursive: true });
});

function openSession(fetchBundle: (owner: string) => Promise<unknown>, system = "audio") {
  const session = new WorkshopCoreSession({ system, fetchBundle, publicKeyPem: key.publicPem });
  sessions.push(session);
  return session;
}

test("serves a signed bundle's texts, modules and scripts", async () => {
  let fetched = 0;
  const session = openSession(async () => {
    fetched++;
    return coreBundle(key, "audio", path.join(folder, "core"));
  });
  const [rules, engine] = await Promise.all([
    session.getJson("rules.json", "ann"),
    session.stageScript("engine.py", "ann"),
  ]);
  expect(rules).toEqual({ role: "designer" });
  expect(await runProcess(python, ["-X", "utf8", engine])).toMatchObject({
    stdout: '{"name": "\\u5251"}\n',
  });

  const presets = (await session.requireModule("presets")) as { count(): number; self: string };
  expect([presets.count(), presets.self]).toEqual([1, "presets.cjs"]);
  expect(((await session.requireModule("presets.cjs")) as typeof presets).count()).toBe(2);
  await expect(session.getBuffer("none.py")).rejects.toThrow("服务端核心包缺少组件：none.py");
  expect(fetched).toBe(1);

  await rm(path.dirname(engine), { recursive: true });
  const again = await session.stageScript("engine.py");
  expect(await readdir(path.dirname(again))).toContain("helper.py");
  await session.cleanup();
  await expect(access(path.dirname(again))).rejects.toThrow();
  expect(session.owner).toBe("ann");
});

test("the scripts of a client that was killed go at the next start, and nobody else's", async () => {
  for (const name of ["TMPDIR", "TEMP", "TMP"]) vi.stubEnv(name, folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  const gone = spawnSync(process.execPath, ["--version"]).pid;
  for (const [name, maker] of [
    ["tovik-core-audio-killed", gone],
    ["tovik-core-audio-unknown", "?"],
    ["another-killed", gone],
  ] as const) {
    await mkdir(path.join(folder, name));
    await writeFile(path.join(folder, name, ".made-by"), String(maker));
  }
  const engine = await openSession(() => coreBundle(key, "audio", path.join(folder, "core"))).stageScript(
    "engine.py",
    "ann",
  );
  await removeLeftScripts();
  const left = (await readdir(folder)).filter((name) => /core-|killed/.test(name));
  expect(left.sort()).toEqual(
    ["another-killed", "tovik-core-audio-unknown", path.basename(path.dirname(engine))].sort(),
  );
});

test("scripts can be run again after a moment without room for them", async () => {
  const session = openSession(() => coreBundle(key, "audio", path.join(folder, "core")));
  for (const name of ["TMPDIR", "TEMP", "TMP"]) vi.stubEnv(name, path.join(folder, "gone"));
  await expect(session.stageScript("engine.py", "ann")).rejects.toThrow("ENOENT");
  vi.unstubAllEnvs();
  await access(await session.stageScript("engine.py"));
});

test("never gives one account what was loaded for another", async () => {
  const answers = new Map<string, (envelope: unknown) => void>();
  const session = openSession((owner) => new Promise((resolve) => answers.set(owner, resolve)));
  const sealed = (owner: string) => {
    const bytes = Buffer.from(`module.exports = "${owner}"`);
    const file = { base64: bytes.toString("base64"), sha256: sha256(bytes), bytes: bytes.length };
    return {
      schema: 1,
      runtime: "tovik-workshop-core-v1",
      system: "audio",
      ...key.seal({ system: "audio", version: owner, files: { "who.cjs": file } }),
    };
  };
  const ann = Promise.allSettled([
    session.requireModule("who", "ann"),
    session.stageScript("who.cjs", "ann"),
  ]);
  await expect.poll(() => answers.has("ann")).toBe(true);
  const bob = session.ensureLoaded("bob");
  await expect.poll(() => answers.has("bob")).toBe(true);
  answers.get("bob")?.(sealed("bob"));
  expect((await bob).version).toBe("bob");
  answers.get("ann")?.(sealed("ann"));
  expect(await ann).toMatchObject([{ value: "ann" }, { status: "rejected" }]);
  expect(await session.requireModule("who")).toBe("bob");
  expect(await readFile(await session.stageScript("who.cjs"), "utf8")).toContain("bob");
});

test("a development run falls back to the built core files only when there is no server to ask", async () => {
  const unsupported = openSession(() => Promise.reject(new Error("Unsupported")), "no-such-workshop");
  await expect(unsupported.ensureLoaded("ann")).rejects.toThrow("no-such-workshop");
  const offline = openSession(() => Promise.reject(new Error("unsupported region")));
  await expect(offline.ensureLoaded("ann")).rejects.toThrow("unsupported region");
});

test("refuses what is not signed, not meant for the workshop or not intact", async () => {
  const bytes = Buffer.from("x");
  const good = { base64: bytes.toString("base64"), sha256: sha256(bytes), bytes: 1 };
  const envelope = (files: unknown, system = "audio") => ({
    schema: 1,
    runtime: "tovik-workshop-core-v1",
    system: "audio",
    ...key.seal({ system, files }),
  });
  const open = (value: unknown) => verifyAndUnpackBundle(value, "audio", key.publicPem);

  const opened = await open(envelope({ "a.py": good }));
  expect([opened.version, String(opened.files.get("a.py"))]).toEqual([1, "x"]);

  const one = envelope({ "a.py": good });
  for (const [value, message] of [
    [undefined, "服务端核心运行包响应无效"],
    [{ ...one, schema: 2 }, "服务端核心运行包标识不匹配（audio）"],
    [{ ...one, system: "ui" }, "服务端核心运行包标识不匹配（audio）"],
    [{ ...one, signature: 1 }, "服务端核心运行包缺少签名载荷"],
    [{ ...one, payload: envelope({}).payload }, "服务端核心运行包签名校验失败（audio）"],
    [envelope({}, "ui"), "服务端核心运行包内容结构无效"],
    [envelope({ "../a.py": good }), "核心运行包文件条目无效：../a.py"],
    [envelope({ "a/b.py": good }), "核心运行包文件条目无效：a/b.py"],
    [envelope({ "a.py": { ...good, bytes: "1" } }), "核心运行包文件条目无效：a.py"],
    [envelope({ "a.py": { ...good, bytes: 2 } }), "核心运行包文件摘要校验失败：a.py"],
    [
      envelope({ "a.py": { ...good, sha256: good.sha256.toUpperCase() } }),
      "核心运行包文件摘要校验失败：a.py",
    ],
  ] as const)
    await expect(open(value)).rejects.toThrow(message);
});
