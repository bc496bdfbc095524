import { expect, test } from "vitest";
import { pixelsAround } from "./surface.ts";

test("an area is held to the whole pixels of its surface, however far away it is", () => {
  const around = (x: number, width: number) => pixelsAround({ x, y: 10, width, height: 5 }, 2, 100, 50);
  expect(around(20.5, 30)).toEqual({ x: 18, y: 8, width: 35, height: 9 });
  expect(around(-50, 60)).toEqual({ x: 0, y: 8, width: 12, height: 9 });
  expect(around(1e306, 30)).toEqual({ x: 100, y: 8, width: 0, height: 9 });
});
