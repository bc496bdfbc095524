import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { refuse, type RecordedPage } from "../../common/testing/recorded.ts";
import { openLogin } from "../testing/recorded.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

const notice = (page: RecordedPage, text: string) =>
  page.waitForFunction((wanted) => document.getElementById("notice")?.innerText.trim() === wanted, text);

test("the page follows the connection and asks again only when told", async () => {
  const page = await openLogin(browser, { phase: "error", message: "无法连接服务器，请检查网络后重试" });
  await expect
    .poll(() => page.innerText("#waiting"))
    .toMatch(/连接未成功\s+无法连接服务器，请检查网络后重试\s+重新连接/);
  await expect.poll(() => page.isVisible("#authentication")).toBe(false);
  await page.answer({ retry: { never: true } });
  await page.click("#retry");
  await expect.poll(() => page.innerText("#waiting")).toMatch(/正在连接服务器\s+正在重新连接服务器…/);
  await page.answer({ retry: refuse("没有网络") });
  await page.push("state", { phase: "error", message: "", notice: "", kickedOut: false });
  await page.click("#retry");
  await page.waitForSelector("text=没有网络");
  await page.push("state", { phase: "ready", message: "", notice: "", kickedOut: false });
  await expect.poll(() => page.isVisible("#waiting")).toBe(false);
  expect(await page.evaluate(() => document.activeElement?.id)).toBe("identity");
  expect(page.errors).toEqual([]);
  await page.close();
});

test("a connection lost while somebody types leads back to the same field", async () => {
  const page = await openLogin(browser, { phase: "ready" });
  await page.fill("#identity", "lin");
  await page.locator("#password").pressSequentially("long");
  await page.push("state", { phase: "error", message: "", notice: "", kickedOut: false });
  await expect.poll(() => page.isVisible("#authentication")).toBe(false);
  await page.push("state", { phase: "ready", message: "", notice: "", kickedOut: false });
  await expect.poll(() => page.isVisible("#authentication")).toBe(true);
  await page.keyboard.type(" enough");
  expect([await page.inputValue("#identity"), await page.inputValue("#password")]).toEqual([
    "lin",
    "long enough",
  ]);
  await page.close();
});

test("the notice of a kick-out stays until the user does something", async () => {
  const text = "账号已在其他设备登录";
  const kicked = { phase: "ready", message: "连接成功", notice: text, kickedOut: true } as const;
  const page = await openLogin(browser, kicked);
  await page.waitForSelector(".kicked-out");
  await page.push("state", { ...kicked, notice: "", kickedOut: false });
  await notice(page, text);
  await page.push("state", kicked);
  await page.click("#forgot-password");
  await page.push("state", kicked); // as with each look at the server
  await notice(page, "");
  await expect.poll(() => page.locator(".kicked-out").count()).toBe(0);
  await page.close();
});

test("signing in sends one request and shows the refusal without the password", async () => {
  const page = await openLogin(browser, { phase: "ready" }, { login: refuse("账户或密码不正确") });
  await page.fill("#identity", "  lin@example.com ");
  await page.fill("#password", "short");
  await page.click("#submit"); // refused by the form itself
  await page.fill("#password", "long enough");
  await page.evaluate(() => {
    for (let click = 0; click < 2; click++) document.getElementById("submit")?.click();
  });
  await notice(page, "账户或密码不正确");
  await expect
    .poll(() => page.asked("login"))
    .toEqual([["login", { username: "lin@example.com", password: "long enough" }]]);
  await expect.poll(() => page.inputValue("#password")).toBe("");
  await expect.poll(() => page.inputValue("#identity")).toBe("  lin@example.com ");
  await page.click("#switch-mode");
  await expect.poll(() => page.locator("#login-form :user-invalid").count()).toBe(0); // a new form, not yet tried
  await page.close();
});

test("registering needs an address, a mailed code and the same password twice", async () => {
  const page = await openLogin(browser, { phase: "ready" });
  await page.clock.install();
  await page.click("#switch-mode");
  await page.waitForSelector("text=17 + 5 = ?");
  await page.fill("#identity", "lin");
  await page.click("#send-code");
  await notice(page, "请填写有效邮箱");
  await page.fill("#identity", "lin@example.com");
  await page.fill("#captcha-answer", " 22");
  await page.click("#send-code");
  await notice(page, "验证码已发送，请查看邮箱。");
  await page.clock.runFor(3000);
  await expect.poll(() => page.innerText("#send-code")).toBe("57 秒后重发");
  await expect.poll(() => page.isDisabled("#send-code")).toBe(true);
  await page.clock.runFor(57_000);
  await expect.poll(() => page.innerText("#send-code")).toBe("发送验证码");

  await page.fill("#email-code", "123456");
  await page.fill("#password", "long enough");
  await page.fill("#confirm-password", "long enougg");
  await page.click("#submit");
  await notice(page, "两次密码不一致");
  await page.fill("#confirm-password", "long enough");
  await page.forget();
  await page.click("#submit");
  await page.clock.runFor(100);
  await page.waitForFunction(() => (document.getElementById("password") as HTMLInputElement).value === "");
  await expect
    .poll(() => page.asked())
    .toEqual([
      [
        "register",
        {
          email: "lin@example.com",
          code: "123456",
          password: "long enough",
          confirm_password: "long enough",
        },
      ],
      ["login", { username: "lin@example.com", password: "long enough" }],
    ]);
  await page.close();
});

test("a recovery mail can be asked for once a minute, each time with a new sum", async () => {
  const page = await openLogin(browser, { phase: "ready" });
  await page.click("#forgot-password");
  await page.waitForSelector("text=17 + 5 = ?");
  await page.fill("#identity", " lin ");
  await page.fill("#captcha-answer", "22");
  await page.answer({ captcha: { captchaId: "c2", question: "30 − 4 = ?" } });
  await page.forget();
  await page.click("#submit");
  await page.waitForSelector("text=30 − 4 = ?");
  await notice(page, "如果账户存在，找回密码邮件已发送到绑定邮箱，请查收。");
  await expect
    .poll(() => page.asked())
    .toEqual([
      ["forgotPassword", { account: "lin", captcha_id: "c1", captcha_answer: "22" }],
      ["captcha", null],
    ]);
  await expect.poll(() => page.innerText("#submit")).toMatch(/^\d+ 秒后重发$/);
  await expect.poll(() => page.isDisabled("#submit")).toBe(true);
  expect(await page.locator("#login-form :user-invalid").count()).toBe(0); // the new sum isn't answered yet
  await page.click("#switch-mode"); // back to signing in, which waits for nothing
  await page.waitForFunction(() => document.getElementById("submit")?.innerText === "登录");
  await expect.poll(() => page.isDisabled("#submit")).toBe(false);
  await page.close();
});

test("every mode fits the fixed window", async () => {
  const page = await openLogin(browser, { phase: "ready" });
  for (const button of ["#switch-mode", "#switch-mode", "#forgot-password"]) {
    await page.click(button);
    await page.waitForFunction(() => !document.querySelector("fieldset:disabled"));
    expect(await page.evaluate(() => document.documentElement.scrollHeight), button).toBeLessThanOrEqual(650);
  }
  await page.close();
});
