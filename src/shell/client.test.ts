import { readFile } from "node:fs/promises";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { RealClient } from "./testing/real-client.ts";

// What people see from the first start on.

let client: RealClient;

beforeAll(async () => {
  // The client asks the server every few seconds; the test turns that clock by hand.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"] });
  client = await RealClient.open();
}, 60_000);
afterAll(async () => {
  vi.useRealTimers();
  await client.close();
});

/** Calls a function in the page of that name as soon as it answers something. */
const see = (name: string, source: string, ...args: unknown[]) =>
  expect.poll(() => client.run(name, source, ...args).catch(() => undefined));
const text = (name: string, selector: string) =>
  see(name, "(selector) => document.querySelector(selector)?.innerText", selector);
const click = (name: string, selector: string) =>
  client.run(name, "(selector) => document.querySelector(selector).click()", selector);
const fill = (name: string, fields: Record<string, string>) =>
  client.run(
    name,
    `(fields) => {
      for (const [id, value] of Object.entries(fields)) {
        const field = document.getElementById(id);
        field.value = value;
        field.dispatchEvent(new Event("input", { bubbles: true }));
      }
    }`,
    fields,
  );

test("register, open a workshop, live through an outage, be signed out from elsewhere", async () => {
  await text("login", "#title").toBe("欢迎回来");
  await click("login", "#switch-mode");
  await text("login", "#captcha-question").toMatch(/\d/);
  const question = await client.run("login", "() => document.getElementById('captcha-question').innerText");
  const [, a, sign, b] = /(\d+) (.) (\d+)/.exec(String(question)) ?? [];
  const answer = sign === "+" ? Number(a) + Number(b) : Number(a) - Number(b);
  await fill("login", { identity: "new@example.com", "captcha-answer": String(answer) });
  await click("login", "#send-code");
  await text("login", "#notice").toBe("验证码已发送，请查看邮箱。");
  const code = /验证码是 (\d+)/.exec(await readFile(client.server.services.outbox.file, "utf8"))?.[1] ?? "";
  await fill("login", { "email-code": code, password: "long enough", "confirm-password": "long enough" });
  await click("login", "#submit");
  await text("hall", "#client-account").toBe("new@example.com");

  await click("hall", "[data-open-system=ui]");
  await text("ui", "#path").toBe("/");
  await text("hall", ".hall-tab.active").toBe("UI工坊");

  await client.outage(async () => {
    vi.advanceTimersByTime(12_000);
    await text("hall", "#client-server").toBe("服务器未连接");
  });
  vi.advanceTimersByTime(3000);
  await text("hall", "#client-server").toMatch(/服务器已连接/);
  await text("ui", "#path").toBe("/");

  await client.server.services.accounts.signIn("new@example.com", "long enough");
  vi.advanceTimersByTime(12_000);
  await text("login", "#notice").toBe("账号已在其他设备登录，当前客户端已自动退出");
  expect(client.views.get("ui")?.alive).toBe(false);
  expect(client.warnings).toEqual(["账号已在其他设备登录"]);
}, 90_000);

test("sign in again, work in two workshops by turns, and close one", async () => {
  await fill("login", { identity: "new@example.com", password: "long enough" });
  await click("login", "#submit");
  await text("hall", "#client-account").toBe("new@example.com");
  await click("hall", "[data-open-system=ui]");
  await see("ui", "() => [document.hasFocus(), innerWidth, innerHeight]").toEqual([true, 1500, 884]);
  await click("hall", "[data-open-system=map]");
  await see("map", "() => document.hasFocus()").toBe(true);

  await client.ask("enter", { system: "ui", page: "tasks" });
  await see("ui", "() => [document.title, document.hasFocus()]").toEqual(["任务", true]);
  await client.ask("overlay", true);
  await see("hall", "() => document.hasFocus()").toBe(true);
  await client.ask("overlay", false);
  await see("ui", "() => document.hasFocus()").toBe(true);
  await client.ask("close", "map");
  await client.ask("enter", { system: "map" }); // the session outlives the workshop's page
  await client.ask("close", "map");
  await client.ask("lobby");
  await see("hall", "() => document.hasFocus()").toBe(true);
  expect(["map", "ui"].map((name) => client.views.get(name)?.alive)).toEqual([false, true]);
});
