import { mkdir, rename, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { slashes } from "../common/testing/slashes.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import {
  EffectSource,
  folderPictures,
  gifPreview,
  MapSource,
  posterPreview,
  SoundSource,
} from "./sources.ts";

/** Writes files of other workshops: texts and bytes as they are, anything else as JSON. */
async function files(contents: Readonly<Record<string, unknown>>): Promise<string> {
  const root = await temporaryFolder();
  for (const [name, content] of Object.entries(contents)) {
    const file = path.join(root, name);
    await mkdir(path.dirname(file), { recursive: true });
    const isRaw = typeof content === "string" || Buffer.isBuffer(content);
    await writeFile(file, isRaw ? content : JSON.stringify(content));
  }
  return root;
}

test("a map tells its look and finds its picture under any address that its workshop writes", async () => {
  const root = await files({
    "prefs.json": { trashed: ["gone"] },
    "projects/a.json": {
      id: "a",
      conceptImageUrl: "/api/map-assets/a/art/%E5%9B%BE.png?v=1",
      updatedAt: "1",
    },
    "projects/b.json": {
      id: "b",
      chunks: [{ imageUrl: "/api/themes/snow/assets/x.png", width: 640, height: 360 }],
      pixelScale: 12,
      pixelSpec: { enabled: true, lightAngle: "30" },
      updatedAt: "2",
    },
    "projects/b2.json": { id: "b", name: "again" },
    "projects/c.json": {
      id: "c",
      serverTemplateId: "hill",
      conceptImageUrl: "/api/map-assets/c/../../../x.png",
    },
    "projects/gone.json": { id: "gone" },
    "projects/damaged.json": "{",
    "assets/a/art/图.png": "",
    "themes/snow/assets/x.png": "",
    "server-templates/hill/chunks/base.png": "",
  });
  const maps = await new MapSource().list({ mapRoot: root });
  const pictures = maps.map(({ id, picture }) => [id, picture && slashes(path.relative(root, picture))]);
  expect(pictures).toEqual([
    ["b", "themes/snow/assets/x.png"],
    ["a", "assets/a/art/图.png"],
    ["c", "server-templates/hill/chunks/base.png"],
  ]);
  expect(maps[0]).toMatchObject({
    name: "b",
    imageWidth: 640,
    imageHeight: 360,
    pixelScale: 8,
    pixelSpec: { enabled: true, pixelScale: 8, palettePreset: "video-classic-32", lightAngle: 30 },
  });
  expect(maps[1]).toMatchObject({ imageWidth: 1920, pixelScale: 3, pixelSpec: null, artStyle: "guofeng" });
});

const id = "00000000-0000-4000-8000-00000000000";
const atlas = (change: object = {}) => ({
  name: "火",
  duration: 1.5,
  layers: [
    { duration: 1, atlases: [{ path: "a.png" }], frames: [{ page: 0, rect: [0, 0, 1, 1] }], ...change },
  ],
});

