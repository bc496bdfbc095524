import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { repeat } from "lit-html/directives/repeat.js";

/** The field with this id. What is only read when a dialog is submitted stays in its fields. */
export const field = (id: string): HTMLInputElement => document.getElementById(id) as HTMLInputElement;

export const textIn = (id: string): string => field(id).value.trim();

/** Chooses an entry of a list that is drawn already, or its first one. */
export function choose(id: string, wanted: string): void {
  const list = document.getElementById(id) as HTMLSelectElement;
  list.value = wanted;
  if (list.selectedIndex < 0) list.selectedIndex = 0;
}

export const PICTURES = "image/png,image/jpeg,image/webp";

export interface FileInput {
  readonly id: string;
  readonly accept: string;
  readonly multiple?: boolean;
  readonly take: (files: readonly File[]) => unknown;
}

/** A file chooser behind a button of its own. It is emptied each time, so that the same file can be chosen again. */
export function fileInput({ id, accept, multiple = false, take }: FileInput): TemplateResult {
  const change = (event: Event) => {
    const input = event.target as HTMLInputElement;
    const files = [...(input.files ?? [])];
    input.value = "";
    return take(files);
  };
  return html`<input id=${id} type="file" accept=${accept} ?multiple=${multiple} hidden @change=${change} />`;
}

/** For a field whose text is taken with the Enter key; not while an input method still composes it. */
export const onEnter = (take: (event: KeyboardEvent) => unknown) => (event: KeyboardEvent) => {
  if (event.key !== "Enter" || event.isComposing) return;
  event.preventDefault();
  return take(event);
};

/** The entries of a list. With a chosen one the list shows what the state says; without, what the user chose. */
export const optionsOf = (
  items: readonly { readonly id: string; readonly name: string }[],
  chosen?: string,
): unknown =>
  repeat(
    items,
    ({ id }) => id,
    ({ id, name }) =>
      chosen === undefined
        ? html`<option value=${id}>${name}</option>`
        : html`<option value=${id} .selected=${live(id === chosen)}>${name}</option>`,
  );
