import { writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { serveReleases } from "../../services/release/testing/serve-releases.ts";
import { isRunning } from "../common/process-tree.ts";
import { eventually } from "../common/testing/eventually.ts";
import { MOMENT_STEP } from "../common/testing/moment-step.ts";
import { SmallClients } from "./testing/small-clients.ts";

const watched = {
  NODE_OPTIONS: `--require=${JSON.stringify(path.join(import.meta.dirname, "testing/watcher.cjs"))}`,
};

/** A machine with 1.0.0, and a server with 1.0.1. */
async function openClients(behaviour?: string) {
  const clients = await SmallClients.open();
  await clients.release("1.0.1", behaviour);
  const server = await serveReleases(clients.maker.published.folder);
  return { clients, online: { TOVIK_UPDATE_SERVER: server.url.slice(0, -1) } };
}

test("a client replaces itself with the newest release, and users start it as before", async () => {
  const { clients, online } = await openClients();
  expect(await clients.start("install", online)).toBe(0);
  await clients.hears(/1\.0\.1 is up/);
  expect(await clients.wholeRelease()).toBe("1.0.1");

  await clients.move();
  expect(await clients.start(undefined, watched)).toBe(0);
  await clients.hears(/1\.0\.1 is up: 可检查客户端更新\n\(ends\)\n$/);
  expect((await clients.hears(/^[^]*$/))[0], "out of no other folder").not.toContain("(starts another)");
});

test.for([
  ["a release that stays silent", "is silent", { HURRY: "20" }, "新版客户端未在规定时间内完成界面启动"],
  ["a release that ends at once", "crashes", {}, "新版客户端启动失败，退出码：3"],
  ["a full disk", "comes up", { FULL_AT: "1" }, "磁盘空间不足，请清理后重试"],
] as const)(
  "%s leaves users with the client that they had, which says so once",
  async ([, behaviour, trouble, reason]) => {
    const { clients, online } = await openClients(behaviour);
    expect(await clients.start("install", { ...online, ...watched, ...trouble })).toBe(0);
    for (let impatience = 0; impatience < 3; impatience++) expect(await clients.start()).toBe(0);
    await clients.hears(RegExp(`1\\.0\\.0 is up: 新版客户端启动校验失败，已恢复上一版：${reason}\\n`));
    expect(await clients.wholeRelease()).toBe("1.0.0");
    await clients.start();
    await clients.hears(/1\.0\.0 is up: (更新已下载，重启后使用新版本|可检查客户端更新)\n(\(ends\)\n)*$/);
  },
);

test("an install that can neither go on nor be taken back, since files are held, ends well by itself", async () => {
  const { clients, online } = await openClients();
  const held = { ...watched, HURRY: "20", HELD_AFTER: "2" };
  expect(await clients.start("install", { ...online, ...held })).toBe(0);
  await clients.hears(/1\.0\.1 is up: 可检查客户端更新\n/);
  expect(await clients.wholeRelease()).toBe("1.0.1");
});

/** Clients whose install has been handed over to a worker that was killed at once. */
async function interrupt(behaviour?: string) {
  const { clients, online } = await openClients(behaviour);
  await clients.start("install", { ...online, ...watched, KILL_AT: "5" });
  const [, worker] = await clients.hears(/worker (\d+) killed/);
  await eventually(() => expect(isRunning(Number(worker))).toBe(false));
  return clients;
}

test("a start while files are replaced leaves it to the install to start the client", async () => {
  const clients = await interrupt();
  const progress = path.join(await clients.install(), "progress.json");
  await writeFile(progress, JSON.stringify({ phase: "waiting_exit", worker: process.pid }));
  expect(await clients.start()).toBe(0);
  await writeFile(progress, "");
  await clients.start();
  await clients.hears(/killed at .+\n(\(ends\)\n)?1\.0\.1 is up: 可检查客户端更新\n$/);
  expect(await clients.wholeRelease()).toBe("1.0.1");
});

test("the old client comes back whole, also when an install was cut off twice", async () => {
  const clients = await interrupt("can't load");
  await clients.start(undefined, { ...watched, KILL_AT: "0" });
  await clients.hears(/1\.0\.0 is up: 上次安装未完成[^]+\(ends\)/);
  await clients.start();
  await clients.hears(/1\.0\.0 is up: 新版客户端启动校验失败，已恢复上一版：新版客户端启动失败，退出码：3/);
  expect(await clients.wholeRelease()).toBe("1.0.0");
});

/** Ends the install worker at its file calls, one after the other, on several machines side by side. After each, the user
 * starts the client, and gets one that comes up and lies whole. */
async function killAtEachCall(behaviour: string, outcome: string, every: number): Promise<number> {
  let next = 0;
  const work = async () => {
    const clients = await interrupt(behaviour);
    const again = await clients.remember();
    for (let wasKilled = true; wasKilled;) {
      await again();
      const call = next;
      next += every * MOMENT_STEP;
      await clients.runWorker({ ...watched, KILL_AT: String(call) });
      await clients.start(undefined, watched);
      const said = await eventually(async () => {
        const text = await clients.hears(/is up/);
        const count = (what: string) => text.input.split(what).length - 1;
        expect(count("(ends)"), text.input).toBe(2 + count("(starts another)"));
        return text.input;
      });
      expect(await clients.wholeRelease(), `${call}: ${said}`).toBe(outcome);
      wasKilled = said.includes("killed");
    }
  };
  await Promise.all(Array.from({ length: 6 }, work));
  return next;
}

test.for([
  ["comes up", "1.0.1", 50, 1],
  ["crashes", "1.0.0", 80, 1],
  ["can't load", "1.0.0", 80, 3],
] as const)(
  "killed at any moment, the install of a release that %s ends with %s, whole",
  { timeout: 1_200_000 },
  async ([behaviour, outcome, calls, every]) => {
    expect(await killAtEachCall(behaviour, outcome, every)).toBeGreaterThan(calls);
  },
);
