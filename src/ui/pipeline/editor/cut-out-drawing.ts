import { readFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf } from "../../../common/fields.ts";
import type { UiProject } from "../../contract.ts";
import type { Run, Workbench } from "../../host/contract.ts";
import { grainOf } from "../splitting/layer-pictures.ts";
import { cutOut, makePictures, pixelArt } from "../splitting/making-pictures.ts";

export interface Finish {
  /** What the files made on the way are called. */
  readonly name: string;
  readonly longest: number;
  readonly options?: readonly string[];
  readonly colours: number;
}

/** Takes what the agent has drawn off its ground, and turns it into pixel art where the project is. A tool that fails
 * leaves the drawing as it was. */
export async function cutOutDrawing(
  { tools }: Workbench,
  run: Run,
  drawing: string,
  project: UiProject,
  { name, longest, options = [], colours }: Finish,
): Promise<Buffer> {
  const inFolder = (ending: string) => path.join(run.folder, `${name}_${ending}.png`);
  const cutting = cutOut(drawing, inFolder("cutout"), longest, ...options);
  const wish = pixelArt(cutting, inFolder("pixel"), grainOf(fieldsOf(project)), colours);
  const made = await makePictures(tools, run.account, [wish]);
  run.goOn();
  return readFile(made.get(wish) ?? drawing);
}
