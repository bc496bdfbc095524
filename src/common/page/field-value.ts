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

/** While the user types, undo belongs to the box. */
export const markEditing = (event: Event): void => {
  (event.currentTarget as HTMLInputElement).dataset.editing = "";
};
export const endEditing = (event: Event): void => {
  delete (event.currentTarget as HTMLInputElement).dataset.editing;
};
