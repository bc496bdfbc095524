import type { Skill } from "./skill.ts";
import { files } from "./skills/files.ts";

/** Every skill, in the order in which they are asked whether a wish is theirs. A new one is a file and a row. */
export const skills: readonly Skill[] = [
  files, // takes whatever no other skill knows
];
