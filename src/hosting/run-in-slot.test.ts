import { expect, test } from "vitest";
import { enterSlot, runInSlot, type SlotGate } from "./run-in-slot.ts";

/** A gate that grants when told to, and a job that writes down everything that happens to it. */
function scene(free: boolean) {
  const log: string[] = [];
  const release = () => void log.push("release");
  let grant: (release: () => void) => void = () => {};
  let cancel: (error: Error) => void = () => {};
  const granted = new Promise<() => void>((resolve, reject) => {
    grant = resolve;
    cancel = reject;
  });
  const slotGate: SlotGate = {
    hasFreeSlot: () => free,
    tryAcquire: () => (free ? release : null),
    waitForSlot: (_id, position) => (position?.(2), granted),
    cancelWaiter: () => true,
    drainSlots: () => void log.push("drain"),
  };
  const job = {
    id: "job",
    waiting: (position?: number) => void log.push(`waiting ${position ?? ""}`.trim()),
    check: () => void log.push("check"),
    enter: () => void log.push("enter"),
    run: async () => void log.push("run"),
    leave: () => void log.push("leave"),
  };
  return { log, job, slotGate, grant: () => grant(release), cancel };
}

test("a job is counted before its place is given back, at once or after a wait", async () => {
  const free = scene(true);
  const done = runInSlot(free, free.job);
  expect(free.log).toEqual(["enter", "release"]);
  await done;
  expect(free.log.slice(2)).toEqual(["run", "leave", "drain"]);

  const full = scene(false);
  const later = runInSlot(full, full.job);
  expect(full.log).toEqual(["waiting", "waiting 2"]);
  full.grant();
  await later;
  expect(full.log.slice(2)).toEqual(["check", "enter", "release", "run", "leave", "drain"]);
});

test("a job that fails still gives its place to the next", async () => {
  const free = scene(true);
  await expect(
    runInSlot(free, { ...free.job, run: () => Promise.reject(new Error("坏了")) }),
  ).rejects.toThrow("坏了");
  expect(free.log.slice(-2)).toEqual(["leave", "drain"]);
});

test("a job stopped while it waited is never counted and keeps no place", async () => {
  const stopped = scene(false);
  const check = () => {
    throw new Error("制作任务已取消");
  };
  const call = enterSlot(stopped, { ...stopped.job, check });
  stopped.grant();
  await expect(call).rejects.toThrow("制作任务已取消");
  expect(stopped.log).toEqual(["waiting", "waiting 2", "release"]);

  const cancelled = scene(false);
  const wait = enterSlot(cancelled, cancelled.job);
  cancelled.cancel(new Error("制作任务已取消"));
  await expect(wait).rejects.toThrow("制作任务已取消");
  expect(cancelled.log).toEqual(["waiting", "waiting 2"]);
});

test("without a gate the job starts or is refused", async () => {
  const { job, log } = scene(true);
  const canStartTask = () => {
    throw new Error("上限");
  };
  await expect(enterSlot({ canStartTask }, job)).rejects.toThrow("上限");
  expect(log).toEqual([]);
  await enterSlot({}, job);
  expect(log).toEqual(["enter"]);
});
