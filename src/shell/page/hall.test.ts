/*
 * Drives the hall page in a real browser against a recorded bridge: openHall sets the first state,
 * push sends a message as the main process would, answer prepares what a request gets, and asked
 * lists the requests made since forget. The tests share one browser but open a page of their own,
 * so page state does not carry over between them. expect.poll is used where the page may need a
 * moment to follow.
 */
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { refuse, type RecordedPage } from "../../common/testing/recorded.ts";
import {
  ANTIGRAVITY_IDLE,
  LOBBY,
  NO_SCIPY,
  openHall,
  PYTHON_READY,
  UP_TO_DATE,
} from "../testing/recorded.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

const [effects] = LOBBY.systems;
const texts = (page: RecordedPage, selector: string) => page.locator(selector).allInnerTexts();
/**
 * Answers in the order of the selectors, without waiting: isVisible gives false at once for a
 * hidden or absent element. Where the page may still be changing, the call is wrapped in
 * expect.poll.
 */
const shown = (page: RecordedPage, ...selectors: string[]) =>
  Promise.all(selectors.map((selector) => page.isVisible(selector)));
const toast = (page: RecordedPage, text: string) =>
  page.waitForFunction(
    (wanted) => document.querySelector("#toast:popover-open")?.textContent?.trim() === wanted,
    text,
  );
const opened = (page: RecordedPage, id: string) => page.waitForSelector(`#${id}[open]`);

// The open workshops come first, then a separator and the coming ones. 4 open and 5 coming give
// the 4 of 9 in the summary, and the filters show either group without the separator.
test("the lobby lists the catalogue and the coming workshops, and filters them", async () => {
  const page = await openHall(browser, { openSystems: ["audio"] });
  await page.waitForSelector(".system-card");
  const names = () => texts(page, "#system-cards h2, #system-cards [role=separator]");
  const open = ["特效工坊", "模板角色工坊", "动作工坊", "音频工坊"];
  const coming = ["UI工坊", "地图工坊", "序列帧工坊", "策划工坊", "游戏工坊"];
  await expect.poll(() => names()).toEqual([...open, "未开放系统", ...coming]);
  await expect.poll(() => page.innerText("#client-lobby-summary")).toBe("已开通 4 / 共 9 个系统");
  // Only audio is in openSystems, so its card speaks of running and of going back. The [^] also
  // matches line breaks, which innerText puts between the parts.
  await expect
    .poll(() => page.innerText("[data-open-system=audio]"))
    .toMatch(/运行中\s*内测中[^]*回到工坊\s+→/);
  await expect
    .poll(() => page.innerText("[data-open-system=ui]"))
    .toMatch(/系统未开放[^]*即将上线\s+暂未开放/);
  await expect
    .poll(() => page.getAttribute("[data-open-system=ui]", "aria-label"))
    .toBe("UI工坊，未开放，系统未开放");
  await expect.poll(() => texts(page, ".system-card .btn")).toEqual(open.map(() => "使用教程"));
  expect(await page.evaluate("__tovikEnabledSystemIds")).toEqual(["effects", "skeleton", "action", "audio"]);

  await page.click("text=未开通");
  await expect.poll(() => names()).toEqual(coming);
  // The words also stand in the summary line, so nth=-1 takes the last match, the filter button.
  await page.click("text=已开通 >> nth=-1");
  await expect.poll(() => names()).toEqual(open);

  // With an empty catalogue the coming workshops and the tabs go too, not just the open ones.
  await page.push("state", { ...LOBBY, systems: [] });
  await expect.poll(() => names()).toEqual([]);
  await expect.poll(() => page.innerText("#client-lobby-summary")).toBe("已开通 0 / 共 0 个系统");
  await expect.poll(() => shown(page, ".hall-tabs")).toEqual([false]);
  expect(page.errors).toEqual([]);
  await page.close();
});

