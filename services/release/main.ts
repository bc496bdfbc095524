// Signs what the maker publishes for the client, and writes the public key that the client verifies it with:
//   node out/services/release.mjs --key <file> --core <folder of core files> --environment <folder of packages>
//     --published <folder>
import { readdir } from "node:fs/promises";
import path from "node:path";
import { parseArgs } from "node:util";
import { save, saveFile } from "../../src/common/save.ts";
import { coreBundle } from "./core-bundle.ts";
import { environmentPackage } from "./environment-package.ts";
import { SigningKey } from "./signing-key.ts";

const { values } = parseArgs({
  options: {
    key: { type: "string" },
    core: { type: "string" },
    environment: { type: "string" },
    published: { type: "string" },
  },
});

const key = await SigningKey.open();
if (values.key) await saveFile(values.key, key.publicPem);
if (values.core && values.published)
  for (const system of await readdir(values.core))
    await save(
      path.join(values.published, "bundles", `${system}.json`),
      await coreBundle(key, system, path.join(values.core, system)),
      { compact: true },
    );
if (values.environment && values.published) {
  const folder = path.join(values.published, "environment");
  const packages = [];
  for (const id of await readdir(values.environment)) {
    const { entry, bytes } = await environmentPackage(id, "1", path.join(values.environment, id));
    await saveFile(path.join(folder, `${id}.pkg`), bytes);
    packages.push(entry);
  }
  await save(path.join(folder, "manifest.json"), { schema: 1, platform: "win32-x64", packages });
}
