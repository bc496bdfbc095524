/*
 * Drives the editor in a real browser against a recorded host and checks how the results of AI
 * jobs get into the open document. A test sets the host's job list, makes the page read it again,
 * and then looks at the toast, the panel or the document that the page sends back to be stored. A
 * merge depends on a change of status between two looks, so most cases list a job as running first
 * and as done afterwards. The saved documents are the evidence: they show what was merged, what
 * stayed as it was and what undo takes back.
 */
import type { Browser } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { copyOf, giveBack } from "../../../../common/testing/edit-copies.ts";
import { openBrowser } from "../../../../common/testing/pages.ts";
import { refuse, type RecordedPage } from "../../../../common/testing/recorded-host.ts";
import type { UiJobView, UiPage, UiProject, UiWidget } from "../../../contract.ts";
import { dungeon, openEditorPage } from "../../../testing/editor-page.ts";
import { job } from "../../../testing/used-library.ts";

const PROJECT = "/api/projects/ui-dungeon";

let browser: Browser;
/**
 * Each test opens its own page and puts it here, where the helpers and the closing hook find it;
 * the browser is shared by them all.
 */
let page: RecordedPage;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
// An error that the page recorded fails the test, even when its own expectations held.
afterEach(async () => {
  expect(page.errors).toEqual([]);
  await page.close();
});

/**
 * A running icon job of the test document's main page. Without an id in the argument it keeps the
 * same one, so two calls with different statuses describe one job at two moments.
 */
const works = (more: Partial<UiJobView> = {}): UiJobView =>
  job(1, "running", {
    kind: "icon",
    projectId: "ui-dungeon",
    pageId: "page_main",
    name: "重绘图标 · 背包",
    ...more,
  });

/** The host's list as the page reads it, which it does whenever the user comes back to its window. */
async function list(...jobs: readonly UiJobView[]): Promise<void> {
  // The answer replaces the whole list, so a job that isn't passed is gone from the host; a call
  // without arguments empties it.
  page.answer({ "/api/jobs": { jobs } });
  // The wait is set up before the focus event goes out, since a request sent earlier would be
  // missed. It is awaited only afterwards, or the event would never be sent.
  const asked = page.waitForRequest("**/api/jobs");
  await page.evaluate(() => dispatchEvent(new Event("focus")));
  await (await (await asked).response())?.finished();
  await page.evaluate(() => new Promise((done) => setTimeout(done, 50))); // the answer is drawn
}

/**
 * The bodies of the saves so far, oldest first: the first is at index 0, the latest at -1.
 */
const saves = (): readonly UiProject[] => page.sent(`PUT ${PROJECT}`);
const toast = () => page.locator("#toast").innerText();
const pageOf = (project: UiProject | undefined, id = "page_main"): UiPage | undefined =>
  project?.pages.find((one) => one.id === id);
/**
 * Looks on the main page only; a layer of another page comes back as undefined.
 */
const layerOf = (project: UiProject | undefined, id: string): UiWidget | undefined =>
  pageOf(project)?.widgets.find((widget) => widget.id === id);

/**
 * Built anew on each call, so a test can change its copy and still compare with an untouched one.
 * The bag gets a picture of its own, which the merges below must move into a history and undo must
 * bring back.
 */
function project(): UiProject {
  const made = dungeon();
  const bag = layerOf(made, "bag");
  if (bag) bag.imageUrl = "/old.png";
  return made;
}

/**
 * The parts share one name on purpose: two of them in one result show whether the merge tells them
 * apart.
 */
const part = (id: string, zIndex: number) => ({
  id,
  type: "image",
  name: "道具",
  imageUrl: `/${id}.png`,
  zIndex,
});

