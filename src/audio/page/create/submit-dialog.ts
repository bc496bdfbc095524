import { html, nothing, type TemplateResult } from "lit-html";
import { errorMessage } from "../../../common/error-message.ts";
import { closeDialog, dialogOf, errorLine } from "../../../common/page/dialog-view.ts";
import { toast } from "../../../common/page/toast.ts";
import type { PageState } from "../state.ts";
import type { PageStore } from "../store.ts";

export interface SubmittedDialog {
  readonly id: string;
  /** The button that submits it. */
  readonly submit: string;
  /** Its error line. */
  readonly error: string;
  /** What is said of a failure without words. */
  readonly otherwise?: string;
}

/** Submits a dialog. The user may close it while the host works, and open it again for something else: `close` leaves it
 * alone then and answers false, and a failure is told in passing. */
export async function submitDialog(
  store: PageStore,
  { id, submit, error: line, otherwise }: SubmittedDialog,
  work: (close: () => boolean) => Promise<void>,
): Promise<void> {
  const dialog = dialogOf(id);
  let isOpen = true;
  dialog.addEventListener("close", () => (isOpen = false), { once: true });
  const close = () => {
    if (isOpen) dialog.close();
    return isOpen;
  };
  await store.during(submit, async () => {
    try {
      await work(close);
    } catch (error) {
      const message = errorMessage(error, otherwise);
      if (isOpen) store.say(line, message);
      else toast(message, { tone: "bad" });
    }
  });
}

/** The foot of such a dialog: what went wrong, and the two ways out. */
export function submitFoot(
  { busy, errors }: PageState,
  { submit, error, cancel }: Pick<SubmittedDialog, "submit" | "error"> & { readonly cancel?: string },
  label: string,
  run: () => unknown,
): TemplateResult {
  const isBusy = busy.has(submit);
  return html`
    ${errorLine(error, errors)}
    <button id=${cancel ?? nothing} class="btn quiet" @click=${closeDialog}>取消</button>
    <button id=${submit} class="btn primary" ?disabled=${isBusy} aria-busy=${isBusy} @click=${run}>
      ${label}
    </button>
  `;
}
