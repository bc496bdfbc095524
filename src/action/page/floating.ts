// Two panels float over the editor, one at a time: the menu of tracks and assets, and the list of custom actions.
import { byId } from "./elements.ts";

const trackMenu = () => byId("track-menu");
/** What had the focus before the menu took it. */
let menuOpener: Element | null = null;

export const customTrigger = (): HTMLElement | null => document.getElementById("custom-action-trigger");

export function openTrackMenu(): void {
  closeCustomActionPopover();
  const menu = trackMenu();
  if (menu.hidden) menuOpener = document.activeElement;
  menu.hidden = false;
}

export function hideTrackMenu(focusBack = false): void {
  const menu = trackMenu();
  if (menu.hidden) return;
  menu.hidden = true;
  if (focusBack && menuOpener instanceof HTMLElement) menuOpener.focus({ preventScroll: true });
}

export function closeCustomActionPopover(focusBack = false): void {
  const popover = byId("custom-action-popover");
  if (popover.hidden) return;
  popover.hidden = true;
  const trigger = customTrigger();
  trigger?.setAttribute("aria-expanded", "false");
  if (focusBack) trigger?.focus({ preventScroll: true });
}
