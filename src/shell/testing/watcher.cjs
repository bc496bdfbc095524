// Loaded into every process of a test, it notes which clients start and end. The first install worker's time runs HURRY times
// as fast, and other programs hold all files of the client but the HELD_AFTER first that it replaces. Every worker's disk is
// full from its FULL_AT-th copy on, and it ends at the KILL_AT-th of its file calls, in which a copy is half done by then.
const children = require("node:child_process");
const { appendFileSync, readFileSync, writeFileSync } = require("node:fs");
const calls = require("node:fs/promises");
const { syncBuiltinESMExports } = require("node:module");
const timers = require("node:timers/promises");

const { FULL_AT, HELD_AFTER, HURRY = 1, KILL_AT, SMALL_CLIENT } = process.env;
const say = (text) => appendFileSync(JSON.parse(SMALL_CLIENT).log, `${text}\n`);
const { spawn } = children;
children.spawn = (program, ...given) => {
  if (program.endsWith("Tovik Workshop.exe")) say("(starts another)");
  return spawn(program, ...given);
};
process.on("exit", () => say("(ends)"));
if (process.argv.some((argument) => argument.endsWith("install-worker.mjs"))) {
  delete process.env.HURRY;
  delete process.env.HELD_AFTER;
  const now = performance.now.bind(performance);
  performance.now = () => now() * HURRY;
  const { setTimeout } = timers;
  timers.setTimeout = (ms, ...given) => setTimeout(ms / HURRY, ...given);
  const { copyFile, rename } = calls;
  let free = Number(HELD_AFTER ?? Infinity);
  calls.rename = async (from, to) => {
    if (from.endsWith(".tovik-next") && !from.includes("online-updates") && free-- <= 0)
      throw Object.assign(new Error("EBUSY: resource busy or locked"), { code: "EBUSY" });
    return rename(from, to);
  };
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
