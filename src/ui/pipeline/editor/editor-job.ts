import { textOf, type Fields } from "../../../common/fields.ts";
import type { UiPage, UiProject, UiWidget } from "../../contract.ts";
import { type JobOutcome, type JobSpec, type Run, RunEnded, type UiAccount } from "../../host/contract.ts";
import { _resolveProjectPageStrict } from "../../host/project-pages.ts";

/** What the editor has posted for a job. */
export interface EditorRequest {
  readonly account: UiAccount;
  readonly body: Fields;
  /** The document as the page holds it. It came from outside: nothing in it is sure to be there. */
  readonly project: UiProject;
}

/** What is special about one job. */
export interface EditorTask extends Omit<JobSpec, "projectId" | "editor"> {
  /** What a failure without a message is called. */
  readonly failure: string;
  readonly work: (run: Run) => Promise<JobOutcome>;
}

/** The page that a request is about: the first, unless it names one. */
export function pageOf({ project, body }: EditorRequest, refusal: string): UiPage {
  const page = _resolveProjectPageStrict(project, body.pageId);
  if (!page) throw new Error(refusal);
  return page;
}

export function widgetOf(page: UiPage, { body }: EditorRequest, refusal: string): UiWidget {
  const widget = page.widgets?.find(({ id }) => id === body.widgetId);
  if (!widget) throw new Error(refusal);
  return widget;
}

/** Changes what is stored of a page. A disk that refuses it doesn't undo what was made: the job tells of it at its end. */
export async function storeOnPage(change: () => Promise<unknown>): Promise<Pick<JobOutcome, "unsaved">> {
  try {
    await change();
    return {};
  } catch (unsaved) {
    if (unsaved instanceof RunEnded) throw unsaved;
    return { unsaved };
  }
}

/** The text of a posted field, empty when it has none. */
export const posted = ({ body }: EditorRequest, name: string): string => textOf(body[name]);
