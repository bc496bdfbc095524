import type { Browser } from "playwright-core";
import type { RecordedPage } from "../../common/testing/recorded-host.ts";
import type { UiJobView } from "../contract.ts";
import { openRecordedPage, type PageOptions } from "./recorded-ui.ts";
import { USED } from "./used-library.ts";

/** The page with the creation wizard open. */
export async function openWizard(browser: Browser, options: PageOptions = {}): Promise<RecordedPage> {
  const page = await openRecordedPage(browser, { library: { ...USED, jobs: [] }, ...options });
  await page.click("#top-create-btn");
  return page;
}

export const addressOf = ({ id }: Pick<UiJobView, "id">, action = ""): string =>
  `/api/jobs/${id}${action && `/${action}`}`;

/** Has the wizard ask for a design; the host answers this job, now and when it is asked for it. */
export async function start(page: RecordedPage, job: UiJobView): Promise<void> {
  page.answer({ "/api/ai/concept": { job }, [addressOf(job)]: { job } });
  await page.fill("#wiz-prompt", "仙侠手游主城大厅");
  await page.click("#wiz-create-ai-btn");
  await page.waitForSelector("#wiz-step-1", { state: "detached" });
}

export const toastSays = (page: RecordedPage, text: string) =>
  page.waitForSelector(`#toast:has-text(${JSON.stringify(text)})`);