/** What each job answers, and what is in the document then. */
const RESULTS: readonly {
  /**
   * Laid over the running job above; the kind decides which way the result is merged.
   */
  readonly job: Partial<UiJobView>;
  readonly says: string;
  /**
   * Gets the first saved document, which holds the merged result as well as the user's own step.
   */
  readonly check: (project: UiProject | undefined) => void;
}[] = [
  {
    job: { kind: "icon", result: { widgetId: "bag", iconUrl: "/new.png" } },
    says: "✓ 图标「背包」已重新生成并自动更新！",
    check(made) {
      // The new icon takes the place of the picture, so imageUrl is emptied and the old address
      // moves into the icon history.
      expect(layerOf(made, "bag")).toMatchObject({ iconUrl: "/new.png", imageUrl: "" });
      expect(layerOf(made, "bag")?.iconHistory.map(({ url }) => url)).toEqual(["/old.png"]);
    },
  },
  {
    job: { kind: "wordart", result: { widgetId: "start", textImageUrl: "/art.png", text: "开始挑战" } },
    says: "✓ 图片文字「开始挑战」已生成并替换到画布！",
    check: (made) =>
      expect(layerOf(made, "start")).toMatchObject({ textMode: "image", textImageUrl: "/art.png" }),
  },
  {
    // Its words were changed meanwhile.
    job: { kind: "wordart", result: { widgetId: "start", textImageUrl: "/art.png", text: "出征" } },
    says: "图片文字「出征」已画好，但图层文字已改为「开始挑战」，未替换",
    // The job drew 出征 while the layer says 开始挑战. The picture is kept on the layer, but the mode
    // stays text, so the user's words remain what is shown.
    check: (made) =>
      expect(layerOf(made, "start")).toMatchObject({
        textMode: "text",
        textImageUrl: "/art.png",
        text: "开始挑战",
      }),
  },
  {
    job: {
      kind: "edit_part",
      result: { widgetId: "bag", imageUrl: "/clean.png", partHistory: [{ url: "/clean.png" }] },
    },
    says: "✓ 部件「背包入口」原图精修已完成并更新到画布！",
    check(made) {
      expect(layerOf(made, "bag")?.imageUrl).toBe("/clean.png");
      // The host's history holds only the new picture. The one that stood in the open document is
      // added behind it, so the newest comes first and none is lost.
      expect(layerOf(made, "bag")?.partHistory.map(({ url }) => url)).toEqual(["/clean.png", "/old.png"]);
    },
  },
  {
    // The host kept no copy of the document, so it has no list of the whole page.
    job: {
      kind: "split_widget",
      result: { replacedWidgetId: "prizes", newWidgets: [part("a", 5), part("b", 5)], widgets: [] },
    },
    says: "✓ 已将复合部件细拆为 2 个独立原子部件！点击任意图标可单独替换，点文字按 Delete 可删除",
    check(made) {
      const { widgets = [] } = pageOf(made) ?? {};
      expect(widgets).toHaveLength(14);
      // Both parts arrive with zIndex 5. After the merge the order of the list counts, and the
      // layers are numbered 1, 2, 3 and so on without gaps or repeats.
      expect(widgets.map(({ zIndex }) => zIndex)).toEqual(widgets.map((_, at) => at + 1));
      // The second part of the same name gets a number, so 道具 and 道具 become 道具 and 道具_2.
      expect(widgets.filter(({ name }) => name.startsWith("道具")).map(({ id, name }) => [id, name])).toEqual(
        [
          ["a", "道具"],
          ["b", "道具_2"],
        ],
      );
    },
  },
  {
    job: {
      kind: "split_page",
      result: {
        widgets: [part("a", 1)],
        heirs: { a: "start" },
        cleanBackgroundUrl: "/bg.png",
        decomposeReview: { passed: false, issues: [{ problem: "糊边" }, { problem: "缺字" }] },
      },
    },
    says: "✓ 页面「主界面」已完成重新拆件（共 1 个实图部件） · 质检仍有 2 项问题，已在图层中标红",
    // The heirs entry says that part a follows the old start layer, so a takes over its action and
    // its effect. The array must match in length too: apart from a and the free-standing effect no
    // old layer is left.
    check: (made) =>
      expect(pageOf(made)).toMatchObject({
        backgroundUrl: "/bg.png",
        backdropOpacity: 1,
        widgets: [
          { id: "a", action: { targetPageId: "page_team" }, effects: [{ effectId: "builtin-fx-shimmer" }] },
          { id: "mist" }, // an effect that stands for itself
        ],
        backgroundHistory: [{ prompt: "重新拆件前版本", page: { widgets: expect.any(Array) } }],
      }),
  },
  {
    // Its sub-page was undone while it was drawn.
    job: {
      kind: "screen",
      pageId: "page_new",
      result: {
        pageId: "page_new",
        pageName: "珍宝阁",
        pageRole: "subpage",
        parentPageId: "page_main",
        triggerWidgetId: "mail",
        displayMode: "modal",
        backgroundUrl: "/clean.png",
        conceptImageUrl: "/design.png",
        widgets: [part("a", 1)],
      },
    },
    says: "✓ 页面「珍宝阁」已重绘并自动替换为 1 个新部件！",
    check(made) {
      // The page is made again from the result alone: its role and parent are taken over, and the
      // modal display mode turns into a dimmed backdrop. The clean picture becomes the background,
      // while the full design goes into the history.
      expect(pageOf(made, "page_new")).toMatchObject({
        role: "subpage",
        parentPageId: "page_main",
        dimBackdrop: true,
        backgroundUrl: "/clean.png",
        conceptImageUrl: "/design.png",
        backgroundHistory: [{ url: "/design.png", prompt: "珍宝阁" }],
      });
      // A page made again needs its way in, so the trigger layer is linked to it once more.
      expect(layerOf(made, "mail")?.action).toMatchObject({ type: "open_page", targetPageId: "page_new" });
    },
  },
];

