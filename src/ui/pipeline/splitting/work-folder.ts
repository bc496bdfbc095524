import { copyFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { ensureFolder } from "../../../common/ensure-folder.ts";
import { fieldsOf } from "../../../common/fields.ts";
import { fileExists } from "../../../common/file-exists.ts";
import type { Workbench } from "../../host/contract.ts";
import type { DecomposeRequest } from "./contract.ts";
import { DESIGN } from "./part-files.ts";

/** What the agent finds beside the design: the rules, and the script that cuts layers along the boxes of its list. */
const TOOLS = {
  "DECOMPOSE_SKILL.md": "ui-decompose-skill.md",
  "cut_layers.py": "ui-layer-cutter.py",
  "letters.py": "letters.py",
  "outlines.py": "outlines.py",
  "soft.py": "soft.py",
};

/** Puts the design and the rules into an empty folder, so that nothing of an earlier run is taken for new. Answers the
 * pictures that the agent is shown. */
export async function prepareFolder(
  bench: Workbench,
  { run, conceptDiskPath, isSubpage, isLoginPage, mainConceptDiskPath = "", params }: DecomposeRequest,
  folder: string,
): Promise<string[]> {
  const { account } = run;
  const inFolder = (name: string) => path.join(folder, name);
  await rm(folder, { recursive: true, force: true, maxRetries: 3 });
  for (const name of ["parts", "wordart"]) await ensureFolder(inFolder(name));
  const design = inFolder(DESIGN);
  await copyFile(conceptDiskPath, design);
  for (const [name, source] of Object.entries(TOOLS)) {
    const file = await bench.coreFile(account, source);
    if (file) await writeFile(inFolder(name), file);
  }
  const images = [design];
  if ((isSubpage || isLoginPage) && (await fileExists(mainConceptDiskPath))) {
    const style = inFolder("main_style_ref.png");
    await copyFile(mainConceptDiskPath, style);
    images.push(style);
  }
  const map = ["map_ref", fieldsOf(params).referenceMapImageUrl] as const;
  return [...images, ...(await bench.pictures.copyRefImages(account, folder, [map]))];
}
