// A page that shows one stage and nothing else, as the editor's page will, and documents to put on it.
import type { Browser, Page } from "playwright-core";
import { openClientPage, type ClientPage } from "../../common/testing/pages.ts";
import type { UiProject } from "../contract.ts";
import type { UiStage } from "../stage/stage.ts";
import { artFor } from "./stage-art.ts";

declare const stage: UiStage;

const document = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8" />
<style>
  html, body { margin: 0; height: 100%; }
  canvas { display: block; width: 100%; height: 100%; }
</style>
<canvas></canvas>
<script type="module">
  import { UiSoundPlayer, UiStage } from "./ui-stage.mjs";
  import * as model from "./ui-model.mjs";
  const { project, pageId, fields } = await (await fetch("/document")).json();
  const stage = new UiStage(document.querySelector("canvas"));
  if (project) stage.setProject(project, pageId);
  Object.assign(stage, fields);
  Object.assign(globalThis, { stage, model, UiSoundPlayer });
</script>`;

export interface StagePage extends Pick<ClientPage, "width" | "height" | "answer"> {
  readonly project?: UiProject;
  readonly pageId?: string;
  /** Fields of the stage that the page sets. */
  readonly fields?: Readonly<Record<string, unknown>>;
}

/** Opens it; the page's scripts find \`stage\` and \`model\`. */
export async function openStagePage(
  browser: Browser,
  { project, pageId, fields, answer, ...size }: StagePage = {},
): Promise<Page & { errors: string[] }> {
  const page = await openClientPage(browser, {
    document: "ui/page/stage.html",
    ...size,
    answer: (request) => {
      if (request.path === "/stage.html") return { type: "text/html; charset=utf-8", body: document };
      if (request.path === "/document") return { body: JSON.stringify({ project, pageId, fields }) };
      return artFor(request.path) ?? answer?.(request);
    },
  });
  await page.waitForFunction(() => "stage" in globalThis);
  return page;
}

/** Waits until all pictures that the stage asked for have come, and have been drawn. */
export async function settled(page: Page): Promise<void> {
  await page.waitForFunction(
    () => stage.rafId > 3 && [...stage.imageCache.values()].every(({ loaded, failed }) => loaded || failed),
  );
  await page.evaluate(() => new Promise(requestAnimationFrame));
}
