const TEXTLESS = ["button", "checkbox", "color", "file", "radio", "range", "reset", "submit"];
const TEXT_FIELD = `textarea, select, input:not(${TEXTLESS.map((type) => `[type=${type}]`).join()})`;

/** Whether what a key goes to takes it as text, so that it is no command. */
export const isTyping = (target: EventTarget | null): target is HTMLElement =>
  (target as Partial<Element> | null)?.matches?.(TEXT_FIELD) ?? false; // the window takes keys too
