import { expect, test } from "vitest";
import { UndoHistory } from "./undo-history.ts";

test("steps go back as far as they are kept, and forward until something new is done", () => {
  const history = new UndoHistory<string>(2);
  let text = "";
  const type = (letter: string) => {
    history.record(text);
    text += letter;
  };
  const undo = () => (text = history.undo(text) ?? text);
  const redo = () => (text = history.redo(text) ?? text);
  expect([undo(), redo()]).toEqual(["", ""]);
  for (const letter of "abc") type(letter);
  expect([undo(), undo(), undo()]).toEqual(["ab", "a", "a"]);
  expect([redo(), redo(), redo()]).toEqual(["ab", "abc", "abc"]);
  undo();
  type("d");
  expect(history.canRedo).toBe(false);
  expect([redo(), undo()]).toEqual(["abd", "ab"]);
});
