import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { eventually } from "../../common/testing/eventually.ts";
import { openWorkshops, user } from "../testing/workshops.ts";

let client: Awaited<ReturnType<typeof openWorkshops>>;
beforeEach(async () => void (client = await openWorkshops()));
afterEach(() => client.close());

const enter = (system?: string) => client.workshops.enter(system ? { system } : {});
const live = () => {
  const { selectedSystem, ready, error } = client.state.live;
  return { selectedSystem, ready, error };
};

test("workshops open side by side; one is on screen, and switching asks nobody", async () => {
  const { desktop, server, views } = client;
  await enter("ui");
  await enter("map");
  const [ui, map] = [desktop.view("ui"), desktop.view("map")];
  expect(views.openSystems).toEqual(["ui", "map"]);
  expect([ui.visible, ui.muted, map.visible, map.muted]).toEqual([false, true, true, false]);
  expect(map.bounds).toEqual({ top: 60, right: 0, bottom: 56, left: 0 });
  expect(map.ran[0]?.args).toEqual([["ui", "map"]]);
  server.user = user("never asked");
  const switched = enter("ui"); // has happened before anything is awaited
  expect([ui.visible, map.visible]).toEqual([true, false]);
  expect(live()).toEqual({ selectedSystem: "ui", ready: true, error: "" });
  await switched;
  views.overlayOpen = true;
  expect(ui.visible).toBe(false);
  await enter("map");
  expect(map.visible).toBe(false);
  views.overlayOpen = false;
  expect(map.visible).toBe(true);
  await client.workshops.lobby();
  expect([map.visible, map.alive, map.muted]).toEqual([false, true, true]);
});

test("a second entry is refused while one is under way, and leaves it alone", async () => {
  const first = enter("ui");
  await expect(enter("map")).rejects.toThrow(/系统正在打开，请稍候/);
  await first;
  expect(live().selectedSystem).toBe("ui");
});

test("a workshop that opens after the user has gone back stays behind the hall", async () => {
  const { ui, desktop, state, workshops } = client;
  await enter("map");
  for (const [elsewhere, selectedSystem] of [
    [() => workshops.lobby(), null],
    [() => workshops.reload("map"), "map"],
  ] as const) {
    ui.starting = async () => {
      await elsewhere();
    };
    await enter("ui");
    expect(live()).toEqual({ selectedSystem, ready: selectedSystem !== null, error: "" });
    const [page, map] = [desktop.view("ui"), desktop.view("map")];
    expect([page.alive, page.visible, page.muted]).toEqual([true, false, true]);
    client.views.overlayOpen = true;
    client.views.overlayOpen = false;
    expect([page.visible, map.visible]).toEqual([false, selectedSystem === "map"]);
    await enter("ui"); // at once, as any open one
    expect([page.visible, state.live.ready]).toEqual([true, true]);
    await workshops.close("ui");
  }
});

test("what can't be opened is refused before anything changes", async () => {
  await expect(enter("game")).rejects.toThrow(/^游戏工坊：系统未开放$/);
  await expect(enter("toString")).rejects.toThrow(/^系统不存在$/);
  delete client.hosts.table.map;
  await expect(enter("map")).rejects.toThrow(/此系统尚未接入客户端/);
  expect(live()).toEqual({ selectedSystem: null, ready: false, error: "" });
});

test("a failed entry keeps its workshop selected, so that it can be tried again", async () => {
  const { ui, desktop } = client;
  ui.starting = () => Promise.reject(new Error("缺少核心"));
  await expect(enter("ui")).rejects.toThrow(/缺少核心/);
  expect(live()).toEqual({ selectedSystem: "ui", ready: false, error: "缺少核心" });
  ui.starting = async () => {};
  await enter();
  expect(live()).toEqual({ selectedSystem: "ui", ready: true, error: "" });
  expect(desktop.view("ui").alive).toBe(true);
});

test("a host that runs without a page is taken up again, a dead one is started anew", async () => {
  const { ui, views } = client;
  await enter("ui");
  views.closeSystemView("ui");
  await enter("ui");
  expect(ui.starts).toBe(1);
  views.closeSystemView("ui");
  ui.child?.close(); // no longer answers, and doesn't know it
  ui.child?.closeAllConnections();
  await enter("ui");
  expect(ui.starts).toBe(2);
});

