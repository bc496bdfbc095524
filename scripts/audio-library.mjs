// Renders the sample library of the audio workshop into out/audio_library, where the client expects it in development.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { findFiles, root } from "./files.mjs";

const library = path.join(root, "out/audio_library");

/** Does nothing while the library is that of today's instruments. Answers whether there is one. */
export async function renderAudioLibrary() {
  const sources = await findFiles("services", /^services\/(core\/audio|audio-library)\/[\w-]+\.py$/);
  const digest = createHash("sha256");
  for (const file of sources) digest.update(readFileSync(path.join(root, file)));
  const wanted = digest.digest("hex");
  const mark = path.join(library, ".rendered-from");
  if (existsSync(mark) && readFileSync(mark, "utf8") === wanted) return true;

  console.error("Rendering the sample library …");
  const python = process.platform === "linux" ? "/usr/bin/python3" : "python";
  const script = path.join(root, "services/audio-library/one-shots.py");
  const done = spawnSync(python, ["-X", "utf8", script, path.join(root, "services/core/audio"), library], {
    stdio: ["ignore", "ignore", "inherit"],
  });
  if (done.status !== 0) {
    console.error("The audio workshop starts without its sample library; Python's message stands above.");
    return false;
  }
  writeFileSync(mark, wanted);
  return true;
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? "").href) {
  if (!(await renderAudioLibrary())) process.exitCode = 1;
}
