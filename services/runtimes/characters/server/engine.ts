// Converts a character for the export: `engine bake <rig> <changes>` prints what an engine without skeletons plays.
import { readFileSync } from "node:fs";
import { bake } from "../model/bake.ts";

const [command, rig = "", changes = ""] = process.argv.slice(2);
const read = (file: string) => JSON.parse(readFileSync(file, "utf8")) as never; // files of the export's own
if (command === "bake") process.stdout.write(JSON.stringify(bake(read(rig), read(changes))));
else {
  console.error("Usage: engine bake <rig> <changes>");
  process.exitCode = 1;
}
