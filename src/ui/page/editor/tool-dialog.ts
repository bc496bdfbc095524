import { nothing, type TemplateResult } from "lit-html";
import { dialogView, type DialogParts } from "../../../common/page/dialog-view.ts";
import type { Page } from "../page.ts";

export interface ToolDialogParts extends Omit<DialogParts, "body" | "tools"> {
  readonly body: () => unknown;
  readonly tools?: () => unknown;
}

export function openToolDialog({ store }: Page, id: string, focus?: string): void {
  store.set({ toolDialog: id });
  store.showDialog(id, focus);
}

/** One of the editor's dialogs. What it shows is only there while it is open: a drag on the canvas draws the page sixty
 * times a second. */
export function toolDialogView({ store }: Page, parts: ToolDialogParts): TemplateResult {
  const isOpen = () => store.state.toolDialog === parts.id;
  return dialogView({
    ...parts,
    body: isOpen() ? parts.body() : nothing,
    tools: isOpen() ? parts.tools?.() : undefined,
    closed() {
      parts.closed?.();
      if (isOpen()) store.set({ toolDialog: undefined }); // else another one has opened by now
    },
  });
}