// The status 企业版 is drawn as given, while the name and description of character-video are replaced
// by the page's own. The second workshop has an empty status and a capital in My Map, and must
// come out in slate.
test("what a catalogue says about a workshop is drawn as it says it", async () => {
  const video = {
    id: "character-video",
    name: "角色视频帧动画",
    enabled: false,
    description: "从角色视频制作帧动画",
    displayStatus: "企业版",
  };
  const plain = { ...effects, id: "tool", name: "My Map", displayStatus: "" };
  const page = await openHall(browser, { systems: [video, plain as never] });
  await page.waitForSelector(".system-card");
  const card = page.locator("[data-open-system=character-video]");
  await expect.poll(() => card.count()).toBe(1);
  await expect.poll(() => card.innerText()).toMatch(/企业版\s*序列帧工坊\s*从角色视频或动画提取、对齐与导出/);
  // The words are matched as written: a capital letter makes no map workshop.
  await expect.poll(() => page.getAttribute("[data-open-system=tool]", "data-tone")).toBe("slate");
  await page.close();
});

// Pushes copies, so a comparison by identity would not do: the page has to find equal content and
// change nothing. The state must match the one the page was opened with, or the first push would
// have something to change.
test("a thousand equal states leave every element and the focus alone", async () => {
  const page = await openHall(browser, { openSystems: ["audio"] });
  await page.focus("[data-open-system=action]");
  const touched = await page.evaluate(
    (state) => {
      let changes = 0;
      const seen = new MutationObserver((list) => void (changes += list.length));
      seen.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
      const { recorded } = globalThis as never as { recorded: { push(name: string, value: unknown): void } };
      for (let n = 0; n < 1000; n++) recorded.push("state", structuredClone(state));
      // The observer's callback does not run during the loop, so the records still waiting are
      // taken by hand.
      changes += seen.takeRecords().length;
      return { changes, focus: (document.activeElement as HTMLElement).dataset.openSystem };
    },
    { ...LOBBY, openSystems: ["audio"] },
  );
  expect(touched).toEqual({ changes: 0, focus: "action" });
  await page.close();
});

// A card answers to a click on its heading and to Enter and Space. The tutorial button inside it,
// a closed card and the brand in the lobby ask nothing, which is why the first list ends after
// three entries.
test("cards, tabs and brand lead into workshops and back", async () => {
  const page = await openHall(browser, { openSystems: ["audio"] });
  await page.waitForSelector(".system-card");
  await page.forget();
  await page.click("[data-open-system=action] h2");
  await page.focus("[data-open-system=effects]");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Space");
  // Two cases: no tutorial at all, and one whose open rejects. The global is set without a message
  // to the page, so the two filter clicks make it draw again and look.
  for (const TovikTutorial of [undefined, { broken: true }]) {
    await page.evaluate((given) => {
      const open = () => Promise.reject(new Error("broken"));
      Object.assign(globalThis, { TovikTutorial: given && { open } });
    }, TovikTutorial);
    for (const filter of ["已开通", "全部系统"]) await page.click(`button:text-is("${filter}")`);
    // Where there is no tutorial, there is no way to it.
    await expect
      .poll(() => page.isVisible("[data-open-system=skeleton] .btn"))
      .toBe(TovikTutorial !== undefined);
  }
  await page.click("[data-open-system=skeleton] .btn");
  await page.focus("[data-open-system=skeleton] .btn");
  await page.keyboard.press("Enter");
  // force skips Playwright's wait for a usable element, so the click is made on the closed card.
  await page.click("[data-open-system=ui]", { force: true });
  await page.click(".hall-brand");
  await expect
    .poll(() => page.asked())
    .toEqual([
      ["enter", { system: "action" }],
      ["enter", { system: "effects" }],
      ["enter", { system: "effects" }],
    ]);

  // Inside audio, a click on its own tab asks nothing. No new state is pushed after the click on
  // the other tab, so audio is still selected and the brand has something to lead back from.
  const inside = { ...LOBBY, openSystems: ["audio", "action"], selectedSystem: "audio", ready: true };
  await page.forget();
  await page.push("state", inside);
  await expect.poll(() => texts(page, ".hall-tab.active")).toEqual(["音频工坊"]);
  await expect.poll(() => page.innerText("#client-system-name")).toBe("音频工坊");
  await page.click(".hall-tab[data-system=audio] button >> nth=0");
  await page.click(".hall-tab[data-system=action] button >> nth=0");
  await page.click("[aria-label='刷新 动作工坊']");
  await page.click(".hall-brand");
  await expect
    .poll(() => page.asked())
    .toEqual([
      ["enter", { system: "action" }],
      ["reload", "action"],
      ["lobby", null],
    ]);
  await page.close();
});

