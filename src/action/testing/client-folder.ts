// A built client with small runtimes, and an account whose other workshops hold a character, effects and sounds.
import { cp, mkdir, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../../common/build.ts";
import { packStoreZip } from "../../common/model/store-zip.ts";
import { sha256 } from "../../common/sha256.ts";
import type { WorkshopSources } from "../../shell/contract.ts";
import { discAtlas, discEffect, readFixture } from "./stage-page.ts";

/**
 * Keys become the entry names in the zip and values their text, encoded as UTF-8.
 */
const pack = (files: Readonly<Record<string, string>>) =>
  packStoreZip(Object.entries(files).map(([name, text]) => ({ name, data: Buffer.from(text) })));

/** Makes a client folder below `folder` and answers it. */
export async function makeClient(folder: string): Promise<string> {
  // The mkdir below isn't recursive: `folder` must exist already and hold no "app", so a second
  // call with the same folder fails.
  const app = path.join(folder, "app");
  await mkdir(app);
  // The action folder is linked, not copied, so the client shows its present content, and a write
  // through the link would land in the built folder itself.
  await symlink(path.join(appFolder, "action"), path.join(app, "action"));
  await cp(path.join(appFolder, "icon.ico"), path.join(app, "icon.ico"));
  // A miniature of the character runtime: the scripts come from fixtures, the spine core is empty,
  // and the engine merely prints "converted" and the arguments it was given, which lets a caller
  // see how it was run.
  const template = {
    "project/vendor/spine-core.js": "",
    "project/web/player.js": readFixture("player.js"),
    "project/export_bundle.py": readFixture("export_bundle.py"),
    "project/character.gd": readFixture("character.gd"),
    "project/engine": 'console.log(["converted", ...process.argv.slice(2)].join(" "));',
  };
  const effects = {
    "src/effect-parameters.mjs": readFixture("effect-parameters.mjs"),
    "src/effect-categories.mjs": `export const DEFAULT_CATEGORIES = [{ id: "slash", name: "斩击" }, { id: "other", name: "其他" }];
export const normalizeCategoryId = (category) => category || "other";`,
    "dist/assets/card-gif-worker-a1_B.js": "onmessage = () => {};",
  };
  // Both archives lie directly in the app folder, beside the icon and the linked action folder.
  await writeFile(path.join(app, "template-runtime.zip"), pack(template));
  await writeFile(path.join(app, "effects-runtime.zip"), pack(effects));
  return app;
}

/**
 * Objects are stored as JSON, while text and buffers stay as they are, which keeps hashes taken
 * from them beforehand valid. Missing parent folders are made on the way.
 */
async function write(file: string, content: string | Buffer | object): Promise<void> {
  await mkdir(path.dirname(file), { recursive: true });
  await writeFile(
    file,
    typeof content === "string" || Buffer.isBuffer(content) ? content : JSON.stringify(content),
  );
}

export const ids = {
  character: "0123456789abcdef01234567",
  effect: "00000000-0000-4000-8000-000000000001",
  shader: "00000000-0000-4000-8000-000000000002",
};

/** A second of silence. */
export function silence(seconds = 0.2): Buffer {
  // The sample count is rounded first and then doubled for 16-bit samples: 0.1 seconds gives 800
  // samples, 1600 bytes. Buffer.alloc fills with zeros, which is silence in signed PCM.
  const data = Buffer.alloc(Math.round(8000 * seconds) * 2);
  const head = Buffer.alloc(44);
  head.write("RIFF", 0);
  // The size field leaves out the "RIFF" tag and itself, hence 36 and not 44: 1600 bytes of sound
  // give 1636.
  head.writeUInt32LE(36 + data.length, 4);
  head.write("WAVEfmt ", 8);
  // Rows of value, offset and byte width for the format chunk, ending with the data length at 40.
  // 16000 is 8000 samples times 2 bytes, and the block size 2 is one 16-bit sample of one channel.
  for (const [value, at, bytes] of [
    [16, 16, 4],
    [1, 20, 2],
    [1, 22, 2],
    [8000, 24, 4],
    [16000, 28, 4],
    [2, 32, 2],
    [16, 34, 2],
    [data.length, 40, 4],
  ] as const)
    head.writeUIntLE(value, at, bytes);
  head.write("data", 36);
  return Buffer.concat([head, data]);
}

/** Fills the folders of the other workshops. */
export async function makeSources(
  folder: string,
): Promise<WorkshopSources & { readonly characters: string }> {
  const characters = path.join(folder, "characters/jobs");
  const output = path.join(characters, ids.character, "output");
  const contract = {
    images: { body: { file: "images/body.png" } },
    actions: [
      { name: "idle", duration: 1 },
      { name: "attack", duration: 0.9 },
    ],
    skins: ["default"],
    bounds: [-50, 0, 50, 220],
  };
  // Contents are held as final text or bytes, not as objects, since the same values are both
  // written and hashed. A file added here enters the folder and the job record together.
  const made: Record<string, string | Buffer> = {
    "contract.json": JSON.stringify({ ...contract, rig: "rig.json" }),
    "rig.json": "{}",
    "images/body.png": discAtlas(8, 1, [200, 200, 200]),
    "custom-actions.json": JSON.stringify({ actions: { bow: { duration: "1.5", label: "行礼" } } }),
  };
  for (const [name, content] of Object.entries(made)) await write(path.join(output, name), content);
  // Maps each file name to the hash of its content, with names relative to the output folder.
  const files = Object.fromEntries(Object.entries(made).map(([name, content]) => [name, sha256(content)]));
  const job = {
    name: "青衣剑客",
    state: "confirmed",
    review: "user_confirmed",
    files,
    confirmedFiles: files,
  };
  // The record sits beside the output folder, not in it, and isn't among the hashed files.
  await write(path.join(characters, ids.character, "job.json"), job);

  const effects = path.join(folder, "effects/output");
  const effect = path.join(effects, ids.effect);
  await write(path.join(effect, "effect.manifest.json"), discEffect(64, { parameters: { speed: 2 } }));
  await write(path.join(effect, "atlas/disc.png"), discAtlas(64, 4, [255, 160, 60]));
  // Only a manifest here: this effect has no atlas folder and no entry in studio.json.
  await write(path.join(effects, ids.shader, "effect.manifest.json"), {
    name: "流光",
    format: "realtime-shader-v1",
    duration: 1,
  });
  // Lies next to the output folder and lists just the disc effect, under the same id as its
  // folder.
  const effectsState = path.join(folder, "effects/studio.json");
  await write(effectsState, {
    settings: { categories: [{ id: "slash", name: "斩击" }] },
    effects: [{ id: ids.effect, name: "火盘", collection: "library" }],
  });

  const audioDir = path.join(folder, "audio/sounds");
  await write(path.join(audioDir, "whoosh.json"), {
    name: "破风",
    category: "blade",
    analysis: { durationSec: 0.2 },
  });
  // Called without a length, so the sound lasts the 0.2 seconds that whoosh.json states.
  await write(path.join(audioDir, "whoosh.wav"), silence());
  await write(path.join(folder, "audio/taxonomy.json"), { customCategories: [{ id: "mine", name: "我的" }] });
  // Runs only when called, and writes all six sounds again on each call, one after another.
  const ensureAudioShowcase = async () => {
    for (const name of ["step", "slash", "hit", "charge", "thunder", "frost"])
      await write(path.join(audioDir, `demo-sfx-${name}.wav`), silence(0.1));
  };
  return { characters, effects, effectsState, audioDir, ensureAudioShowcase };
}
