import type { Look } from "../common/testing/look.ts";
import { openClientPage } from "../common/testing/pages.ts";
import type { UiProject } from "./contract.ts";
import { assemblePureLayout } from "./model/layouts/assemble.ts";
import { LAYOUTS_BY_KIND } from "./model/layouts/library.ts";
import { loginLayouts } from "./model/layouts/login.ts";
import { buildUiProjectFromWizard } from "./model/wizard.ts";

const sheet = `<!doctype html>
<meta charset="utf-8" />
<style>
  body { margin: 16px; background: #0d1719; color: #e7f5f2; font: 12px/1.5 "Microsoft YaHei UI", sans-serif; }
  main { display: flex; flex-wrap: wrap; gap: 16px; }
  figure { margin: 0; }
  figcaption b { display: block; font-size: 13px; color: #c9eb86; }
  figcaption { color: #92aaa5; }
</style>
<main></main>
<script type="module">
  import { renderLayoutBlueprintCanvas } from "./ui-style-preview.mjs";
  for (const layout of await (await fetch("/layouts")).json()) {
    const figure = document.createElement("figure");
    const canvas = document.createElement("canvas");
    const isPortrait = layout.canvasHeight > layout.canvasWidth;
    const width = isPortrait ? 236 : 492;
    const height = Math.round(((width - 24) * layout.canvasHeight) / layout.canvasWidth) + 22;
    renderLayoutBlueprintCanvas(canvas, layout, { width, height });
    const caption = document.createElement("figcaption");
    caption.style.width = width + "px";
    const name = document.createElement("b");
    name.textContent = layout.name;
    caption.append(name, [layout.id, layout.genreTag, layout.description].filter(Boolean).join(" · "));
    figure.append(canvas, caption);
    document.querySelector("main").append(figure);
  }
  document.title = "drawn";
</script>`;

const WIDTH = 1560;

const contactSheet = (name: string, documents: () => readonly UiProject[]): Look => ({
  name: `layouts-${name}`,
  async open(browser) {
    const page = await openClientPage(browser, {
      document: "ui/page/layouts.html",
      width: WIDTH,
      answer: ({ path }) =>
        path === "/layouts.html"
          ? { type: "text/html; charset=utf-8", body: sheet }
          : path === "/layouts"
            ? { body: JSON.stringify(documents()) }
            : undefined,
    });
    await page.waitForFunction(() => document.title === "drawn");
    const height = await page.evaluate(() => document.body.offsetHeight + 32);
    await page.setViewportSize({ width: WIDTH, height });
    return page;
  },
});

const fromWizard = () =>
  ["16:9", "9:16"].flatMap((aspectRatio) =>
    ["main-hud", "battle-hud", "slg-sim-hud", "title-screen", "inventory", "shop"].map((screenType) =>
      buildUiProjectFromWizard({ screenType, aspectRatio }),
    ),
  );

/** Login layouts as projects take them over, each on both canvases. */
const adaptedLogins = () =>
  loginLayouts.map(assemblePureLayout).flatMap((loginLayout) =>
    ["16:9", "9:16"].map((aspectRatio) =>
      buildUiProjectFromWizard({
        name: loginLayout.name,
        aspectRatio,
        includeLoginPage: true,
        loginLayout,
      }),
    ),
  );

/** The library kind by kind, and what projects are built from. */
export const looks: readonly Look[] = [
  ...Object.entries(LAYOUTS_BY_KIND)
    .filter(([, layouts]) => layouts.length > 0)
    .map(([kind, layouts]) => contactSheet(kind, () => layouts.map(assemblePureLayout))),
  contactSheet("from-wizard", fromWizard),
  contactSheet("adapted-logins", adaptedLogins),
];
