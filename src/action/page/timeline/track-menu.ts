import { html, render } from "lit-html";
import { moveInMenu } from "../../../common/page/move-in-menu.ts";
import { clamp } from "../../model/action-model.served.ts";
import { byId } from "../elements.ts";
import { hideTrackMenu, openTrackMenu } from "../floating.ts";

export interface MenuEntry {
  readonly label: string;
  readonly run: () => unknown;
  readonly disabled?: boolean;
}

/** Shows a menu at the pointer, inside the window. */
export function showTrackMenu(event: MouseEvent, entries: readonly (MenuEntry | false)[]): void {
  event.preventDefault();
  event.stopPropagation();
  const menu = byId("track-menu");
  menu.onkeydown = moveInMenu;
  const choose =
    ({ run }: MenuEntry) =>
    ({ detail }: MouseEvent) => {
      hideTrackMenu(detail === 0); // by the keyboard
      run();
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
  openTrackMenu();
  const { width, height } = menu.getBoundingClientRect();
  menu.style.left = `${clamp(event.clientX, 4, innerWidth - width - 4)}px`;
  menu.style.top = `${clamp(event.clientY, 4, innerHeight - height - 4)}px`;
  menu.querySelector<HTMLElement>("button:not(:disabled)")?.focus({ preventScroll: true });
}
