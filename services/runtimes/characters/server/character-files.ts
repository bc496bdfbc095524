import { readFile } from "node:fs/promises";
import path from "node:path";
import { saveFile } from "../../../../src/common/save.ts";
import { sha256 } from "../../../../src/common/sha256.ts";
import { encodePng } from "../../png.ts";
import { partFile, RIG_FILE, type Figure } from "../model/figure.ts";
import { drawPortrait } from "../model/portrait.ts";

/** The files that a character is played from, by name, with their SHA-256. */
export type FileSeals = Readonly<Record<string, string>>;

/** Writes a figure's contract, skeleton and parts, and answers their digests. All of it is on the disk by then: the record
 * that names these files must not outlive them when the power goes. */
export async function writeCharacter(folder: string, figure: Figure): Promise<FileSeals> {
  const write = async (name: string, content: string | Buffer) => {
    await saveFile(path.join(folder, name), content);
    return [name, sha256(content)] as const;
  };
  const parts = [...figure.images].map(async ([name, sheet]) =>
    write(partFile(name), await encodePng(sheet)),
  );
  return Object.fromEntries(
    await Promise.all([
      ...parts,
      write(RIG_FILE, JSON.stringify(figure.rig)),
      write("contract.json", JSON.stringify(figure.contract, null, 2)),
    ]),
  );
}

/** A picture of the whole character for lists. Answers its digest. */
export async function writePortrait(file: string, figure: Figure): Promise<string> {
  const size = { action: "idle", seconds: 0.4, width: 320, height: 320 };
  const picture = await encodePng(drawPortrait(figure.rig, figure.images, size));
  await saveFile(file, picture);
  return sha256(picture);
}

/** Whether every file is still what was sealed. */
export async function isIntact(folder: string, seals: FileSeals): Promise<boolean> {
  const checks = Object.entries(seals).map(async ([name, seal]) => {
    const content = await readFile(path.join(folder, name)).catch(() => undefined);
    return content !== undefined && sha256(content) === seal;
  });
  return (await Promise.all(checks)).every(Boolean);
}
