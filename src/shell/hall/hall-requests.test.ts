import { setImmediate } from "node:timers/promises";
import { expect, test } from "vitest";
import { shellAction, type HallServices } from "./hall-requests.ts";

/** The hall's requests over the few services that a test needs. */
function hall(services: Record<string, unknown>, owner: string | undefined = "a") {
  const client = { owner, busy: false as boolean | Error, mayGo: true, quits: 0 };
  const action = shellAction({
    state: client,
    anyBusy: async () => {
      if (client.busy instanceof Error) throw client.busy;
      return client.busy;
    },
    edits: { mayGo: async () => client.mayGo },
    refreshPages: async () => {},
    pythonReports: { buildEnvPayload: (status: unknown) => status, syncAudioPythonPath: () => {} },
    quit: () => client.quits++,
    ...services,
  } as unknown as HallServices);
  return { client, ask: (request: string, argument?: unknown) => action(request, argument) };
}

test("an update is installed only by an installed client that rests, which then ends", async () => {
  const updater = {
    state: { phase: "installing" },
    async install(check: () => Promise<void>) {
      await check();
    },
  };
  const development = hall({ updater, installsUpdates: false });
  await expect(development.ask("update", "install")).rejects.toThrow(/测试运行不能安装更新/);
  const { client, ask } = hall({ updater, installsUpdates: true });
  client.busy = true;
  await expect(ask("update", "install")).rejects.toThrow(/制作中不能重启更新/);
  expect(client.quits).toBe(0);
  client.busy = false;
  client.mayGo = false;
  await ask("update", "install");
  expect(client.quits).toBe(0);
  client.mayGo = true;
  expect(await ask("update", "install")).toEqual({ phase: "installing" });
  expect(client.quits).toBe(1);
  await expect(ask("update", "undo")).rejects.toThrow(/无效更新操作/);
  await expect(hall({}).ask("update", "status")).rejects.toThrow(/当前无法检查更新/);
});

test("tools are installed once, while nothing is made, and the agent is connected afterwards if nothing is made then", async () => {
  const refreshed: unknown[] = [];
  const antigravity = {
    state: { phase: "idle" },
    running: false,
    starts: 0,
    async start() {
      antigravity.starts++;
      client.busy = antigravity.starts > 1;
      return { phase: "done" };
    },
  };
  const localCodex = { refresh: async (...args: unknown[]) => refreshed.push(args) };
  const { client, ask } = hall({ antigravity, localCodex });
  client.busy = true;
  await expect(ask("antigravity", "start")).rejects.toThrow(/制作中不能安装 Antigravity CLI/);
  await expect(ask("reconnectAgent")).rejects.toThrow(/制作中不能更改连接或模型/);
  client.busy = new Error("工坊没有回答");
  await expect(ask("antigravity", "start")).rejects.toThrow(/工坊没有回答/);
  client.busy = false;
  expect(await ask("antigravity", "start")).toEqual({ phase: "idle" });
  antigravity.running = true;
  await ask("antigravity", "start");
  expect([antigravity.starts, refreshed]).toEqual([1, [["a", true, "antigravity"]]]);
  antigravity.running = false;
  await ask("antigravity", "start"); // work begins meanwhile
  await setImmediate();
  expect([antigravity.starts, refreshed.length]).toEqual([2, 1]);
});

test("without an account only what the sign-in page's hall needs is answered", async () => {
  const pythonEnv = { state: { phase: "idle" } };
  const { ask } = hall({ pythonEnv }, "");
  expect(await ask("pythonEnv", "status")).toEqual({ phase: "idle" });
  for (const request of ["selectModel", "unknown"]) await expect(ask(request)).rejects.toThrow(/^请先登录$/);
  await expect(ask("pythonEnv", "start")).rejects.toThrow(/^请先登录$/);
});
