import path from "node:path";
import { background } from "../common/background.ts";
import { Desktop, openApp } from "../platform/platform.ts";
import { enter, type ClientStart } from "./entry.ts";

const app = openApp(import.meta.dirname);
await enter({
  app,
  openDesktop: (options) => Desktop.open(app, options),
  updates: undefined,
  start: showLogin,
});

/** Stands in for the main process until that is there. */
async function showLogin({ paths, openDesktop }: ClientStart): Promise<void> {
  const desktop = await openDesktop({
    title: "Tovik工坊",
    background: "#101720",
    profile: paths.profile,
    downloads: app.paths.downloads,
    shape: { width: 470, height: 650, minimum: { width: 440, height: 610 }, resizable: false },
  });
  desktop.window.on("close-request", () => background("Quit", app.quit()));
  const view = await desktop.addView({
    name: "login",
    source: { folders: { "/": path.join(app.paths.app, "shell/page") } },
    bridge: {
      name: "tovik",
      refusal: "非法登录调用",
      answer: () => ({ phase: "connecting", message: "正在连接服务器…", notice: "", kickedOut: false }),
    },
  });
  view.setBounds({ top: 0, right: 0, bottom: 0, left: 0 });
  view.setVisible(true);
  await view.load("login.html");
}
