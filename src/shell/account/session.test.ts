/*
 * Runs Session against a real AccountServer over HTTP, with the desktop, app and pages held in
 * memory. Before each test the hooks open a server on a fresh folder and seed one account;
 * openClient then builds a client whose requests carry a cookie of their own. Its callbacks write
 * to `steps` and its state to `pushed`, so a test can check what happened and in which order. The
 * origin is copied into the options when a client is made, so a test that restarts the server has
 * to reuse the port.
 */
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { runInNewContext } from "node:vm";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { AccountServer } from "../../../services/account/server.ts";
import { MemoryApp, MemoryDesktop, type MemoryView } from "../../platform/memory.ts";
import { ClientState } from "../client-state.ts";
import type { HallState, User } from "../contract.ts";
import { Session } from "./session.ts";

let folder: string;
/**
 * Tests replace this when they restart the server. The helpers read it at the time of the call,
 * and the last one opened is closed after the test.
 */
let server: AccountServer;
const login = { username: "tester@tovik.test", password: "test password" };

beforeEach(async () => {
  folder = await mkdtemp(path.join(tmpdir(), "session-"));
  server = await openServer();
  await server.services.accounts.seed(login.username, login.password);
});
afterEach(async () => {
  // The server goes first, because its data lie in the folder removed next.
  await server.close();
  await rm(folder, { recursive: true });
});

/**
 * Reopening on the same folder keeps accounts and sessions: the outage test is still signed in
 * after a restart.
 */
const openServer = (port = 0) => AccountServer.open({ data: folder, published: folder, port });

/** A client of this server with the browser's part played: pages that load, and requests with their own cookie. */
function openClient() {
  const desktop = new MemoryDesktop();
  let cookie = "";
  const withCookie = async (address: string, options: RequestInit = {}) => {
    // The cookie comes last, so it wins over one in the options. Only plain header objects survive
    // the spread; a Headers instance would add nothing.
    const headers = { ...(options.headers as Record<string, string>), Cookie: cookie };
    const response = await fetch(new URL(address, server.origin), { ...options, headers });
    // Keeps the pair before the first semicolon: "sid=abc; Path=/" becomes "sid=abc". A response
    // that sets no cookie leaves the old one in place.
    cookie = response.headers.get("set-cookie")?.split(";")[0] ?? cookie;
    return response;
  };
  const add = desktop.addView.bind(desktop);
  desktop.addView = async (options) => {
    const view = await add(options);
    // Loading the account page is a real request, so it fails when the server is closed, as in a
    // browser.
    view.page.load = () => (options.name === "account" ? fetch(server.origin) : undefined);
    // The source must evaluate to a function. It runs in a context of its own, where `fetch` is
    // the one with this client's cookie.
    view.page.run = (source, args) =>
      (runInNewContext(source, { fetch: withCookie, AbortSignal }) as (...args: unknown[]) => unknown)(
        ...args,
      );
    view.page.fetch = withCookie;
    return view;
  };

  const pushed: HallState[] = [];
  const steps: string[] = [];
  const state = new ClientState({
    rest: () => ({}) as HallState,
    push: (next) => void pushed.push(next),
  });
  // Session calls through this very object, so a spy placed on `stopWork` later still takes
  // effect. Account gets a spread copy, which such a spy doesn't reach.
  const options = {
    desktop,
    app: new MemoryApp(folder),
    state,
    origin: server.origin,
    deviceId: "device",
    smoke: false,
    quitting: () => false,
    entering: () => false,
    signedIn: (user: User) => void steps.push(`in ${user.username}`),
    confirmed: () => {},
    ending: () => void steps.push("ending"),
    // Records whether the account was still there: edits must be saved before the sign-out clears
    // the user.
    saveEdits: async () => void steps.push(`save for ${state.owner ? "the user" : "nobody"}`),
    stopWork: async () => void steps.push("stop"),
    hallOpened: Promise.resolve(),
    coverHall: () => {},
  };
  const session = new Session(options);
  const page = (): MemoryView => desktop.view("login");
  const signIn = () => page().request("login", login);
  return { desktop, state, options, session, pushed, steps, page, signIn };
}

