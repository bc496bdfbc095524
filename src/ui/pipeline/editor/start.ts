import { fieldsOf } from "../../../common/fields.ts";
import type { UiJobView, UiProject } from "../../contract.ts";
import type { EditorStart, UiAccount, Workbench } from "../../host/contract.ts";
import { isValidId } from "../../host/paths.ts";
import type { EditorMethod } from "../../model/job-kinds.ts";
import { editPart } from "./edit-part.ts";
import type { EditorRequest, EditorTask } from "./editor-job.ts";
import { elementArt } from "./element-art.ts";
import { screen } from "./screen.ts";
import { splitPage } from "./split-page.ts";
import { splitWidget } from "./split-widget.ts";

/** Each refuses at once what can't be done, and says how the rest is done. */
const JOBS: Readonly<Record<EditorMethod, (bench: Workbench, request: EditorRequest) => EditorTask>> = {
  startRegenIconJob: elementArt("icon"),
  startRegenWordartJob: elementArt("wordart"),
  startGenerateScreenJob: screen,
  startSplitPageJob: splitPage,
  startEditWidgetArtJob: editPart,
  startSplitWidgetJob: splitWidget,
};

/** Starts a job of the editor. Its record is there at once; its work begins after the answer. */
export function _startEditorJob(bench: Workbench, account: UiAccount, start: EditorStart): UiJobView {
  const { jobs } = bench;
  const { method, body } = start;
  jobs.assertCanStartJob();
  const project = fieldsOf(body.project) as unknown as UiProject;
  const { failure, work, ...spec } = JOBS[method](bench, { account, body, project });
  const projectId = isValidId(project.id) ? project.id : "ui-temp";
  return jobs.start(
    account,
    { ...spec, projectId, editor: start },
    {
      failure,
      async body(run) {
        const outcome = await work(run);
        // What is only split anew was counted when it was drawn.
        await jobs.done(run, { ...outcome, counts: spec.kind !== "split_page" });
      },
    },
  );
}
