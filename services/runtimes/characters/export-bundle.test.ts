import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import { findGodot, runGodot } from "../../../scripts/godot.mjs";
import { runProcess } from "../../../src/common/run-process.ts";
import { openBrowser } from "../../../src/common/testing/pages.ts";
import { python } from "../../../src/common/testing/python.ts";
import { temporaryFolder } from "../../../src/common/testing/temporary-folder.ts";
import { ZipArchive } from "../../../src/common/zip-archive.ts";
import { buildFigure, type Figure } from "./model/figure.ts";
import { TEMPLATES } from "./model/templates.ts";
import { writeCharacter } from "./server/character-files.ts";

const project = path.resolve(import.meta.dirname, "../../../out/services/runtimes/template/project");

/** Calls the module as the export does. */
const CALL = `
import json, subprocess, sys
project, role, packet, output, node = sys.argv[1:]
sys.path.insert(0, project)
from export_bundle import build_bundle
def convert(*args):
    return subprocess.run([node, project + "/engine", *args], capture_output=True, check=True).stdout
packet = json.load(open(packet, encoding="utf-8"))
record = {"name": packet["name"], "files": packet["files"], "review": "user_confirmed"}
open(output, "wb").write(build_bundle(project, role, record, packet["contract"], convert, None, {}, packet["customActions"]))
`;

const bow = {
  label: "行礼",
  duration: 1,
  loop: false,
  bones: {
    torso: {
      angle: [
        [0, 0],
        [0.5, -40],
        [1, 0],
      ],
    },
  },
};

async function exportCharacter(figure: Figure): Promise<string> {
  const folder = await temporaryFolder();
  const role = path.join(folder, "role");
  const files = await writeCharacter(role, figure);
  const packet = {
    name: "剑士",
    files,
    contract: figure.contract,
    customActions: { actions: { 行礼: bow } },
  };
  await writeFile(path.join(folder, "packet.json"), JSON.stringify(packet));
  await writeFile(path.join(folder, "call.py"), CALL);
  const output = path.join(folder, "role.zip");
  const args = ["-X", "utf8", "call.py", project, role, "packet.json", output, process.execPath];
  const run = await runProcess(python, args, { cwd: folder });
  expect(run).toMatchObject({ ended: "exited", code: 0, stderr: "" });
  const archive = await ZipArchive.open(output);
  const unpacked = path.join(folder, "unpacked");
  for (const entry of archive.entries) {
    await mkdir(path.dirname(path.join(unpacked, entry.name)), { recursive: true });
    await writeFile(path.join(unpacked, entry.name), await archive.read(entry));
  }
  archive.close();
  return unpacked;
}

test(
  "an exported character plays in a page without a server, and in the engine",
  { timeout: 240_000 },
  async () => {
    const template = TEMPLATES.find(({ look }) => look.weapon === "bow"); // it also hides and shows a part
    if (!template) throw new Error("There is no archer");
    const unpacked = await exportCharacter(buildFigure(template.look));

    const script = await readFile(path.join(unpacked, "godot/character.gd"), "utf8");
    // A skill's package changes these two places.
    expect(script).toContain('\nvar action: String = ""\n');
    expect(script).toContain("Vector4(float(light[0]), float(light[1]), float(light[2]), float(light[3]))");

    const page = path.join(unpacked, "index.html");
    const scripts = ["vendor/spine-core.js", "preview-data.js", "offline-player.js"];
    await writeFile(
      page,
      `<meta charset="utf-8"><canvas></canvas>${scripts.map((name) => `<script src="${name}"></script>`).join("")}`,
    );
    const browser = await openBrowser();
    try {
      const tab = await browser.newPage();
      await tab.goto(pathToFileURL(page).href);
      const drawn = await tab.evaluate(async () => {
        const { TovikExportPlayer, TOVIK_EXPORT_PACKET } = globalThis as unknown as {
          TovikExportPlayer: new (canvas: HTMLCanvasElement) => {
            readonly actions: readonly { name: string }[];
            load(packet: unknown): Promise<void>;
            draw(action: string, seconds: number): void;
          };
          TOVIK_EXPORT_PACKET: unknown;
        };
        const canvas = document.querySelector("canvas")!;
        const player = new TovikExportPlayer(canvas);
        await player.load(TOVIK_EXPORT_PACKET);
        const covered = (action: string, seconds: number) => {
          player.draw(action, seconds);
          const copy = document.createElement("canvas");
          copy.width = copy.height = 100;
          const context = copy.getContext("2d")!;
          context.drawImage(canvas, 0, 0, 100, 100);
          return context
            .getImageData(0, 0, 100, 100)
            .data.filter((value, index) => index % 4 === 3 && value > 0).length;
        };
        return {
          actions: player.actions.map(({ name }) => name),
          idle: covered("idle", 0),
          bow: covered("行礼", 0.5),
        };
      });
      expect(drawn.actions).toContain("行礼");
      expect(drawn.idle).toBeGreaterThan(500);
      expect(drawn.bow).toBeGreaterThan(500);
    } finally {
      await browser.close();
    }

    const godot = findGodot();
    if (!godot) return;
    const place = path.join(unpacked, "godot");
    const run = (...args: string[]) => runGodot(godot, place, args).output;
    const complaints = (output: string) =>
      output.split("\n").filter((line) => /ERROR|WARNING|error/i.test(line));
    expect(complaints(run("--import"))).toEqual([]);
    expect(complaints(run("--quit-after", "20"))).toEqual([]);
  },
);