test("a new user registers with the mailed code, signs in, and the next start needs no password", async () => {
  const client = openClient();
  await client.session.connect();
  expect(client.desktop.window).toMatchObject({
    title: "登录 · Tovik工坊",
    size: { width: 470, height: 650 },
  });
  expect(await client.page().request("state")).toMatchObject({
    phase: "ready",
    message: "连接成功，请登录账户",
  });

  const { captchaId, question } = (await client.page().request("captcha")) as {
    captchaId: string;
    question: string;
  };
  const [, a, sign, b] = /(\d+) (.) (\d+)/.exec(question) ?? [];
  // "7 + 5" gives 12; any other sign counts as minus, so "9 - 4" gives 5.
  const answer = sign === "+" ? Number(a) + Number(b) : Number(a) - Number(b);
  const email = "new@example.com";
  await client.page().request("sendCode", { email, captcha_id: captchaId, captcha_answer: `${answer}` });
  // The code is read from the server's outbox file, so the request for it must have finished.
  const code = /验证码是 (\d+)/.exec(await readFile(server.services.outbox.file, "utf8"))?.[1];
  const password = "long enough";
  await client.page().request("register", { email, code, password, confirm_password: password });
  expect(await client.page().request("login", { username: email, password })).toEqual({ loggedIn: true });
  expect(client.session.login.open).toBe(false);
  expect(client.desktop.window).toMatchObject({ title: "Tovik工坊", size: { width: 1500, height: 1000 } });
  expect(client.steps).toEqual([`in ${email}`]);

  // The cookie is still there: the sign-in page only shows that it connects.
  await client.session.login.show();
  // The sync finds the user by the cookie, and since the login window is open again, the hall is
  // presented and `signedIn` runs a second time. With the window closed it would not.
  await client.session.connect();
  expect(client.session.login.open).toBe(false);
  expect(client.steps).toEqual([`in ${email}`, `in ${email}`]);
});

test("signing in elsewhere signs this client out once, with one warning and a lasting notice", async () => {
  const [here, there] = [openClient(), openClient()];
  // One after the other, so that `there` signs in last and replaces the session of `here`.
  for (const client of [here, there]) {
    await client.session.connect();
    await client.signIn();
  }
  // The sign-out must finish although this fails. The spy also replaces the recording, which is
  // why "stop" is missing from the steps below.
  const stopWork = vi
    .spyOn(here.options, "stopWork")
    .mockRejectedValue(new Error("a host that does not stop"));
  const report = vi.spyOn(console, "error").mockReturnValue();
  // Both requests learn of the replaced session at about the same time; the second to do so joins
  // the running sign-out instead of starting another.
  await Promise.all([
    here.session.syncSession(),
    here.session.account.api("/api/v1/session").catch(() => {}),
  ]);
  expect(here.steps).toEqual([`in ${login.username}`, "ending", "save for the user"]);
  expect(stopWork).toHaveBeenCalledTimes(1);
  expect(report).toHaveBeenCalledTimes(1);
  report.mockRestore();
  expect(here.state.live).toMatchObject({ user: null, selectedSystem: null });
  const kicked = { phase: "ready", kickedOut: true, notice: "账号已在其他设备登录，当前客户端已自动退出" };
  expect(here.session.login.state).toMatchObject(kicked);
  // A later sync finds no user, and must repeat the notice rather than put the usual greeting over
  // it.
  await here.session.syncSession();
  expect(here.page().pushed.at(-1)).toMatchObject({ message: "state", value: kicked });
  expect(here.desktop.messages.map(({ title }) => title)).toEqual(["下线提醒 · Tovik工坊"]);
  expect(there.state.live.user).toMatchObject({ username: login.username });
});

test("an outage keeps the user signed in and tells it once; the server's return is noticed", async () => {
  const client = openClient();
  await client.session.connect();
  await client.signIn();
  client.state.set({ selectedSystem: "action", ready: true });
  const port = Number(new URL(server.origin).port);
  await server.close();
  // Emptied in place, because the state's push callback holds this same array.
  client.pushed.length = 0;
  await client.session.syncSession();
  await client.session.syncSession();
  // One push for each of the two syncs, with a fixed text instead of the network error.
  expect(client.pushed.map(({ error }) => error)).toEqual(
    Array(2).fill("服务器连接暂时中断，正在重试；当前工坊已保留"),
  );
  expect(client.state.live).toMatchObject({ online: false, selectedSystem: "action", ready: true });
  expect(() => client.session.account.verifyMemory(client.state.owner ?? "")).toThrow("正在自动重连");

  server = await openServer(port);
  await client.session.syncSession();
  // The error is cleared because the workshop is ready; one still being opened would keep its own.
  expect(client.state.live).toMatchObject({ online: true, error: "", selectedSystem: "action" });
});

test("a client that starts before the server shows the way back and recovers by itself", async () => {
  const client = openClient();
  const port = Number(new URL(server.origin).port);
  await server.close();
  // Doesn't reject: the failed page load becomes the "error" phase.
  await client.session.connect();
  expect(client.session.login.state).toMatchObject({ phase: "error", message: "连接失败，请重试" });
  await expect(client.signIn()).rejects.toThrow("请先连接服务器");
  server = await openServer(port);
  // Nobody presses retry. The sync itself opens the account page that could not load before.
  await client.session.syncSession();
  expect(client.session.login.state.phase).toBe("ready");
});

