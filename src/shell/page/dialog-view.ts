import { html, type TemplateResult } from "lit-html";
import { icon } from "../../common/page/icon.ts";

export interface DialogParts {
  readonly id: string;
  /** Begins the ids of its parts. */
  readonly part: string;
  readonly title: string;
  readonly body: TemplateResult;
  readonly foot?: TemplateResult;
  /** Nothing in it is used first: the dialog itself takes the focus. */
  readonly restful?: boolean;
  readonly onClose?: () => void;
}

/** A dialog of the hall: the heading stays, the body scrolls. It is shown by `Hall.dialog`. */
export const dialogView = ({
  id,
  part,
  restful,
  title,
  body,
  foot,
  onClose,
}: DialogParts): TemplateResult => html`
  <dialog
    id=${id}
    class="dialog"
    ?autofocus=${restful}
    aria-labelledby=${`${part}-title`}
    @close=${() => onClose?.()}
  >
    <header class="dialog-heading">
      <h2 id=${`${part}-title`}>${title}</h2>
      <button id=${`${part}-close`} class="icon-btn" aria-label="关闭" title="关闭" @click=${closeDialog}>
        ${icon("close")}
      </button>
    </header>
    <div class="dialog-body">${body}</div>
    ${foot ? html`<footer class="dialog-foot">${foot}</footer>` : ""}
  </dialog>
`;

/** For a button of the dialog that closes it. */
export const closeDialog = (event: Event): void =>
  (event.currentTarget as HTMLElement).closest("dialog")?.close();

export const dialogOf = (id: string): HTMLDialogElement => document.getElementById(id) as HTMLDialogElement;
