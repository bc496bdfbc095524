import { html, render, type TemplateResult } from "lit-html";
import { icon } from "./icon.ts";

export interface Question<Answer extends string> {
  readonly title: string;
  readonly text: string | TemplateResult;
  /** From the quietest to the one that goes on. */
  readonly answers: readonly {
    readonly id: Answer;
    readonly label: string;
    readonly kind?: "quiet" | "primary" | "danger";
  }[];
}

/** Asks in a dialog and resolves to the answer's id, or to undefined when the dialog is just closed. */
export function ask<Answer extends string>(question: Question<Answer>): Promise<Answer | undefined> {
  const dialog = document.createElement("dialog");
  dialog.className = "dialog";
  dialog.ariaLabel = question.title;
  dialog.style.setProperty("--dialog-w", "440px");
  // Whoever presses Enter without reading must not remove anything.
  const dangerous = question.answers.some((answer) => answer.kind === "danger");
  const focused = dangerous ? question.answers[0] : question.answers.at(-1);
  render(
    html`<header class="dialog-heading">
        <h2>${question.title}</h2>
        <button class="icon-btn" aria-label="关闭" @click=${() => dialog.close()}>${icon("close")}</button>
      </header>
      <div class="dialog-body"><p>${question.text}</p></div>
      <footer class="dialog-foot">
        ${question.answers.map(
          (answer) =>
            html`<button
              class=${`btn ${answer.kind ?? ""}`.trim()}
              ?autofocus=${answer === focused}
              @click=${() => dialog.close(answer.id)}
            >
              ${answer.label}
            </button>`,
        )}
      </footer>`,
    dialog,
  );
  document.body.append(dialog);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.addEventListener(
      "close",
      () => {
        dialog.remove();
        resolve(question.answers.find((answer) => answer.id === dialog.returnValue)?.id);
      },
      { once: true },
    );
  });
}
