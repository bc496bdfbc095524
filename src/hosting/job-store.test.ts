import { mkdir, readdir, readFile, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { background } from "../common/background.ts";
import { fieldsOf } from "../common/fields.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { type HeldJob, JobStore, type StoredJob } from "./job-store.ts";
import type { SlotGate } from "./run-in-slot.ts";

interface Drawing extends HeldJob {
  note?: string;
}

const full: SlotGate = {
  hasFreeSlot: () => false,
  tryAcquire: () => null,
  waitForSlot: () => new Promise(() => {}),
  cancelWaiter: () => true,
  drainSlots: () => {},
};

async function drawings() {
  const root = await temporaryFolder();
  const store = new JobStore<Drawing, StoredJob & { readonly stage?: string }>(
    {
      folder: "jobs",
      isId: (id) => /^job-\d+$/.test(id),
      entered: "running",
      interrupted: { status: "interrupted", stage: "cut off" },
      now: () => new Date().toISOString(),
      toStore: ({ id, status, stage, note, createdAt }) => ({ id, status, stage, note, createdAt }),
      parse: (document) => (fieldsOf(document).id ? (document as StoredJob) : undefined),
      texts: {
        missing: "no such job",
        stillRunning: "still running",
        isLink: "a link",
        linked: "behind a link",
        outside: "outside",
      },
    },
    { slotGate: full, onTaskChange: () => {}, serves: (owner) => owner === "ann" },
  );
  const job = (number: number): Drawing => ({
    id: `job-${number}`,
    owner: "ann",
    root,
    createdAt: `2027-01-0${number}`,
    _resumeStage: "drawing",
  });
  const stored = async (id: string) =>
    JSON.parse(await readFile(path.join(root, "jobs", id, "job.json"), "utf8")) as object;
  return { root, store, job, stored };
}

test("a job that needs no slot runs at once; one that waits is cut off by a stop", async () => {
  const { root, store, job, stored } = await drawings();
  const [first, second] = [job(1), job(2)];
  await store.awaitExecutionSlot(first);
  background("waiting", store.awaitExecutionSlot(second, "waiting"));
  expect([first.status, second.status, store.activeCount]).toEqual(["running", "queued", 1]);
  expect((await store.list(root)).map(({ id }) => id)).toEqual(["job-2", "job-1"]);

  await store.interrupt();
  expect(await stored("job-2")).toMatchObject({ status: "interrupted", stage: "cut off" });
  await expect(store.awaitExecutionSlot({ ...job(3), owner: "bob" })).rejects.toThrow("制作任务已取消");
  expect(store.isBusy).toBe(false);
});

test("the file ends as the last write has it, and a removed job never comes back", async () => {
  const { root, store, job, stored } = await drawings();
  const drawn = job(1);
  await store.awaitExecutionSlot(drawn);
  drawn.note = "first";
  const writes = [store.persistJob(drawn)];
  drawn.note = "last";
  writes.push(store.persistJob(drawn));
  drawn.note = "never written";
  await Promise.all(writes);
  expect(await stored("job-1")).toMatchObject({ note: "last" });

  await expect(store.remove(root, "ann", "job-1", true)).rejects.toThrow("still running");
  store.withdraw("job-1", "ann", () => ({ stage: "stopped" }));
  const removed = await store.remove(root, "ann", "job-1", false);
  expect(removed).toMatchObject({ job: drawn, existed: true });
  expect(JSON.parse(await readFile(path.join(removed.retainedDirectory, "job.json"), "utf8"))).toMatchObject({
    status: "cancelled",
    stage: "stopped",
  });
  await store.persistJob(drawn);
  expect(await readdir(path.join(root, "jobs"))).toEqual([]);
  expect(await store.remove(root, "ann", "job-1", true)).toEqual({ existed: false, retainedDirectory: "" });
});

test("nothing is removed through a link", async () => {
  const { root, store } = await drawings();
  const [elsewhere, linked, holder] = ["kept", "jobs/job-1", "jobs/job-2"].map((name) =>
    path.join(root, name),
  );
  await mkdir(elsewhere ?? "");
  await mkdir(holder ?? "", { recursive: true });
  await writeFile(path.join(elsewhere ?? "", "file"), "");
  await symlink(elsewhere ?? "", linked ?? "");
  await symlink(elsewhere ?? "", path.join(holder ?? "", "link"));
  await expect(store.remove(root, "ann", "job-1", true)).rejects.toThrow("a link");
  expect(await store.remove(root, "ann", "job-2", true)).toMatchObject({ existed: true });
  expect(await readdir(path.join(root, "jobs"))).toEqual(["job-1"]);
  expect(await readdir(elsewhere ?? "")).toEqual(["file"]);
});

test("a job that another computer has gone on with meanwhile is left to it", async () => {
  const { root, store, job, stored } = await drawings();
  const drawing = job(1);
  await store.awaitExecutionSlot(drawing);
  await store.written(drawing);
  const elsewhere = { ...(await stored("job-1")), computer: "other", status: "done" };
  await writeFile(path.join(root, "jobs/job-1/job.json"), JSON.stringify(elsewhere, null, 2));
  await store.save(drawing, { note: "drawn here" });
  await store.interrupt();
  expect(await stored("job-1")).toEqual(elsewhere);
  expect(store.isInFlight(drawing)).toBe(false);
});
