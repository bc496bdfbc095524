// npm run pictures: takes the tutorial's pictures anew. It works through the lessons in the running workshops, as a user
// would, and keeps where the markers stand. npm run pictures -- ui takes those of one workshop.
import { spawn } from "node:child_process";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { createInterface } from "node:readline";
import { root } from "./files.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { loadModules } = await import("./run-typescript.mjs");
const screenshots = path.join(root, "src/tutorial/page/screenshots");
const placesFile = path.join(screenshots, "places.json");

const [{ module: lessons } = { module: undefined }] = await loadModules("tutorial/testing/pictures.ts");
const wanted = process.argv[2];
const workshops = Object.keys(lessons.PICTURES).filter((id) => !wanted || wanted.split(",").includes(id));

const data = await mkdtemp(path.join(tmpdir(), "tovik-pictures-"));
const hosts = spawn(
  process.execPath,
  [path.join(root, "scripts/workshop.mjs"), ...workshops, "--data", data],
  {
    stdio: ["ignore", "pipe", "inherit"],
    env: {
      ...process.env,
      CODEX_BIN: path.join(root, "out/services/agent.mjs"), // the practice agent always draws the same
      TOVIK_PYTHON_EXE: lessons.python,
    },
  },
);
const ended = new Promise((resolve) => hosts.once("exit", resolve));
const addresses = createInterface(hosts.stdout)[Symbol.asyncIterator]();
const browser = await lessons.openBrowser();
try {
  /** @type {{ url: string, token: string }[]} */
  const opened = [];
  for (const id of workshops) {
    const { value } = await addresses.next();
    if (!value) throw new Error(`The workshop ${id} did not start.`);
    opened.push(JSON.parse(value));
  }
  for (const [at, id] of workshops.entries()) {
    const { url = "", token = "" } = opened[at] ?? {};
    const page = await browser.newPage({
      viewport: { width: 1500, height: 884 }, // as the client shows it
      extraHTTPHeaders: { "X-Tovik-Client-Token": token },
    });
    await page.goto(url);
    await lessons.PICTURES[id](page, async (/** @type {string} */ file, /** @type {unknown[]} */ marked) => {
      const places = JSON.parse(await readFile(placesFile, "utf8"));
      places[file] = await Promise.all(marked.map(lessons.placeOfMarker));
      const text = JSON.stringify(places, undefined, 2).replace(
        /\[\s+([\d.]+),\s+([\d.]+)\s+\]/g,
        "[$1, $2]",
      );
      await writeFile(placesFile, `${text}\n`);
      await page.mouse.move(0, 0);
      await page.screenshot({ path: path.join(screenshots, file), type: "jpeg", quality: 82 });
      console.log(file);
    });
    await page.close();
  }
} finally {
  await browser.close();
  hosts.kill();
  await ended;
  await rm(data, { recursive: true, force: true });
}
