import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { BUILTIN_RELEASE } from "../common/client-files.ts";
import { MemoryApp, MemoryDesktop } from "../platform/memory.ts";
import type { EntryUpdater, UpdateModule, UpdateState } from "../update/contract.ts";
import { enter, type ClientStart } from "./entry.ts";

const folders: string[] = [];
afterEach(async () => {
  for (const folder of folders.splice(0)) await rm(folder, { recursive: true, force: true });
  vi.unstubAllEnvs();
});

interface Updates {
  readonly resume?: () => unknown;
  readonly boot?: () => string;
  readonly pagesFail?: boolean;
}

/** A start of the client with an updater that notes what it was asked. */
async function start(app: MemoryApp, updates: Updates = {}) {
  const log: string[] = [];
  const desktop = new MemoryDesktop();
  let client: ClientStart | undefined;
  const updater = {
    restoreReady: async () => void log.push("restore"),
    resumeInstallation: async () => updates.resume?.(),
    boot: async () => updates.boot?.(),
    markReady: async () => void log.push("good"),
    publish: (state: Partial<UpdateState>) => void log.push(`${state.phase}: ${state.message}`),
  } as unknown as EntryUpdater; // the rest is the main process's
  const module: UpdateModule = {
    take: (environment) => {
      const token = environment.TOVIK_UPDATE_STARTUP_TOKEN;
      if (token === "bad") throw new Error("更新启动回执无效");
      return token ? { file: "startup.json", token } : undefined;
    },
    acknowledge: async ({ token }, { version, revision }) => {
      log.push(`${token} ${version} ${revision}`);
      if (token === "lost") throw new Error("gone");
    },
    openPages: async ({ cache }) => {
      if (updates.pagesFail) throw new Error("disk");
      const hall = { file: path.join(cache, "8/hall.html"), giveUp: async () => {} };
      return { hall, workshops: new Map(), refresh: async () => {} };
    },
    OnlineUpdate: class {
      constructor(options: { profile: string; root: string; deltaBaseURL: string }) {
        log.push(`${options.profile} ${path.basename(options.root)}`);
        return updater;
      }
    } as unknown as UpdateModule["OnlineUpdate"],
  };
  await enter({
    app,
    updates: module,
    openDesktop: async () => desktop,
    start: async (given) => void (client = given),
  });
  return { log, desktop, client };
}

async function installed(): Promise<MemoryApp> {
  const folder = await mkdtemp(path.join(tmpdir(), "tovik-entry-"));
  folders.push(folder);
  const app = new MemoryApp(folder);
  app.isPackaged = true;
  await mkdir(app.paths.app, { recursive: true });
  const ship = (name: string, text: string) => writeFile(path.join(app.paths.app, name), text);
  await ship("system-catalog.json", '{ "profile": "beta" }');
  await ship("builtin-release.json", '{ "revision": 7 }');
  await ship("update-public.pem", "key");
  return app;
}

test("receipts wait until the client is up, then each is acknowledged at once", async () => {
  vi.stubEnv("TOVIK_UPDATE_STARTUP_TOKEN", "own");
  const app = await installed();
  const { log, client, desktop } = await start(app, { resume: () => "not while it waits for this start" });
  desktop.window.minimize();
  app.emit("second-start", { updateStartup: { file: "startup.json", token: "lost" } });
  app.emit("second-start", null);
  await client?.desktop;
  expect(log).toEqual(["release release", "restore"]);
  expect([desktop.window.state, desktop.window.focused]).toEqual(["normal", 2]);
  await client?.hotReady?.();
  app.emit("second-start", { updateStartup: { file: "startup.json", token: "late" } });
  expect(log.slice(2)).toEqual(["own 1.0.0 7", "lost 1.0.0 7", "good", "late 1.0.0 7"]);
});

test("a second start, an unfinished install and a newer release each end this process", async () => {
  const second = await installed();
  second.taken = true;
  expect((await start(second)).client).toBeUndefined();
  const resumed = await installed();
  expect((await start(resumed, { resume: () => "plan" })).client).toBeUndefined();
  const older = await installed();
  expect((await start(older, { boot: () => "/new/tovik" })).client).toBeUndefined();
  expect(older.relaunched).toEqual([{ executable: "/new/tovik", args: [] }]);
  expect([second, resumed, older].map((app) => app.exitCode)).toEqual([0, 0, 0]);
});

test("a client whose files were replaced while it started begins anew, once", async () => {
  const app = await installed();
  const { executable } = app.paths;
  const release = path.join(path.dirname(executable), BUILTIN_RELEASE);
  await mkdir(path.dirname(release), { recursive: true });
  await writeFile(release, '{ "version": "1.0.1" }');
  expect((await start(app)).client).toBeUndefined();
  expect(app.relaunched).toEqual([{ executable, args: [] }]);
  expect((await start(app)).client).toBeDefined();
  expect(app.relaunched).toHaveLength(1);
});

test("an installed client shows newer pages, any other its own", async () => {
  const app = await installed();
  const { client } = await start(app);
  expect(client?.pages?.hall?.file).toBe(path.join(client?.paths.data ?? "", "page-ui/8/hall.html"));
  const developed = await installed();
  developed.isPackaged = false;
  const others = await start(developed);
  expect([others.client?.pages, others.client?.updater !== undefined]).toEqual([undefined, true]);
});

test("whatever is wrong with updates, the client starts", async () => {
  const fail = () => {
    throw new Error("文件被占用");
  };
  const failing = await start(await installed(), { resume: fail });
  expect(failing.log).toContain("error: 上次安装未完成：文件被占用。当前客户端保留，可在软件更新中重试。");
  expect(failing.client?.updater).toBeDefined();

  const silent = vi.spyOn(console, "error").mockReturnValue();
  const unsure = await start(await installed(), { boot: fail, pagesFail: true });
  expect([unsure.client?.updater !== undefined, unsure.client?.hotReady]).toEqual([true, undefined]);
  expect(unsure.client?.pages).toBeUndefined();
  vi.stubEnv("TOVIK_UPDATE_STARTUP_TOKEN", "bad");
  const keyless = await installed();
  await rm(path.join(keyless.paths.app, "update-public.pem"));
  const { client } = await start(keyless);
  expect([client !== undefined, client?.updater]).toEqual([true, undefined]);

  vi.stubEnv("TOVIK_CLIENT_QA_DIR", path.join(keyless.paths.documents, "TovikWorkshop"));
  keyless.args = ["--smoke-test"];
  expect((await start(keyless)).client).toBeUndefined();
  expect(keyless.exitCode).toBe(1);
  silent.mockRestore();
});
