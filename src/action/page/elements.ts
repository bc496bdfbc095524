/** The dialog that covers the whole page. */
export const EDITOR = "editor-dialog";

/** One of the page's elements, all of which exist from its first frame on. */
export function byId<T extends HTMLElement = HTMLElement>(id: string): T {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page has no element "${id}"`);
  return found as T;
}

/** A field writes its value when it loses the focus: what is typed there so far counts from now on. */
export function commitTyping(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
