import type { Browser, Page } from "playwright-core";
import { openClientPage } from "../../common/testing/pages.ts";

/** An empty page whose scripts find the module that paints previews as `preview`. */
export async function openPreviewPage(browser: Browser): Promise<Page> {
  const page = await openClientPage(browser, {
    document: "ui/page/preview.html",
    answer: ({ path }) =>
      path === "/preview.html"
        ? {
            type: "text/html",
            body: '<script type="module">import * as preview from "./ui-style-preview.mjs"; window.preview = preview;</script>',
          }
        : undefined,
  });
  await page.waitForFunction(() => "preview" in globalThis);
  return page;
}
