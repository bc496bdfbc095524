import { reasonText } from "../../../../common/failure-text.ts";
import { post } from "../../../../common/page/host.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiJobView, UiWidget } from "../../../contract.ts";
import type { EditorRoute } from "../../../model/job-kinds.ts";
import type { Page } from "../../page.ts";
import { readFileAsDataUrl } from "../../read-file.ts";

/** Begins a job for the open document as it is now, unsaved changes included. What it makes comes into the document by
 * itself. Answers nothing when the host refused it, which the user is told. */
export async function startJob(
  { store, editorJobs }: Page,
  route: EditorRoute,
  wishes: object,
  failure: string,
  ms = 4000,
): Promise<UiJobView | undefined> {
  try {
    const { job } = await post<{ job: UiJobView }>(`/api/ai/${route}`, {
      project: store.state.currentProject,
      ...wishes,
    });
    editorJobs.startPollingJob(job);
    return job;
  } catch (error) {
    toast(`${failure}：${reasonText(error)}`, { ms, tone: "bad" });
    return undefined;
  }
}

interface OwnPicture {
  readonly role: "icon" | "part";
  readonly put: (widget: UiWidget, url: string) => void;
  readonly said: string;
  readonly failure: string;
}

/** Gives a layer a picture of the user's, unless it has gone by the time that the picture is stored. */
export async function takeOwnPicture(
  { openDocument }: Page,
  target: UiWidget | undefined,
  file: File | undefined,
  { role, put, said, failure }: OwnPicture,
): Promise<void> {
  if (!file || !target) return;
  const place = openDocument.placeOf(target);
  try {
    const url = await uploadPicture(place.projectId, role, file);
    const widget = openDocument.widgetAt(place);
    if (!widget) return;
    put(widget, url);
    openDocument.commitEdit();
    toast(said, { tone: "good" });
  } catch (error) {
    toast(`${failure}：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}

/** Stores a picture of the user's for a document, and answers its address. */
export async function uploadPicture(
  projectId: string,
  role: "icon" | "background" | "part",
  picture: File | string,
): Promise<string> {
  const { url } = await post<{ url: string }>(`/api/projects/${encodeURIComponent(projectId)}/upload-asset`, {
    role,
    dataUrl: typeof picture === "string" ? picture : await readFileAsDataUrl(picture),
    cutout: role === "icon",
  });
  return url;
}
