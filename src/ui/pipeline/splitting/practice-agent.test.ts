import { readFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../../common/testing/temporary-folder.ts";
import { coreTools, openSplit } from "../../testing/open-split.ts";
import { practiceDesign, practiceHand } from "../../testing/practice-hand.ts";

test("the layers of a drawn screen, laid over its ground, look like the screen", async () => {
  const root = await temporaryFolder();
  await practiceDesign(root, "云笈仙途", "仙侠主城，云海与飞檐", { width: 1280, height: 720 });
  const { split, folder } = await openSplit(root, coreTools(), practiceHand, practiceHand);
  const { widgets, review, subpageSeeds } = await split({
    conceptDiskPath: path.join(root, "concept.png"),
    params: { decomposeReview: true, textRenderMode: "image" },
  });
  expect(review).toMatchObject({ passed: true, rounds: 1, issues: [] });
  const { metrics } = JSON.parse(await readFile(path.join(folder, "review_r1/review_final.json"), "utf8"));
  expect(metrics.mismatchRatio).toBeLessThan(0.01);
  expect(widgets.length).toBeGreaterThan(20);
  expect(widgets.some(({ text, textMode }) => text === "背包" && textMode === "image")).toBe(true);
  expect(subpageSeeds.map(({ subpageTitle }) => subpageTitle)).toContain("行囊背包");
});
