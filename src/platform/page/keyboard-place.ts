/** Within this time the browser takes the keyboard first from an element and then from its page. */
const AT_ONCE_MS = 100;

/** Gives the keyboard back to the field that had it when another view took it: the browser forgets that. The client's own
 * focus events, which tell a page to read its lists again, bring no keyboard. */
export function keepKeyboardPlace(): void {
  let left: FocusEvent | undefined;
  let place: EventTarget | null = null;
  addEventListener("focusout", (event) => (left = event));
  addEventListener("blur", ({ timeStamp }) => {
    place = left && timeStamp - left.timeStamp < AT_ONCE_MS ? left.target : null;
  });
  addEventListener("focus", ({ isTrusted }) => {
    if (isTrusted && document.activeElement === document.body && place instanceof HTMLElement)
      place.focus({ preventScroll: true });
  });
}
