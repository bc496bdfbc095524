// Writes down by which digest the client knows each tool that it installs from others. The maker runs it before a
// release, looks at what changed, and commits it; until then the client refuses those downloads.
//   node scripts/pin-downloads.mjs [file]
import { createHash } from "node:crypto";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { root } from "./files.mjs";

const file = process.argv[2] ?? path.join(root, "src/agents/install-sources.json");
/** @type {Record<string, { urls: string[], sha256: string }>} */
const sources = JSON.parse(await readFile(file, "utf8"));

for (const [name, source] of Object.entries(sources)) {
  const found = await Promise.all(source.urls.map(digest));
  const digests = new Set(found.filter(Boolean));
  for (const [at, url] of source.urls.entries()) console.log(`${name}  ${found[at] || "no answer"}  ${url}`);
  const [only] = digests;
  if (digests.size === 1 && only) source.sha256 = only;
  else
    console.log(`${name} stays as it is: its sources ${digests.size ? "don't agree" : "can't be reached"}.`);
}
await writeFile(file, `${JSON.stringify(sources, null, 2)}\n`);

/** @param {string} url */
async function digest(url) {
  try {
    const answer = await fetch(url);
    if (!answer.ok) return "";
    return createHash("sha256")
      .update(new Uint8Array(await answer.arrayBuffer()))
      .digest("hex");
  } catch {
    return "";
  }
}
