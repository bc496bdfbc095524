import { html, render } from "lit-html";
import { icon } from "./icon.ts";

export interface ToastOptions {
  /** How long it stays, in milliseconds. */
  readonly ms?: number;
  readonly tone?: "good" | "warn" | "bad";
}

const ICONS = { good: "ok", warn: "warn", bad: "warn" } as const;

let element: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Shows a passing message above everything, open dialogs included. A new one takes the place of the last, an empty
 * one just takes it away. */
export function toast(message: string, { ms = 3200, tone }: ToastOptions = {}): void {
  element ??= makeElement();
  clearTimeout(timer);
  if (element.matches(":popover-open")) element.hidePopover(); // shown anew, it lies above a dialog opened since
  if (!message) return;
  element.dataset["tone"] = tone ?? "";
  element.showPopover();
  const [sign = ""] = (tone && /^[✓⚠] /.exec(message)) || []; // the eye sees the icon
  const text = html`<span class="sign">${sign}</span>${message.slice(sign.length)}`;
  render(html`${tone ? icon(ICONS[tone]) : undefined}<span>${text}</span>`, element);
  timer = setTimeout(() => element?.hidePopover(), ms);
}

function makeElement(): HTMLElement {
  const made = document.createElement("p");
  made.id = "toast";
  made.className = "toast";
  made.role = "status";
  made.popover = "manual";
  document.body.append(made);
  return made;
}
