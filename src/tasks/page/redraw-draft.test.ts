import { expect, test } from "vitest";
import { brushOf, choosePreset, materialOf, QUEUE_STYLE_PRESETS, type RedrawDraft } from "./redraw-draft.ts";

test("each style on offer is one of the catalogue's, and its brush and material can be chosen too", () => {
  expect(QUEUE_STYLE_PRESETS).toHaveLength(22);
  for (const { id, pictureKind, pixelScale, coloringStyle, surfaceMaterial } of QUEUE_STYLE_PRESETS) {
    const draft: RedrawDraft = { prompt: "" };
    choosePreset(draft, id);
    expect({ id, brush: brushOf(draft), material: materialOf(draft) }).toEqual({
      id,
      brush: pictureKind === "pixel" ? `pixel:${pixelScale}` : coloringStyle,
      material: surfaceMaterial,
    });
  }
});