for (const { job: made, says, check } of RESULTS)
  test(`what a job made goes into the document once, as one step that can be taken back: ${made.kind}`, async () => {
    page = await openEditorPage(browser, { project: project() });
    await page.locator(".layer", { hasText: "规则文字" }).click();
    await page.keyboard.press("ArrowRight"); // what the user does meanwhile is a step of its own
    // The editor has to know the job as running first. One that is already done when first seen
    // counts as part of the document and isn't merged.
    await list(works(made));
    await list(works({ ...made, status: "done" }));
    await expect.poll(toast).toBe(says);
    // No save was asked for by key: the editor stores the document itself, and the user's move and
    // the result arrive in one save.
    await expect.poll(saves).toHaveLength(1);
    check(saves()[0]);

    // The same status again is no change, so nothing may be merged now. A second merge would be a
    // step of its own, and the single undo below would leave the first one standing.
    await list(works({ ...made, status: "done" }));
    await page.keyboard.press("Control+Z");
    await page.keyboard.press("Control+S");
    await expect.poll(saves).toHaveLength(2);
    // Taken from a fresh document, where the layer hasn't been moved yet.
    const before = layerOf(project(), "rules")?.x ?? 0;
    const undone = pageOf(saves()[1]);
    expect(undone?.widgets.map(({ id }) => id)).toEqual(pageOf(project())?.widgets.map(({ id }) => id));
    // Undo has taken back the result but not the arrow key's step: the layer stays one unit to the
    // right, and the bag has its old picture again.
    expect([layerOf(saves()[1], "rules")?.x, layerOf(saves()[1], "bag")?.imageUrl]).toEqual([
      before + 1,
      "/old.png",
    ]);
  });

