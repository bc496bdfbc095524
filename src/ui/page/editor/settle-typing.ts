/** What was typed belongs to the layer that was selected then: a press elsewhere ends the typing before it does
 * anything else. */
export function settleTyping(): void {
  addEventListener(
    "pointerdown",
    ({ target }) => {
      const field = document.activeElement;
      if (field instanceof HTMLElement && field !== document.body && !field.contains(target as Node))
        field.blur();
    },
    { capture: true },
  );
}
