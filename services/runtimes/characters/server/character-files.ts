import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { sha256 } from "../../../../src/common/sha256.ts";
import { encodePng } from "../../png.ts";
import { partFile, RIG_FILE, type Figure } from "../model/figure.ts";
import { drawPortrait } from "../model/portrait.ts";

/** The files that a character is played from, by name, with their SHA-256. */
export type FileSeals = Readonly<Record<string, string>>;

/** Writes a figure's contract, skeleton and parts, and answers their digests. */
export async function writeCharacter(folder: string, figure: Figure): Promise<FileSeals> {
  await mkdir(path.join(folder, "parts"), { recursive: true });
  const seals: Record<string, string> = {};
  const write = async (name: string, content: string | Buffer) => {
    await writeFile(path.join(folder, name), content);
    seals[name] = sha256(content);
  };
  for (const [name, sheet] of figure.images) await write(partFile(name), await encodePng(sheet));
  await write(RIG_FILE, JSON.stringify(figure.rig));
  await write("contract.json", JSON.stringify(figure.contract, null, 2));
  return seals;
}

/** A picture of the whole character for lists. */
export async function writePortrait(file: string, figure: Figure): Promise<void> {
  await mkdir(path.dirname(file), { recursive: true });
  const size = { action: "idle", seconds: 0.4, width: 320, height: 320 };
  await writeFile(file, await encodePng(drawPortrait(figure.rig, figure.images, size)));
}

/** Whether every file is still what was sealed. */
export async function isIntact(folder: string, seals: FileSeals): Promise<boolean> {
  const checks = Object.entries(seals).map(async ([name, seal]) => {
    const content = await readFile(path.join(folder, name)).catch(() => undefined);
    return content !== undefined && sha256(content) === seal;
  });
  return (await Promise.all(checks)).every(Boolean);
}
