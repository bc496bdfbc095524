import { afterEach, beforeEach, expect, test, vi } from "vitest";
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
  expect(seen.published).toEqual(["waiting_task", "armed", "settling"]);
  await vi.advanceTimersByTimeAsync(6000);
  expect(shutdown.state.phase).toBe("settling");
  await vi.advanceTimersByTimeAsync(20);
  expect(shutdown.state.message).toBe("所有任务已完成，将在 60 秒后自动关机");
  expect(seen.countdowns).toBe(1);
  await vi.advanceTimersByTimeAsync(59_000);
  expect(shutdown.state.remainingSeconds).toBe(1);
  expect(seen.powerOffs).toBe(0);
  await vi.advanceTimersByTimeAsync(1000);
  expect(seen.published.slice(3, 5)).toEqual(["countdown 60", "countdown 59"]);
  expect(seen.published.slice(-2)).toEqual(["countdown 1", "shutting_down"]);
  expect(seen.published.length).toBe(3 + 60 + 1);
  expect(seen.powerOffs).toBe(1);
  shutdown.observe(WORK);
  await shutdown.triggerShutdownNow();
  expect(seen.powerOffs).toBe(1);
});

test("work that comes back stops the quiet time and the countdown", async () => {
  const { shutdown, seen } = controller();
  await shutdown.setEnabled(true, WORK);
  shutdown.observe(NONE);
  seen.work = WORK; // found only by the fresh check
  await vi.advanceTimersByTimeAsync(6020);
  expect(shutdown.state.phase).toBe("armed");
  seen.work = new Error("host gone");
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(6020);
  expect(shutdown.state.phase).toBe("settling");
  seen.work = NONE;
  shutdown.observe(NONE); // a later observation tries again
  await vi.advanceTimersByTimeAsync(30_000);
  expect(shutdown.state.remainingSeconds).toBe(30);
  shutdown.observe(WORK);
  expect([shutdown.state.phase, shutdown.state.remainingSeconds]).toEqual(["armed", 0]);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(seen.powerOffs).toBe(0);
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(6020);
  expect(shutdown.state.remainingSeconds).toBe(60);
});

test("a computer that slept through the countdown is not powered off as soon as it wakes", async () => {
  const { shutdown, seen } = controller();
  await shutdown.setEnabled(true, WORK);
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(16_020);
  expect(shutdown.state.remainingSeconds).toBe(50);
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  await vi.advanceTimersByTimeAsync(1000);
  expect([shutdown.state.remainingSeconds, seen.countdowns, seen.powerOffs]).toEqual([60, 2, 0]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(seen.powerOffs).toBe(1);
});

test("a switch makes everything that waited before it void", async () => {
  const { shutdown, seen } = controller();
  const switched = shutdown.setEnabled(true); // still asks for work when it is switched off again
  await shutdown.cancel();
  expect((await switched).phase).toBe("off");
  await shutdown.setEnabled(true, WORK);
  shutdown.observe(NONE);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(shutdown.state.phase).toBe("countdown");
  seen.published.length = 0;
  shutdown.destroy();
  await vi.advanceTimersByTimeAsync(120_000);
  expect([seen.published, seen.powerOffs]).toEqual([[], 0]);
  await shutdown.triggerShutdownNow();
  expect(seen.powerOffs).toBe(1);
});
