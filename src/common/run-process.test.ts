import { readFileSync } from "node:fs";
import { once } from "node:events";
import { expect, test, vi } from "vitest";
import { endProcess, startProcess } from "./child-process.ts";
import { runProcess } from "./run-process.ts";

const node = (script: string) => [process.execPath, ["-e", script]] as const;
/** A process that has ended can stay listed until somebody asks how: that is not alive. */
const isAlive = (pid: number) => {
  try {
    process.kill(pid, 0);
    return process.platform !== "linux" || !/\) Z /.test(readFileSync(`/proc/${pid}/stat`, "utf8"));
  } catch {
    return false;
  }
};
/** Prints the process id of a child of its own that would run on for minutes. */
const PARENT = `const child = require("node:child_process").spawn(process.execPath, ["-e", "setTimeout(() => {}, 300000)"]);
  console.log(child.pid);`;

test("answers what a program says, and how it ended", async () => {
  const output: string[] = [];
  const echo = await runProcess(
    ...node(`process.stdin.pipe(process.stdout); console.error("图"); process.exitCode = 3`),
    { input: "in", onOutput: (text) => output.push(text) },
  );
  expect(echo).toEqual({ ended: "exited", code: 3, signal: null, stdout: "in", stderr: "图\n" });
  expect(output.sort().join("")).toBe("in图\n");

  expect((await runProcess("no-such-program", [])).ended).toBe("not started");
  // One that never reads its input must not bring us down.
  const deaf = await runProcess(...node("process.exit(0)"), { input: "x".repeat(5_000_000) });
  expect(deaf.ended).toBe("exited");
  expect((await runProcess(...node(`console.log("x".repeat(100000))`), { atMost: 1000 })).ended).toBe(
    "too much output",
  );
});

test("doesn't wait for what a program leaves running", async () => {
  const leaving = PARENT.replace(`300000)"]`, `300000)"], { stdio: "inherit" }`);
  const run = await runProcess(...node(`${leaving} process.exitCode = 2; child.unref();`));
  if (isAlive(Number(run.stdout))) process.kill(Number(run.stdout)); // Windows may have ended it with its parent
  expect(run).toMatchObject({ ended: "exited", code: 2 });
});

function cancelledOnceItSpeaks() {
  const cancel = new AbortController();
  return { signal: cancel.signal, onOutput: () => cancel.abort() };
}

function lateOnceItSpeaks() {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const onOutput = () => void vi.advanceTimersByTime(60_000).useRealTimers();
  return { timeoutMs: 60_000, onOutput };
}

for (const [name, options] of [
  ["timeout", lateOnceItSpeaks],
  ["cancelled", cancelledOnceItSpeaks],
] as const)
  test(`a run that is cut as ${name} takes its children along`, async () => {
    const result = await runProcess(...node(PARENT), options());
    expect(result.ended).toBe(name);
    expect(Number(result.stdout)).toBeGreaterThan(0);
    await expect.poll(() => isAlive(Number(result.stdout))).toBe(false);
  });

test("forces a process that ignores the request to end, and its children", async () => {
  const stubborn = startProcess(...node(`process.on("SIGTERM", () => {}); ${PARENT}`), {
    stdio: ["ignore", "pipe", "inherit"],
  });
  const grandchild = stubborn.stdout ? Number(String(await once(stubborn.stdout, "data"))) : 0;
  await endProcess(stubborn, 150);
  expect(stubborn.signalCode ?? stubborn.exitCode).not.toBeNull();
  await expect.poll(() => isAlive(grandchild)).toBe(false);
});
