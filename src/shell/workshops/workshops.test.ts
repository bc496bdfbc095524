import assert from "node:assert/strict";
import { afterEach, beforeEach, onTestFinished, test, vi } from "vitest";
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
  assert.deepEqual(views.openSystems, ["ui", "map"]);
  assert.deepEqual([ui.visible, ui.muted, map.visible, map.muted], [false, true, true, false]);
  assert.deepEqual(map.bounds, { top: 60, right: 0, bottom: 56, left: 0 });
  assert.deepEqual(map.ran[0]?.args, [["ui", "map"]]);
  server.user = user("never asked");
  const switched = enter("ui"); // has happened before anything is awaited
  assert.deepEqual([ui.visible, map.visible], [true, false]);
  assert.deepEqual(live(), { selectedSystem: "ui", ready: true, error: "" });
  await switched;
  views.overlayOpen = true;
  assert.equal(ui.visible, false);
  await enter("map");
  assert.equal(map.visible, false);
  views.overlayOpen = false;
  assert.equal(map.visible, true);
  await client.workshops.lobby();
  assert.deepEqual([map.visible, map.alive, map.muted], [false, true, true]);
});

test("a second entry is refused while one is under way, and leaves it alone", async () => {
  const first = enter("ui");
  await assert.rejects(enter("map"), /系统正在打开，请稍候/);
  await first;
  assert.equal(live().selectedSystem, "ui");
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
    assert.deepEqual(live(), { selectedSystem, ready: selectedSystem !== null, error: "" });
    const [page, map] = [desktop.view("ui"), desktop.view("map")];
    assert.deepEqual([page.alive, page.visible, page.muted], [true, false, true]);
    client.views.overlayOpen = true;
    client.views.overlayOpen = false;
    assert.deepEqual([page.visible, map.visible], [false, selectedSystem === "map"]);
    await enter("ui"); // at once, as any open one
    assert.deepEqual([page.visible, state.live.ready], [true, true]);
    await workshops.close("ui");
  }
});

test("what can't be opened is refused before anything changes", async () => {
  await assert.rejects(enter("game"), /^Error: 游戏工坊：系统未开放$/);
  await assert.rejects(enter("toString"), /^Error: 系统不存在$/);
  delete client.hosts.table.map;
  await assert.rejects(enter("map"), /此系统尚未接入客户端/);
  assert.deepEqual(live(), { selectedSystem: null, ready: false, error: "" });
});

test("a failed entry keeps its workshop selected, so that it can be tried again", async () => {
  const { ui, desktop } = client;
  ui.starting = () => Promise.reject(new Error("缺少核心"));
  await assert.rejects(enter("ui"), /缺少核心/);
  assert.deepEqual(live(), { selectedSystem: "ui", ready: false, error: "缺少核心" });
  ui.starting = async () => {};
  await enter();
  assert.deepEqual(live(), { selectedSystem: "ui", ready: true, error: "" });
  assert.equal(desktop.view("ui").alive, true);
});

test("a host that runs without a page is taken up again, a dead one is started anew", async () => {
  const { ui, views } = client;
  await enter("ui");
  views.closeSystemView("ui");
  await enter("ui");
  assert.equal(ui.starts, 1);
  views.closeSystemView("ui");
  ui.child?.close(); // no longer answers, and doesn't know it
  ui.child?.closeAllConnections();
  await enter("ui");
  assert.equal(ui.starts, 2);
});

test("another account gets a host of its own, unless the first one's work still runs", async () => {
  const { ui, server, state } = client;
  await enter("ui");
  const old = client.desktop.view("ui");
  server.user = user("b");
  state.set({ user: server.user });
  ui.working = true;
  await assert.rejects(enter("ui"), /制作中，请结束当前任务后切换账户/);
  ui.working = false;
  await enter("ui");
  assert.deepEqual([ui.owner, old.alive, client.desktop.view("ui").visible], ["b", false, true]);
});

test("nothing runs on for an account that signed out during the entry", async () => {
  const { ui, state, views } = client;
  ui.starting = async () => state.set({ user: null });
  await assert.rejects(enter("ui"), /登录账户已变化/);
  assert.deepEqual([ui.child, views.openSystems, state.live.error], [null, [], ""]);
});

test("the audio workshop needs Python, the UI workshop only wants it", async () => {
  const { python, audio, ui } = client;
  await assert.rejects(enter("audio"), /音频工坊需要 Python 运行环境/);
  await enter("ui");
  assert.deepEqual([audio.starts, ui.starts, python.shown], [0, 1, 2]);
  python.state = { ...python.state, ready: true, executable: "/python" };
  await enter("audio");
  assert.deepEqual([audio.pythonPath, ui.pythonPath], ["/python", "/python"]);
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
  await assert.rejects(enter("ui"), /本地UI工坊页面连接超时（127\.0\.0\.1）.*（ERR_CONNECTION_REFUSED）$/);
  assert.deepEqual([loads, ui.child === null], [2, false]);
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
  const given = assert.rejects(enter("ui"), /页面连接超时.*（ERR_CONNECTION_TIMED_OUT）$/);
  for (const load of [1, 2]) {
    await eventually(() => assert.equal(loads, load));
    vi.advanceTimersByTime(20_000);
  }
  await given;
  const closed = assert.rejects(enter("map"), /工坊页面意外关闭/);
  await eventually(() => assert.equal(loads, 3));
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
  assert.deepEqual([ui.reloads, ui.visible, live().selectedSystem], [0, true, "ui"]);
});

test("a tab closes only when its workshop rests", async () => {
  const { ui, workshops, views } = client;
  await enter("ui");
  for (const working of [true, new Error("no answer")]) {
    ui.working = working;
    await assert.rejects(workshops.close("ui"), /该工坊有制作任务正在运行，请结束后再关闭选项卡/);
  }
  ui.working = false;
  await workshops.close("ui");
  assert.deepEqual([ui.child, views.openSystems, live().selectedSystem], [null, [], null]);
  await workshops.close("unknown");
});

test("a host that can't tell whether it works hides no other's work", async () => {
  const { map, ui, hosts } = client;
  map.working = new Error("no answer");
  assert.equal(await hosts.looksBusy(), false);
  ui.working = true;
  assert.equal(await hosts.looksBusy(), true);
  ui.working = false;
  await assert.rejects(hosts.anyBusy(), /no answer/);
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
  await assert.rejects(hosts.stopSystems(), /^Error: audio$/);
  assert.deepEqual(stopped, ["audio", "map", "ui"]);
});
