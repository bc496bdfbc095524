import type { Browser, Page } from "playwright-core";
import { openClientPage } from "../../common/testing/pages.ts";

/** The hall's page with all workshops, where the tutorial can open. */
export const openTutorial = (
  browser: Browser,
  size?: { readonly width: number; readonly height: number },
): Promise<Page & { errors: string[] }> =>
  openClientPage(browser, {
    document: "shell/hall/template-shell.html",
    ...size,
    before: () => {
      Object.assign(globalThis, {
        tovik: { request: () => new Promise(() => {}), on: () => () => {} },
        __tovikEnabledSystemIds: ["ui", "effects", "skeleton", "action", "audio", "map"],
      });
    },
  });
