import { noChange, type ElementPart } from "lit-html";
import { directive, Directive } from "lit-html/directive.js";
import { isTyping } from "./is-typing.ts";

/** Shows a value in a box, but not over what the user is just typing there. */
export const fieldValue = directive(
  class extends Directive {
    override update({ element }: ElementPart, [value]: [string]): unknown {
      const box = element as HTMLInputElement;
      if (box.dataset.editing === undefined && box.value !== value) box.value = value;
      return noChange;
    }
    render(_value: string): unknown {
      return noChange;
    }
  },
);

/** While the user types, undo belongs to the box. */
export const markEditing = (event: Event): void => {
  (event.currentTarget as HTMLInputElement).dataset.editing = "";
};
export const endEditing = (event: Event): void => {
  delete (event.currentTarget as HTMLInputElement).dataset.editing;
};

/** Answers whether undo and redo belong to the field with the focus: once all that was typed there is taken back, the browser
 * goes on with what was typed in others, such as the page's name. */
export function watchTyping(): () => boolean {
  let before = "";
  let last: string | undefined; // how it was typed in since it got the focus or took its value over
  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    hear: (event: WindowEventMap[Type]) => void,
  ) => addEventListener(type, hear, { capture: true });
  const forget = () => (last = undefined);
  listen("focusin", forget);
  listen("change", forget);
  listen("beforeinput", ({ target }) => {
    if (last === undefined) before = (target as HTMLInputElement).value;
  });
  listen("input", (event) => (last = (event as InputEvent).inputType));
  listen("keydown", ({ target, key, ctrlKey, metaKey, shiftKey }) => {
    if (key.toUpperCase() !== "Z" || !(ctrlKey || metaKey) || shiftKey || !isTyping(target)) return;
    const box = target as HTMLInputElement;
    // A field that is as it was may also have been emptied by mistake.
    if (last === "historyUndo" && box.value === before) forget();
    if (last === undefined) delete box.dataset.editing; // it shows what the page's undo brings
  });
  return () => last !== undefined;
}
