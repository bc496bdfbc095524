import { mkdir, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { packStoreZip } from "../common/model/store-zip.ts";
import { sha256 } from "../common/sha256.ts";
import { eventually } from "../common/testing/eventually.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import type { EffectsHostOptions } from "../hosting/contract.ts";
import { createEffectsClient } from "./effects-client.ts";
import type { SystemHost } from "./effects-host.ts";
import { TestAgent } from "./testing/test-agent.ts";

// A server that passes HTTP requests on to the client's channel and remembers what the channel brings.
const SERVER = `
import { createServer } from "node:http";
const answers = new Map(), events = [];
let count = 0;
process.on("message", (message) => {
  if (message.type === "codex-result") answers.get(message.id)?.(message);
  else if (message.type === "codex-event") events.push(message.event);
  else if (message.type === "system-stop") process.exit(0);
});
const server = createServer(async (request, response) => {
  if (request.headers["x-tovik-client-token"] !== process.env.TOVIK_CLIENT_TOKEN) return response.writeHead(403).end();
  let body = "";
  for await (const piece of request) body += piece;
  if (request.url === "/die") { console.error("broken"); process.exit(1); }
  if (request.url === "/events") return response.end(JSON.stringify(events));
  if (request.url === "/reply") { process.send({ type: "codex-reply", ...JSON.parse(body) }); return response.end(); }
  if (request.url === "/api/runtime-state") return response.end('{"busy":false}');
  const id = ++count;
  const result = await new Promise((resolve) => {
    answers.set(id, resolve);
    process.send({ type: "codex-call", id, ...JSON.parse(body) });
  });
  response.end(JSON.stringify(result.error ?? result.result));
});
server.listen(0, "127.0.0.1", () => process.send({ type: "system-ready", port: server.address().port }));
`;

const ID = "01234567-89ab-cdef-0123-456789abcdef";

interface Setting {
  readonly host: SystemHost;
  readonly agent: TestAgent;
  readonly folder: string;
  readonly exits: string[];
  /** Free places for AI jobs. */
  readonly slots: { free: number };
  readonly call: (method: string, params?: unknown) => Promise<unknown>;
  readonly get: (route: string, body?: unknown) => Promise<Response>;
}

async function setUp(more: Partial<EffectsHostOptions> = {}): Promise<Setting> {
  const folder = await temporaryFolder();
  const runtime = path.join(folder, "effects-runtime.zip");
  await writeFile(runtime, packStoreZip([{ name: "server/index.mjs", data: Buffer.from(SERVER) }]));
  const agent = new TestAgent();
  const exits: string[] = [];
  const slots = { free: 5 };
  const host: SystemHost = createEffectsClient({
    storage: path.join(folder, "storage"),
    directory: folder,
    runtime,
    developmentBundle: undefined,
    tutorialDirectory: folder,
    localCodex: agent,
    canStartTask: () => undefined,
    slotGate: {
      hasFreeSlot: () => slots.free > host.turns.size + host.startingTurns.size,
      tryAcquire: () => (slots.free > host.turns.size + host.startingTurns.size ? () => undefined : null),
      waitForSlot: () => Promise.reject(new Error("制作任务已取消")),
      cancelWaiter: () => true,
      drainSlots: () => undefined,
    },
    onTaskChange: () => undefined,
    onGenerationCompleted: () => undefined,
    pageDirectory: async () => undefined,
    verify: () => undefined,
    authorizeLocal: () => undefined,
    api: async () => ({ effects: [] }),
    download: async () => Buffer.alloc(0),
    downloadCatalog: async () => Buffer.alloc(0),
    pickGodot: async () => ({ canceled: true }),
    progress: () => undefined,
    onExit: (message) => exits.push(message),
    ...more,
  });
  onTestFinished(() => host.stop());
  const get = (route: string, body?: unknown) =>
    fetch(new URL(route, host.url ?? ""), {
      headers: { "X-Tovik-Client-Token": host.token ?? "" },
      ...(body !== undefined && { method: "POST", body: JSON.stringify(body) }),
    });
  const call = async (method: string, params: unknown = {}) => (await get("call", { method, params })).json();
  return { host, agent, folder, exits, slots, call, get };
}

async function startThread({ host, call }: Setting): Promise<string> {
  const cwd = path.join(host.userDirectory(host.owner ?? ""), "data/jobs/job-1");
  await mkdir(cwd, { recursive: true });
  const { thread } = (await call("thread/start", { cwd, permissions: "x" })) as { thread: { id: string } };
  return thread.id;
}

test("serves an account, answers what its server may ask, and refuses the rest", async () => {
  const setting = await setUp();
  const { host, call, get } = setting;
  const address = await host.start("ann");
  expect(await host.start("ann")).toEqual(address);
  expect((await fetch(address.url)).status).toBe(403);
  expect(await call("tovik/local-status")).toMatchObject({ sharedClient: true, model: "m1", loggedIn: true });
  expect(await call("tovik/output-path")).toMatchObject({ folder: "特效成品" });
  expect(await call("tovik/processing-runtime")).toBe("素材处理环境未接入，请更新客户端");
  expect(await call("constructor")).toBe("系统未获准调用此客户端接口");
  expect(await call("model/list")).toBe("系统未获准调用此客户端接口");
  expect(await call("thread/start", { cwd: path.join(host.userDirectory("ann"), "data/jobs") })).toBe(
    "任务目录超出当前系统",
  );
  expect(await call("turn/start", { threadId: "thread-9" })).toBe("任务不属于当前系统");
  expect(await host.busy()).toBe(false);
  const studio = path.join(host.userDirectory("ann"), "data/studio.json");
  await mkdir(path.dirname(studio), { recursive: true });
  await writeFile(studio, JSON.stringify({ jobs: [{ id: "1", status: "waiting" }] }));
  await host.stop();
  expect([host.child, await host.busy()]).toEqual([null, true]);
  await expect(get("")).rejects.toThrow();
});

test("relays turns under the client's limit, and each completion frees its place", async () => {
  const setting = await setUp();
  const { host, agent, call, slots } = setting;
  await host.start("ann");
  const threadId = await startThread(setting);
  const started = agent.last("thread/start");
  expect(started).toMatchObject({ sandbox: "danger-full-access", approvalPolicy: "never", model: "m1" });
  expect(started).not.toHaveProperty("permissions");

  const turn = (await call("turn/start", { threadId, input: [] })) as { turn: { id: string } };
  expect(host.turns.get(threadId)).toBe(turn.turn.id);
  expect(await call("turn/start", { threadId })).toBe("此任务已有一轮制作正在运行");
  host.event({ method: "turn/completed", params: { threadId, turn } });
  host.event({ method: "turn/completed", params: { threadId, turn: { ...turn.turn, status: "completed" } } });
  expect(host.turns.size).toBe(0);

  // The end of a turn can come before the answer to its start.
  agent.before = async (method) => {
    if (method === "turn/start")
      host.event({
        method: "turn/completed",
        params: { threadId, turn: { id: "turn-3", status: "completed" } },
      });
  };
  expect(await call("turn/start", { threadId })).toEqual({ turn: { id: "turn-3" } });
  expect([host.turns.size, host.startingTurns.size]).toEqual([0, 0]);

  // A thread that its job leaves while a turn starts on it must not keep a place for ever.
  const left = await startThread(setting);
  agent.before = async (method) => {
    if (method === "turn/start") await call("thread/unsubscribe", { threadId: left });
  };
  expect(await call("turn/start", { threadId: left })).toBe("系统会话已经结束");
  expect(agent.last("turn/interrupt")).toMatchObject({ threadId: left });
  expect([host.turns.size, host.startingTurns.size]).toEqual([0, 0]);

  slots.free = 0;
  expect(await call("turn/start", { threadId })).toBe("制作任务已取消");
  expect(host.queuedJobIds.size).toBe(0);
  expect(host.event({ method: "turn/started", params: { threadId: "other" } })).toBe(false);
});

test("a job that begins while the agent starts again waits for it", async () => {
  const setting = await setUp();
  const { agent } = setting;
  await setting.host.start("ann");
  const connected = agent.state;
  agent.state = { ...connected, connected: false, model: null, reconnecting: true };
  agent.refresh = async () => (agent.state = connected);
  expect(await startThread(setting)).toBe("thread-1");
});

test("passes the agent's questions to the server and one answer back", async () => {
  const setting = await setUp();
  await setting.host.start("ann");
  const threadId = await startThread(setting);
  const question = { method: "item/tool/requestUserInput", id: 7, params: { threadId } };
  expect(setting.host.event(question)).toBe(true);
  await eventually(async () => expect(await (await setting.get("events")).json()).toEqual([question]));
  for (const result of ["yes", "again"]) await setting.get("reply", { id: 7, result });
  await setting.call("tovik/local-status");
  expect(setting.agent.replies).toEqual([{ id: 7, result: "yes" }]);
});

test("a server that dies in mid-turn frees its place at once, and leaves nobody busy", async () => {
  const setting = await setUp();
  const { host, agent, exits, call, get } = setting;
  await host.start("ann");
  const threadId = await startThread(setting);
  await call("turn/start", { threadId });
  const studio = path.join(host.userDirectory("ann"), "data/studio.json");
  await writeFile(studio, JSON.stringify({ jobs: [{ id: "1", status: "running" }] }));
  expect(host.turns.size).toBe(1);
  await get("die").catch(() => undefined);
  await eventually(() => expect(exits).toEqual(["broken"]));
  expect([host.turns.size, host.child, await host.busy()]).toEqual([0, null, false]);
  expect(agent.last("turn/interrupt")).toMatchObject({ threadId });
  expect(agent.last("thread/unsubscribe")).toEqual({ threadId });
});

test("removes the runtimes of earlier archives, and nothing that it does not know", async () => {
  const { host, folder } = await setUp();
  const runtimes = path.join(folder, "systems/runtimes");
  const old = path.join(runtimes, "a".repeat(64));
  await mkdir(old, { recursive: true });
  await mkdir(path.join(runtimes, "notes"));
  await host.start("ann");
  expect((await readdir(runtimes)).length).toBe(2);
  await host.stop();

  await mkdir(old);
  await writeFile(path.join(old, ".ready"), "b");
  await expect(host.start("ann")).rejects.toThrow("旧版缓存标识异常，拒绝清理");
  expect(await readdir(old)).toEqual([".ready"]);
});

test("hands out shared files only as the catalogue registers them, and keeps them", async () => {
  const atlas = Buffer.from("atlas");
  const file = { path: "atlas/图 1.png", bytes: atlas.length, sha256: sha256(atlas) };
  const downloads: string[] = [];
  let sent = atlas;
  const { host } = await setUp({
    api: async (endpoint) => {
      if (endpoint.endsWith("?shader=1")) throw new Error("unreadable");
      return {
        storage: "atlas-only-v1",
        effects: [
          {
            id: ID,
            files: [file, { ...file, path: "big.png", bytes: 2 ** 28 }],
            catalogPreview: { key: "k" },
          },
          { id: ID.replace("0", "1"), files: [file], archived: true },
        ],
      };
    },
    downloadCatalog: async (endpoint) => {
      downloads.push(endpoint);
      return sent;
    },
  });
  await mkdir(host.userDirectory("ann"), { recursive: true });
  const read = (name: string, id = ID) => host.catalogBytes("ann", { id, path: name });

  for (const name of ["a/../b", "x/con.png", "x/name.", "50%.png", "com¹"])
    await expect(read(name)).rejects.toThrow("素材地址无效");
  await expect(read(file.path, "x")).rejects.toThrow("素材地址无效");
  await expect(read("other.png")).rejects.toThrow("素材未在共享库登记");
  await expect(read("big.png")).rejects.toThrow("素材未在共享库登记");
  await expect(read(file.path, ID.replace("0", "1"))).rejects.toThrow("素材未在共享库登记");
  expect(downloads).toEqual([]);

  sent = Buffer.from("other");
  await expect(read(file.path)).rejects.toThrow("共享图集摘要不符");
  sent = atlas;
  expect(await Promise.all([read(file.path), read(file.path)])).toEqual([atlas, atlas]);
  expect(await read(file.path)).toEqual(atlas);
  expect(downloads).toEqual(
    Array(2).fill(`/api/v1/systems/effects/catalog/${ID}/assets/atlas/%E5%9B%BE%201.png`),
  );

  const assets = path.join(host.userDirectory("ann"), "data/cloud-catalog/assets");
  const [revision] = await readdir(assets);
  const cached = path.join(assets, revision ?? "", ID, file.path);
  await writeFile(cached, "harmd");
  expect(await read(file.path)).toEqual(atlas);
  expect(await readFile(cached)).toEqual(atlas);
  await rm(cached);
  await symlink("/etc/hostname", cached);
  await expect(read(file.path)).rejects.toThrow("共享图集缓存路径无效");
});
