import { expect, test } from "vitest";
import { attachedPictures } from "./attached-pictures.ts";

test("a prompt ends with what its pictures are, and with those that it has in vain", () => {
  const prompt = "画风与 `concept_ref`、`map_ref` 一致，参照 prompt_ref_1";
  expect(attachedPictures(prompt, ["concept_ref", "page_ref", "prompt_ref_1"])).toBe(
    "\n附图依次为：concept_ref（已有的界面设计图，画风以它为准）、page_ref（目标页面现在的设计图）、prompt_ref_1（用户给的参考图）。本次没有 map_ref，不必理会。",
  );
  expect(attachedPictures(prompt, [])).toBe("");
});
