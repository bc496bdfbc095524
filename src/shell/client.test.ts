import { cp, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { AccountServer } from "../../services/account/server.ts";
import type { Desktop as DesktopLayer, View, ViewOptions } from "../platform/contract.ts";
import { MemoryApp } from "../platform/memory.ts";
import { Desktop } from "../platform/platform.ts";
import { configure } from "./client-paths.ts";
import { main } from "./main.ts";
import { TestHost } from "./testing/test-host.ts";

// The built client in a real browser, against a real account server: what people see from the first start on.

const folder = await mkdtemp(path.join(tmpdir(), "tovik-client-"));
const views = new Map<string, View>();
const warnings: string[] = [];
let app: MemoryApp;
let desktop: DesktopLayer;
let server: AccountServer;

beforeAll(async () => {
  // The client asks the server every few seconds; the test turns that clock by hand.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"] });
  await cp(path.resolve("out/app"), path.join(folder, "out/app"), { recursive: true });
  const systems = [
    { id: "ui", name: "UI工坊", enabled: true, description: "", displayStatus: "" },
    { id: "map", name: "地图工坊", enabled: true, description: "", displayStatus: "" },
  ];
  await writeFile(
    path.join(folder, "out/app/system-catalog.json"),
    JSON.stringify({ profile: "local", systems }),
  );
  server = await openServer();
  app = new MemoryApp(folder);
  await main({
    app,
    paths: configure(app),
    accountOrigin: server.origin,
    createHosts: () => ({
      ui: new TestHost(path.join(folder, "ui")),
      map: new TestHost(path.join(folder, "map")),
    }),
    async openDesktop(options) {
      desktop = await Desktop.open(app, { ...options, offScreen: true });
      desktop.showMessage = async ({ message }) => {
        warnings.push(message);
        return 0; // the user presses the button
      };
      const addView = desktop.addView.bind(desktop);
      desktop.addView = async (wanted: ViewOptions) => {
        const view = await addView(wanted);
        views.set(wanted.name, view);
        return view;
      };
      return desktop;
    },
  });
}, 60_000);
afterAll(async () => {
  vi.useRealTimers();
  await app.quit();
  await server.close();
  await rm(folder, { recursive: true, force: true });
});

const openServer = (port = 0) =>
  AccountServer.open({ data: path.join(folder, "server"), published: folder, port });

/** Calls a function in the page of that name as soon as it answers something. */
const see = (name: string, source: string, ...args: unknown[]) =>
  expect.poll(
    () =>
      views
        .get(name)
        ?.run(source, ...args)
        .catch(() => undefined),
    { timeout: 15_000 },
  );
const text = (name: string, selector: string) =>
  see(name, "(selector) => document.querySelector(selector)?.innerText", selector);
const click = (name: string, selector: string) =>
  views.get(name)?.run("(selector) => document.querySelector(selector).click()", selector);
const fill = (name: string, fields: Record<string, string>) =>
  views.get(name)?.run(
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
  const question = await views
    .get("login")
    ?.run("() => document.getElementById('captcha-question').innerText");
  const [, a, sign, b] = /(\d+) (.) (\d+)/.exec(String(question)) ?? [];
  const answer = sign === "+" ? Number(a) + Number(b) : Number(a) - Number(b);
  await fill("login", { identity: "new@example.com", "captcha-answer": String(answer) });
  await click("login", "#send-code");
  await text("login", "#notice").toBe("验证码已发送，请查看邮箱。");
  const code = /验证码是 (\d+)/.exec(await readFile(server.services.outbox.file, "utf8"))?.[1] ?? "";
  await fill("login", { "email-code": code, password: "long enough", "confirm-password": "long enough" });
  await click("login", "#submit");
  await text("hall", "#client-account").toBe("new@example.com");

  await click("hall", "[data-open-system=ui]");
  await text("ui", "#path").toBe("/");
  await text("hall", ".hall-tab.active").toBe("UI工坊");

  const port = Number(new URL(server.origin).port);
  await server.close();
  vi.advanceTimersByTime(12_000);
  await text("hall", "#client-server").toBe("服务器未连接");
  server = await openServer(port);
  vi.advanceTimersByTime(3000);
  await text("hall", "#client-server").toMatch(/服务器已连接/);
  await text("ui", "#path").toBe("/");

  await server.services.accounts.signIn("new@example.com", "long enough");
  vi.advanceTimersByTime(12_000);
  await text("login", "#notice").toBe("账号已在其他设备登录，当前客户端已自动退出");
  expect(views.get("ui")?.alive).toBe(false);
  expect(warnings).toEqual(["账号已在其他设备登录"]);
}, 90_000);

test("sign in again, work in two workshops by turns, and close one", async () => {
  await fill("login", { identity: "new@example.com", password: "long enough" });
  await click("login", "#submit");
  await text("hall", "#client-account").toBe("new@example.com");
  await click("hall", "[data-open-system=ui]");
  await see("ui", "() => [document.hasFocus(), innerWidth, innerHeight]").toEqual([true, 1500, 884]);
  await views.get("ui")?.run("() => { document.title = 'not saved'; }");
  await click("hall", "[data-open-system=map]");
  await see("map", "() => document.hasFocus()").toBe(true);

  const [hall, ui] = [views.get("hall"), views.get("ui")];
  await hall?.run("() => tovik.request('enter', { system: 'ui', page: 'tasks' })");
  await see("ui", "() => [document.title, document.hasFocus()]").toEqual(["任务", true]);
  await hall?.run("() => tovik.request('overlay', true)");
  await see("hall", "() => document.hasFocus()").toBe(true);
  await hall?.run("() => tovik.request('overlay', false)");
  await see("ui", "() => document.hasFocus()").toBe(true);
  await hall?.run("() => tovik.request('close', 'map')");
  await hall?.run("() => tovik.request('lobby')");
  await see("hall", "() => document.hasFocus()").toBe(true);
  expect([views.get("map")?.alive, ui?.alive]).toEqual([false, true]);
});
