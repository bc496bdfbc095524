import { html, render } from "lit-html";
import { icon } from "./icon.ts";

export interface ToastOptions {
  /** How long it stays, in milliseconds. */
  readonly ms?: number;
  readonly tone?: "good" | "warn" | "bad";
}

const ICONS = { good: "ok", warn: "warn", bad: "warn" } as const;
/** What a message may begin with. The eye sees the icon. */
const SIGNS = { good: "✓ ", warn: "⚠ " } as const;

let element: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Shows a passing message above everything, open dialogs included. A new one takes the place of the last, an empty
 * one just takes it away. A sign before the text tells the tone as well. */
export function toast(message: string, options: ToastOptions = {}): void {
  element ??= makeElement();
  clearTimeout(timer);
  if (element.matches(":popover-open")) element.hidePopover(); // shown anew, it lies above a dialog opened since
  if (!message) return;
  const told = (["good", "warn"] as const).find((tone) => message.startsWith(SIGNS[tone]));
  const sign = told ? SIGNS[told] : "";
  const { ms = 3200, tone = told } = options;
  element.dataset["tone"] = tone ?? "";
  element.showPopover();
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
