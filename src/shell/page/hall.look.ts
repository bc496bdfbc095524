/*
 * Draws the hall in a range of situations, from the plain lobby to failures and open dialogs, at
 * two window sizes. look turns one situation into an entry per size: it opens the page with a
 * state and prepared answers, waits for the header, runs the steps that lead to the picture and
 * lets the page settle. State passed by an entry goes over the defaults, so giving systems
 * replaces the shipped catalogue.
 */
import type { Look } from "../../common/testing/look.ts";
import { type Answers, type RecordedPage } from "../../common/testing/recorded.ts";
import { LOBBY, NO_SCIPY, openHall, PYTHON_READY, UP_TO_DATE } from "../testing/recorded.ts";

const SIZES = [
  { width: 1500, height: 1000 },
  { width: 1100, height: 700 },
];

const ALL = [
  ...LOBBY.systems,
  {
    id: "ui",
    name: "UI工坊",
    enabled: true,
    displayStatus: "已开放",
    description:
      "生成与编排游戏界面及 UI 组件，支持自定义画风与多图参考、自动子页面级联、单图标重绘、特效导入与互动音效",
  },
  {
    id: "map",
    name: "地图工坊",
    enabled: true,
    displayStatus: "内测中",
    description: "绘制与编排游戏场景地图，支持地形层级、装饰物件、主题包导入与碰撞试玩",
  },
];
/**
 * The same catalogue with the map workshop closed. It is the default in look, while lobby-open and
 * full pass ALL to show the map open.
 */
const SHIPPED = ALL.map((system) => ({ ...system, enabled: system.id !== "map" }));

/**
 * The name lobby, for example, becomes hall-lobby-1500 and hall-lobby-1100. The result is an
 * array, which is why looks spreads it.
 */
const look = (
  name: string,
  state: Partial<typeof LOBBY> = {},
  answers: Answers = {},
  then: (page: RecordedPage) => Promise<unknown> = async () => {},
): readonly Look[] =>
  SIZES.map((size) => ({
    name: `hall-${name}-${size.width}`,
    async open(browser) {
      const page = await openHall(browser, { systems: SHIPPED, ...state }, answers, size);
      await page.waitForSelector(".hall-header");
      await then(page);
      await page.waitForTimeout(250); // dialogs and toasts have come to rest
      return page;
    },
  }));

const openMenu = (page: RecordedPage) => page.click("#client-user-button");
/**
 * Goes through the account menu, where the settings entry lies, and waits for the open attribute,
 * since a dialog is shown only after the overlay request is answered.
 */
const openSettings = async (page: RecordedPage) => {
  await openMenu(page);
  await page.click("#client-directory");
  await page.waitForSelector("#client-settings-dialog[open]");
};
/**
 * A chosen but unconnected Antigravity with this error is what makes the install button visible;
 * the antigravity look clicks it.
 */
const NO_AGENT = {
  codex: {
    ...LOBBY.codex,
    connected: false,
    provider: "antigravity" as const,
    providerName: "Antigravity",
    models: [],
    model: null,
    error: "未检测到本机 Antigravity，请安装 Antigravity CLI",
    errorCode: "ANTIGRAVITY_CLI_MISSING",
  },
};
const DOWNLOAD = {
  ...UP_TO_DATE,
  phase: "downloading" as const,
  latestVersion: "1.1.0",
  message: "正在下载新版本…",
  progress: 62.4,
  totalBytes: 48_600_000,
  receivedBytes: 30_300_000,
  bytesPerSecond: 2_400_000,
  stepIndex: 1,
  stepTotal: 3,
  notes: "动作工坊\n\n- 时间轴可以成组移动片段。\n- 导出 Godot 技能包时保留自定义脚本。",
};

export const looks: readonly Look[] = [
  ...look("lobby"),
  ...look("notice", {}, {}, (page) =>
    page.push("state", { ...LOBBY, error: "服务器连接暂时中断，正在重试；当前工坊已保留" }),
  ),
  ...look("lobby-open", { systems: ALL, openSystems: ["action", "audio"] }),
  ...look(
    "full",
    { systems: ALL, openSystems: ALL.map(({ id }) => id), selectedSystem: "map", ready: true },
    { update: { ...UP_TO_DATE, phase: "available", latestVersion: "1.1.0" } },
  ),
  ...look("opening", { selectedSystem: "action", message: "正在启动动作工坊…", openSystems: ["audio"] }),
  ...look("failed", { selectedSystem: "action", error: "当前目录无法写入，请检查磁盘空间" }),
  ...look(
    "trouble",
    {
      ...NO_AGENT,
      online: false,
      serverLatencyMs: null,
      error: "服务器连接暂时中断，正在重试；当前工坊已保留",
    },
    { pythonEnv: NO_SCIPY },
  ),
  ...look("menu", {}, {}, openMenu),
  ...look("settings", {}, {}, openSettings),
  ...look("close", {}, {}, async (page) => {
    await page.push("confirmClose", { busy: true, closeToTray: false });
    await page.waitForSelector("#client-close-dialog[open]");
    // The tray button is hidden until the box is ticked, so the tick brings up the foot with its
    // three buttons.
    await page.check("#client-close-remember");
  }),
  ...look("update", {}, { update: DOWNLOAD }, async (page) => {
    await page.click("#update-badge");
    await page.waitForSelector("#client-update-dialog[open]");
  }),
  ...look("python", {}, { pythonEnv: NO_SCIPY }, async (page) => {
    await page.click("#env-missing-btn");
    await page.waitForSelector("#client-env-dialog[open]");
  }),
  ...look(
    "python-installing",
    {},
    {
      pythonEnv: {
        ...PYTHON_READY,
        ready: false,
        phase: "installing",
        message: "正在安装 NumPy 与 SciPy…",
        log: Array.from({ length: 30 }, (_, n) => `> Collecting part ${n + 1}`).join("\n"),
        canCancel: true,
      },
    },
    async (page) => {
      await page.click("#env-missing-btn");
      await page.waitForSelector("#client-env-dialog[open]");
    },
  ),
  ...look("antigravity", NO_AGENT, {}, async (page) => {
    // The click opens the dialog with autoStart, so an idle install is also asked to start.
    await page.click("#gemini-install");
    await page.waitForSelector("#client-gemini-install-dialog[open]");
  }),
];
