import { html, render } from "lit-html";
import { icon } from "./icon.ts";

export interface ToastOptions {
  /** How long it stays, in milliseconds. */
  readonly ms?: number;
  readonly tone?: "good" | "warn" | "bad";
}

const ICONS = { good: "ok", warn: "warn", bad: "warn" } as const;
/** What the sign that a message begins with tells. The eye sees the icon instead, and no emoji. */
const TOLD: Readonly<Partial<Record<string, "good" | "warn">>> = { "✓ ": "good", "⚠ ": "warn" };

let element: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Shows a passing message above everything, open dialogs included. A new one takes the place of the last, an empty
 * one just takes it away. A sign before the text tells the tone as well. */
export function toast(message: string, options: ToastOptions = {}): void {
  element ??= makeElement();
  clearTimeout(timer);
  if (element.matches(":popover-open")) element.hidePopover(); // shown anew, it lies above a dialog opened since
  if (!message) return;
  const [sign = ""] = /^(?:✓|\p{Extended_Pictographic})\uFE0F? /u.exec(message) ?? [];
  const { ms = 3200, tone = TOLD[sign] } = options;
  element.dataset.tone = tone ?? "";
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