// Rows follow the order of parts. The first state never arrives, which shows the page before it
// knows anything; then a selected system without ready brings the loading panel, ready takes it
// away, and an error adds the retry button. The failed row has to stay last, as the checks below
// build on it.
test("each state shows its panels", async () => {
  const page = await openHall(browser, {}, { state: { never: true } });
  const parts = [
    "#client-lobby-panel",
    "#client-loading-panel",
    ".hall-tabs",
    "#client-user-menu",
    "#client-retry",
  ];
  await expect.poll(() => shown(page, ...parts)).toEqual([true, true, false, false, false]);
  await expect.poll(() => page.innerText("#client-loading-panel")).toMatch(/正在载入模板图库\s+请稍候…/);
  const opening = { selectedSystem: "action", message: "正在启动…" };
  const failed = { ...opening, error: "目录无法写入" };
  for (const [name, state, expected] of [
    ["signed out", { user: null }, [true, false, false, false, false]],
    ["in the lobby", {}, [true, false, true, true, false]],
    ["opening", opening, [false, true, true, true, false]],
    ["open", { ...opening, ready: true }, [false, false, true, true, false]],
    ["failed", failed, [false, true, true, true, true]],
  ] as const) {
    await page.push("state", { ...LOBBY, ...state });
    expect(await shown(page, ...parts), name).toEqual(expected);
  }
  await expect
    .poll(() => page.innerText("#client-loading-panel"))
    .toMatch(/系统未能打开\s+目录无法写入\s+重新载入\s+系统设置/);
  await toast(page, "目录无法写入");
  // One error is told once, however many states carry it.
  await page.evaluate(() => (document.getElementById("toast") as HTMLElement).hidePopover());
  // Only the latency differs from the state before. The toast was hidden by hand, so if the same
  // error were told again it would be open here.
  await page.push("state", { ...LOBBY, ...failed, serverLatencyMs: 43 });
  await expect.poll(() => page.locator("#toast:popover-open").count()).toBe(0);
  await page.forget();
  await page.answer({ enter: refuse("系统正在打开，请稍候") });
  await page.click("#client-retry");
  await toast(page, "系统正在打开，请稍候");
  await expect.poll(() => page.asked()).toEqual([["enter", null]]);
  await page.close();
});

// Checks the edges of the grades: below 200 ms is good, from 200 to 999 medium, from 1000 poor.
test("the bar shows agent and server as they are", async () => {
  const page = await openHall(browser);
  await page.waitForSelector(".system-card");
  for (const [ms, grade] of [
    [199, "good"],
    [200, "medium"],
    [999, "medium"],
    [1000, "poor"],
  ] as const) {
    await page.push("state", { ...LOBBY, serverLatencyMs: ms });
    expect(await page.innerText("#client-server"), String(ms)).toBe(`服务器已连接\n(${ms} ms)`);
    expect(await page.getAttribute("#client-server-latency", "data-grade"), String(ms)).toBe(grade);
  }
  // An empty provider list must still leave ChatGPT as the agent's name, and the error takes the
  // place of the account.
  const codex = { ...LOBBY.codex, connected: false, error: "登录已过期", providers: [] };
  await page.push("state", { ...LOBBY, online: false, codex });
  await expect.poll(() => page.innerText("#client-server")).toBe("服务器未连接");
  await expect.poll(() => page.innerText("#codex-state")).toBe("本机 ChatGPT 未连接");
  await expect.poll(() => page.innerText("#codex-account")).toBe("登录已过期");
  for (const id of ["#codex-provider", "#codex-model", "#codex-effort"])
    expect(await page.isDisabled(id), id).toBe(true);
  // Collects left edges, to be compared with a numerically sorted copy, so the controls have to
  // stand in this order from left to right. A missing element counts as 0.
  const order = await page.evaluate(() =>
    ["codex-reconnect", "codex-provider", "codex-model", "codex-effort", "codex-state"].map(
      (id) => document.getElementById(id)?.getBoundingClientRect().left ?? 0,
    ),
  );
  expect(order).toEqual([...order].sort((a, b) => a - b));
  await page.close();
});

