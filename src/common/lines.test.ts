import fc from "fast-check";
import { expect, test } from "vitest";
import { cutLines } from "./lines.ts";

test("lines come out whole however the text was cut, and only at line feeds", () => {
  const text = fc.string({ unit: fc.constantFrom("a", "é", "\n", "\r", "\u2028", "{") });
  fc.assert(
    fc.property(fc.array(text), (pieces) => {
      const lines: string[] = [];
      const cutter = cutLines((line) => lines.push(line));
      for (const piece of pieces) cutter.push(piece);
      cutter.end();
      const expected = pieces.join("").split("\n");
      if (expected.at(-1) === "") expected.pop();
      expect(lines).toEqual(expected);
    }),
  );
});
