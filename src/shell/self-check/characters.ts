/*
 * Takes the character workshop through its menu, its shelves and the making of a character, all on
 * one page and in that order. Each step leaves the page in the state the next one starts from. The
 * counts expected here, one favourite and one job, hold only for an account with nothing of its
 * own yet, which is why earlier runs are cleared away first. Most steps wait for a condition, and
 * a wait that fails ends the run, so a result set to true right after a wait records that the wait
 * succeeded.
 */
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { fieldsOf, listOf, textOf } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import type { CheckedPage } from "./checked-page.ts";
import type { Walk } from "./walk.ts";

/**
 * Given to the character when it is made and expected again in the form for making it anew.
 */
const NAME = "隔离界面测试角色";
/**
 * The order counts: `checkMenu` compares the joined labels, so a moved, missing or additional
 * entry fails.
 */
const MENU = ["模板库", "生成角色库", "我的收藏", "制作任务", "已归档", "回收站"];
const CARD = ".template-card";

/** Empty files by which the client and whoever looks at it wait for each other. */
export const VISUAL_READY = "visual-ready";
export const VISUAL_DONE = "visual-done";

export async function checkCharacters(walk: Walk): Promise<void> {
  const { results } = walk;
  const page = await walk.enter("skeleton");
  // The cards arrive after the page itself, and the checks below need a filled library.
  await walk.until(async () => (await page.count(CARD)) > 20);
  results.skeletonUsesReplacementPage =
    (await page.run<string>("() => document.title")).includes("角色工坊") && (await page.has("#createOpen"));
  results.noNodeInPage = await page.run(
    "() => typeof process === 'undefined' && typeof require === 'undefined'",
  );
  results.skeletonDirectLinkDenied = await walk.deniesDirectLink("skeleton");
  // Choosing a template enables the list of actions, which the next line waits for; only then does
  // it make sense to ask whether the preview has something to show.
  await page.click(`${CARD} .library-item`);
  await walk.until(() => page.has("#actions:enabled"));
  results.actualTemplatePreview = (await page.has("#actions option")) && !(await page.shows("#sourceEmpty"));

  await checkMenu(walk, page);
  await checkShelves(walk, page);
  await checkFailedCharacter(walk, page);

  results.noHorizontalOverflow = await page.run("() => document.documentElement.scrollWidth <= innerWidth");
  await pause(250);
  await walk.picture(page, "skeleton-page.png");
  // Waits for somebody to look only when asked to by the environment; otherwise the run goes on
  // unattended.
  if (process.env.TOVIK_CLIENT_VISUAL_REVIEW === "1") await review(walk);
  await walk.ask("lobby");
  results.skeletonStopsOnReturn = walk.isQuiet("skeleton");
}

const openPage = (page: CheckedPage, name: string) => page.click(`.workshop-sidebar [data-page=${name}]`);

/**
 * The page names its current section in a data attribute of the body, with the same names as the
 * menu's `data-page`.
 */
const shown = (page: CheckedPage) => page.run<string>("() => document.body.dataset.workshopPage");

/** Every page of the workshop opens from its menu. */
async function checkMenu(walk: Walk, page: CheckedPage): Promise<void> {
  await walk.until(() => page.has("#createOpen:enabled"));
  const menu = await page.texts(".workshop-sidebar [data-page] span:first-of-type");
  walk.results.internalMenu = menu.join() === MENU.join();
  // "templates" is missing because `checkShelves` opens it next. "trash" has to stay last: the
  // heading read after the loop is the one of the trash.
  for (const name of ["characters", "favourites", "tasks", "archived", "trash"]) {
    await openPage(page, name);
    await walk.until(
      async () => (await shown(page)) === name && (await page.shows(".workshop-library-page")),
    );
  }
  // The name in the body can change before the content has loaded, so the heading is read only
  // once the sidebar is no longer busy.
  await walk.until(() => page.has(".workshop-sidebar:not([aria-busy])"));
  walk.results.internalMenuPages = (await page.text(".workshop-library-page h1")) === "回收站";
}

/** A template becomes a favourite, goes to the archive and comes back. */
async function checkShelves(walk: Walk, page: CheckedPage): Promise<void> {
  const { results } = walk;
  await openPage(page, "templates");
  // The measure for the two waits below: with 24 templates, archiving one must leave 23 and
  // bringing it back must give 24 again.
  const templates = await page.count(CARD);
  await page.click("#library .card-action");
  // The exact "1" needs an account without favourites; one left from before would make it "2" and
  // the wait would fail.
  await walk.until(async () => (await page.text("[data-count=favourites]")) === "1");
  results.favouriteWorks = true;
  await page.click("#library [data-archive]");
  await walk.until(async () => (await page.count(CARD)) === templates - 1);
  results.archiveRemovesFromLibrary = true;

  await openPage(page, "archived");
  await walk.until(async () => (await page.count(".workshop-library-page .role-card")) === 1);
  await page.run(
    `() => [...document.querySelectorAll(".workshop-card-tools button")]
      .find((button) => button.textContent.trim() === "取消归档").click()`,
  );
  // `count` includes elements that are not in sight, so the library can be watched while the
  // archive is still the open page.
  await walk.until(async () => (await page.count(CARD)) === templates);
  results.unarchiveRestoresLibrary = true;
  await openPage(page, "templates");
  results.templateMenuReturns =
    (await shown(page)) === "templates" && (await page.shows(".gallery-workspace"));
}