// gpt-a runs with high, but the request for gpt-b carries max: the effort is fitted to the new
// model before it is sent. After the refusal both fields show the held state again.
test("a model is chosen with an effort that it offers, and a refusal springs back", async () => {
  const page = await openHall(browser);
  await page.waitForSelector(".system-card");
  await page.forget();
  await page.answer({ selectModel: refuse("制作中不能更改连接或模型") });
  await page.selectOption("#codex-model", "gpt-b");
  await toast(page, "制作中不能更改连接或模型");
  await expect.poll(() => page.asked()).toEqual([["selectModel", { model: "gpt-b", effort: "max" }]]);
  await expect.poll(() => page.inputValue("#codex-model")).toBe("gpt-a");
  await expect.poll(() => page.inputValue("#codex-effort")).toBe("high");

  // This failure comes as an error in a fulfilled answer, not as a rejection, and has to be told
  // as well.
  await page.answer({ selectProvider: { error: "未检测到本机 Antigravity" } });
  await page.selectOption("#codex-provider", "antigravity");
  await toast(page, "未检测到本机 Antigravity");
  // An answer that never comes keeps the change under way, and a pushed state does not end it, so
  // the button stays disabled.
  await page.answer({ reconnectAgent: { never: true } });
  await page.click("#codex-reconnect");
  await page.push("state", LOBBY);
  await expect.poll(() => page.isDisabled("#codex-reconnect")).toBe(true);
  await page.close();
});

test("the overlay is on while anything of the hall lies over the workshop", async () => {
  const page = await openHall(browser, { selectedSystem: "action", ready: true });
  await page.waitForSelector(".hall-tab.active");
  const overlays = async () => (await page.asked("overlay")).map(([, on]) => on);
  await page.forget();
  await page.click("#client-user-button");
  const focused = () => page.evaluate(() => document.activeElement?.id);
  // ArrowDown goes to the first entry; ArrowUp from there wraps around to the last. Escape closes
  // the menu, gives the focus back to its button and lets the workshop show again.
  await page.keyboard.press("ArrowDown");
  await expect.poll(() => focused()).toBe("client-directory");
  await page.keyboard.press("ArrowUp");
  await expect.poll(() => focused()).toBe("client-logout");
  await page.keyboard.press("Escape");
  await expect.poll(() => shown(page, ".account-menu")).toEqual([false]);
  await expect.poll(() => focused()).toBe("client-user-button");
  await expect.poll(() => overlays()).toEqual([true, false]);

  // One dialog hands over to the next without showing the workshop in between.
  await page.forget();
  await page.click("#client-user-button");
  await page.click("#client-directory");
  await opened(page, "client-settings-dialog");
  await page.click("#client-update-check");
  await opened(page, "client-update-dialog");
  await expect.poll(() => page.locator("dialog[open]").count()).toBe(1);
  await page.click("#update-close");
  // One true each for the menu, the settings and the update dialog; the single false comes when
  // the last dialog closes. During the handover syncOverlayAfterClose sends nothing, because a
  // dialog is opening or already open.
  await expect.poll(overlays).toEqual([true, true, true, false]);

  await page.forget();
  await page.evaluate(() => dispatchEvent(new Event("tovik-tutorial-open")));
  await page.evaluate(() => dispatchEvent(new Event("tovik-tutorial-close")));
  await expect.poll(() => overlays()).toEqual([true, false]);

  // A dialog is shown only after the overlay request succeeds; a refused one leaves no dialog,
  // just the notice.
  await page.answer({ overlay: refuse("非法客户端调用") });
  await page.push("confirmClose", { busy: false, closeToTray: false });
  await toast(page, "非法客户端调用");
  await expect.poll(() => page.locator("dialog[open]").count()).toBe(0);
  await page.close();
});