test("another account gets a host of its own, unless the first one's work still runs", async () => {
  const { ui, server, state } = client;
  await enter("ui");
  const old = client.desktop.view("ui");
  server.user = user("b");
  state.set({ user: server.user });
  ui.working = true;
  await expect(enter("ui")).rejects.toThrow(/制作中，请结束当前任务后切换账户/);
  ui.working = false;
  await enter("ui");
  expect([ui.owner, old.alive, client.desktop.view("ui").visible]).toEqual(["b", false, true]);
});

test("nothing runs on for an account that signed out during the entry", async () => {
  const { ui, state, views } = client;
  ui.starting = async () => state.set({ user: null });
  await expect(enter("ui")).rejects.toThrow(/登录账户已变化/);
  expect([ui.child, views.openSystems, state.live.error]).toEqual([null, [], ""]);
});

test("the audio workshop needs Python, the UI workshop only wants it", async () => {
  const { python, audio, ui } = client;
  await expect(enter("audio")).rejects.toThrow(/音频工坊需要 Python 运行环境/);
  await enter("ui");
  expect([audio.starts, ui.starts, python.shown]).toEqual([0, 1, 2]);
  python.state = { ...python.state, ready: true, executable: "/python" };
  await enter("audio");
  expect([audio.pythonPath, ui.pythonPath]).toEqual(["/python", "/python"]);
});

test("a page that can't be reached is tried twice, then explained", async () => {
  const { desktop, ui } = client;
  let loads = 0;
  const addView = desktop.addView.bind(desktop);
  desktop.addView = async (options) => {
    const view = await addView(options);
    view.page.load = () => {
      loads++;
      throw new Error("ERR_CONNECTION_REFUSED");
    };
    return view;
  };
  await expect(enter("ui")).rejects.toThrow(
    /本地UI工坊页面连接超时（127\.0\.0\.1）.*（ERR_CONNECTION_REFUSED）$/,
  );
  expect([loads, ui.child === null]).toEqual([2, false]);
});

test("a page that gets no answer is given up, and doesn't keep the client from closing", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const { desktop, views } = client;
  let loads = 0;
  const addView = desktop.addView.bind(desktop);
  desktop.addView = async (options) => {
    const view = await addView(options);
    view.page.load = () => {
      loads++;
      return new Promise((_, reject) => view.on("gone", () => reject(new Error("closed"))));
    };
    return view;
  };
  const given = expect(enter("ui")).rejects.toThrow(/页面连接超时.*（ERR_CONNECTION_TIMED_OUT）$/);
  for (const load of [1, 2]) {
    await eventually(() => expect(loads).toBe(load));
    vi.advanceTimersByTime(20_000);
  }
  await given;
  const closed = expect(enter("map")).rejects.toThrow(/工坊页面意外关闭/);
  await eventually(() => expect(loads).toBe(3));
  views.clearPage();
  await closed;
});

test("during an outage an open workshop comes back from the hall as it was left", async () => {
  const { desktop, state, workshops } = client;
  await enter("ui");
  await workshops.lobby();
  state.set({ online: false });
  await workshops.reload("ui");
  const ui = desktop.view("ui");
  expect([ui.reloads, ui.visible, live().selectedSystem]).toEqual([0, true, "ui"]);
});

test("a tab closes only when its workshop rests", async () => {
  const { ui, workshops, views } = client;
  await enter("ui");
  for (const working of [true, new Error("no answer")]) {
    ui.working = working;
    await expect(workshops.close("ui")).rejects.toThrow(/该工坊有制作任务正在运行，请结束后再关闭选项卡/);
  }
  ui.working = false;
  await workshops.close("ui");
  expect([ui.child, views.openSystems, live().selectedSystem]).toEqual([null, [], null]);
  await workshops.close("unknown");
});

test("a host that can't tell whether it works hides no other's work", async () => {
  const { map, ui, hosts } = client;
  map.working = new Error("no answer");
  expect(await hosts.looksBusy()).toBe(false);
  ui.working = true;
  expect(await hosts.looksBusy()).toBe(true);
  ui.working = false;
  await expect(hosts.anyBusy()).rejects.toThrow(/no answer/);
});

test("every host is stopped in order, also after one that fails", async () => {
  const { ui, map, audio, hosts } = client;
  const stopped: string[] = [];
  for (const [name, host] of Object.entries({ audio, map, ui })) {
    await host.start("a");
    host.stopping = async () => {
      stopped.push(name);
      if (name !== "ui") throw new Error(name);
    };
  }
  await expect(hosts.stopSystems()).rejects.toThrow(/^audio$/);
  expect(stopped).toEqual(["audio", "map", "ui"]);
});
