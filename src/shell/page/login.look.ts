import type { Browser } from "playwright-core";
import type { Look } from "../../common/testing/look.ts";
import { openLogin } from "../testing/recorded.ts";

const look = (
  name: string,
  state: object,
  then?: (page: Awaited<ReturnType<typeof openLogin>>) => unknown,
): Look => ({
  name,
  async open(browser: Browser) {
    const page = await openLogin(browser, state);
    await then?.(page);
    return page;
  },
});

export const looks: readonly Look[] = [
  look("login-connecting", { phase: "connecting", message: "正在连接服务器，请稍候…" }),
  look("login-error", { phase: "error", message: "无法连接服务器，请检查网络后重试" }),
  look("login-form", { phase: "ready" }, (page) => page.fill("#identity", "linxi@example.com")),
  look("login-kicked-out", {
    phase: "ready",
    notice: "账号已在其他设备登录，当前客户端已自动退出",
    kickedOut: true,
  }),
  look("login-register", { phase: "ready" }, async (page) => {
    await page.click("#switch-mode");
    await page.fill("#identity", "linxi@example.com");
    await page.click("#send-code");
    await page.waitForFunction("document.getElementById('notice').textContent.includes('已发送')");
  }),
  look("login-register-after-failure", { phase: "ready" }, async (page) => {
    await page.click("#submit"); // with nothing in its fields
    await page.click("#switch-mode");
  }),
  look("login-forgot", { phase: "ready" }, async (page) => {
    await page.click("#forgot-password");
    await page.fill("#identity", "linxi@example.com");
  }),
];
