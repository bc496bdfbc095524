import { html, render } from "lit-html";
import { clamp } from "../model/action-model.served.ts";
import { byId } from "./elements.ts";

export interface MenuEntry {
  readonly label: string;
  readonly run: () => unknown;
  readonly disabled?: boolean;
}

const menu = byId("track-menu");

/** Shows a menu at the pointer, inside the window. */
export function showTrackMenu(event: MouseEvent, entries: readonly (MenuEntry | false)[]): void {
  event.preventDefault();
  event.stopPropagation();
  byId("custom-action-popover").hidden = true;
  const choose = (entry: MenuEntry) => () => {
    hideTrackMenu();
    entry.run();
  };
  render(
    entries
      .filter((entry) => entry !== false)
      .map(
        (entry) =>
          html`<button type="button" role="menuitem" ?disabled=${entry.disabled ?? false} @click=${choose(entry)}>
            ${entry.label}
          </button>`,
      ),
    menu,
  );
  menu.hidden = false;
  const { width, height } = menu.getBoundingClientRect();
  menu.style.left = `${clamp(event.clientX, 4, innerWidth - width - 4)}px`;
  menu.style.top = `${clamp(event.clientY, 4, innerHeight - height - 4)}px`;
  menu.querySelector<HTMLElement>("button:not(:disabled)")?.focus({ preventScroll: true });
}

export function hideTrackMenu(): void {
  menu.hidden = true;
}
