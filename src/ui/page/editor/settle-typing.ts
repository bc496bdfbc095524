/** What was typed belongs to the layer that was selected then: a press elsewhere in the editor ends the typing before it
 * does anything else. */
export function settleTyping(): void {
  addEventListener(
    "pointerdown",
    ({ target }) => {
      const field = document.activeElement;
      if (!(field instanceof HTMLElement) || !(target instanceof Element)) return;
      if (target.closest(".canvas-editor") && !field.contains(target)) field.blur();
    },
    { capture: true },
  );
}
