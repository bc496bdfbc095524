import { noChange, type ElementPart } from "lit-html";
import { directive, Directive } from "lit-html/directive.js";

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

/** Marks the box that somebody types in, to which undo and redo belong, until its value is taken over: then the page is drawn
 * with what it took. Once all that was typed there is taken back they are the page's again: the browser would go on with what
 * was typed in others. */
export function watchTyping(redraw: () => void): void {
  let before = "";
  let takenBack: HTMLElement | undefined;
  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    hear: (box: HTMLInputElement, event: WindowEventMap[Type]) => void,
  ) => addEventListener(type, (event) => hear(event.target as HTMLInputElement, event), { capture: true });
  listen("beforeinput", (box) => {
    if (box.dataset.editing === undefined) before = box.value;
  });
  listen("input", (box, event) => {
    box.dataset.editing = "";
    // A box that is as it was may also have been emptied by mistake.
    const isAsBefore = (event as InputEvent).inputType === "historyUndo" && box.value === before;
    takenBack = isAsBefore ? box : undefined;
  });
  const end = (box: HTMLInputElement) => {
    if (box.dataset.editing === undefined) return;
    endEditing(box);
    redraw();
  };
  listen("change", end);
  listen("focusout", end);
  listen("keydown", (_, { key, ctrlKey, metaKey, shiftKey }) => {
    if (takenBack && key.toUpperCase() === "Z" && (ctrlKey || metaKey) && !shiftKey) endEditing(takenBack);
  });
}

/** The box shows the page's value again. */
export function endEditing(box: HTMLElement): void {
  delete box.dataset.editing;
}
