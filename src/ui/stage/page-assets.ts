import type { UiPage } from "../contract.ts";
import type { UiStage } from "./stage.ts";

const IMAGE_WAIT = 6000;
const EFFECTS_WAIT = 3000;
const EFFECTS_LOOK = 40;

const sleep = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/** Waits until all that a page shows has come, but for nothing too long. What is missing then is left out. */
export async function preloadPageAssets(stage: UiStage, page: UiPage | null): Promise<void> {
  const { project } = stage;
  if (!project || !page) return;
  stage.loadProjectFonts(project.customFonts);
  await Promise.all([document.fonts.ready, ...[...stage.loadedFonts.values()].map(({ settled }) => settled)]);

  const effects = page.widgets.flatMap((widget) => widget.effects ?? []);
  const urls = new Set([
    project.showReferenceMapBackdrop ? project.referenceMapImageUrl : "",
    page.backgroundUrl,
    ...page.widgets.flatMap(({ imageUrl, iconUrl, textImageUrl }) => [imageUrl, iconUrl, textImageUrl]),
    ...effects.map(({ imageUrl }) => imageUrl),
  ]);
  await Promise.all(Array.from(urls, (url) => _waitForImageUrl(stage, url)));

  const atlases = new Set(effects.map(({ effectId }) => effectId));
  const isLoading = () => {
    for (const id of atlases) stage.ensureAtlasEffect(id);
    return Array.from(atlases).some((id) => stage.atlasCache.get(id)?.loading);
  };
  const latest = performance.now() + EFFECTS_WAIT;
  while (isLoading() && performance.now() < latest) await sleep(EFFECTS_LOOK);
}

/** The image, or null when it does not come. */
export async function _waitForImageUrl(
  stage: UiStage,
  url: string,
  timeout = IMAGE_WAIT,
): Promise<HTMLImageElement | null> {
  const known = stage.getImage(url);
  const record = stage.imageCache.get(url);
  if (known || !record || record.failed) return known;
  await new Promise<unknown>((resolve) => {
    const timer = setTimeout(resolve, timeout);
    const stop = () => resolve(clearTimeout(timer));
    record.img.addEventListener("load", stop, { once: true });
    record.img.addEventListener("error", stop, { once: true });
  });
  return stage.getImage(url);
}
