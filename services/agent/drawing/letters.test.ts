import { expect, test } from "vitest";
import { decoded } from "./decoded.ts";
import { findOnPlate } from "./letters.ts";
import { paletteOf } from "./palettes.ts";
import { lookOf, tonesOf } from "./parts/looks.ts";
import { drawPlate } from "./parts/plates.ts";
import { drawWord, fit } from "./parts/words.ts";
import { render } from "./render.ts";
import { openEasel } from "./scenery/easel.ts";
import { documentOf } from "./screen.ts";

const PLACE = { x: 8, y: 8, w: 420, h: 90 };
const SIZE = { width: 436, height: 106 };

test.for(["国风", "水墨", "卡通", "赛博", "像素", "奇幻", "剪影", "蒸汽", "科幻", "扁平"])(
  "writing on a plate is found, its seam and ornaments are none: %s",
  async (style) => {
    const [look, tones] = [lookOf(style), tonesOf(paletteOf(style, "自由旅途"))];
    const easel = openEasel({ ...SIZE, seed: style });
    const plate = drawPlate(easel, PLACE, "title", look, tones);
    const words = fit("珍宝商城", PLACE, { size: 42, color: tones.text });
    const letters = words.map((word) => drawWord(word, look.font)).join("");
    const pictures = await render(
      [plate, plate + letters].map((svg) => documentOf(SIZE, easel.defs() + svg)),
    );
    const [bare, written] = await Promise.all(pictures.map(async (file) => findOnPlate(await decoded(file))));
    expect(bare).toEqual({ lines: [], icons: [] });
    expect(written?.lines).toHaveLength(1);
    expect(written?.lines[0]?.w).toBeCloseTo(words[0]?.box.w ?? 0, -1);
  },
);
