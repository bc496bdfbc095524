import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { expect, test } from "vitest";
import { packStoreZip, zipDirectory, zipFileHead } from "../../common/model/store-zip.ts";
import { openTestMedia } from "../testing/open-media.ts";
import { watchFlushes } from "../../common/testing/flushed-files.ts";
import { slashes } from "../../common/testing/slashes.ts";

const png = PNG.sync.write(new PNG({ width: 3, height: 2 }));
const heic = Buffer.from("\0\0\0\x24ftypheic\0\0\0\0mif1heic", "latin1");
const dataUrl = (type: string, bytes: Uint8Array = png) =>
  `data:${type};base64,${Buffer.from(bytes).toString("base64")}`;

for (const [given, type, expected, cut] of [
  [{ role: "icon" }, "image/png", "icons/icon_*.png", "cutout --max-size 256 --square"],
  [{ role: "banner" }, "image/JPEG", "icons/icon_*.png", "cutout --max-size 256 --square"],
  [{ role: "wordart" }, "image/webp", "wordart/wordart_*.png", "cutout --max-size 1024"],
  [{ role: "wordart", cutout: false }, "image/webp", "wordart/wordart_*.webp", undefined],
  [{ role: "icon" }, "image/gif", "icons/icon_*.gif", undefined],
  [{ role: "background" }, "image/jpeg", "screens/background_*.jpg", undefined],
  [{ role: "widget" }, "image/png", "images/widget_*.png", undefined],
] as const)
  test(`an uploaded picture: ${JSON.stringify(given)}, ${type}`, async () => {
    const { media, account, calls } = await openTestMedia();
    const body = { ...given, dataUrl: dataUrl(type) };
    const { url, ...size } = (await media.imports.uploadAsset(account, "ui-one", body)) as any;
    expect(url.replace(/[0-9a-f]{8}(\.\w+)\?v=\d+$/, "*$1")).toBe(`/api/ui-assets/ui-one/${expected}`);
    expect(size).toEqual({ width: 3, height: 2 });
    expect(calls[0]).toBe(cut);
    expect(await readdir(path.join(account.root, "jobs"))).toEqual([]);
  });

test("fonts and sounds are named after what the user calls them, and by what they are", async () => {
  const { media, account } = await openTestMedia();
  const font = async (body: object) =>
    ((await media.imports.uploadFont(account, "ui-one", body as any)) as any).font;
  const plain = { dataUrl: dataUrl("application/octet-stream") };
  expect(await font({ ...plain, filename: "C:\\fonts\\宋体.ttf" })).toMatchObject({ name: "宋体" });
  expect(await font({ dataUrl: dataUrl("font/woff2"), name: " ", filename: "x" })).toMatchObject({
    name: "自定义字体",
    family: expect.stringMatching(/^TovikCustom_font_[0-9a-f]{8}$/),
    filename: expect.stringMatching(/^font-[0-9a-f]{8}\.woff2$/),
  });
  const sound = async (body: object) =>
    ((await media.imports.importAudio(account, "ui-one", body as any)) as any).sound;
  expect(await sound({ dataUrl: dataUrl("audio/x-wav") })).toMatchObject({
    name: "本地交互音效",
    category: "ui",
    duration: 0.6,
    url: expect.stringMatching(/\/audio\/impsfx-[0-9a-f]{8}-[0-9a-f]\.wav\?/),
  });
  const named = await sound({
    dataUrl: dataUrl("audio/aac"),
    filename: "a.FLAC",
    name: "响".repeat(63) + "🔔",
  });
  expect(named).toMatchObject({ name: "响".repeat(63), url: expect.stringContaining(".flac?") });
  for (const [wrong, message] of [
    [font({ dataUrl: "x" }), "请提供有效的 TTF / OTF / WOFF / WOFF2 字体文件"],
    [sound({ dataUrl: dataUrl("image/png") }), "请提供有效的 WAV / OGG / MP3 / FLAC 音频文件"],
    [sound({ dataUrl: "data:audio/wav;base64," }), "音频体积超出限制"],
    [media.imports.uploadAsset(account, "ui-one", { dataUrl: dataUrl("image/svg+xml") }), "请提供有效的 PNG"],
    [
      media.imports.uploadAsset(account, "ui-one", { dataUrl: dataUrl("image/jpeg", heic) }),
      "请提供有效的 PNG",
    ],
  ] as const)
    await expect(wrong).rejects.toThrow(message);
});

