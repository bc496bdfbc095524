// npm run bench: takes the project's measurements, each beside a floor or a peer.
// npm run bench -- <text> takes only those whose file or name holds that text.
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
const { loadModules } = await import("./run-typescript.mjs");
await buildAll();

process.setMaxListeners(0); // each module below has a copy of its own of what ends with the process
const wanted = process.argv[2] ?? "";
for (const { file, module } of await loadModules(".bench.ts"))
  for (const bench of module.benches) {
    if (!file.includes(wanted) && !bench.name.includes(wanted)) continue;
    console.log(`\n${bench.name} (${bench.unit})`);
    for (const [subject, value] of Object.entries(await bench.run()))
      console.log(`  ${subject.padEnd(40)} ${value}`);
  }
