// npm run pictures: takes the tutorial's pictures anew. It works through the lessons in the running workshops, as a user
// would, and keeps where the markers stand. npm run pictures -- ui takes those of one workshop.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { createInterface } from "node:readline";
import { root } from "./files.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { loadModules } = await import("./run-typescript.mjs");
const [{ module: lessons } = { module: undefined }] = await loadModules("tutorial/testing/pictures.ts");
const screenshots = path.join(root, "src/tutorial/page/screenshots");
const placesFile = path.join(screenshots, "places.json");
const data = await mkdtemp(path.join(tmpdir(), "tovik-pictures-"));
const env = {
  ...process.env,
  CODEX_BIN: path.join(root, "out/services/agent.mjs"), // the practice agent always draws the same
  TOVIK_PYTHON_EXE: lessons.python,
};
const browser = await lessons.openBrowser();

/** Starts a workshop, which finds what those before it have made, and works in its page.
 * @param {string} id */
async function workIn(id) {
  const args = [path.join(root, "scripts/workshop.mjs"), id, "--data", data];
  const host = spawn(process.execPath, args, { env, stdio: ["ignore", "pipe", "inherit"] });
  const ended = once(host, "exit");
  try {
    const [line] = await Promise.race([once(createInterface(host.stdout), "line"), ended]);
    const { url, token } = JSON.parse(line);
    const page = await browser.newPage({
      viewport: { width: 1500, height: 884 }, // as the client shows it
      extraHTTPHeaders: { "X-Tovik-Client-Token": token },
    });
    await page.goto(url);
    await lessons.PICTURES[id](page, async (/** @type {string} */ file, /** @type {unknown[]} */ marked) => {
      const places = JSON.parse(await readFile(placesFile, "utf8"));
      places[file] = await Promise.all(marked.map(lessons.placeOfMarker));
      const text = JSON.stringify(places, undefined, 2);
      await writeFile(placesFile, `${text.replace(/\[\s+([\d.]+),\s+([\d.]+)\s+\]/g, "[$1, $2]")}\n`);
      await page.mouse.move(0, 0);
      await page.screenshot({ path: path.join(screenshots, file), type: "jpeg", quality: 82 });
      console.log(file);
    });
    await page.close();
  } finally {
    host.kill();
    await ended;
  }
}

try {
  for (const id of Object.keys(lessons.PICTURES))
    if ([undefined, id].includes(process.argv[2])) await workIn(id);
} finally {
  await browser.close();
  await rm(data, { recursive: true, force: true });
}
