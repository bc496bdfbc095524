import { mkdtemp, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { accountKey } from "../common/sha256.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import { ActionHost } from "./action.ts";
import { demoProject, newProject } from "./model/action-model.served.ts";
import { ids, makeSources, silence } from "./testing/account-folder.ts";
import { discEffect } from "./testing/stage-page.ts";

let folder = "";
let sources: WorkshopSources & { readonly characters: string };
let host: ActionHost;
let connected: WorkshopSources;
let signedIn = true;

beforeEach(async () => {
  folder = await mkdtemp(path.join(tmpdir(), "action-"));
  sources = await makeSources(folder);
  connected = sources;
  signedIn = true;
  const verify = async () => {
    if (!signedIn) throw new Error("offline");
  };
  const storage = path.join(folder, "storage");
  host = new ActionHost({ storage, verify, sources: () => connected });
  await host.start("me");
});
afterEach(async () => {
  await host.stop();
  await rm(folder, { recursive: true });
});

async function ask(route: string, body?: unknown, headers: Record<string, string> = {}) {
  const answer = await fetch(new URL(route, host.url ?? ""), {
    method: body === undefined ? "GET" : "POST",
    body: body === undefined ? null : typeof body === "string" ? body : JSON.stringify(body),
    headers: { "X-Tovik-Client-Token": host.token ?? "", ...headers },
  });
  const type = answer.headers.get("content-type") ?? "";
  const content: unknown = type.includes("json")
    ? await answer.json()
    : Buffer.from(await answer.arrayBuffer());
  return { status: answer.status, type, content, headers: answer.headers };
}

const root = () => path.join(folder, "storage", accountKey("me"));
const skill = { ...demoProject(), id: "skill-one" };

test("nothing is answered without the token or a session", async () => {
  expect(await ask("/", undefined, { "X-Tovik-Client-Token": "0" })).toMatchObject({
    status: 403,
    content: { error: "请从动作工坊入口打开" },
  });
  const page = await ask("/action-model.mjs");
  expect([page.status, page.type]).toEqual([200, "text/javascript; charset=utf-8"]);
  expect(page.headers.get("content-security-policy")).toContain("frame-ancestors 'none'");
  signedIn = false;
  expect(await ask("/action-model.mjs")).toMatchObject({ status: 403, content: { error: "工坊会话已失效" } });
});

test("the page gets the modules of the runtimes", async () => {
  expect((await ask("/effect-parameters.mjs")).type).toContain("javascript");
  expect((await ask("/player.js")).status).toBe(200);
  expect((await ask("/action-card-gif-worker.js")).type).toContain("javascript");
  expect(await ask("/tutorial/none.css")).toMatchObject({ status: 404 });
  expect(await ask("/tutorial/..%5Csecret")).not.toMatchObject({ status: 200 });
  expect(await ask("/favicon.ico")).toMatchObject({ status: 200, type: "image/x-icon" });
  expect((await ask("/api/editor")).content).toEqual({ motionEditingVersion: 5 });
});

test("the library holds what the other workshops have finished", async () => {
  const role = `role-${ids.character}`;
  const effect = `effect-${ids.effect}`;
  expect(await ask(`/api/assets/${role}`)).toMatchObject({ status: 404 });
  const { content } = await ask("/api/library");
  expect(content).toMatchObject({
    categories: [{ id: "slash", name: "斩击" }],
    audioCategories: [{ id: "mine", name: "我的" }],
    charactersConnected: true,
    templatesConnected: false,
    skipped: 0,
  });
  const { assets } = content as { assets: { id: string; actions?: unknown[] }[] };
  const { actions } = assets.find((asset) => asset.id === role) ?? {};
  expect(actions?.at(-1)).toMatchObject({ name: "bow", duration: 1.5, custom: true, label: "行礼" });
  expect(assets.find((asset) => asset.id === effect)).toMatchObject({ name: "火盘", duration: 0.5 });
  expect(assets.find((asset) => asset.id === "whoosh")).toMatchObject({ category: "slash", duration: 0.2 });

  expect(await ask(`/api/assets/${role}`)).toMatchObject({
    content: { base: `/assets/${role}/`, rig: "character.json" },
  });
  expect(await ask(`/assets/${role}/parts/torso.png`)).toMatchObject({ status: 200, type: "image/png" });
  expect(await ask(`/assets/${role}/contract.json`)).toMatchObject({ status: 404 });
  expect(await ask(`/assets/${role}/..%2fjob.json`)).toMatchObject({
    status: 400,
    content: { error: "素材包包含无效文件路径" },
  });
  expect(await ask(`/assets/${effect}/atlas/disc.png`)).toMatchObject({ status: 200, type: "image/png" });
  expect((await ask(`/api/effects/gif/${effect}`)).status).toBe(204);
  expect(await ask("/audio/whoosh.wav")).toMatchObject({ status: 200, type: "audio/wav" });
  expect((await ask("/audio/demo-sfx-hit.wav")).content).toHaveLength(silence(0.1).length);
  expect(await ask("/audio/none.wav")).toMatchObject({ status: 404, content: { error: "音频文件尚未就绪" } });

  await writeFile(path.join(sources.characters, ids.character, "output/parts/torso.png"), "changed");
  expect(await ask(`/assets/${role}/parts/torso.png`)).toMatchObject({
    status: 400,
    content: { error: "角色运行素材摘要改变，请重新确认角色" },
  });
  connected = {};
  expect(await ask(`/api/assets/${role}`)).toMatchObject({ status: 404 });
});

test("what other workshops note may be damaged, and a character in their bin is put aside", async () => {
  await writeFile(sources.effectsState ?? "", "{");
  const notes = path.join(sources.characters, "../personal-library.json");
  const role = `role-${ids.character}`;
  for (const [text, archived] of [
    ["{", undefined],
    [JSON.stringify({ trash: [`jobs/${ids.character}`] }), true],
  ] as const) {
    await writeFile(notes, text);
    const { assets } = (await ask("/api/library")).content as {
      assets: { id: string; archived?: boolean }[];
    };
    expect(assets.map(({ id }) => id)).toContain(`effect-${ids.effect}`);
    expect(assets.find(({ id }) => id === role)?.archived).toBe(archived);
  }
});

test("a list says how many files it passes over", async () => {
  await ask("/api/projects", { project: skill, card: {} });
  await writeFile(path.join(root(), "projects/empty.json"), "");
  for (const [list, damaged] of [
    ["projects", "1"],
    ["skills", "0"],
  ]) {
    const { content, headers } = await ask(`/api/${list}`);
    expect([headers.get("X-Tovik-Damaged"), content]).toMatchObject([damaged, [{ name: skill.name }]]);
  }
});

test("a shared effect is fetched when it is first used, and shows what the library calls it now", async () => {
  const id = ids.effect;
  const asked: string[] = [];
  let name = "旧名";
  const file = (path: string, bytes = 100) => ({ path, bytes, sha256: "" });
  const files = [file("v1/effect.manifest.json"), file("v1/atlas/disc.png")];
  const list = async () => ({
    effects: [
      { id, name, manifest: "v1/effect.manifest.json", files, previewFiles: [file("preview.gif")] },
      { id: ids.shader, name: "太大", files: [file("effect.manifest.json", 16 * 1024 * 1024 + 1)] },
    ],
  });
  const asset = async (_id: string, file: string) => {
    asked.push(file);
    return Buffer.from(file.endsWith(".json") ? JSON.stringify(discEffect(64)) : "GIF89a");
  };
  connected = { effectCloud: { list, asset } };
  const listed = async () => ((await ask("/api/effects/library")).content as { assets: object[] }).assets;
  expect(await listed()).toMatchObject([{ id: `cloud-${id}`, name: "旧名", runtimeType: "atlas" }]);
  expect(asked).toEqual([]);
  name = "新名";
  expect(await ask(`/api/assets/cloud-${id}`)).toMatchObject({ content: { runtimeType: "atlas" } });
  expect(await listed()).toMatchObject([{ name: "新名" }]);
  expect(await ask(`/assets/cloud-${id}/atlas/disc.png`)).toMatchObject({ status: 200, type: "image/png" });
  expect(await ask(`/assets/cloud-${id}/other.png`)).toMatchObject({ status: 404 });
  expect(await ask(`/api/effects/gif/cloud-${id}`)).toMatchObject({ status: 200, type: "image/gif" });
  expect((await ask(`/api/effects/poster/cloud-${id}`)).status).toBe(204);
  expect(asked).toEqual(["v1/effect.manifest.json", "v1/atlas/disc.png", "preview.gif"]);
});

test("damaged records of the other workshops hide nothing that they have finished", async () => {
  await writeFile(sources.effectsState ?? "", "");
  await writeFile(path.join(sources.characters, "../personal-library.json"), "\0\0");
  const { assets } = (await ask("/api/library")).content as { assets: { id: string }[] };
  const found = assets.map(({ id }) => id);
  expect(found).toEqual(expect.arrayContaining([`role-${ids.character}`, `effect-${ids.effect}`]));
});

test("a character that changed after its confirmation is left out and counted", async () => {
  await writeFile(path.join(sources.characters, ids.character, "output/contract.json"), "{}");
  expect((await ask("/api/library")).content).toMatchObject({ skipped: 1 });
});

test("projects and cards outlive a restart, and a card can be taken off the list", async () => {
  expect(await ask("/api/projects", { project: skill, card: {} })).toMatchObject({ status: 200 });
  const [card] = (await ask("/api/skills")).content as { id: string }[];
  expect(card).toMatchObject({
    name: skill.name,
    projectId: "skill-one",
    exportable: false,
    tags: ["基础示例"],
  });
  const id = card?.id ?? "";

  await host.stop();
  await host.start("me");
  expect((await ask("/api/projects")).content).toMatchObject([
    { id: "skill-one", skillCardId: id, cardArchived: false },
  ]);
  expect((await ask(`/api/skills/${id}`)).content).toMatchObject({ project: { id: "skill-one" } });

  expect((await ask("/api/action-cards/remove", { kind: "draft", id: "skill-one" })).content).toEqual({ id });
  expect((await ask("/api/action-cards/remove", { kind: "skill", id })).content).toEqual({ id });
  expect((await ask("/api/skills")).content).toEqual([]);
  for (const route of ["", "/download"])
    expect(await ask(`/api/skills/${id}${route}`)).toMatchObject({
      status: 404,
      content: { error: "该动作已从列表删除" },
    });
  expect((await ask(`/api/skills/${id}/export`, {})).status).toBe(404);
  await ask("/api/projects", { project: skill, card: { id } });
  expect((await ask("/api/skills")).content).toHaveLength(1);
  expect((await ask(`/api/skills/${id}/download`)).status).toBe(400);
});

test("one project's saves land in order, whatever else is rewritten meanwhile", async () => {
  await ask("/api/projects", { project: { ...skill, category: "连招" }, card: {} });
  const names = Array.from({ length: 12 }, (_, index) => `第 ${index} 版`);
  const work: Promise<unknown>[] = [];
  for (const [index, name] of names.entries()) {
    work.push(ask("/api/projects", { project: { ...skill, name, category: "连招" }, card: {} }));
    const [oldName, newName] = index % 2 ? ["连击", "连招"] : ["连招", "连击"];
    work.push(ask("/api/taxonomy", { kind: "category", action: "rename", oldName, newName }));
  }
  await Promise.all(work);
  const [project] = (await ask("/api/projects")).content as { name: string }[];
  const [card] = (await ask("/api/skills")).content as { name: string }[];
  expect(names).toContain(project?.name);
  expect(card?.name).toBe(project?.name);
  expect((await readdir(path.join(root(), "projects"))).filter((name) => name.endsWith(".tmp"))).toEqual([]);
});

test("bodies have limits, and a linked folder is refused", async () => {
  const long = "x".repeat(600 * 1024);
  expect((await ask("/api/projects", { project: skill, long })).status).toBe(200);
  expect(await ask("/api/skills", { project: skill, long })).toMatchObject({
    status: 400,
    content: { error: "动作数据过大" },
  });
  expect((await ask("/api/projects", "{")).status).toBe(400);
  await host.stop();
  await rm(root(), { recursive: true });
  await symlink(folder, root());
  await expect(host.start("me")).rejects.toThrow("工坊资源路径包含链接");
});

test("a stop lets a running save end", async () => {
  const many = { ...newProject("大"), id: "many" };
  const saving = ask("/api/projects", { project: many }).catch(() => undefined);
  while (host.pending.size === 0) await new Promise((done) => setImmediate(done));
  await host.stop();
  await saving;
  expect(JSON.parse(await readFile(path.join(root(), "projects/many.json"), "utf8"))).toMatchObject({
    name: "大",
  });
});
