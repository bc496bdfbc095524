// The layers of a picture that nobody knows the recipe of: plates are found by their colours and edges. The workshop
// cuts them out by their boxes; only the ground without them is drawn here.
import { PNG } from "pngjs";
import { decoded } from "../../drawing/decoded.ts";
import { fillHole, markBox } from "../../drawing/fill.ts";
import { findPlates, overlap, type Region } from "../../drawing/regions.ts";
import type { Parts } from "./drawn-layers.ts";
import type { Entry } from "./manifest.ts";

/** The longer side of the small picture in which plates are looked for. */
const SMALL = 384;

/** More than this is noise. */
const MOST = 40;

export async function takePictureApart(file: Buffer): Promise<Parts> {
  const picture = await decoded(file);
  const { width, height } = picture;
  const widgets = await plateEntries(picture);
  const hole = new Uint8Array(width * height);
  for (const { box } of widgets) {
    const [x, y, w, h] = box;
    markBox(hole, picture, { x: x * width, y: y * height, w: w * width, h: h * height }, 0);
  }
  fillHole(picture, hole);
  return {
    manifest: { cleanBackgroundFile: "clean_bg.png", widgets },
    files: new Map([["clean_bg.png", PNG.sync.write(picture)]]),
  };
}

/** The plates of a picture as layers, from the largest on. */
async function plateEntries(picture: PNG): Promise<Entry[]> {
  const small = await decoded(PNG.sync.write(picture), SMALL);
  // What is found is the even inside; its frame, its shadow and what hangs over its edge lie around it.
  const rim = Math.min(small.width, small.height) / 42;
  const plates = findPlates(small)
    .slice(0, MOST)
    .map(({ x, y, w, h }) => {
      const [left, top] = [Math.max(0, x - rim), Math.max(0, y - rim)];
      const [right, bottom] = [Math.min(small.width, x + w + rim), Math.min(small.height, y + h + rim)];
      return { x: left, y: top, w: right - left, h: bottom - top };
    });
  return plates.map((plate, i): Entry => {
    const parent = plates
      .slice(0, i)
      .findLastIndex((other) => overlap(plate, other) > 0.9 * plate.w * plate.h);
    const { x, y, w, h } = plate;
    const [type, kind] = kindOf(plate, small.width * small.height);
    return {
      id: `w_${i + 1}`,
      moduleId: "",
      type,
      layerRole: "plate",
      parentId: parent < 0 ? "" : `w_${parent + 1}`,
      name: `${placeOf(plate, small)}${kind}_${i + 1}`,
      text: "",
      textMode: "none",
      box: [x / small.width, y / small.height, w / small.width, h / small.height],
      partFile: "",
      zIndex: i + 1,
    };
  });
}

function kindOf({ w, h }: Region, whole: number): readonly [type: string, name: string] {
  if (w * h > 0.05 * whole) return ["panel", "面板"];
  if (w < h * 1.4) return ["card", "方形底板"];
  return w > h * 6 ? ["panel", "长条底板"] : ["button", "按钮底板"];
}

function placeOf({ x, y, w, h }: Region, { width, height }: PNG): string {
  const [across, down] = [(x + w / 2) / width, (y + h / 2) / height];
  const row = down < 0.34 ? "上" : down > 0.66 ? "下" : "中";
  return across < 0.34 ? `左${row}` : across > 0.66 ? `右${row}` : `${row}部`;
}
