import { expect, test } from "vitest";
import type { UiJob } from "../contract.ts";
import { _applyDecomposeOptionsToJob, resolveDecomposeOptions } from "./decompose-options.ts";

for (const [given, review, textRenderMode] of [
  [undefined, false, "text"],
  [{ decomposeReview: true, textRenderMode: "image" }, true, "image"],
  [{ decomposeReview: true, decomposeOptions: { review: false, textRenderMode: null } }, false, "text"],
  [{ textRenderMode: "image", decomposeOptions: { review: "true" } }, false, "image"],
  [{ decomposeOptions: { textRenderMode: "IMAGE" } }, false, "text"],
] as const)
  test(`${JSON.stringify(given)} is read`, () =>
    expect(resolveDecomposeOptions(given)).toEqual({ review, textRenderMode }));

test("posted choices replace all earlier ones, and nothing posted replaces none", () => {
  const job = { meta: { params: { name: "九霄", textRenderMode: "image" } } } as unknown as UiJob;
  _applyDecomposeOptionsToJob(job, undefined);
  expect(job.meta.params).toEqual({ name: "九霄", textRenderMode: "image" });
  _applyDecomposeOptionsToJob(job, { review: true });
  expect(job.meta.params).toEqual({ name: "九霄", decomposeReview: true, textRenderMode: "text" });
});
