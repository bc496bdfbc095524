// What floats over the editor, one at a time: the menu of tracks and assets, and the list of the character's own actions.
import { html, type TemplateResult } from "lit-html";
import { moveInMenu } from "../../common/page/move-in-menu.ts";
import { clamp } from "../model/action-model.served.ts";
import { byId } from "./elements.ts";
import type { PageState } from "./state.ts";
import type { Units } from "./units.ts";

type Floats = NonNullable<PageState["floating"]>;

export interface MenuEntry {
  readonly label: string;
  readonly run: () => unknown;
  readonly disabled?: boolean;
}

/** Where a press leaves each of them open. */
const own: Readonly<Record<Floats, string>> = {
  menu: "#track-menu",
  actions: "#custom-action-popover, #custom-action-trigger",
};

export class Floating {
  readonly #units: Units;
  /** What had the focus before. */
  #opener: Element | null = null;

  constructor(units: Units) {
    this.#units = units;
    document.addEventListener("pointerdown", ({ target }) => {
      const { floating } = units.store.state;
      const isOutside = (places: string) => !(target as Element).closest(places);
      if (floating && isOutside(own[floating])) this.close();
      if (isOutside("#binding-panel, #binding-toggle")) units.bindings.setBindingDrawer(false);
    });
  }

  open(floating: Floats): void {
    const { store } = this.#units;
    if (!store.state.floating) this.#opener = document.activeElement;
    store.set({ floating });
    store.draw();
  }

  close(focusBack = false): void {
    const { store } = this.#units;
    if (!store.state.floating) return;
    store.set({ floating: undefined });
    if (focusBack && this.#opener instanceof HTMLElement) this.#opener.focus({ preventScroll: true });
  }

  /** Shows a menu at the pointer, inside the window. */
  showTrackMenu(event: MouseEvent, entries: readonly (MenuEntry | false)[]): void {
    event.preventDefault();
    event.stopPropagation();
    this.#units.store.set({ menu: entries.filter((entry) => entry !== false) });
    this.open("menu");
    const menu = byId("track-menu");
    const { width, height } = menu.getBoundingClientRect();
    menu.style.left = `${clamp(event.clientX, 4, innerWidth - width - 4)}px`;
    menu.style.top = `${clamp(event.clientY, 4, innerHeight - height - 4)}px`;
    menu.querySelector<HTMLElement>("button:not(:disabled)")?.focus({ preventScroll: true });
  }
}

export function trackMenuView({ floating: open, menu }: PageState, { floating }: Units): TemplateResult {
  const choose =
    ({ run }: MenuEntry) =>
    ({ detail }: MouseEvent) => {
      floating.close(detail === 0); // by the keyboard
      run();
    };
  return html`<div
    class="menu track-menu"
    id="track-menu"
    role="menu"
    aria-label="轨道操作"
    ?hidden=${open !== "menu"}
    @keydown=${moveInMenu}
  >
    ${menu.map(
      (entry) =>
        html`<button role="menuitem" ?disabled=${entry.disabled} @click=${choose(entry)}>${entry.label}</button>`,
    )}
  </div>`;
}
