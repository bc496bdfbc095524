import type { ActionProject } from "../contract.ts";
import type { Stage } from "../stage/action-stage.served.ts";
import type { Editor } from "./editor.ts";
import { byId } from "./elements.ts";

const backdrop = byId<HTMLImageElement>("backdrop");

/** The frame that shows a skill best: just after its first hit, or within its first half. */
export function coverFrame({ events, frames }: ActionProject): number {
  const hits = events.filter((event) => event.type === "hit").map((event) => event.frame);
  return Math.min(frames - 1, hits.length > 0 ? Math.min(...hits) + 4 : Math.floor(frames / 3));
}

/** Pictures a sample on the stage while no editor is open. */
export async function drawCover(stage: Stage, editor: Editor, sample: ActionProject): Promise<string> {
  const [role = null] = sample.characters;
  const draw = () => stage.draw(sample, coverFrame(sample), editor.assets, role, null, (item) => item);
  draw(); // names the scene
  await backdrop.decode();
  draw();
  return stage.snapshot();
}
