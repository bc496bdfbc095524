import { readFileSync } from "node:fs";
import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import type { Browser } from "playwright-core";
import type { Look } from "../common/testing/look.ts";
import type { UiDecomposeReview } from "./contract.ts";
import { resolveUiImageSpec, type UiImageSpec } from "./model/image-spec.ts";
import { normalizeUiProject } from "./model/project.ts";
import type { UiStage } from "./stage/stage.ts";
import { coreTools, openSplit } from "./testing/open-split.ts";
import { practiceDesign, practiceHand } from "./testing/practice-hand.ts";
import { openStagePage, settled } from "./testing/stage-page.ts";

declare const stage: UiStage;

type TextRenderMode = UiDecomposeReview["textRenderMode"];

const GAMES = [
  ["九霄问道", "修仙宗门的主界面，灵气飘逸"],
  ["霓虹之夜", "赛博朋克城市，霓虹雨夜"],
  ["云朵农场", "治愈系农场经营，阳光草地"],
] as const;

/** The layers of a design as the stage shows them. */
async function shown(
  browser: Browser,
  root: string,
  spec: UiImageSpec,
  textRenderMode: TextRenderMode,
): Promise<string> {
  const { split, fileOf } = await openSplit(root, coreTools(), practiceHand);
  const conceptDiskPath = path.join(root, "concept.png");
  const { widgets, cleanBackgroundUrl } = await split({ conceptDiskPath, spec, params: { textRenderMode } });
  const { aspectRatio, canvasWidth, canvasHeight } = spec;
  const page = await openStagePage(browser, {
    project: normalizeUiProject({
      aspectRatio,
      canvasWidth,
      canvasHeight,
      pages: [{ backgroundUrl: cleanBackgroundUrl, widgets }],
    }),
    answer: (request) => {
      const file = fileOf(request.path);
      return file ? { type: "image/png", body: readFileSync(file) } : undefined;
    },
  });
  await settled(page);
  const picture = await page.evaluate(() => stage.exportPngDataUrl());
  await page.close();
  return picture;
}

/** Designs, each beside its layers with image texts and with editable ones. */
const splitDesigns = (name: string, aspectRatio: string, width: number): Look => ({
  name: `split-${name}`,
  async open(browser) {
    const spec = resolveUiImageSpec({ aspectRatio });
    const pictures: string[] = [];
    for (const [game, wish] of GAMES) {
      const root = await mkdtemp(path.join(tmpdir(), "split-look-"));
      await practiceDesign(root, game, wish, spec);
      const design = await readFile(path.join(root, "concept.png"), "base64");
      pictures.push(`data:image/png;base64,${design}`);
      for (const mode of ["image", "text"] as const) pictures.push(await shown(browser, root, spec, mode));
      await rm(root, { recursive: true });
    }
    const height = Math.round((width / spec.width) * spec.height) * GAMES.length;
    const sheet = await browser.newPage({ viewport: { width: 3 * width, height } });
    const images = pictures.map((url) => `<img width="${width}" src="${url}">`);
    await sheet.setContent(`<body style="margin:0;font-size:0">${images.join("")}`);
    return sheet;
  },
});

export const looks: readonly Look[] = [splitDesigns("wide", "16:9", 800), splitDesigns("tall", "9:16", 450)];