test("a result stays out that has no place in the document, or stands there already", async () => {
  const old = project();
  // The start layer has this icon before any job ends, for the case of a result that already
  // stands in the document.
  Object.assign(layerOf(old, "start") ?? {}, { iconUrl: "/new.png" });
  page = await openEditorPage(browser, { project: old });
  const subpage = { pageRole: "subpage", backgroundUrl: "/x.png", widgets: [] };
  // Used both as the new layers and as the whole page's list, so only the missing layer to replace
  // can keep this result out.
  const parts = [part("a", 1)];
  // The words are given only where the refusal is told to the user. Where they are empty the loop
  // expects no particular toast, and the comparison at the end has to show that nothing went in.
  for (const [made, says] of [
    [{ kind: "screen", result: subpage }, "安全拦截：已阻止子页面任务结果写入主界面或登录页"],
    [{ kind: "split_page", pageId: "page_gone", result: { widgets: [part("a", 1)] } }, ""],
    [{ kind: "split_page", result: { widgets: [part("old", 1), part("deleted", 2)] } }, ""],
    [{ kind: "icon", result: { widgetId: "gone", iconUrl: "/new.png" } }, ""],
    [{ kind: "icon", result: { widgetId: "start", iconUrl: "/new.png" } }, ""],
    [{ kind: "split_widget", result: { replacedWidgetId: "prizes", newWidgets: [], widgets: [] } }, ""],
    [{ kind: "split_widget", result: { replacedWidgetId: "gone", newWidgets: parts, widgets: parts } }, ""],
    [{ kind: "icon", projectId: "ui-other", result: { widgetId: "bag", iconUrl: "/new.png" } }, ""],
  ] satisfies (readonly [Partial<UiJobView>, string])[]) {
    // All cases use one job id, whose last known status is done after each round. Listing it as
    // running resets that, so the next done is a change again and the merge is really tried.
    await list(works(made));
    await list(works({ ...made, status: "done" }));
    if (says) await expect.poll(toast).toBe(says);
    await list();
  }
  // The page needn't have saved by itself when nothing changed, so a save is forced to get the
  // document.
  await page.keyboard.press("Control+S");
  await expect.poll(saves).toHaveLength(1);
  expect(saves()[0]?.pages).toEqual(old.pages);
});

test("what is being written when a job's layers arrive is taken over", async () => {
  page = await openEditorPage(browser, { project: project() });
  const result = { replacedWidgetId: "prizes", newWidgets: [part("a", 5)] };
  await list(works({ kind: "split_widget" }));
  await page.locator(".layer", { hasText: "规则文字" }).click();
  // Opens the text field on the canvas. The typed words are never confirmed by a key or a click,
  // so only the arriving result can make the editor take them over.
  await page.keyboard.press("Enter");
  await page.fill("#inline-text-input", "每日一次");
  await list(works({ kind: "split_widget", status: "done", result }));
  await expect.poll(() => layerOf(saves()[0], "rules")?.text).toBe("每日一次");
  expect(await page.locator(".layer.selected").innerText()).toContain("规则文字"); // somebody may go on there
});

test("a document that was left unsaved takes in what has ended since", async () => {
  page = await openEditorPage(browser, {
    project: project(),
    answers: { [`PUT ${PROJECT}`]: refuse("磁盘已满") },
  });
  const made = { result: { widgetId: "bag", iconUrl: "/new.png" } };
  // Seen while the document is open, so the editor remembers the job as running.
  await list(works(made));
  await page.locator(".layer", { hasText: "规则文字" }).click();
  await page.keyboard.press("ArrowRight");
  await page.click("#back-to-library-btn");
  await expect.poll(toast).toContain("磁盘已满");
  // No document is being edited at this moment, so the done status isn't taken note of and running
  // stays the last one remembered.
  await list(works({ ...made, status: "done" }));

  page.answer({ [`PUT ${PROJECT}`]: (document: UiProject) => ({ project: document }) });
  // Opening the document again compares the remembered running with done and merges the result
  // into the unsaved edits.
  await page.locator("[data-open-id=ui-dungeon]").first().click();
  await expect.poll(toast).toBe("✓ 图标「背包」已重新生成并自动更新！");
  await expect.poll(() => layerOf(saves().at(-1), "bag")?.iconUrl).toBe("/new.png");
  // The step from before the failed save must survive together with the icon.
  expect(layerOf(saves().at(-1), "rules")?.x).toBe((layerOf(project(), "rules")?.x ?? 0) + 1);
});

