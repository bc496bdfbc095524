// npm run look: opens the client's pages off screen and saves a picture of each in out/look.
// npm run look -- <text> takes only the pictures whose file or name holds that text.
import { mkdir } from "node:fs/promises";
import path from "node:path";
import { root } from "./files.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
const { loadModules } = await import("./run-typescript.mjs");
await buildAll();

const wanted = process.argv[2] ?? "";
const folder = path.join(root, "out/look");
await mkdir(folder, { recursive: true });
const [{ module: pages } = { module: undefined }] = await loadModules("testing/pages.ts");
const browser = await pages.openBrowser();
let taken = 0;
let failed = 0;
try {
  for (const { file, module } of await loadModules(".look.ts"))
    for (const look of module.looks) {
      if (!file.includes(wanted) && !look.name.includes(wanted)) continue;
      try {
        const page = await look.open(browser);
        await page.screenshot({ path: path.join(folder, `${look.name}.png`) });
        await page.close();
        console.log(`out/look/${look.name}.png`);
        taken++;
      } catch (error) {
        failed++;
        console.error(`${look.name}: ${String(error)}`);
      }
    }
} finally {
  await browser.close();
}
if (taken + failed === 0) console.error(`No picture's file or name holds "${wanted}".`);
process.exitCode = taken > 0 && failed === 0 ? 0 : 1;
