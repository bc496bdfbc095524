// npm run bench: takes the project's measurements, each beside a floor or a peer, with what they should reach.
// npm run bench -- <text> takes only those whose file or name holds that text.
import { spawnSync } from "node:child_process";
import path from "node:path";
import { findFiles } from "./files.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
await buildAll();

// Each file has a process of its own: in a large one, programs start slowly and memory takes long to sort out.
const program = path.join(import.meta.dirname, "bench-file.mjs");
for (const file of await findFiles("src", /\.bench\.ts$/)) {
  const { status } = spawnSync(process.execPath, [program, file, process.argv[2] ?? ""], {
    stdio: "inherit",
  });
  if (status !== 0) process.exitCode = 1;
}
