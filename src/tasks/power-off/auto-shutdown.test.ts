import assert from "node:assert/strict";
import { afterEach, beforeEach, test, vi } from "vitest";
import { AutoShutdownController, type WorkObservation } from "./auto-shutdown.ts";

const WORK = { running: 1, queued: 0, busy: false };
const NONE = { running: 0, queued: 0, busy: false };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A controller with what it published and what it did. */
function controller() {
  const seen = {
    published: [] as string[],
    countdowns: 0,
    powerOffs: 0,
    work: NONE as WorkObservation | Error,
  };
  const shutdown = new AutoShutdownController({
    checkWork: async () => {
      if (seen.work instanceof Error) throw seen.work;
      return seen.work;
    },
    onStateChange: ({ phase, remainingSeconds }) =>
      seen.published.push(phase === "countdown" ? `${phase} ${remainingSeconds}` : phase),
    onCountdownStart() {
      seen.countdowns++;
    },
    async onExecuteShutdown() {
      seen.powerOffs++;
    },
  });
  return { shutdown, seen };
}

test("waits for work, lets it end, makes sure, counts down and powers off", async () => {
  const { shutdown, seen } = controller();
  await shutdown.setEnabled(true);
  shutdown.observe(NONE);
  shutdown.observe(WORK);
  shutdown.observe(WORK);
  shutdown.observe(NONE);
  assert.deepEqual(seen.published, ["waiting_task", "armed", "settling"]);
  await vi.advanceTimersByTimeAsync(6000);
  assert.equal(shutdown.state.phase, "settling");
  await vi.advanceTimersByTimeAsync(20);
  assert.equal(shutdown.state.message, "所有任务已完成，将在 60 秒后自动关机");
  assert.equal(seen.countdowns, 1);
  await vi.advanceTimersByTimeAsync(59_000);
  assert.equal(shutdown.state.remainingSeconds, 1);
  assert.equal(seen.powerOffs, 0);
  await vi.advanceTimersByTimeAsync(1000);
  assert.deepEqual(seen.published.slice(3, 5), ["countdown 60", "countdown 59"]);
  assert.deepEqual(seen.published.slice(-2), ["countdown 1", "shutting_down"]);
  assert.equal(seen.published.length, 3 + 60 + 1);
  assert.equal(seen.powerOffs, 1);
  shutdown.observe(WORK);
  await shutdown.triggerShutdownNow();
  assert.equal(seen.powerOffs, 1);
});

test("work that comes back stops the quiet time and the countdown", async () => {
  const { shutdown, seen } = controller();
  await shutdown.setEnabled(true, WORK);
  shutdown.observe(NONE);
  seen.work = WORK; // found only by the fresh check
  await vi.advanceTimersByTimeAsync(6020);
  assert.equal(shutdown.state.phase, "armed");
  seen.work = new Error("host gone");
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(6020);
  assert.equal(shutdown.state.phase, "settling");
  seen.work = NONE;
  shutdown.observe(NONE); // a later observation tries again
  await vi.advanceTimersByTimeAsync(30_000);
  assert.equal(shutdown.state.remainingSeconds, 30);
  shutdown.observe(WORK);
  assert.deepEqual([shutdown.state.phase, shutdown.state.remainingSeconds], ["armed", 0]);
  await vi.advanceTimersByTimeAsync(120_000);
  assert.equal(seen.powerOffs, 0);
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(6020);
  assert.equal(shutdown.state.remainingSeconds, 60);
});

test("a computer that slept through the countdown is not powered off as soon as it wakes", async () => {
  const { shutdown, seen } = controller();
  await shutdown.setEnabled(true, WORK);
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(16_020);
  assert.equal(shutdown.state.remainingSeconds, 50);
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  await vi.advanceTimersByTimeAsync(1000);
  assert.deepEqual([shutdown.state.remainingSeconds, seen.countdowns, seen.powerOffs], [60, 2, 0]);
  await vi.advanceTimersByTimeAsync(60_000);
  assert.equal(seen.powerOffs, 1);
});

test("a switch makes everything that waited before it void", async () => {
  const { shutdown, seen } = controller();
  const switched = shutdown.setEnabled(true); // still asks for work when it is switched off again
  await shutdown.cancel();
  assert.equal((await switched).phase, "off");
  await shutdown.setEnabled(true, WORK);
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(10_000);
  assert.equal(shutdown.state.phase, "countdown");
  seen.published.length = 0;
  shutdown.destroy();
  await vi.advanceTimersByTimeAsync(120_000);
  assert.deepEqual([seen.published, seen.powerOffs], [[], 0]);
  await shutdown.triggerShutdownNow();
  assert.equal(seen.powerOffs, 1);
});
