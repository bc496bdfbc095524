import { beforeEach, expect, test } from "vitest";
import { MemoryDesktop, type MemoryView } from "../../platform/memory.ts";
import { ClientState } from "../client-state.ts";
import type { HallState } from "../contract.ts";
import { Account } from "./account.ts";

const user = { id: "u1", username: "lin", roles: [] };
const session = { status: 200, body: { user, csrf: "c" } };

let account: Account;
let state: ClientState;
let view: MemoryView;
let replaced: string[];
let asked: { endpoint: string; request: { headers: Record<string, string>; body?: string } }[];
let answers: Record<string, unknown>;

beforeEach(async () => {
  const desktop = new MemoryDesktop();
  state = new ClientState({ rest: () => ({}) as HallState, push: () => {} });
  state.set({ user, online: true });
  [replaced, asked] = [[], []];
  account = new Account({
    desktop,
    origin: "https://account.test",
    deviceId: "d1",
    state,
    triggerSessionReplaced: (message) => void replaced.push(message),
  });
  await expect(account.api("/api/v1/session")).rejects.toThrow("服务器尚未连接");
  await account.open();
  view = desktop.view("account");
  answers = { "/api/v1/session": session };
  view.page.run = (_source, [endpoint, request]) => {
    asked.push({ endpoint, request } as never);
    return answers[endpoint as string] ?? { status: 200, body: {} };
  };
});

test("a refusal carries the server's text, or its status where there is none", async () => {
  answers = {
    "/a": { status: 400, body: { detail: "密码不正确", code: "X" } },
    "/b": { status: 502, body: { detail: 5 } },
    "/c": { status: 401, body: { detail: "别处登录", code: "SESSION_REPLACED" } },
    "/api/v1/auth/login": { status: 401, body: { detail: "别处登录", code: "SESSION_REPLACED" } },
  };
  await expect(account.api("/a")).rejects.toMatchObject({ message: "密码不正确", status: 400, code: "X" });
  await expect(account.api("/b")).rejects.toMatchObject({ message: "服务器拒绝请求：502", code: "" });
  await expect(account.api("/api/v1/auth/login")).rejects.toThrow("别处登录");
  expect(replaced).toEqual([]);
  await expect(account.api("/c")).rejects.toThrow("别处登录");
  state.set({ user: null });
  await expect(account.api("/c")).rejects.toThrow("别处登录");
  expect(replaced).toEqual(["别处登录"]);
  view.page.run = () => Promise.reject(new Error("Failed to fetch"));
  await expect(account.api("/c")).rejects.toThrow("无法连接服务器，请检查网络后重试");
  expect(asked[0]?.request.headers).toEqual({
    "X-Tovik-Client": "desktop",
    "X-Tovik-Device-Id": "d1",
  });
});

test("simultaneous session reads share one request, and a new session refuses the old answer", async () => {
  await Promise.all([account.verifiedUser(), account.verifyInference("u1"), account.verifiedUser()]);
  expect(asked).toHaveLength(1);
  const late = account.verifiedUser();
  answers["/late"] = { status: 401, body: { detail: "别处登录", code: "SESSION_REPLACED" } };
  const refused = account.api("/late");
  account.invalidateSessionChecks();
  await expect(late).rejects.toThrow("登录账户已变化");
  await expect(refused).rejects.toThrow("别处登录");
  expect(replaced).toEqual([]); // it told of the session before
  await expect(account.verifyInference("u2")).rejects.toThrow("请先登录Tovik工坊客户端");
});

test("a generation is counted only for the signed-in account and with a proper name", async () => {
  const report = (source: string, eventId: string, owner = "u1") =>
    account.reportLocalGeneration(owner, { source, eventId });
  await report("audio", "a b");
  await report("audio", "");
  await report("other", "a");
  await report("audio", "a", "u2");
  expect(asked).toEqual([]);
  await report("audio", ` ${"x".repeat(121)} `);
  expect(asked.at(-1)).toMatchObject({
    endpoint: "/api/v1/usage/generations",
    request: { headers: { "X-CSRF-Token": "c" }, body: `{"source":"audio","event_id":"${"x".repeat(120)}"}` },
  });
});

test("downloads keep to their own paths and sizes", async () => {
  const id = "0b8f7f0e-0000-4000-8000-000000000001";
  const atlas = `/api/v1/systems/effects/catalog/${id}/assets/a/atlas.png`;
  const template = "/api/v1/systems/map/templates/forest/assets";
  const track = "/api/v1/systems/audio/hq/tasks/abcdef/download/1";
  const catalog = (path: string, size: number) => account.downloadCatalog(path, size, "u1");
  const map = (path: string) => account.downloadMapTemplateAsset(path, "u1");
  let fetched = 0;
  view.page.fetch = () => {
    fetched++;
    return new Response("12345");
  };
  for (const [name, refused, text] of [
    ["no size", () => catalog(atlas, 0), "图集下载地址无效"],
    ["a fraction", () => catalog(atlas, 1.5), "图集下载地址无效"],
    ["over 128 MiB", () => catalog(atlas, 134_217_729), "图集下载地址无效"],
    ["the way up", () => map(`${template}/../../../../../session`), "地图模板资源地址无效"],
    ["the same, encoded", () => map(`${template}/.%2E/x`), "地图模板资源地址无效"],
    [
      "another package",
      () => account.downloadEnvironment("/api/v1/environment/packages/node", 5),
      "环境下载地址不受信任",
    ],
    [
      "a short task id",
      () => account.downloadAudioHqTrack(track.replace("abcdef", "abcde"), "u1"),
      "高品质音频下载地址无效",
    ],
  ] as const)
    await expect(refused(), name).rejects.toThrow(text);
  expect(fetched).toBe(0);
  expect((await catalog(atlas, 5)).toString()).toBe("12345");
  await expect(catalog(atlas, 4)).rejects.toThrow("图集超过登记大小");

  view.page.fetch = () => Response.json({ detail: "任务不存在" }, { status: 404 });
  await expect(account.downloadAudioHqTrack(track, "u1")).rejects.toThrow("任务不存在");
  await expect(map(`${template}/a.png`)).rejects.toThrow("地图模板资源下载失败：404");

  // Bytes that arrive for an account that has left meanwhile are thrown away.
  view.page.fetch = () => {
    state.set({ user: null });
    return new Response("1");
  };
  await expect(map(`${template}/a.png`)).rejects.toThrow("请先登录Tovik工坊客户端");
});

test("a server that leads on from its root page is not loaded again and again", async () => {
  let loads = 0;
  view.page.load = () => loads++;
  view.address = "https://account.test/welcome";
  await account.open();
  expect(loads).toBe(0);
  view.address = ""; // the browser's own page, after a load that failed
  await Promise.all([account.open(), account.open()]);
  expect(loads).toBe(1);
});