test("effects are listed with their hits; what can't be played is left out and counted until it is mended", async () => {
  const root = await files({
    [`${id}1/effect.manifest.json`]: { ...atlas(), canvas: [300, 200] },
    [`${id}1/hit/effect.manifest.json`]: atlas(),
    [`${id}2/effect.manifest.json`]: atlas({ atlases: [{ path: "../a.png" }] }),
    [`${id}3/effect.manifest.json`]: "{",
    [`${id}4/effect.manifest.json`]: { format: "realtime-shader-v1", duration: 1, canvas: { width: 9 } },
    [`${id}5/effect.manifest.json`]: atlas(),
    [`${id}6/poster.png`]: "no manifest",
  });
  await symlink(path.join(root, `${id}1`), path.join(root, `${id}7`));
  const details = new Map([
    [`${id}1`, { name: "烈火", parameters: { speed: 2 } }],
    [`${id}5`, { archived: true }],
  ]);
  const source = new EffectSource();
  const list = async () => {
    const { found, failures } = await source.list(root, { categories: [], details });
    const facts = found.map(({ summary: { id, name, duration }, packet }) => [
      id,
      name,
      duration,
      packet.canvas,
    ]);
    return { found: facts, failures };
  };
  const expected = [
    [`effect-${id}1`, "烈火", 0.75, [300, 200]],
    [`hit-${id}1`, "烈火 · 命中", 1.5, undefined],
    [`effect-${id}4`, `特效 000004`, 1, undefined],
  ];
  for (const round of ["first", "kept"]) {
    const { found, failures } = await list();
    expect([round, found, failures.length]).toEqual([round, expected, 2]);
  }
  await writeFile(path.join(root, `${id}3/effect.manifest.json`), JSON.stringify(atlas()));
  const manifest = path.join(root, `${id}4/effect.manifest.json`);
  await rename(manifest, `${manifest}.old`);
  await symlink(`${manifest}.old`, manifest);
  const { found, failures } = await list();
  expect(found.map(([one]) => one)).toEqual([`effect-${id}1`, `hit-${id}1`, `effect-${id}3`]);
  expect(failures.map(String)).toContain("Error: 工坊资源路径包含链接");
});

test("the best picture is taken that is really one and not too large", async () => {
  const png = Buffer.concat([Buffer.from("89504e470d0a1a0a", "hex"), Buffer.alloc(8)]);
  const gif = Buffer.from("GIF89a and more");
  const root = await files({
    "card-preview.gif": Buffer.concat([gif, Buffer.alloc(100)]),
    "catalog-card.gif": "GIF89a",
    "preview.gif": png,
    "thumbnail.gif": gif,
    "a.png": "text and no picture",
    "b.png": png,
  });
  const rule = { largest: 100, smallestGif: 14, posterCandidates: () => ["none.png", "a.png", "b.png"] };
  const effect = folderPictures(root, {}, {});
  expect(await gifPreview(effect, rule)).toEqual(gif);
  expect(await posterPreview(effect, rule)).toEqual({ bytes: png, type: "image/png" });
});

test("sounds are listed with what their owner calls them, samples after them under ids of their own", async () => {
  const waveform = Array.from({ length: 200 }, (_, index) => index);
  const root = await files({
    "taxonomy.json": {
      soundMeta: { a: { name: "新名" }, gone: { deleted: true } },
      customCategories: [{ id: "x" }],
    },
    "sounds/a.json": { name: "旧名", category: " slash ", analysis: { durationSec: 0.5, waveform } },
    "sounds/a.wav": "sound",
    "sounds/gone.json": "{",
    "sounds/gone.wav": "sound",
    "sounds/silent.json": { name: "无声" },
    "sounds/out.json": { wavFile: "../a.wav" },
    "sounds/linked.json": {},
    "library/index.json": {
      samples: [
        { id: "a", path: "a.wav" },
        { id: "b", path: "\\files\\b.wav", waveform },
        { id: "b", path: "again.wav" },
        { id: "c", path: "../../c.wav" },
      ],
    },
  });
  await symlink(path.join(root, "sounds/a.wav"), path.join(root, "sounds/linked.wav"));
  const audioDir = path.join(root, "sounds");
  const source = new SoundSource();
  for (const _round of ["first", "kept"]) {
    const listed = await source.list({ audioDir, audioLibraryRoot: path.join(root, "library") });
    expect(listed.sounds).toMatchObject([
      { id: "a", name: "新名", category: "slash", duration: 0.5, bytes: 5 },
    ]);
    expect(listed.sounds[0]?.waveform.slice(0, 3)).toEqual([0, 4, 8]);
    expect(listed.samples.map(({ id, file }) => [id, slashes(path.relative(root, file))])).toEqual([
      ["b", "library/files/b.wav"],
    ]);
    expect(listed.samples[0]?.waveform).toHaveLength(40);
    expect(listed.categories).toEqual([]);
    expect(listed.failures.map(String)).toEqual([
      "Error: 素材包包含无效文件路径",
      "Error: 工坊资源路径包含链接",
    ]);
  }
});