// The field keeps what was typed when choosing is cancelled or saving is refused, and takes the
// folder from the answer once it is saved: D:\Effects is sent, D:\FX comes back and is shown.
test("settings store folders and the way the window closes", async () => {
  const page = await openHall(browser);
  await page.click("#client-user-button");
  await page.click("#client-directory");
  await opened(page, "client-settings-dialog");
  const status = () => page.innerText("#client-settings-notice");
  const field = page.locator("[data-system=effects] input");
  await page.forget();

  await page.answer({ directory: { canceled: true } });
  await field.fill("D:\\Effects");
  await page.click("[data-system=effects] >> text=选择");
  await page.answer({ directory: refuse("请输入完整的目录路径") });
  await field.press("Enter");
  await page.waitForSelector("#client-settings-notice >> text=请输入完整的目录路径");
  await expect.poll(() => field.inputValue()).toBe("D:\\Effects");
  await page.answer({ directory: { directory: "D:\\FX", systems: [{ ...effects, directory: "D:\\FX" }] } });
  await page.click("[data-system=effects] >> text=保存");
  await page.waitForSelector("#client-settings-notice >> text=特效工坊目录已保存。");
  await expect.poll(() => field.inputValue()).toBe("D:\\FX");
  const sent = { system: "effects", directory: "D:\\Effects" };
  await expect
    .poll(() => page.asked("directory"))
    .toEqual([
      ["directory", { method: "choose", ...sent }],
      ["directory", { method: "set", ...sent }],
      ["directory", { method: "set", ...sent }],
    ]);

  await page.check("#client-close-to-tray");
  await page.waitForSelector("#client-settings-notice >> text=已开启：关闭窗口时将最小化到右下角系统托盘。");
  await page.answer({ closeToTray: refuse("请先登录") });
  // A plain click, because uncheck would fail when the box ends up ticked, and the refusal is
  // expected to tick it again.
  await page.locator("#client-close-to-tray").click();
  await page.waitForSelector("#client-settings-notice >> text=请先登录");
  await expect.poll(() => page.isChecked("#client-close-to-tray")).toBe(true);
  await expect.poll(() => status()).toBe("请先登录");
  await page.push("state", { ...LOBBY, user: null });
  await expect.poll(() => page.locator("dialog[open]").count()).toBe(0);
  await page.close();
});

test("closing asks once, remembers the tray and gives a failed quit another try", async () => {
  const page = await openHall(browser);
  await page.waitForSelector(".system-card");
  await page.push("confirmClose", { busy: false, closeToTray: false });
  await opened(page, "client-close-dialog");
  await expect.poll(() => shown(page, "#client-close-busy", "#client-close-tray")).toEqual([false, false]);
  await page.check("#client-close-remember");
  // Asked again while the dialog is open: the busy warning appears, but the tick made before has
  // to survive.
  await page.push("confirmClose", { busy: true, closeToTray: false });
  await expect.poll(() => page.isChecked("#client-close-remember")).toBe(true);
  await expect.poll(() => shown(page, "#client-close-busy", "#client-close-tray")).toEqual([true, true]);
  await expect.poll(() => page.innerText("#client-close-quit")).toBe("本次仍直接退出");

  await page.answer({ closeDecision: refuse("稍后再试") });
  await page.click("#client-close-quit");
  await toast(page, "稍后再试");
  // The click waits until the button is enabled, so it passes only if the failed quit has released
  // it.
  await page.click("#client-close-quit");
  await page.answer({ closeDecision: { ok: true } });
  await page.click("#client-close-tray");
  await page.waitForFunction(() => !document.querySelector("dialog[open]"));
  await expect
    .poll(async () => (await page.asked("closeDecision")).map(([, decision]) => decision))
    .toEqual([
      { decision: "quit", closeToTray: true },
      { decision: "quit", closeToTray: true },
      { decision: "tray", closeToTray: true },
    ]);
  // The tray answer closed the dialog, so this counts as a new question and the tick is gone.
  await page.push("confirmClose", { busy: false, closeToTray: false });
  await opened(page, "client-close-dialog");
  await expect.poll(() => page.isChecked("#client-close-remember")).toBe(false);
  await page.close();
});

