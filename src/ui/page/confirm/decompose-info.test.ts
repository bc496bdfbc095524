import { expect, test } from "vitest";
import { PAGES, SPLITTING, withPages } from "../../testing/concept-jobs.ts";
import { computeDecomposeInfo, decomposePhaseFraction, phaseOnCard, trackLabel } from "./decompose-info.ts";

test("a page's progress never goes back", () => {
  const review = { reviewEnabled: true, partsTotal: 10 };
  const now = Date.parse("2026-05-01T08:01:30Z");
  for (const [name, progress, fraction] of [
    ["nothing begun", {}, 0],
    ["preparing", { phase: "prepare" }, 0.02],
    ["at once", { phase: "analyze", phaseStartedAt: "2026-05-01T08:01:30Z" }, 0.04],
    ["after 90 seconds", { phase: "analyze", phaseStartedAt: "2026-05-01T08:00:00Z" }, 0.217],
    ["half of the parts", { phase: "extract", partsDone: 5, ...review }, 0.525],
    ["without a review", { phase: "extract", partsDone: 5, partsTotal: 10 }, 0.625],
    ["mended parts", { phase: "extract", partsDone: 0, fixRounds: 1, ...review }, 0.76],
    ["third review", { phase: "review", reviewRound: 3 }, 0.86],
    ["mending", { phase: "fix", fixRounds: 2 }, 0.86],
    ["linking", { phase: "bind" }, 0.95],
  ] as const)
    expect(decomposePhaseFraction(progress, now), name).toBeCloseTo(fraction, 3);
});

const split = (status: Parameters<typeof withPages>[0], progress: object, more = {}) =>
  computeDecomposeInfo(
    withPages(status, PAGES, {
      step: "subpages_decompose",
      decomposeProgress: { ...SPLITTING.decomposeProgress, ...progress },
      ...more,
    }),
  );

test("what is told of the whole follows the job", () => {
  const order = PAGES.slice(0, 3).map(({ id }) => id);
  const [first, second] = order;
  const half = { order, doneIds: [first], currentId: second, phase: "extract", partsDone: 5, partsTotal: 10 };
  const info = split("running", half);
  expect(info?.percent).toBe(51);
  expect(info && trackLabel(info)).toBe("拆件进度 1 / 3 · 正在拆件「行囊背包」· 分层抠图 6/10");

  const mended = split("running", { ...half, fixRounds: 1 });
  expect(mended && phaseOnCard(mended)).toBe("review");

  const stopped = split("cancelled", half);
  expect(stopped?.pages.map(({ state }) => state)).toEqual(["done", "stopped", "stopped"]);
  expect(stopped && trackLabel(stopped)).toBe("拆件进度 1 / 3 · 已停止");

  const saving = split("running", { ...half, phase: "save" }, { step: "save" });
  expect(saving?.percent).toBe(99);
  expect(saving && trackLabel(saving)).toBe("拆件进度 3 / 3 · 全部拆件完成，正在保存工程…");
  expect(split("done", { ...half, phase: "save" }, { step: "save" })?.percent).toBe(100);
  expect(split("awaiting_subpages_confirm", half)).toBeUndefined();
});
