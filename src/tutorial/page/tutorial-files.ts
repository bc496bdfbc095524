import { page } from "./globals.ts";

/** The address of the tutorial's folder. */
export const BASE_URL = detectBaseUrl(); // now: only a script that just loads knows its own address

function detectBaseUrl(): string {
  const running = (document.currentScript as HTMLScriptElement | null)?.src;
  const named = [...document.scripts].findLast(({ src }) => src.includes("tutorial-modal.js"))?.src;
  const address = running || named;
  return address ? new URL(".", address).href : "/tutorial/";
}

/** Runs a script of the tutorial's folder, after those that were asked for before it. */
function loadScript(address: string): Promise<void> {
  const script = document.createElement("script");
  script.src = address;
  script.async = false;
  return new Promise((resolve, reject) => {
    script.onload = () => resolve();
    script.onerror = () => reject(new Error(`无法加载教程脚本: ${address}`));
    document.head.append(script);
  });
}

/** One load for all who wait; one that failed stays so until the page loads again. */
let depsPromise: Promise<unknown> | undefined;

/** Loads the stylesheet and scripts that a page doesn't have before its first tutorial. */
export async function ensureDeps(): Promise<void> {
  if (!document.querySelector("link[data-tovik-tut-css]")) {
    const sheet = document.createElement("link");
    sheet.rel = "stylesheet";
    sheet.href = `${BASE_URL}tutorial-guide.css`;
    sheet.dataset.tovikTutCss = "1";
    document.head.append(sheet);
  }
  if (page.TovikTutorialData && page.TovikTutorialAnimations) return;
  depsPromise ??= Promise.all([
    page.TovikTutorialAnimations ?? loadScript(`${BASE_URL}tutorial-animations.js`),
    page.TovikTutorialData ?? loadScript(`${BASE_URL}tutorial-data.js`),
  ]);
  await depsPromise;
}