test("the update dialog and its badge follow the updater", async () => {
  const page = await openHall(browser);
  await page.waitForSelector(".system-card");
  const buttons = [
    "#update-check",
    "#update-download",
    "#update-cancel",
    "#update-install",
    "#update-progress",
  ];
  const offer = { ...UP_TO_DATE, latestVersion: "1.1.0", latestRevision: 2, notes: "- 新功能\n- 数据库调整" };
  await page.push("update", { ...offer, phase: "available" });
  await expect
    .poll(() => page.innerText("#client-update-toast"))
    .toBe("发现新版本 1.1.0，点击左上角「可更新」查看");
  await page.answer({ update: { ...offer, phase: "available" } });
  await page.forget();
  await page.click("#update-badge");
  await opened(page, "client-update-dialog");
  // Two lines go in as notes and one comes out: the dialog leaves out the line about the database.
  await page.waitForFunction(() => document.getElementById("update-notes")?.innerText === "- 新功能");
  await expect
    .poll(async () => (await page.asked()).map(([name, argument]) => [name, argument]))
    .toEqual([
      ["overlay", true],
      ["update", "status"],
      ["update", "check"],
    ]);
  await page.answered();
  // Columns are the phase, the text of the badge and the visibility of buttons. The row order
  // matters: error after ready keeps a badge, the same error after up-to-date has none, although
  // the pushed values are equal. 62.9 is cut to 62, not rounded.
  for (const [phase, badge, expected] of [
    ["downloading", "更新中 62%", [true, false, true, false, true]],
    ["verifying", "校验中", [true, false, false, false, true]],
    ["cancelling", "可更新", [true, false, false, false, true]],
    ["ready", "重启更新", [true, false, false, true, false]],
    ["error", "更新重试", [true, true, false, false, false]],
    ["up-to-date", "", [true, false, false, false, false]],
    ["error", "", [true, true, false, false, false]],
  ] as const) {
    await page.push("update", { ...offer, phase, progress: 62.9 });
    expect(await shown(page, ...buttons), phase).toEqual(expected);
    expect(await page.locator("#update-badge:visible").allInnerTexts(), phase).toEqual(badge ? [badge] : []);
  }
  // 1536 bytes become 1.5 KB, 1023 stay in B as they are below 1024, and 5 × 1024³ are given as
  // 5120.0 MB rather than in a larger unit.
  await page.push("update", {
    ...offer,
    phase: "downloading",
    totalBytes: 5 * 1024 ** 3,
    receivedBytes: 1536,
    bytesPerSecond: 1023,
    stepTotal: 3,
  });
  await expect
    .poll(() => page.innerText("#update-transfer"))
    .toBe("1.5 KB / 5120.0 MB · 1023 B/s · 第 1/3 段");
  await page.close();
});

// The error is there before anyone has signed in and is told once a user appears.
test("who signs in hears of an update that was taken back, and installing one takes a single click", async () => {
  const offer = { ...UP_TO_DATE, latestVersion: "1.1.0", latestRevision: 2 };
  const message = "新版客户端启动校验失败，已恢复上一版：新版客户端启动失败，退出码：3";
  const page = await openHall(
    browser,
    { user: null },
    { update: { ...UP_TO_DATE, phase: "error", message } },
  );
  await page.push("state", LOBBY);
  await toast(page, message);

  // Opening the dialog asks for the update state, so the answer must say ready too, or it would
  // replace the pushed offer.
  await page.answer({ update: { ...offer, phase: "ready" } });
  await page.push("update", { ...offer, phase: "ready" });
  await page.click("#update-badge");
  await opened(page, "client-update-dialog");
  await page.waitForSelector("#update-install:enabled");
  await page.answered();
  // Without an answer the page stays in the moment after the click: button disabled, message
  // already shown.
  await page.answer({ update: { never: true } });
  await page.click("#update-install");
  await page.waitForSelector("#update-install:disabled");
  expect(await page.innerText("#update-message")).toBe("正在准备更新，随后自动重启…");
  await page.close();
});

