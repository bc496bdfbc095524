import assert from "node:assert/strict";
import { test } from "vitest";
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

test("a refresh that comes late doesn't replace a newer one", async () => {
  const { tasks, waiting, pushed } = fixture();
  const slow = tasks.refreshTaskTray();
  const fast = tasks.refreshTaskTray();
  waiting[1]!(2);
  assert.equal((await fast).running, 2);
  waiting[0]!(1);
  assert.equal((await slow).running, 2);
  assert.deepEqual(
    pushed.map(({ running }) => running),
    [2],
  );
});

test("tasks of one account never show for the next", async () => {
  const { tasks, waiting, pushed, client } = fixture();
  const late = tasks.refreshTaskTray();
  client.owner = undefined;
  assert.deepEqual(await tasks.refreshTaskTray(), { ...emptySnapshot(5), autoShutdown: { phase: "off" } });
  client.owner = "b";
  waiting[0]!(4);
  assert.equal((await late).running, 0);
  assert.equal(pushed.length, 1);
});
