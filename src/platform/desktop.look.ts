import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import type { Browser, Page } from "playwright-core";
import { appFolder } from "../common/build.ts";
import type { Look } from "../common/testing/look.ts";
import { MemoryApp } from "./memory.ts";
import { Desktop } from "./platform.ts";
import { openSampleHost } from "./testing/sample-host.ts";

const TOKEN = { name: "X-Tovik-Client-Token", value: "look" };

/** A page that shows a picture of the client's window with the login page, two hosts' pages and one above them. */
async function pictureWindow(browser: Browser, then: (desktop: Desktop) => unknown): Promise<Page> {
  const folder = await mkdtemp(path.join(tmpdir(), "tovik-look-"));
  const memory = new MemoryApp(folder);
  memory.paths = { ...memory.paths, app: appFolder };
  const hosts = await Promise.all([openSampleHost(), openSampleHost()]);
  const desktop = await Desktop.open(memory, {
    title: "Tovik工坊",
    background: "#101720",
    profile: folder,
    downloads: folder,
    shape: { width: 1100, height: 700, minimum: { width: 1100, height: 700 }, resizable: true },
    offScreen: true,
  });
  try {
    const source = { folders: { "/": path.join(appFolder, "shell/page") } };
    const answer = () => ({ phase: "ready", message: "", notice: "", kickedOut: false });
    const bridge = { name: "tovik", refusal: "", answer };
    const add = async (name: string, x: number, y: number, width: number, height: number, host?: string) => {
      const view = await desktop.addView({
        name,
        source: host ? { origin: host, header: TOKEN } : source,
        bridge,
      });
      view.setBounds({ x, y, width, height });
      view.setVisible(true);
      await view.load(host ? "/" : "login.html");
      return view;
    };
    await add("below", 0, 0, 1100, 700);
    await add("left", 0, 60, 549, 584, hosts[0].origin);
    const right = await add("right", 551, 60, 549, 584, hosts[1].origin);
    await right.insertCss("body { background: rgb(60, 140, 90) }");
    await add("above", 400, 130, 300, 440);
    await then(desktop);
    await new Promise((resolve) => setTimeout(resolve, 500)); // a dialog comes in softly
    const picture = Buffer.from(await desktop.window.screenshot()).toString("base64");
    const page = await browser.newPage({ viewport: { width: 1100, height: 700 } });
    await page.setContent(`<body style="margin:0"><img src="data:image/png;base64,${picture}">`);
    return page;
  } finally {
    await desktop.close();
    await Promise.all(hosts.map((host) => host.close()));
    await rm(folder, { recursive: true, force: true, maxRetries: 9 }); // the browser's last words
  }
}

export const looks: readonly Look[] = [
  { name: "window-views", open: (browser) => pictureWindow(browser, () => undefined) },
  {
    name: "window-message",
    open: (browser) =>
      pictureWindow(browser, (desktop) => {
        desktop
          .showMessage({
            kind: "question",
            title: "确认关闭Tovik工坊",
            message: "确定要完全关闭并退出Tovik工坊吗？",
            detail: "当前仍有正在运行的制作任务，退出后未完成的任务将会中断。",
            buttons: ["取消", "确认关闭"],
            standard: 1,
            cancel: 0,
          })
          .catch(() => undefined); // the window closes with the question
      }),
  },
  {
    name: "window-folder",
    open: (browser) =>
      pictureWindow(browser, (desktop) => {
        desktop.chooseFolder({ title: "选择动作工坊根目录", start: "/usr/share" }).catch(() => undefined);
      }),
  },
];