/** A character whose making fails, since the test agents make nothing, can be made again from the same template. */
async function checkFailedCharacter(walk: Walk, page: CheckedPage): Promise<void> {
  const { results } = walk;
  const { id, template } = await makeCharacter(walk, page);
  // The job was made by a direct request, not through the page's form, so the page has to load its
  // list again to show it.
  await page.click("#refresh");
  const card = `#allRoles [data-job-id="${id}"]`;
  await walk.until(() => page.has(card));
  await page.click(`${card} .library-item`);
  await walk.until(
    async () => (await page.has("#roleDialog[open]")) && page.shows("#jobStatus .recovery-brief"),
  );
  // Picks the element right after the brief, whatever its tag or class. Anything put between the
  // two would be pressed instead.
  await page.click("#jobStatus .recovery-brief + *");
  await walk.until(() => page.has(".recovery-dialog[open] [data-regenerate]:enabled"));
  const { scrolled, headingStayed } = await page.scrollDialog(".recovery-dialog");
  // Here the dialog must really have scrolled: a heading that stays put in a dialog with nothing
  // to scroll proves nothing.
  results.fixedEditorHeading = scrolled && headingStayed;
  await walk.picture(page, "editor-dialog.png");

  await page.click(".recovery-dialog [data-regenerate]");
  await walk.until(
    async () => (await page.has("#createDialog[open]")) && !(await page.has(".recovery-dialog[open]")),
  );
  results.regenerateUsesSameTemplate =
    (await page.text("#createTemplateLabel")).includes(template) &&
    (await page.shows("#referenceImage")) &&
    (await page.value("#characterName")) === NAME;
  // Asks the host, not the page. Opening the form again must not start a job by itself, so the
  // failed one is still the only one; a second would give 2.
  const { jobs } = fieldsOf(await walk.json("skeleton", "api/library"));
  results.regenerateWaitsForExplicitGenerate = listOf(jobs).length === 1;
  // The create dialog was opened from the role dialog, so they are closed in the reverse order.
  await page.click("#createClose");
  await page.click("#roleClose");
  await walk.until(async () => !(await page.has("#roleDialog[open]")) && page.has("#actions:enabled"));
}

/** Has a character made after the first part of a template, and waits until that has failed. */
async function makeCharacter(walk: Walk, page: CheckedPage): Promise<{ id: string; template: string }> {
  const read = async (route: string) => fieldsOf(await walk.json("skeleton", route));
  const { templates } = await read("api/library");
  // Takes the first template that has actions.
  const template = listOf(templates)
    .map(fieldsOf)
    .find(({ actions }) => listOf(actions).length > 0);
  const templateId = textOf(template?.id);
  const { base, contract } = await read(`api/templates/${templateId}/preview`);
  // The first image in the template's contract serves as the reference picture, so the check needs
  // no picture of its own.
  const [image] = Object.values(fieldsOf(fieldsOf(contract).images));
  const picture = await walk.fetch("skeleton", textOf(base) + textOf(fieldsOf(image).file));
  // Sends the same kind of request as the page would, with the token from the page's own meta tag.
  // The reference travels as base64 within the JSON.
  const made = fieldsOf(
    await walk.json("skeleton", "api/jobs/create", {
      method: "POST",
      headers: {
        "Content-Type": "application/json",
        "X-Workshop-Token": await page.run(
          "() => document.querySelector('meta[name=workshop-token]').content",
        ),
      },
      body: JSON.stringify({
        templateId,
        reference: Buffer.from(await picture.arrayBuffer()).toString("base64"),
        name: NAME,
        notes: "仅用于弹窗布局和再次创建流程验证，使用模拟模型",
      }),
    }),
  );
  const id = textOf(made.id);
  // The whole answer becomes the error's message, so the failure report shows why the host made no
  // job.
  if (!id) throw new Error(JSON.stringify(made));
  // Failing is the outcome wanted here, since only a failed job offers the recovery dialog that
  // the caller goes on to check.
  await walk.until(async () => (await read(`api/jobs/${id}/status`)).state === "failed");
  return { id, template: textOf(template?.name) };
}

/** Lets somebody look at the client before it goes on. */
async function review(walk: Walk): Promise<void> {
  const { data } = walk.client;
  await writeFile(path.join(data, VISUAL_READY), "");
  // A file left from an earlier look would end this wait at once; `forgetEarlierRuns` removes both
  // files before the walk begins.
  await walk.until(() => fileExists(path.join(data, VISUAL_DONE)));
}
