import { readFileSync } from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { appFolder } from "../../common/build.ts";
import { openBrowser } from "../../common/testing/pages.ts";

const guest = readFileSync(path.join(appFolder, "platform/page/guest.mjs"), "utf8");

test("the wheel scrolls the page and leaves a typed number alone, a file that nobody takes opens nothing", async () => {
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

    await page.evaluate(() =>
      addEventListener("dragover", (event) => (document.title = event.defaultPrevented ? "refused" : "open")),
    );
    const session = await page.context().newCDPSession(page);
    const data = { items: [], files: [import.meta.filename], dragOperationsMask: 1 };
    for (const type of ["dragEnter", "dragOver"] as const)
      await session.send("Input.dispatchDragEvent", { type, x: 200, y: 200, data });
    await expect.poll(() => page.title()).toBe("refused");
  } finally {
    await browser.close();
  }
});
