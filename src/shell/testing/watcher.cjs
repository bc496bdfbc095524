// Loaded into every process of a test, it notes which clients start and end. The install worker's clock runs HURRY times
// as fast, its disk is full from its FULL_AT-th copy on, and it ends at the KILL_AT-th of its file calls, in which a copy is
// half done by then.
const children = require("node:child_process");
const { appendFileSync, readFileSync, writeFileSync } = require("node:fs");
const calls = require("node:fs/promises");
const { syncBuiltinESMExports } = require("node:module");

const { FULL_AT, HURRY, KILL_AT, SMALL_CLIENT } = process.env;
const say = (text) => appendFileSync(JSON.parse(SMALL_CLIENT).log, `${text}\n`);
const { spawn } = children;
children.spawn = (program, ...given) => {
  if (program.endsWith("Tovik Workshop.exe")) say("(starts another)");
  return spawn(program, ...given);
};
process.on("exit", () => say("(ends)"));
if (process.argv.some((argument) => argument.endsWith("install-worker.mjs"))) {
  const now = performance.now.bind(performance);
  performance.now = () => now() * Number(HURRY ?? 1);
  const { copyFile } = calls;
  let room = Number(FULL_AT ?? Infinity);
  calls.copyFile = async (...given) => {
    if (room-- <= 0) throw Object.assign(new Error("ENOSPC: no space left"), { code: "ENOSPC" });
    return copyFile(...given);
  };
  let left = Number(KILL_AT ?? Infinity);
  for (const name of ["mkdir", "open", "copyFile", "rename", "rm"]) {
    const call = calls[name];
    calls[name] = (...given) => {
      if (left-- !== 0) return call(...given);
      if (name === "copyFile") writeFileSync(given[1], readFileSync(given[0]).subarray(1));
      say(`(ends) worker ${process.pid} killed at ${name} ${given[0]}`);
      process.kill(process.pid, "SIGKILL");
    };
  }
}
syncBuiltinESMExports();
