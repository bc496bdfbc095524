import type { UiJobView } from "../../contract.ts";
import type { Look } from "../../../common/testing/look.ts";
import { refuse, type RecordedPage } from "../../../common/testing/recorded-host.ts";
import { DESIGNED, DRAWING, PAGES_DRAWN, PAGES_REDRAWN, SPLITTING } from "../../testing/concept-jobs.ts";
import { openRecordedPage } from "../../testing/recorded-ui.ts";
import { pictureFile } from "../../testing/screen-art.ts";
import { USED } from "../../testing/used-library.ts";

const SIZES = [
  { width: 1500, height: 884 },
  { width: 1100, height: 584 },
];

type Then = (page: RecordedPage) => Promise<unknown>;

const look = (name: string, then: Then = async () => {}): readonly Look[] =>
  SIZES.map((size) => ({
    name: `ui-create-${name}-${size.width}`,
    async open(browser) {
      const page = await openRecordedPage(browser, { library: USED, ...size });
      await page.click("#top-create-btn");
      await then(page);
      await page.waitForTimeout(500); // pictures and dialogs have come to rest
      return page;
    },
  }));

/** The wizard at a job's step. */
const step = (name: string, job: UiJobView, then: Then = async () => {}): readonly Look[] =>
  look(name, async (page) => {
    page.answer({ "/api/ai/concept": { job }, [`/api/jobs/${job.id}`]: { job } });
    await page.click('#wiz-qs-examples >> text="仙侠手游主城大厅"');
    await page.click("#wiz-create-ai-btn");
    await page.waitForSelector("#wiz-step-1", { state: "detached" });
    await page.evaluate(() => document.querySelector<HTMLElement>("#toast")?.hidePopover());
    await then(page);
  });

const describe: Then = async (page) => {
  await page.setInputFiles("#prompt-refs-file-input", [
    pictureFile("山门远景.png"),
    pictureFile("竹桥.png", 40),
  ]);
  await page.waitForSelector(".ref >> nth=1");
  await page.fill("#wiz-prompt", "仙侠手游主城大厅，远山云雾，入口收在右下角，中央留给角色");
};

const analyse: Then = async (page) => {
  page.answer({
    "/api/ai/optimize-prompt": {
      optimizedPrompt: "东方仙侠手游主城大厅：远山云雾层叠，右下角收拢五个功能入口，中央为角色立绘留白",
      recommendedParams: { screenType: "main-hud", stylePresetId: "xianxia", includeLoginPage: true },
      summary: "已收紧构图并补全入口层次",
    },
  });
  await page.click("#wiz-optimize-prompt-btn");
  await page.waitForSelector("#wiz-optimize-feedback:not([hidden])");
};

export const looks: readonly Look[] = [
  ...look("start"),
  ...look("references", describe),
  ...look("analysed", async (page) => {
    await describe(page);
    await analyse(page);
  }),
  ...look("subpages", (page) => page.click("[data-qs-subpages=on]")),
  ...look("missing", (page) => page.click("#wiz-create-ai-btn")),
  ...look("advanced", async (page) => {
    await page.click("#wiz-advanced > summary");
    await page.locator(".more-grid").scrollIntoViewIfNeeded();
  }),
  ...look("layout", async (page) => {
    await page.click("#wiz-pick-main-layout-btn");
    await page.locator("#subpage-picker-grid .layout").first().click();
    await page.check("#wiz-include-login");
  }),
  ...look("maps", (page) => page.click("#wiz-quick-refmap-btn")),
  ...step("drawing", DRAWING),
  ...step("failed", { ...DRAWING, status: "failed", error: "本机 AI 没有返回图片，请重试" }),
  ...step("design", DESIGNED),
  ...step("pages", PAGES_DRAWN),
  ...step("redrawn", PAGES_REDRAWN),
  ...step("splitting", SPLITTING),
  ...step("redraw", PAGES_DRAWN, (page) => page.click("[data-subpage-regen=page_40]")),
  ...step("lightbox", PAGES_DRAWN, (page) => page.click(".cover-art >> nth=1")),
  ...step("refused", DESIGNED, async (page) => {
    page.answer({
      [`/api/jobs/${DESIGNED.id}/confirm`]: refuse("全局并行任务已达上限（5/5），请等待任一任务完成后再开始"),
    });
    await page.click("#wiz-confirm-split-btn");
  }),
];
