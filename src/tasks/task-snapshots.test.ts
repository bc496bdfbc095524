import { setTimeout as wait } from "node:timers/promises";
import { expect, test } from "vitest";
import type { TaskReport, TaskSnapshot } from "./contract.ts";
import { emptySnapshot, TaskSnapshots } from "./task-snapshots.ts";

function fixture() {
  const waiting: ((running: number) => void)[] = [];
  const pushed: TaskReport[] = [];
  const client = { owner: "a" as string | undefined };
  const tasks = new TaskSnapshots({
    limit: 5,
    owner: () => client.owner,
    collect: () =>
      new Promise<TaskSnapshot>((resolve) =>
        waiting.push((running) => resolve({ ...emptySnapshot(5), running })),
      ),
    busy: async () => false,
    shutdown: { state: { phase: "off" } as never, observe: () => ({}) as never },
    push: (report) => pushed.push(report),
  });
  return { tasks, waiting, pushed, client };
}

test("one refresh runs at a time, and one more for all that changed meanwhile", async () => {
  const { tasks, waiting, pushed } = fixture();
  const first = [tasks.refreshTaskTray(), tasks.refreshTaskTray()];
  await Promise.resolve();
  const second = Array.from({ length: 500 }, () => tasks.refreshTaskTray());
  await wait(0);
  expect(waiting.length).toBe(1);
  waiting[0]!(1);
  for (const report of await Promise.all(first)) expect(report.running).toBe(1);
  await wait(0);
  expect(waiting.length).toBe(2);
  tasks.take({ ...emptySnapshot(5), running: 3 }); // read later than what the second still waits for
  waiting[1]!(2);
  for (const report of await Promise.all(second)) expect(report.running).toBe(3);
  expect(pushed.map(({ running }) => running)).toEqual([1, 3]);
});

test("tasks of one account never show for the next", async () => {
  const { tasks, waiting, pushed, client } = fixture();
  const late = tasks.refreshTaskTray();
  await wait(0);
  client.owner = undefined;
  expect(await tasks.refreshTaskTray()).toEqual({ ...emptySnapshot(5), autoShutdown: { phase: "off" } });
  client.owner = "b";
  waiting[0]!(4);
  expect((await late).running).toBe(0);
  expect(pushed.length).toBe(1);
});
