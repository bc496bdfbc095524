// An account whose other workshops hold a character, effects and sounds.
import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
// oxlint-disable no-restricted-imports -- the character is made as its own workshop makes it
import { buildFigure } from "../../../services/runtimes/characters/model/figure.ts";
import { TEMPLATES } from "../../../services/runtimes/characters/model/templates.ts";
import { writeCharacter } from "../../../services/runtimes/characters/server/character-files.ts";
// oxlint-enable no-restricted-imports
import { saveFile } from "../../common/save.ts";
import { sha256 } from "../../common/sha256.ts";
import { singleFlight } from "../../common/single-flight.ts";
import type { WorkshopSources } from "../../hosting/contract.ts";
import { discAtlas, discEffect } from "./stage-page.ts";

/**
 * Creates the parent folders first, so callers can name a deep path at once. Strings and buffers
 * go out byte for byte; any other object is written as JSON.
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
  // Two bytes a sample at 8000 samples a second: the default 0.2 gives 1600 samples and 3200
  // bytes. Rounding before doubling keeps the byte count even, so no sample is cut in half.
  const data = Buffer.alloc(Math.round(8000 * seconds) * 2);
  const head = Buffer.alloc(44);
  head.write("RIFF", 0);
  // RIFF counts what follows its first 8 bytes: the other 36 of the 44-byte header plus the data,
  // so 3236 for 3200 bytes of sound.
  head.writeUInt32LE(36 + data.length, 4);
  head.write("WAVEfmt ", 8);
  // Each row is value, offset and width in bytes, little-endian: PCM, one channel, 8000 Hz, 16
  // bits. The byte rate 16000 and the block size 2 follow from these, so a change of rate or depth
  // must reach them too.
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

/** Puts a knight who can also bow into the character workshop's folder, as its user confirmed him. */
async function addKnight(characters: string): Promise<void> {
  const template = TEMPLATES[1];
  if (!template) throw new Error("There are no templates");
  const job = path.join(characters, ids.character);
  const output = path.join(job, "output");
  // The seals answered here go into the job record below, next to the hash of the added action.
  const seals = await writeCharacter(output, buildFigure(template.look));
  const angle = [
    [0, 0],
    [0.5, -40],
    [1, 0],
  ];
  const bow = { label: "行礼", duration: 1.5, loop: false, bones: { torso: { angle } } };
  // Turned into text once, because the hash below must cover exactly the characters that are
  // written.
  const custom = JSON.stringify({ actions: { bow } });
  await write(path.join(output, "custom-actions.json"), custom);
  const files = { ...seals, "custom-actions.json": sha256(custom) };
  const record = { name: template.name, state: "confirmed", review: "user_confirmed" };
  // Both lists are the same object, so the confirmed hashes match the current ones.
  await write(path.join(job, "job.json"), { ...record, files, confirmedFiles: files });
}

/** Fills the folders of the other workshops. */
export async function makeSources(
  folder: string,
): Promise<WorkshopSources & { readonly characters: string }> {
  const characters = path.join(folder, "characters/jobs");
  await addKnight(characters);

  const effects = path.join(folder, "effects/output");
  const effect = path.join(effects, ids.effect);
  await write(path.join(effect, "effect.manifest.json"), discEffect(64, { parameters: { speed: 2 } }));
  await write(path.join(effect, "atlas/disc.png"), discAtlas(64, 4, [255, 160, 60]));
  // The shader effect gets a manifest only, without an atlas, and the state file below doesn't
  // list it.
  await write(path.join(effects, ids.shader, "effect.manifest.json"), {
    name: "流光",
    format: "realtime-shader-v1",
    duration: 1,
  });
  const effectsState = path.join(folder, "effects/studio.json");
  await write(effectsState, {
    settings: { categories: [{ id: "slash", name: "斩击" }] },
    effects: [{ id: ids.effect, name: "火盘", collection: "library" }],
  });

  const audioDir = path.join(folder, "audio/sounds");
  // Description and sound share the base name "whoosh", and durationSec repeats the default length
  // of silence(); change them together.
  await write(path.join(audioDir, "whoosh.json"), {
    name: "破风",
    category: "blade",
    analysis: { durationSec: 0.2 },
  });
  await write(path.join(audioDir, "whoosh.wav"), silence());
  await write(path.join(folder, "audio/taxonomy.json"), { customCategories: [{ id: "mine", name: "我的" }] });
  // Nothing is written until this is called. A call makes six files of 800 samples, 1644 bytes
  // each with the header.
  const ensureAudioShowcase = singleFlight(async () => {
    for (const name of ["step", "slash", "hit", "charge", "thunder", "frost"])
      await saveFile(path.join(audioDir, `demo-sfx-${name}.wav`), silence(0.1)); // nobody meets half a sound
  });
  return { characters, effects, effectsState, audioDir, ensureAudioShowcase };
}
