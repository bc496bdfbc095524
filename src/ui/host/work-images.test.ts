import { copyFile, mkdir, readFile, utimes, writeFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { expect, test } from "vitest";
import { slashes } from "../../common/testing/slashes.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import type { UiAccount, UiTools } from "./contract.ts";
import { WorkImages } from "./work-images.ts";

/** A picture unlike any other. */
const picture = (() => {
  let width = 1;
  return () => PNG.sync.write(new PNG({ width: ++width, height: 2 }));
})();

/** Writes files, each a second later than the one before. */
async function put(folder: string, files: Readonly<Record<string, Buffer>>): Promise<void> {
  let time = 1_700_000_000 + Math.random() * 1000;
  for (const [name, bytes] of Object.entries(files)) {
    const file = path.join(folder, name);
    await mkdir(path.dirname(file), { recursive: true });
    await writeFile(file, bytes);
    await utimes(file, ++time, time);
  }
}

const tools = {
  async tryPythonTool(_account: UiAccount, [, file = "", out = ""]: readonly string[]) {
    await copyFile(file, out);
    return {};
  },
} as unknown as UiTools;
const images = new WorkImages(tools);

const older = picture();
const reference = picture();
const [first, second] = [picture(), picture()];

for (const [name, before, drawn, turn, expected] of [
  [
    "the expected name wins over a newer picture",
    {},
    { "a.png": first, "b.png": second },
    undefined,
    ["a.png", first],
  ],
  ["a picture from before the turn is no answer", { "a.png": older }, {}, undefined, undefined],
  ["a picture that was drawn again is", { "a.png": older }, { "a.png": first }, undefined, ["a.png", first]],
  [
    "a copy of a reference is passed over, the latest other picture taken",
    {},
    { "a.png": reference, "x/c.png": first, "x/d.JPG": second, "style_ref_1.png": picture() },
    undefined,
    ["x/d.JPG", second],
  ],
  [
    "hidden and deep folders, small and strange files hold no answer",
    {},
    {
      ".x/c.png": first,
      "x/y/c.png": first,
      "s.png": first.subarray(0, 20),
      "g.png": Buffer.alloc(99, "GIF89a"),
      "half.png": first.subarray(0, -12),
    },
    undefined,
    undefined,
  ],
  [
    "what the agent's tool made is fetched, the latest first, but no reference",
    { "a.png": older },
    { ".tool/1.png": first, ".tool/2.png": second, ".tool/3.png": reference },
    { savedImagePaths: [".tool/1.png", ".tool/2.png", ".tool/3.png"], imageResults: [] },
    ["a.png", second],
  ],
  [
    "so is what it only said",
    {},
    {},
    { savedImagePaths: ["gone.png"], imageResults: [first.toString("base64"), "none"] },
    ["a.png", first],
  ],
] as const)
  test(name, async () => {
    const folder = await temporaryFolder();
    await put(folder, { "my.png": reference, ...before });
    const references = [path.join(folder, "MY.png"), path.join(folder, "my.png")];
    const since = await images.markFolder(folder);
    await put(folder, drawn);
    const savedImagePaths = turn?.savedImagePaths.map((each) => path.join(folder, each)) ?? [];
    const found = await images.findGeneratedImage(folder, ["a.png"], {
      since,
      excludePaths: references,
      rejectSameHashAs: references,
      turnResult: { finalText: "", savedImagePaths, imageResults: turn?.imageResults ?? [] },
    });
    expect(found && [slashes(path.relative(folder, found)), await readFile(found)]).toEqual(expected);
  });

test("references are copied once, under their labels, and large ones made smaller", async () => {
  const folder = await temporaryFolder();
  await put(folder, {
    "asset/large": Buffer.alloc(900 * 1024 + 1, 1),
    "asset/fits.webp": Buffer.alloc(900 * 1024),
  });
  const resolveLocalAssetPath = (url: unknown) => path.join(folder, String(url));
  const account = { assets: { resolveLocalAssetPath } } as unknown as UiAccount;
  const copies = await images.copyRefImages(account, folder, [
    ["none", ""],
    ["map_ref", "asset/fits.webp"],
    ["again", "asset/fits.webp"],
    ["gone", "asset/gone.png"],
    ["broken", "data:image/png;base64,"],
    ["style_ref_1", `data:image/PNG;base64,${first.toString("base64")}`],
    ["style_ref_2", "asset/large"],
  ]);
  const names = (files: readonly string[]) => files.map((file) => path.relative(folder, file));
  expect(names(copies)).toEqual(["map_ref.webp", "style_ref_1.png", "style_ref_2.png"]);
  const gone = path.join(folder, "gone.png");
  const { aiInputImages, imageLabels, allExcludedRefs } = await images.prepareCompactRefImages(
    account,
    folder,
    [gone, ...copies],
  );
  expect(names(aiInputImages)).toEqual(["map_ref.webp", "style_ref_1.png", "ref_compact_3.jpg"]);
  expect(imageLabels).toEqual(["map_ref", "style_ref_1", "style_ref_2"]);
  expect(allExcludedRefs).toEqual([gone, ...copies, path.join(folder, "ref_compact_3.jpg")]);
});