test("a result comes back that the last save on the way out has written over", async () => {
  page = await openEditorPage(browser, { project: project() });
  const made = works({ result: { widgetId: "bag", iconUrl: "/new.png" } });
  await list(made);
  await page.locator(".layer", { hasText: "规则文字" }).click();
  await page.keyboard.press("ArrowRight");
  await page.click("#back-to-library-btn");
  await expect.poll(saves).toHaveLength(1);
  // The host now hands out what the page saved last, a document without the icon, as if that save
  // had come after the host's own write.
  page.answer({ [`GET ${PROJECT}`]: { project: saves()[0] } });
  await page.click("[data-nav=tasks]");
  await list({ ...made, status: "done" });

  await page.click("[data-nav=projects]");
  await page.locator("[data-open-id=ui-dungeon]").first().click();
  // Remembered as running when the document was left, the job counts as changed on return, and its
  // icon is put in again.
  await expect.poll(() => layerOf(saves().at(-1), "bag")?.iconUrl).toBe("/new.png");
});

test("edits that come back after a crash take in what has ended since, and nothing older", async () => {
  page = await openEditorPage(browser, { project: project() });
  await page.locator("#project-name-input").fill("夜巡");
  const copy = await copyOf(page);
  // Reloading empties the page's memory of job statuses, so the times alone must decide what the
  // returned edits lack.
  await page.reload();
  const card = page.locator("[data-open-id=ui-dungeon]").first();
  await card.waitFor();
  const layers = { widgets: [part("a", 1)], cleanBackgroundUrl: "/bg.png" };
  const icon = { widgetId: "bag", iconUrl: "/new.png" };
  // The first two times sort after the document's own as text, so those results count as missing.
  // The third job keeps its usual time and must count as already contained. The newest stands
  // first in the list on purpose, since the merge has to go by time.
  await list(
    works({ id: "last", status: "done", result: icon, updatedAt: "9999" }),
    works({ id: "late", status: "done", result: { ...icon, iconUrl: "/first.png" }, updatedAt: "9998" }),
    works({ id: "early", kind: "split_page", status: "done", result: layers }),
  );
  expect(await giveBack(page, copy)).toBe(true);
  await card.click();
  // Two entries prove the order: /old.png gave way to /first.png, and that to /new.png. The other
  // way round, the older icon would have won.
  await expect.poll(() => layerOf(saves().at(-1), "bag")?.iconHistory).toHaveLength(2);
  expect(layerOf(saves().at(-1), "bag")?.iconUrl).toBe("/new.png");
  expect(saves().at(-1)?.name).toBe("夜巡");
  // The early job would have replaced the page's layers by its single part, so this layer tells
  // that it was left out.
  expect(layerOf(saves().at(-1), "rules")).toBeDefined();
});

