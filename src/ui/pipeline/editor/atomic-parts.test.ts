import { expect, test } from "vitest";
import { normalizePage } from "../../model/page.ts";
import { atomicParts } from "./atomic-parts.ts";

for (const [name, types, expected] of [
  ["its buttons", ["panel", "icon-button", "text-label"], [1]],
  ["its ground, without a button", ["panel", "image", "text-label"], [0]],
] as const)
  test(`a widget that is taken apart still leads to its page: by ${name}`, () => {
    const page = normalizePage({ widgets: [{ id: "bar" }] }, 0);
    const [widget] = page.widgets;
    const entries = types.map((type) => ({ type }));
    const parts = atomicParts({
      project: {} as never,
      page,
      widget: widget!,
      name: "",
      folder: "",
      source: "",
      entries,
    });
    expect(parts.filter(({ isEntrance }) => isEntrance).map(({ index }) => index)).toEqual(expected);
  });
