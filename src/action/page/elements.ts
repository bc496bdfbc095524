/** One of the page's fixed elements. Its document has it in the form that the caller names. */
export function byId<T extends HTMLElement = HTMLElement>(id: string): T {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page has no element "${id}"`);
  return found as T;
}

/** A field writes its value when it loses the focus: what is typed there so far counts from now on. */
export function commitTyping(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}

/** Writes a text only when it changes, for places that are told the same again and again. */
export function setText(element: Element | null, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}

/** Such buttons keep a sign in their text and show a symbol in its place. */
export function setGlyph(button: Element, sign: string, symbol: string): void {
  setText(button.querySelector(".glyph-text"), sign);
  button.querySelector(".glyph use")?.setAttribute("href", `#i-${symbol}`);
}

/** Keeps a button from being pressed again, and shows that its work goes on. */
export function setBusy(button: HTMLButtonElement, isBusy: boolean): void {
  button.disabled = isBusy;
  button.ariaBusy = String(isBusy);
}
