import { PNG } from "pngjs";
import { expect, onTestFinished, test } from "vitest";
import { drawGodot, findGodot, findScreen, runGodot } from "../../../scripts/godot.mjs";
import { packStoreZip } from "../../common/model/store-zip.ts";
import { openBrowser } from "../../common/testing/pages.ts";
import { pictureDifference } from "../../common/testing/picture-difference.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { unpackZip } from "../../common/testing/unpack-zip.ts";
import type { UiStage } from "../stage/stage.ts";
import { openStagePage, settled } from "../testing/stage-page.ts";
import { openUi } from "../testing/open-ui.ts";

declare const stage: UiStage;

type Paint = (x: number, y: number) => readonly number[];

function picture(width: number, height: number, paint: Paint): Buffer {
  const png = new PNG({ width, height });
  for (let at = 0; at < width * height; at++) png.data.set(paint(at % width, Math.floor(at / width)), at * 4);
  return PNG.sync.write(png);
}

const hills: Paint = (x, y) => [60 + y / 8, 90 + 20 * Math.sin(x / 90), 120 - y / 9, 255];
/** A soft orange disc around a place. */
const glow =
  (left: number): Paint =>
  (x, y) => [255, 150, 40, 255 * Math.max(0, 1 - Math.hypot(x - left, y - 60) / 50)];

const pathOf = (address: string) => address.split("?")[0] ?? "";

const godot = findGodot();

test.skipIf(!godot || !findScreen())(
  "a game shows a page as the editor did",
  { timeout: 240_000 },
  async () => {
    const { host, call } = await openUi();
    const { project } = (await call("/api/projects", { name: "画" })).body;
    const files = new Map<string, { type: string; body: Buffer }>();
    const route = (name: string) => `/api/projects/${project.id}/${name}`;
    const upload = async (role: string, body: Buffer): Promise<string> => {
      const dataUrl = `data:image/png;base64,${body.toString("base64")}`;
      const { url } = (await call(route("upload-asset"), { role, dataUrl })).body;
      files.set(pathOf(url), { type: "image/png", body });
      return url;
    };
    // Its user has turned the orange to green, and hidden the second disc.
    const sheet = picture(240, 120, (x, y) => (x < 120 ? glow(60)(x, y) : glow(180)(x, y)));
    const layer = (id: string, x: number) => ({
      id,
      duration: 1,
      atlases: [{ path: "sheet.png" }],
      frames: [{ page: 0, rect: [x, 0, 120, 120], offset: [x - 60, 0] }],
    });
    const manifest = {
      duration: 1,
      canvas: [240, 240],
      layers: [layer("left", 0), layer("right", 120)],
      parameters: { hue: 90, parts: { left: { brightness: 0.8 }, right: { hidden: true } } },
    };
    const zip = packStoreZip([
      { name: "effect.manifest.json", data: Buffer.from(JSON.stringify(manifest)) },
      { name: "sheet.png", data: sheet },
    ]);
    const { effect } = (
      await call(route("import-effect"), { name: "绿火", zipBase64: Buffer.from(zip).toString("base64") })
    ).body;
    const known = await call(`/api/effect-manifest/${effect.id}`);
    files.set(`/api/effect-manifest/${effect.id}`, {
      type: "application/json",
      body: Buffer.from(JSON.stringify(known.body)),
    });
    files.set(`/api/effect-assets/${effect.id}/sheet.png`, { type: "image/png", body: sheet });

    const bound = { effectId: effect.id, kind: "atlas", name: effect.name, trigger: "always", opacity: 0.9 };
    const plate = await upload(
      "part",
      picture(200, 200, (x, y) => [200, 180 - y / 2, 90 + x / 3, 255]),
    );
    const [page] = project.pages;
    page.backgroundUrl = await upload("background", picture(900, 900, hills));
    page.widgets = [
      { id: "1", type: "panel", x: 60, y: 80, w: 400, h: 300, imageUrl: plate },
      { id: "2", type: "image", x: 560, y: 80, w: 240, h: 240, imageUrl: plate },
      { id: "3", type: "image", x: 900, y: 80, w: 240, h: 240, imageUrl: plate, opacity: 0.5 },
      { id: "4", type: "text-label", x: 90, y: 100, w: 340, h: 80, text: "江湖再见", fontSize: 48 },
      {
        id: "5",
        type: "effect-layer",
        x: 100,
        y: 420,
        w: 260,
        h: 260,
        effects: [{ ...bound, blend: "lighter" }],
      },
      {
        id: "6",
        type: "effect-layer",
        x: 560,
        y: 420,
        w: 260,
        h: 260,
        effects: [{ ...bound, blend: "source-over" }],
      },
    ];
    const saved = (await call(`/api/projects/${project.id}`, project, "PUT")).body.project;

    const browser = await openBrowser();
    onTestFinished(() => browser.close());
    const editor = await openStagePage(browser, {
      project: saved,
      answer: ({ path: address }) => files.get(pathOf(address)),
    });
    await settled(editor);
    await editor.waitForFunction(() => [...stage.atlasCache.values()].every(({ loading }) => !loading));
    const url = await editor.evaluate(() => stage.exportPngDataUrl());
    const shown = Buffer.from(url.replace("data:image/png;base64,", ""), "base64");

    const answer = await fetch(new URL(route("export-godot"), host.url ?? ""), {
      method: "POST",
      headers: { "X-Tovik-Client-Token": host.token ?? "" },
      body: JSON.stringify({ project: saved }),
    });
    const game = await temporaryFolder();
    await unpackZip(Buffer.from(await answer.arrayBuffer()), game);
    runGodot(godot ?? [], game, ["--import"]);
    const [drawn = Buffer.alloc(0)] = await drawGodot(godot ?? [], game, "res://pages/main.tscn", 2);
    const [inEditor, inGame] = [PNG.sync.read(shown), PNG.sync.read(drawn)];
    const [red = 0, green = 0] = inEditor.data.subarray((550 * 1280 + 602) * 4);
    expect(green).toBeGreaterThan(3 * red);
    const { mean, visible } = pictureDifference(inEditor, inGame);
    expect(mean).toBeLessThan(2);
    expect(visible).toBeLessThan(0.01);

    // Letters that stand a few pixels lower hardly count there.
    const letters = (whole: PNG, down = 0) => {
      const part = new PNG({ width: 340, height: 60 });
      PNG.bitblt(whole, part, 90, 110 + down, 340, 60, 0, 0);
      return part;
    };
    const lower = [-4, -3, -2, -1, 0, 1, 2, 3, 4]
      .map((down) => ({ down, ...pictureDifference(letters(inEditor), letters(inGame, down)) }))
      .sort((one, other) => one.mean - other.mean)[0]?.down;
    expect(Math.abs(lower ?? NaN)).toBeLessThan(2);
  },
);
