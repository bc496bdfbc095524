import { html } from "lit-html";
import { ask } from "../../common/page/ask.ts";
import type { MessageOptions } from "../contract.ts";

/** A message box above all views. It answers the place of the chosen button. */
export async function messageBox(message: MessageOptions): Promise<number> {
  const { title, detail, buttons, standard = 0, cancel = buttons.length - 1 } = message;
  const chosen = await ask({
    title,
    text: detail ? html`${message.message}<br /><span class="note">${detail}</span>` : message.message,
    answers: buttons.map((label, place) => ({
      id: String(place),
      label,
      ...(place === standard && { kind: "primary" }),
    })),
  });
  return Number(chosen ?? cancel);
}
