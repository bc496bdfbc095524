import { expect, test } from "vitest";
import type { Painting } from "../../common/stage/surface.ts";
import { viewFor } from "../testing/recorded-texts.ts";
import type { AtlasEffect } from "./assets.ts";
import { _renderEffect, type StageEffect } from "./effects.ts";

/** Ten pictures in a row, each ten pixels wide, played within a second. */
const atlas: AtlasEffect = {
  loading: false,
  failed: false,
  packet: {
    duration: 1,
    layers: [
      { duration: 1, atlases: [{ path: "lost.png" }], frames: [{ page: 0, rect: [990, 0, 10, 10] }] },
      {
        duration: 1,
        atlases: [{ path: "row.png" }],
        frames: Array.from({ length: 10 }, (_, i) => ({ page: 0, rect: [10 * i, 0, 10, 10] })),
      },
    ],
  },
  images: new Map([["row.png", {} as ImageBitmap]]),
};

/** What is drawn of the effect at a time: which picture, around which point, and how large. */
function drawnAt(seconds: number, fx: Partial<StageEffect> = {}, loop = true) {
  const drawn: number[][] = [];
  let [x, y, scale] = [0, 0, 1];
  const context = {
    save: () => {},
    restore: () => {},
    rotate: () => {},
    translate: (dx: number, dy: number) => void ([x, y] = [x + dx, y + dy]),
    scale: (by: number) => void (scale *= by),
    drawImage: (_: unknown, left: number) => void drawn.push([left / 10, x, y, scale]),
  } as unknown as Painting;
  const view = { ...viewFor(), ensureAtlasEffect: () => atlas };
  _renderEffect(context, { effectId: "fire", kind: "atlas", ...fx }, 100, 50, 40, 40, seconds, view, loop);
  return drawn;
}

test("an effect plays again and again on a page, and once up to its last picture when something sets it off", () => {
  const picture = (...args: Parameters<typeof drawnAt>) => drawnAt(...args).map(([shown]) => shown);
  expect([picture(0.35), picture(1.35), picture(0.35, { speed: 2 })]).toEqual([[3], [3], [7]]);
  expect([picture(0.35, {}, false), picture(1.35, {}, false)]).toEqual([[3], [9]]);
});

test("an effect is somewhat larger than its widget, but never tiny", () => {
  expect(drawnAt(0)).toEqual([[0, 100, 50, (96 / 512) * 1.35]]);
  expect(drawnAt(0, { offsetX: 30, scale: 2 })).toEqual([[0, 130, 50, (96 / 512) * 1.35 * 2]]);
});
