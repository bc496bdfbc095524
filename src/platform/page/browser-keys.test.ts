import { readFileSync } from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { appFolder } from "../../common/build.ts";
import { openBrowser } from "../../common/testing/pages.ts";

const guest = readFileSync(path.join(appFolder, "platform/page/guest.mjs"), "utf8");

test("the wheel scrolls the page and leaves a typed number alone", async () => {
  const browser = await openBrowser();
  try {
    const page = await browser.newPage();
    await page.addInitScript(`((guestOptions) => {${guest}\n})({ origin: "", outlet: "out", inlet: "in" })`);
    await page.goto("data:text/html,<input type=number style='margin-bottom: 9999px'>");
    const field = page.locator("input");
    await field.fill("120");
    await field.hover();
    await page.mouse.wheel(0, 100);
    await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(0);
    expect(await field.inputValue()).toBe("120");
  } finally {
    await browser.close();
  }
});