const manifest = (change: object = {}) => ({
  name: "火",
  duration: 1.5,
  parameters: { speed: 2 },
  layers: [
    { duration: 1, atlases: [{ path: "art/a.png" }], frames: [{ page: 0, rect: [0, 0, 1, 1] }], ...change },
  ],
});
const pack = (files: Readonly<Record<string, unknown>>) =>
  Buffer.from(
    packStoreZip(
      Object.entries(files).map(([name, content]) => ({
        name,
        data: Buffer.isBuffer(content) ? content : Buffer.from(JSON.stringify(content)),
      })),
    ),
  );

test("an effect package is played from then on, also after a listing, a restart and a power cut", async () => {
  const isFlushed = await watchFlushes();
  const { media, account, again } = await openTestMedia();
  const zip = pack({
    "readme.json": {},
    "火/Effect.Manifest.json": manifest({ atlases: [{ path: "art/ギ.png" }] }),
    ["火/art/ギ.png".normalize("NFD")]: png,
    "火/run.mjs": Buffer.from("no"),
    "火/preview.gif": Buffer.from("GIF89a and some more"),
  });
  const body = { name: " ", zipBase64: zip.toString("base64") };
  const { effect } = (await media.imports.importEffect(account, "ui-one", body)) as any;
  expect(effect).toMatchObject({ kind: "atlas", name: "火", source: "本地导入特效", duration: 0.75 });
  const { id } = effect;
  const folder = path.join(account.root, "assets/ui-one/effects", id);
  expect((await readdir(folder, { recursive: true })).map(slashes).sort()).toEqual([
    "art",
    "art/ギ.png",
    "effect.manifest.json",
    "preview.gif",
  ]);
  expect(await isFlushed(path.join(folder, "art/ギ.png"))).toBe(true);
  for (const { sources } of [account, await again()]) {
    await sources.listSourceEffects();
    expect(await sources.effectManifest(id)).toMatchObject({
      packet: { runtimeType: "atlas" },
      baseUrl: `/api/effect-assets/${id}/`,
    });
    expect(await sources.effectAsset(id, "art/ギ.png")).toMatchObject({
      file: path.join(folder, "art/ギ.png"),
    });
    expect(await sources.effectAsset(id, "preview.gif")).toBeUndefined();
    expect(await sources.effectPreview(id)).toMatchObject({ type: "image/gif" });
    expect(await (await sources.openEffect(id))?.readFile("art/ギ.png")).toEqual(png);
  }
});

/** An archive that says of its file that it unpacks to so much. */
function bomb(bytes: number): Buffer {
  const name = "effect.manifest.json";
  const file = { name, crc32: 0, bytes, packedBytes: 0, deflated: true, time: new Date() };
  const head = zipFileHead(file);
  return Buffer.concat([head, zipDirectory([{ file, offset: 0 }], head.length)]);
}

for (const [name, zip, message] of [
  ["no archive", Buffer.from("none"), "特效压缩包打不开"],
  ["no manifest", pack({ "a.png": png }), "特效压缩包内缺少 effect.manifest.json"],
  ["a way out", pack({ "effect.manifest.json": manifest(), "../a.png": png }), "包含非法文件路径：../a.png"],
  [
    "a manifest that leads out",
    pack({ "effect.manifest.json": manifest({ atlases: [{ path: "../a.png" }] }) }),
    "包含非法文件路径：../a.png",
  ],
  [
    "nothing to play",
    pack({ "effect.manifest.json": manifest({ frames: [], atlases: [] }) }),
    "特效清单格式无效",
  ],
  ["no picture", pack({ "effect.manifest.json": manifest() }), "特效压缩包内缺少图片：art/a.png"],
  ["far more than it seems", bomb(257 * 1024 * 1024), "特效压缩包解压后超过 256 MB"],
] as const)
  test(`a package is refused and leaves nothing: ${name}`, async () => {
    const { media, account } = await openTestMedia();
    const body = { zipBase64: zip.toString("base64") };
    await expect(media.imports.importEffect(account, "ui-one", body)).rejects.toThrow(message);
    expect(await readdir(path.join(account.root, "assets"), { recursive: true })).not.toContain(
      "effect.manifest.json",
    );
  });

test("a single picture is an effect of its own", async () => {
  const isFlushed = await watchFlushes();
  const { media, account } = await openTestMedia();
  const body = { dataUrl: dataUrl("image/gif") };
  const { effect } = (await media.imports.importEffect(account, "ui-one", body)) as any;
  expect(effect).toMatchObject({ kind: "image", name: "导入特效", category: "imported", duration: 1.5 });
  expect(effect.imageUrl).toBe(effect.previewUrl);
  const file = account.assets.resolveLocalAssetPath(effect.imageUrl) ?? "";
  expect([await readFile(file), await isFlushed(file)]).toEqual([png, true]);
  expect(await account.sources.effectManifest(effect.id)).toBeUndefined();
});