test("a server that takes the connection and says nothing is given up", async () => {
  // Only these two are faked, so other timers and the clock stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const client = openClient();
  const add = client.desktop.addView.bind(client.desktop);
  client.desktop.addView = async (options) => {
    const view = await add(options);
    if (options.name === "account") view.page.load = () => new Promise(() => {});
    return view;
  };
  // Not awaited yet: the load never settles, and the time limit passes only when the next line
  // moves the timers.
  const connected = client.session.connect();
  await vi.advanceTimersByTimeAsync(20_000);
  await connected;
  expect(client.session.login.state).toMatchObject({ phase: "error", message: "连接失败，请重试" });
});

test("the sign-in page gets only what it may ask for", async () => {
  const client = openClient();
  await client.session.connect();
  // As JSON this is 4126 characters, 30 more than the 4096 allowed.
  const long = { username: "a", password: "x".repeat(4096) };
  // "toString" is inherited by plain objects, so it is refused only because the lookup asks for
  // own keys. The wrong password is the one case here that reaches the server.
  for (const [request, body, refusal] of [
    ["logout", {}, "无效登录操作"],
    ["toString", {}, "无效登录操作"],
    ["login", null, "登录输入无效"],
    ["login", long, "登录输入无效"],
    ["login", { ...login, password: "wrong password" }, "账户或密码不正确"],
  ] as const)
    await expect(client.page().request(request, body), request).rejects.toThrow(refusal);
  expect(client.session.login.open).toBe(true);
});

test("a session that the server has ended leads to the sign-in page, which says so", async () => {
  const client = openClient();
  await client.session.connect();
  await client.signIn();
  const { accounts } = server.services;
  // Changing the password ends the session without the code for a replaced one, hence `kickedOut:
  // false` below.
  await accounts.recover(accounts.recoveryToken(client.state.owner ?? ""), "new password", "new password");
  client.state.set({ online: false }); // a computer that has just woken up
  // The health answer sets `online` again before the user is checked, so the sign-out ends in
  // "ready" and not in "error".
  await client.session.syncSession();
  const notice = "登录状态已变化，请重新登录";
  expect(client.page().pushed.at(-1)?.value).toMatchObject({ phase: "ready", notice, kickedOut: false });
});

test("signing out tells the server; one that has ended the session already is no hindrance", async () => {
  const client = openClient();
  await client.session.connect();
  await client.signIn();
  const asked = client.desktop.view("account").page;
  const { run } = asked;
  // Makes a sync find the session ended while the sign-out still waits for its answer. Session
  // must treat that sync as stale, or it would sign out a second time with another message.
  asked.run = async (source, args) => {
    const answer = await run(source, args);
    if (args[0] === "/api/v1/auth/logout") await client.session.syncSession(); // finds the session ended
    return answer;
  };
  await client.session.signOut();
  asked.run = run;
  // No "save" step: whoever signs out has been asked about unsaved edits already.
  expect(client.steps).toEqual([`in ${login.username}`, "ending", "stop"]);
  expect(client.session.login.state).toMatchObject({ message: "已退出，请重新登录", kickedOut: false });
  await expect(client.session.account.api("/api/v1/session")).rejects.toMatchObject({ status: 401 });
  await client.signIn();
  await server.services.accounts.recover(
    server.services.accounts.recoveryToken(client.state.owner ?? ""),
    "new password",
    "new password",
  );
  // The logout is refused now, as the password change has ended the session, yet the user is
  // signed out here.
  await client.session.signOut();
  expect(client.state.live.user).toBeNull();
});

test("the server is asked every ten seconds, and every three while it is away", async () => {
  const client = openClient();
  await client.session.connect();
  await client.signIn();
  // Only now, since connecting and signing in need real time.
  vi.useFakeTimers();
  const sync = vi
    .spyOn(client.session, "syncSession")
    .mockImplementation(async () => client.state.hallState());
  const end = client.session.keepInSync();
  try {
    // Ticks come every 3 seconds and a sync needs 10 since the last: 9 is too early, so they fall
    // at 12 and 24.
    vi.advanceTimersByTime(24_000);
    expect(sync).toHaveBeenCalledTimes(2);
    // An hour back makes the difference negative. Its absolute value still exceeds 10 seconds, so
    // the next tick asks instead of staying silent for an hour.
    vi.setSystemTime(Date.now() - 3_600_000); // the clock is put right
    vi.advanceTimersByTime(3000);
    expect(sync).toHaveBeenCalledTimes(3);
    client.state.set({ online: false });
    // Three ticks, each of which asks while the server is away: 3 + 3 = 6.
    vi.advanceTimersByTime(9000);
    expect(sync).toHaveBeenCalledTimes(6);
  } finally {
    // Comes before the real timers return, because the interval belongs to the fake ones.
    end();
    vi.useRealTimers();
  }
});
