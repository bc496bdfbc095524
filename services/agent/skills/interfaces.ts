import type { Job, Skill } from "../skill.ts";
import { analyse } from "./interfaces/analyse.ts";
import { drawDesign, drawPage } from "./interfaces/design.ts";
import { editPart } from "./interfaces/edit-part.ts";
import { drawIcon, letter } from "./interfaces/pieces.ts";
import { taskOf, type Task } from "./interfaces/prompt.ts";
import { review } from "./interfaces/review.ts";
import { takePartApart } from "./interfaces/split-part.ts";
import { takeApart } from "./interfaces/take-apart.ts";

const work: Readonly<Record<Task, (job: Job) => Promise<string>>> = {
  drawDesign,
  drawPage,
  redraw: (job) => drawPage(job, "screen.png"),
  takeApart,
  takePartApart,
  drawIcon,
  letter,
  editPart,
  review,
  analyse,
};

/** Designs game interfaces and takes them apart into layers. */
export const interfaces: Skill = {
  fits: (prompt) => taskOf(prompt) !== undefined,
  work(job) {
    const task = taskOf(job.prompt);
    if (!task) throw new Error("这不是界面工坊的任务");
    return work[task](job);
  },
};