// autoOpen opens the dialog by itself the first time; after it was dismissed, a further push with
// autoOpen leaves it closed, and the button in the bar is the way in.
test("a missing Python package is offered once by itself and by the bar from then on", async () => {
  const page = await openHall(browser, {}, { pythonEnv: { ...NO_SCIPY, autoOpen: true } });
  await opened(page, "client-env-dialog");
  await page.answer({ pythonEnv: NO_SCIPY });
  await expect.poll(() => texts(page, "#env-check-items .badge")).toEqual(["已就绪", "已就绪", "未安装"]);
  await page.forget();
  await page.click("#env-install-later");
  await expect.poll(() => page.asked("pythonEnv")).toEqual([["pythonEnv", "dismiss"]]);
  await page.push("pythonEnv", { ...NO_SCIPY, autoOpen: true });
  await expect.poll(() => page.locator("dialog[open]").count()).toBe(0);
  await expect.poll(() => page.getAttribute("#env-missing-btn", "title")).toBe("缺少 scipy，点击一键安装");

  await page.click("#env-missing-btn");
  await opened(page, "client-env-dialog");
  const buttons = ["#env-install-cancel", "#env-install-recheck", "#env-install-later", "#env-install-start"];
  // Visibility for each phase, in the order of buttons. The cancelled row must stay last, because
  // the label 重新安装 is checked after the loop.
  for (const [phase, more, expected] of [
    ["checking", {}, [false, true, true, false]],
    ["installing", { canCancel: true }, [true, false, false, false]],
    ["verifying", {}, [false, false, false, false]],
    ["cancelled", {}, [false, true, true, true]],
  ] as const) {
    await page.push("pythonEnv", { ...NO_SCIPY, phase, ...more });
    expect(await shown(page, ...buttons), phase).toEqual(expected);
  }
  await expect.poll(() => page.innerText("#env-install-start")).toBe("重新安装");
  await page.answer({ pythonEnv: refuse("制作中不能安装环境依赖") });
  await page.click("#env-install-start");
  await toast(page, "制作中不能安装环境依赖");

  await page.push("pythonEnv", PYTHON_READY);
  await expect
    .poll(() => shown(page, ...buttons, "#env-missing-btn"))
    .toEqual([false, true, false, false, false]);
  await page.push("pythonEnv", NO_SCIPY);
  await page.push("state", { ...LOBBY, user: null });
  await expect.poll(() => shown(page, "#env-missing-btn")).toEqual([false]);
  await page.close();
});

// Install state and agent state are pushed separately. The phase stays done from the first install
// push on, so the changes after it come from the agent state alone.
test("a missing Antigravity is installed, signed in to and connected from the hall", async () => {
  const agent = (errorCode: string, connected = false) => ({
    ...LOBBY,
    codex: { ...LOBBY.codex, provider: "antigravity", providerName: "Antigravity", connected, errorCode },
  });
  const page = await openHall(browser, agent("ANTIGRAVITY_CLI_MISSING") as typeof LOBBY);
  await page.waitForSelector("#gemini-install:visible");
  await page.forget();
  await page.click("#gemini-install");
  await opened(page, "client-gemini-install-dialog");
  await page.waitForFunction(() => document.querySelector("#gemini-install-status")?.textContent?.trim());
  // The button opens the dialog with autoStart; the idle status answer therefore leads to start
  // without another click.
  await expect
    .poll(() => page.asked("antigravity"))
    .toEqual([
      ["antigravity", "status"],
      ["antigravity", "start"],
    ]);
  const status = () => page.innerText("#gemini-install-status");
  const buttons = ["#gemini-install-start", "#gemini-install-login", "#gemini-install-reconnect"];
  // The message of the push is not shown: as long as the connection misses the command line, a
  // finished install is treated as not done and can be started again.
  await page.push("antigravity", { ...ANTIGRAVITY_IDLE, phase: "done", message: "好了" });
  await expect.poll(() => status()).toBe("未检测到本机 Antigravity CLI，可点击“开始安装”重新安装。");
  await expect.poll(() => shown(page, ...buttons)).toEqual([true, false, false]);
  await page.push("state", agent("ANTIGRAVITY_AUTH_REQUIRED"));
  await expect.poll(() => status()).toContain("请点击下方“打开终端登录 Antigravity”完成登录");
  await expect.poll(() => shown(page, ...buttons)).toEqual([false, true, true]);
  await page.click("#gemini-install-login");
  await toast(page, "已在终端打开 Antigravity CLI（agy），请完成登录后点击“重新连接”。");
  await page.push("state", agent("", true));
  await expect.poll(() => status()).toBe("Antigravity CLI 已安装并连接成功，可以开始使用。");
  await expect.poll(() => shown(page, ...buttons)).toEqual([false, false, false]);
  // The code is still set, but another provider is chosen, so neither button belongs in the bar.
  await page.push("state", { ...LOBBY, codex: { ...LOBBY.codex, errorCode: "ANTIGRAVITY_CLI_MISSING" } });
  await expect.poll(() => shown(page, "#gemini-install", "#gemini-login")).toEqual([false, false]);
  await page.close();
});
