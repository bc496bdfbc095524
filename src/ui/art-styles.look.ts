import type { Look } from "../common/testing/look.ts";
import { openClientPage } from "../common/testing/pages.ts";
import { ART_STYLES, COLORING_STYLES } from "./model/art-styles.ts";

const sheet = `<!doctype html>
<meta charset="utf-8" />
<style>
  body { margin: 16px; background: #0d1719; display: flex; flex-wrap: wrap; gap: 16px; }
</style>
<script type="module">
  import { renderArtStylePresetPreview } from "./ui-style-preview.mjs";
  const refImage = new Image();
  refImage.src = "/reference.svg";
  await refImage.decode();
  for (const options of await (await fetch("/previews")).json()) {
    const canvas = document.createElement("canvas");
    renderArtStylePresetPreview(canvas, { ...options, refImage: options.hasReference && refImage });
    document.body.append(canvas);
  }
  document.title = "drawn";
</script>`;

const reference = `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="300">
  <rect width="300" height="300" fill="#c86" /><circle cx="150" cy="150" r="90" fill="#284" /></svg>`;

/** Every art style, every colouring on one of them, and both grains of pixel pictures. */
const previews = [
  ...ART_STYLES.map(({ id }) => ({ artStyle: id })),
  { artStyle: "custom", hasReference: true },
  ...COLORING_STYLES.map(({ id }) => ({ artStyle: "guofeng", coloringStyle: id })),
  ...[2, 3].map((pixelScale) => ({ artStyle: "pixel-cozy", renderStyle: "pixel", pixelScale })),
];

export const looks: readonly Look[] = [
  {
    name: "art-styles",
    async open(browser) {
      const page = await openClientPage(browser, {
        document: "ui/page/previews.html",
        width: 1536,
        height: 1560,
        answer: ({ path }) =>
          ({
            "/previews.html": { type: "text/html; charset=utf-8", body: sheet },
            "/previews": { body: JSON.stringify(previews) },
            "/reference.svg": { type: "image/svg+xml", body: reference },
          })[path],
      });
      await page.waitForFunction(() => document.title === "drawn");
      return page;
    },
  },
];
