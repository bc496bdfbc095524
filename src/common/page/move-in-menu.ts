/** For the `keydown` of a menu, or of a button with its menu: the arrows go into the menu and round through it. */
export function moveInMenu(event: KeyboardEvent): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  const menu = event.currentTarget as HTMLElement;
  const items = [...menu.querySelectorAll<HTMLElement>(".menu button:not(:disabled)")];
  if (!step || !items[0]?.checkVisibility()) return;
  event.preventDefault();
  event.stopPropagation(); // the page has arrows of its own
  const at = items.indexOf(document.activeElement as HTMLElement);
  items.at(at < 0 && step < 0 ? -1 : (at + step) % items.length)?.focus();
}
