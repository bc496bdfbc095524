import { html } from "lit-html";

/** A description with its **bold**, its `code` and its line breaks. */
export const markedText = (text: string): unknown =>
  text.split(/(\*\*.+?\*\*|`.+?`|\n)/).map((part) => {
    if (part === "\n") return html`<br />`;
    if (/^\*\*.+\*\*$/.test(part)) return html`<strong>${part.slice(2, -2)}</strong>`;
    if (/^`.+`$/.test(part)) return html`<code>${part.slice(1, -1)}</code>`;
    return part;
  });
