import { medians, type Bench } from "../../../common/testing/bench.ts";
import { openBrowser } from "../../../common/testing/pages.ts";
import { openRecordedPage } from "../../testing/recorded-ui.ts";

const PHOTOGRAPHS = 8;

/** Runs in the page: chooses photographs of 12 megapixels, and measures until all stand in the brief. */
async function attach(count: number) {
  const canvas = new OffscreenCanvas(4000, 3000);
  const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
  const files = new DataTransfer();
  const grain = context.createImageData(4000, 3000);
  for (let n = 0; n < count; n++) {
    for (let at = 0; at < grain.data.length; at += 4) {
      const light = 90 + 60 * Math.sin(at / 90_000 + n) + Math.random() * 40;
      grain.data.set([light, light * 0.9, light * 0.7, 255], at);
    }
    context.putImageData(grain, 0, 0);
    const photograph = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.95 });
    files.items.add(new File([photograph], `photograph-${n}.jpg`, { type: "image/jpeg" }));
  }
  const megabytes = (files.files[0]?.size ?? 0) / 1e6;
  let longest = 0;
  let last = performance.now();
  let isDone = false;
  const watch = (now: number) => {
    longest = Math.max(longest, now - last);
    last = now;
    if (!isDone) requestAnimationFrame(watch);
  };
  requestAnimationFrame(watch);

  const started = performance.now();
  const input = document.querySelector("#prompt-refs-file-input") as HTMLInputElement;
  input.files = files.files;
  input.dispatchEvent(new Event("change"));
  while (document.querySelectorAll("#wiz-main-refs-strip .ref").length < count)
    await new Promise(requestAnimationFrame);
  const took = performance.now() - started;
  await new Promise((resolve) => setTimeout(resolve, 500)); // until they are painted
  isDone = true;
  return { took, longest, megabytes };
}

/** Types into the brief and waits until the picture that shows it is painted. */
async function type() {
  const brief = document.querySelector("#wiz-prompt") as HTMLTextAreaElement;
  brief.value += "仙";
  brief.dispatchEvent(new Event("input"));
  await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
}

export const benches: readonly Bench[] = [
  {
    name: "eight photographs of 12 megapixels as references",
    unit: "ms",
    goals: { "the longest that the page stood still": 50, "a key in the brief beside them": 33 },
    async run() {
      const browser = await openBrowser();
      try {
        const page = await openRecordedPage(browser);
        await page.click("#top-create-btn");
        const { took, longest, megabytes } = await page.evaluate(attach, PHOTOGRAPHS);
        return {
          [`each, of ${megabytes.toFixed(1)} MB`]: Math.round(took / PHOTOGRAPHS),
          "the longest that the page stood still": Math.round(longest),
          ...(await medians(15, { "a key in the brief beside them": () => page.evaluate(type) })),
        };
      } finally {
        await browser.close();
      }
    },
  },
];
