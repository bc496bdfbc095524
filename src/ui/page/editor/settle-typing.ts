import { isTyping } from "../../../common/page/is-typing.ts";
import type { Page } from "../page.ts";
import { leaveInlineTextEditor } from "./text/inline-text.ts";

/** Takes over what was typed, wherever that was. */
export function settleTyping(page: Page): void {
  if (isTyping(document.activeElement)) document.activeElement.blur();
  leaveInlineTextEditor(page);
}

/** What was typed belongs to the layer that was selected then: a press elsewhere in the editor ends the typing before it
 * does anything else. */
export function settleTypingAtPress(page: Page): void {
  addEventListener(
    "pointerdown",
    ({ target }) => {
      const field = document.activeElement;
      if (!(target instanceof Element) || !target.closest(".canvas-editor")) return;
      if (field instanceof HTMLElement && !field.contains(target)) field.blur();
      if (!target.closest("#inline-text-editor")) leaveInlineTextEditor(page);
    },
    { capture: true },
  );
}
