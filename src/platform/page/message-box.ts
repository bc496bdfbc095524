import { html, render } from "lit-html";
import { icon } from "../../common/page/icon.ts";
import type { MessageOptions } from "../contract.ts";

const ICONS = { info: "info", question: "info", warning: "warn" } as const;

/** A message box above all views. It answers the place of the chosen button. */
export function ask(message: MessageOptions): Promise<number> {
  const { buttons, standard = 0, cancel = buttons.length - 1 } = message;
  const box = document.createElement("dialog");
  box.className = "dialog message-box";
  return new Promise((resolve) => {
    const answer = (choice: number) => {
      box.remove();
      resolve(choice);
    };
    box.addEventListener("cancel", (event) => {
      event.preventDefault();
      answer(cancel);
    });
    render(
      html`<header class="dialog-heading">${icon(ICONS[message.kind])}<h2>${message.title}</h2></header>
        <div class="dialog-body">
          <p>${message.message}</p>
          ${message.detail && html`<p class="note">${message.detail}</p>`}
        </div>
        <footer class="dialog-foot">
          ${buttons.map(
            (label, place) =>
              html`<button
                class=${place === standard ? "btn primary" : "btn"}
                ?autofocus=${place === standard}
                @click=${() => answer(place)}
              >
                ${label}
              </button>`,
          )}
        </footer>`,
      box,
    );
    document.body.append(box);
    box.showModal();
  });
}
