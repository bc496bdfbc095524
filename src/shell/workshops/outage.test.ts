import path from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { FakeAgent } from "../../agents/testing/fake-agent.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { MemoryDesktop } from "../../platform/memory.ts";
import { Account } from "../account/account.ts";
import { ClientState } from "../client-state.ts";
import { user } from "../testing/workshops.ts";
import { createHosts } from "./create-hosts.ts";
import { HostOptionsOf, type HostServices } from "./host-options.ts";
import { WorkshopHosts } from "./hosts.ts";

/** Workshops that the main process serves itself, running for "a". */
async function openHosts() {
  const folder = await temporaryFolder();
  const state = new ClientState({ rest: () => ({}) as never, push: () => {} });
  state.set({ user: user("a"), online: true });
  const account = new Account({
    desktop: new MemoryDesktop(),
    origin: "https://account.test",
    deviceId: "",
    state,
    triggerSessionReplaced: () => {},
  });
  account.api = async () => Promise.reject(new Error("unsupported")); // the hosts then take the cores of this folder
  const hosts = new WorkshopHosts();
  const services = {
    app: folder,
    resources: folder,
    isPackaged: false,
    smoke: true,
    data: folder,
    hosts,
    account,
    settings: { values: {} },
    storage: { initial: (id: string) => path.join(folder, id) },
    folders: {},
    localCodex: new FakeAgent().connection,
    pages: new Map(),
    tasks: { slotGateFor: () => null, assertCapacity: () => {}, changed: () => {} },
    exited: () => {},
  };
  const options = new HostOptionsOf(services as unknown as HostServices);
  Object.assign(hosts.table, createHosts(new Set(["ui", "action"]), options));
  onTestFinished(() => hosts.stopSystems());
  const ask = async (id: string, method: string, address: string, document: object) => {
    const { url, token } = (await hosts.get(id)?.start("a")) ?? { url: "", token: "" };
    const answer = await fetch(new URL(address, url), {
      method,
      headers: { "X-Tovik-Client-Token": token },
      ...(method === "POST" && { body: JSON.stringify(document) }),
    });
    return { status: answer.status, error: ((await answer.json()) as { error?: string }).error };
  };
  return { state, ask };
}

test("documents are read and saved while the account server is away; the agent's work waits for it", async () => {
  const { state, ask } = await openHosts();
  for (const id of ["ui", "action"]) await ask(id, "GET", "/api/none", {});
  state.set({ online: false });
  for (const [id, method, address, document] of [
    ["ui", "POST", "/api/projects", { id: "ui-one", name: "商店" }],
    ["ui", "GET", "/api/projects/ui-one"],
    ["action", "POST", "/api/taxonomy", { action: "create", name: "自定" }],
    ["action", "GET", "/api/skills"],
  ] as const)
    expect([address, await ask(id, method, address, document ?? {})]).toEqual([
      address,
      { status: expect.toSatisfy((status: number) => status < 300), error: undefined },
    ]);
  for (const [id, address] of [
    ["ui", "/api/ai/concept"],
    ["ui", "/api/jobs/uijob-12345678/resume"],
    ["action", "/api/skills/skill-one/export"],
  ] as const)
    expect([address, (await ask(id, "POST", address, {})).error]).toEqual([
      address,
      "服务器连接暂时中断，正在自动重连…",
    ]);
  state.set({ user: user("b"), online: true });
  expect(await ask("action", "GET", "/api/taxonomy", {})).toEqual({ status: 403, error: "工坊会话已失效" });
});
