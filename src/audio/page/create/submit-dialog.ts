import { errorMessage } from "../../../common/error-message.ts";
import { dialogOf } from "../../../common/page/dialog-view.ts";
import { toast } from "../../../common/page/toast.ts";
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
