import { readFile } from "node:fs/promises";
import { PNG } from "pngjs";
import { expect, test } from "vitest";
import { findGodot, runGodot } from "../../../scripts/godot.mjs";
import { packStoreZip } from "../../common/model/store-zip.ts";
import { python } from "../../common/testing/python.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { unpackZip } from "../../common/testing/unpack-zip.ts";
import { openUi } from "../testing/open-ui.ts";

/** A golden disc with a soft edge on a ground of one colour. */
function disc(side: number, ground: readonly [number, number, number]): Buffer {
  const picture = new PNG({ width: side, height: side });
  for (let at = 0; at < side * side; at++) {
    const away = Math.hypot((at % side) - side / 2, Math.floor(at / side) - side / 2);
    const cover = Math.min(1, Math.max(0, side / 3 - away));
    const gold = [230, 120 + (100 * at) / side ** 2, 60];
    picture.data.set(
      [...ground.map((value, index) => value + ((gold[index] ?? 0) - value) * cover), 255],
      at * 4,
    );
  }
  return PNG.sync.write(picture);
}

const dataUrl = (bytes: Buffer) => `data:image/png;base64,${bytes.toString("base64")}`;

test(
  "the user's own art becomes pixel art and itself again, and goes to Godot with an effect",
  { timeout: 240_000 },
  async () => {
    const { host, call } = await openUi({ pythonPath: python });
    const { project } = (await call("/api/projects", { name: "像素" })).body;
    const route = (name: string) => `/api/projects/${project.id}/${name}`;
    const upload = async (role: string, bytes: Buffer) =>
      (await call(route("upload-asset"), { role, dataUrl: dataUrl(bytes) })).body;
    const picture = async (address: string) => {
      const file = host.account?.assets.resolveLocalAssetPath(address) ?? "";
      return PNG.sync.read(await readFile(file));
    };

    const icon = await upload("icon", disc(300, [255, 0, 255]));
    expect((await picture(icon.url)).data.subarray(0, 4)).toEqual(Buffer.alloc(4)); // cut out
    const manifest = {
      duration: 1,
      canvas: [32, 32],
      layers: [{ duration: 1, atlases: [{ path: "a.png" }], frames: [{ page: 0, rect: [0, 0, 32, 32] }] }],
    };
    const zip = packStoreZip([
      { name: "effect.manifest.json", data: Buffer.from(JSON.stringify(manifest)) },
      { name: "a.png", data: disc(32, [0, 0, 0]) },
    ]);
    const zipBase64 = Buffer.from(zip).toString("base64");
    const { effect } = (await call(route("import-effect"), { name: "金光", zipBase64 })).body;
    const [page] = project.pages;
    page.backgroundUrl = (await upload("background", disc(600, [40, 90, 80]))).url;
    page.widgets = [
      {
        id: "w_start",
        type: "icon-button",
        name: "开始",
        x: 101,
        y: 51,
        w: 80,
        h: 80,
        iconUrl: icon.url,
        effects: [
          { effectId: effect.id, kind: "atlas", name: effect.name, trigger: "always" },
          { effectId: "effect-gone", kind: "atlas", name: "旧火焰", trigger: "always" },
        ],
        sounds: { click: { soundId: "sound-gone", name: "玉佩", url: "/api/audio-file/sound-gone" } },
      },
    ];
    const saved = (await call(`/api/projects/${project.id}`, project, "PUT")).body.project;

    const made = await call(route("pixelate"), { project: saved, pixelScale: 4, paletteColors: 16 });
    expect(made).toMatchObject({ status: 200, body: { audit: { passed: true, processedAssets: 2 } } });
    const [pixels] = made.body.project.pages;
    const art = await picture(pixels.widgets[0].iconUrl);
    expect(art.width).toBe(120); // as wide as the design shows it
    const restored = await call(route("restore-pixel"), { project: made.body.project });
    expect(restored.body.project.pages).toEqual(saved.pages);

    const answer = await fetch(new URL(route("export-godot"), host.url ?? ""), {
      method: "POST",
      headers: { "X-Tovik-Client-Token": host.token ?? "" },
      body: JSON.stringify(made.body),
    });
    expect(answer.headers.get("content-disposition")).toContain(`${encodeURIComponent("像素")}-godot4.zip`);
    expect(decodeURIComponent(answer.headers.get("x-tovik-left-out") ?? "")).toBe("「玉佩」「旧火焰」");
    const place = await temporaryFolder();
    await unpackZip(Buffer.from(await answer.arrayBuffer()), place);
    const godot = findGodot();
    for (const args of godot ? [["--import"], ["--quit-after", "30"]] : [])
      expect(runGodot(godot ?? [], place, args).output).not.toMatch(/ERROR|WARNING/);
  },
);
