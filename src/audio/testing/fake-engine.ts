import { writeFile } from "node:fs/promises";
import path from "node:path";
import { writeProgram } from "../../common/testing/write-program.ts";

/**
 * Writes a program that stands in for Python and both engines: it makes every file that it is asked for, with the time
 * as its content, and answers the same analysis for each. What it does otherwise stands in a file `engine-mood` beside
 * it: "hang", "fail", "silent" (answers nothing) or "half" (writes half a file and dies).
 */
export const fakeEngine = (folder: string): Promise<string> =>
  writeProgram(path.join(folder, "engine.mjs"), SOURCE);

export const setMood = (program: string, mood: string): Promise<void> =>
  writeFile(path.join(path.dirname(program), "engine-mood"), mood);

const SOURCE = `
import { appendFileSync, existsSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
const here = import.meta.dirname;
const [, , , , , command, ...options] = process.argv;
const all = (name) => options.flatMap((word, at) => (word === name ? [options[at + 1]] : []));
const input = options.includes("--file") ? "" : readFileSync(0, "utf8");
appendFileSync(path.join(here, "engine-runs"), JSON.stringify({ command, options, input }) + "\\n");
const mood = existsSync(path.join(here, "engine-mood")) ? readFileSync(path.join(here, "engine-mood"), "utf8") : "";
const analysis = { durationSec: 1.5, peakDb: -1, bpm: 100, key: "G大调", lufsEst: -16, waveform: Array(144).fill(0.5) };
const outs = command.endsWith("batch") ? JSON.parse(input) : [];
const files = [...all("--out"), ...all("--ogg"), ...outs.map(({ out }) => out)];
if (mood === "half") {
  for (const file of files) writeFileSync(file, "half");
  process.kill(process.pid, "SIGKILL");
}
if (mood === "fail") {
  process.stderr.write(JSON.stringify({ error: "引擎自己的话" }));
  process.exit(1);
}
if (mood === "hang") setInterval(() => {}, 1000);
else {
  for (const file of files) writeFileSync(file, "sound " + command + " " + process.hrtime.bigint());
  const items = outs.map(({ recipe, spec }) => ({ id: (recipe ?? spec).id, analysis }));
  const answer = command.endsWith("batch") ? { items } : command === "master" ? { before: analysis, after: analysis } : { analysis };
  if (mood !== "silent") process.stdout.write(JSON.stringify(answer));
}
`;
