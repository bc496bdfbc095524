import { byId } from "../elements.ts";

const line = byId("skill-list-status");

/** Tells above the list of actions what happens in it. */
export const say = (text: string, isError = false): void => {
  line.textContent = text;
  line.toggleAttribute("data-error", isError);
};

export const fail = (text: string): void => say(text, true);
