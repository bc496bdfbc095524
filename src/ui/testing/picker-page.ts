/*
 * Bundles a small script in memory and serves it where the page expects the editor's module, so
 * that a browser page holds nothing but the layout picker. The script fills a store with the
 * layouts fetched from `/layouts`, then puts `chosen` and `openPicker` on the global object. The
 * opener waits for the latter, opens the picker once and hands back the page with `pick` and
 * `chosen` for further rounds.
 */
import { build } from "esbuild";
import path from "node:path";
import type { Browser, Page } from "playwright-core";
import { openClientPage } from "../../common/testing/pages.ts";
import type { PickerOptions } from "../page/layouts/picker.ts";
import { USED } from "./used-library.ts";

/** The page with nothing but the layout picker, which other features open. */
const script = `
  import { render } from "lit-html";
  import { frameLoop } from "../../common/page/frame-loop.ts";
  import { Store } from "../../common/page/store.ts";
  import { layoutViews, makeLayouts } from "./layouts/layouts.ts";
  import { initialState } from "./state.ts";
  const frames = frameLoop([() => render(layoutViews.map((view) => view(store.state, page)), document.body)]);
  const store = new Store(frames, { ...initialState(), layouts: await (await fetch("/layouts")).json() });
  const page = { store };
  page.layouts = makeLayouts(page);
  globalThis.chosen = [];
  globalThis.openPicker = (options) =>
    page.layouts.openSubpageLayoutPickerDialog({ ...options, onSelect: (layout) => chosen.push(layout?.id) });`;

declare const openPicker: (options: PickerOptions) => void;
/** Ids of the layouts that the opener was given, undefined for a free composition. */
declare const chosen: (string | undefined)[];

interface PickerPage extends Page {
  readonly errors: string[];
  /** Opens the picker once more. */
  pick(options: PickerOptions): Promise<void>;
  chosen(): Promise<readonly unknown[]>;
}

export async function openPickerPage(
  browser: Browser,
  options: PickerOptions,
  size: { readonly width?: number; readonly height?: number } = {},
): Promise<PickerPage> {
  // The script has no file of its own: `resolveDir` lets its relative imports resolve as if it lay
  // in the page's folder, and the `esm` format permits its top-level `await`.
  const built = await build({
    stdin: { contents: script, resolveDir: path.join(import.meta.dirname, "../page"), loader: "ts" },
    bundle: true,
    write: false,
    format: "esm",
    charset: "utf8",
  });
  const page = await openClientPage(browser, {
    document: "ui/page/ui-editor.html",
    ...size,
    answer: ({ path: address }) =>
      address === "/ui-editor.mjs"
        ? { type: "text/javascript", body: built.outputFiles[0]?.text ?? "" }
        : address === "/layouts"
          ? { body: JSON.stringify(USED.layouts) }
          : undefined,
  });
  // The script sets `openPicker` last, after its layouts have arrived, so a pick made before this
  // would call a function that doesn't exist yet.
  await page.waitForFunction(() => "openPicker" in globalThis);
  const pick = async (wanted: PickerOptions) => {
    await page.mouse.move(0, 0); // or a card below the pointer is shown large
    await page.evaluate((given) => openPicker(given), wanted);
  };
  await pick(options);
  // `chosen` reads the list anew at each call. Nothing empties it between picks, so a second
  // choice stands behind the first.
  return Object.assign(page, { pick, chosen: () => page.evaluate(() => chosen) });
}
