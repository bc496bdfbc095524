// npm run bench: takes the project's measurements, each beside a floor or a peer, with what they should reach.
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
    const rows = await bench.run();
    const width = Math.max(...Object.keys(rows).map(({ length }) => length));
    for (const [row, value] of Object.entries(rows)) {
      const comparison = compare(value, bench.goals?.[row], rows);
      console.log(`  ${row.padEnd(width)} ${String(value).padStart(9)}  ${comparison}`.trimEnd());
    }
  }

/** Says what a row should reach, and how it stands to its floor or peer.
 * @param {number} value
 * @param {import("../src/common/testing/bench.ts").Goal | undefined} goal
 * @param {Readonly<Record<string, number>>} rows */
function compare(value, goal, rows) {
  if (goal === undefined) return "";
  if (typeof goal === "number") return `goal ${goal}`;
  const [times, row] = goal;
  return `${(value / (rows[row] ?? NaN)).toFixed(2)} times "${row}", goal ${times}`;
}