test("the panel follows the jobs, and ten equal looks draw nothing anew", async () => {
  page = await openEditorPage(browser);
  const count = () => page.locator("#editor-jobs-count").innerText();
  // Two jobs run, one waits, and two count as completed: the finished one and the failed one that
  // can't go on.
  const jobs = [
    works({ id: "a", stepNumber: 1, totalSteps: 3, updatedAt: "2026-05-01T09:00:00.000Z", stage: "绘制中" }),
    works({ id: "b", stepNumber: 3, totalSteps: 3 }),
    works({ id: "c", status: "queued", queuePosition: 1 }),
    works({ id: "d", status: "failed", canContinue: false, error: "额度已用完" }),
    works({ id: "e", status: "done" }),
  ];
  await list(...jobs);
  await expect.poll(() => count()).toBe("2 进行 · 1 排队");
  await expect
    .poll(() => page.locator("#editor-job-banner").innerText())
    .toContain("绘制中（另有 2 个任务进行/排队中）");
  const bars = page.locator("#editor-jobs-list progress");
  // Step 1 of 3 gives 100 × 0.5 / 3, rounded to 17; step 3 of 3 gives 100 × 2.5 / 3, rounded to
  // 83; a queued job has a fixed 4.
  expect(await bars.evaluateAll((all) => all.map((bar) => (bar as HTMLProgressElement).value))).toEqual([
    17, 83, 4,
  ]);
  // The observer sees added and removed nodes, attributes and text anywhere in the panel, so a
  // redraw that changes anything there is counted.
  const changes = await page.evaluate(async () => {
    const panel = document.getElementById("editor-jobs-panel") as HTMLElement;
    let changed = 0;
    new MutationObserver((records) => (changed += records.length)).observe(panel, {
      subtree: true,
      childList: true,
      attributes: true,
      characterData: true,
    });
    for (let look = 0; look < 10; look++) {
      dispatchEvent(new Event("focus"));
      await new Promise((done) => setTimeout(done, 30));
    }
    return changed;
  });
  expect(changes).toBe(0);

  // Asked for its state, the host still reports the job as running, so the refused stop is a real
  // failure and must be told.
  page.answer({
    "POST /api/jobs/a/cancel": refuse("该任务当前不在排队或运行中"),
    "GET /api/jobs/a": { job: jobs[0] },
  });
  await page.click("[data-stop-editor-job=a]");
  await expect.poll(toast).toBe("停止任务失败：该任务当前不在排队或运行中");

  // One removal fails and the other succeeds, after which the host's list lacks that job. The
  // toast must count only the one that went.
  page.answer({
    "DELETE /api/jobs/d": refuse("任务仍在排队或运行中，请先停止后再删除"),
    "DELETE /api/jobs/e"() {
      page.answer({ "/api/jobs": { jobs: jobs.filter(({ id }) => id !== "e") } });
      return { ok: true };
    },
  });
  await page.click("#editor-jobs-clear-btn");
  await page.click("#delete-confirm-submit");
  await expect.poll(toast).toBe("已清除 1 个已完成任务记录");
  await page.click("[data-editor-jobs-tab=completed]");
  // The failed job stays, as its record couldn't be deleted; a refusal doesn't end the clearing of
  // the others.
  await expect.poll(() => page.locator("#editor-jobs-list .job").count()).toBe(1);

  await page.click("#editor-jobs-toggle");
  const kept = () => page.sent("PUT /api/remembered").at(-1);
  // The request may go out a little after the click, hence the repeated look at the last one sent.
  await expect.poll(kept).toEqual({ "tovik-ui-editor-jobs-collapsed": 1 });
});

test("a task's details follow it; what goes on from there comes into the document too", async () => {
  page = await openEditorPage(browser);
  // An interrupted job that can continue is the starting point; its details offer to resume it.
  const stopped = works({ status: "interrupted", canContinue: true, stage: "上次制作已中断" });
  await list(stopped);
  page.answer({
    "GET /api/jobs/job-1": { job: stopped },
    "POST /api/jobs/job-1/resume": { job: works({ stage: "已从断点续跑：锁定画风" }) },
  });
  await page.locator("#editor-jobs-list .job").getByText("详情").click();
  const dialog = page.locator("#task-detail-dialog");
  await expect.poll(() => dialog.locator(".task-stage").innerText()).toBe("上次制作已中断");
  const done = works({ status: "done", result: { widgetId: "bag", iconUrl: "/new.png" } });
  // The job is over by the next look. No focus event follows, so the page has to learn of the end
  // by itself and bring both the dialog and the document up to date.
  page.answer({ "GET /api/jobs/job-1": { job: done }, "/api/jobs": { jobs: [done] } });
  await page.click("#task-detail-resume-btn");
  await expect.poll(toast).toBe("✓ 图标「背包」已重新生成并自动更新！");
  await expect.poll(() => dialog.locator(".badges").innerText()).toContain("已完成");
  await expect.poll(() => layerOf(saves().at(-1), "bag")?.iconUrl).toBe("/new.png");
});
