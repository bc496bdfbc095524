import { expect, test } from "vitest";
import { normalizeDecomposeReview, normalizePage } from "./page.ts";

test("only a page that says so is a sub-page", () => {
  expect(normalizePage({ dimBackdrop: true }, 1)).toMatchObject({
    id: expect.stringMatching(/^page_\w{8}$/),
    name: "子页面 1",
    kind: "subpage",
    role: "root",
    displayMode: "root",
    dimBackdrop: false,
    backdropOpacity: 0.72,
  });
  expect(normalizePage({ role: "subpage", displayMode: "root", parentPageId: "p" }, 1)).toMatchObject({
    displayMode: "modal",
    dimBackdrop: true,
    parentPageId: "p",
  });
});

test("turns a short label in a narrow frame, wherever on the canvas it stands", () => {
  const frame = { id: "frame", w: 60, h: 100, x: 600, y: 1100 };
  const label = {
    id: "label",
    type: "text-label",
    text: "背包",
    parentId: "frame",
    x: 600,
    y: 1130,
    w: 60,
    h: 24,
  };
  const turned = (widgets: readonly object[], canvasWidth = 720) =>
    normalizePage({ widgets }, 0, { canvasWidth, canvasHeight: 1280 }).widgets[1];
  expect(turned([frame, label])).toMatchObject({ textDirection: "vertical", y: 1119, h: 46 });
  expect(turned([frame, label], 500.5)).toMatchObject({ x: 469, w: 29 }); // on whole pixels
  expect(turned([{ ...frame, h: 80 }, label])).toMatchObject({ textDirection: "horizontal" });
  expect(turned([frame, { ...label, textDirection: "horizontal" }])).toMatchObject({
    textDirection: "horizontal",
  });
  expect(turned([frame, label, { type: "image", parentId: "frame" }])).toMatchObject({
    textDirection: "horizontal",
  });
});

test("bounds a review", () => {
  expect(normalizeDecomposeReview("none")).toBeNull();
  const review = normalizeDecomposeReview({
    score: 120,
    rounds: 9,
    issues: [{ severity: "?" }, ...Array(70).fill({})],
  });
  expect(review).toMatchObject({ enabled: true, passed: false, score: 100, rounds: 5 });
  expect(review?.issues).toHaveLength(60);
  expect(review?.issues[0]?.severity).toBe("error");
});
