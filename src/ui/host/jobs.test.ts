import { existsSync } from "node:fs";
import { mkdir, readdir, readFile, rename, rm, stat, utimes, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { deferred } from "../../common/deferred.ts";
import { eventually } from "../../common/testing/eventually.ts";
import type { SlotGate } from "../../hosting/run-in-slot.ts";
import type { TaskContext } from "../../tasks/contract.ts";
import {
  cancelSlotWaiter,
  drainSlotWaiters,
  hasFreeSlot,
  tryAcquireSlot,
  waitForExecutionSlot,
} from "../../tasks/tasks.ts";
import type { UiJobKind } from "../contract.ts";
import { type OpenUi, openUi } from "../testing/open-ui.ts";
import type { Run } from "./contract.ts";

/** The client's own slots, for a host that is the only one. */
function slots(): { readonly gate: SlotGate; ui: OpenUi | undefined } {
  const own = { ui: undefined as OpenUi | undefined, gate: undefined as unknown as SlotGate };
  const context = (): TaskContext => ({ owner: "one", uiHost: own.ui?.host });
  own.gate = {
    hasFreeSlot: () => hasFreeSlot(context()),
    tryAcquire: (id) => tryAcquireSlot(context(), "ui", id),
    waitForSlot: (id, onPosition) => waitForExecutionSlot(context(), "ui", id, onPosition),
    cancelWaiter: (id) => cancelSlotWaiter("one", "ui", id),
    drainSlots: () => drainSlotWaiters(context()),
  };
  return own;
}

const turnOf = (run: Run) => ({ run, account: run.account, cwd: run.folder, prompt: "画一张" });

/** A host whose jobs do what the test says. */
async function withJobs(body: (run: Run) => Promise<void>, kind: UiJobKind = "split_page") {
  const own = slots();
  const completed: string[] = [];
  const ui = await openUi({
    slotGate: own.gate,
    onGenerationCompleted: (_owner, { eventId }) => completed.push(eventId),
  });
  own.ui = ui;
  const { pipeline, jobList } = ui.host;
  Object.assign(pipeline, {
    _startEditorJob: ((account, editor) =>
      jobList.start(
        account,
        { kind, projectId: "ui-one", pageId: "p", stage: "开始", editor },
        { failure: "失败了", body },
      )) satisfies typeof pipeline._startEditorJob,
  });
  return {
    ...ui,
    completed,
    start: async (more = {}) =>
      (await ui.call("/api/ai/split-page", { project: { id: "ui-one" }, ...more })).body.job,
    job: async (id: string) => (await ui.call(`/api/jobs/${id}`)).body.job,
    stored: async (id: string) =>
      JSON.parse(await readFile(path.join(ui.root, "jobs", id, "job.json"), "utf8")),
  };
}

test("five of six jobs run, and the sixth takes the first free slot", async () => {
  const ends = new Map<string, () => void>();
  const { start, job, host, call, completed } = await withJobs(async (run) => {
    const end = deferred();
    ends.set(run.job.id, end.resolve);
    await end.promise;
    await host.jobList.done(run, { stage: "完成", result: { pageId: "p" }, counts: true });
  });
  const jobs: any[] = [];
  for (let count = 0; count < 6; count++) jobs.push(await start());
  expect(jobs.map(({ status }) => status)).toEqual([...Array(5).fill("running"), "queued"]);
  const sixth = jobs[5];
  expect(await job(sixth.id)).toMatchObject({
    stage: "并行任务已满（5/5），排队等待中（#1）…",
    queuePosition: 1,
    step: "prepare",
    totalSteps: 3,
  });
  expect([host.activeJobCount, await host.busy()]).toEqual([5, true]);
  expect((await call(`/api/jobs/${sixth.id}`, undefined, "DELETE")).body.error).toBe(
    "任务仍在排队或运行中，请先停止后再删除",
  );

  await eventually(() => ends.get(jobs[0].id) ?? expect.fail("not at work yet"));
  ends.get(jobs[0].id)?.();
  await eventually(async () =>
    expect(await job(sixth.id)).toMatchObject({ status: "running", stage: "开始" }),
  );
  expect(await job(jobs[0].id)).toMatchObject({ status: "done", step: "layout", stepNumber: 3, error: "" });
  await eventually(() => expect(completed).toEqual([jobs[0].id]));
  const logs = (await job(sixth.id)).logs.map(({ status, text }: any) => [status, text]);
  expect(logs).toEqual([
    ["queued", "并行任务已满（5/5），排队等待中（#1）…"],
    ["running", "开始"],
  ]);
});

test("a cancelled job ends quietly, and its old body writes nothing over the new one", async () => {
  const bodies: Run[] = [];
  const ends = [deferred(), deferred()];
  const { host, start, job, call, stored } = await withJobs(async (run) => {
    const end = ends[bodies.push(run) - 1];
    await end?.promise;
    await host.jobList.done(run, { stage: `完成 ${bodies.indexOf(run)}`, result: {} });
  });
  const { id } = await start();
  await eventually(() => expect(bodies).toHaveLength(1));
  expect((await call(`/api/jobs/${id}/cancel`, {})).body.job).toMatchObject({
    status: "cancelled",
    stage: "任务已手动停止",
    canContinue: true,
  });
  expect((await call(`/api/jobs/${id}/cancel`, {})).body.error).toBe("该任务当前不在排队或运行中");

  const account = host.account ?? expect.fail("the host runs");
  const resumed = (await host.jobList.loadJobRecord(account, id)) ?? expect.fail("the job is there");
  const { method, args } = host.jobList.resumeArgs(resumed) ?? expect.fail("it can go on");
  const again = host.pipeline._startEditorJob(account, { method, body: args, resumed });
  expect(again).toMatchObject({ id, status: "running", stage: "已从断点续跑：开始" });
  await eventually(() => expect(bodies).toHaveLength(2));
  ends[0]?.resolve();
  await new Promise(setImmediate);
  expect(await job(id)).toMatchObject({ status: "running" });
  ends[1]?.resolve();
  await eventually(async () =>
    expect(await stored(id)).toMatchObject({
      status: "done",
      stage: "完成 1",
      meta: { resumeArgs: { method, args: {} } },
    }),
  );
});

test("a job whose folder moves away makes no new one, and goes on where that is chosen", async () => {
  const end = deferred();
  const { host, root, start, stored } = await withJobs(async (run) => {
    await end.promise;
    await host.jobList.done(run, { stage: "完成", result: {} });
  });
  const { id } = await start();
  await eventually(() => stored(id));
  const [before, now] = [host.storage, `${host.storage}-moved`];
  await rename(before, now);
  end.resolve();
  await eventually(async () => expect(await host.busy()).toBe(false));
  await host.stop();
  host.storage = now;
  await host.start("one");
  const account = host.account ?? expect.fail("the host runs");
  const resumed = (await host.jobList.loadJobRecord(account, id)) ?? expect.fail("the job is there");
  host.pipeline._startEditorJob(account, { method: "startSplitPageJob", body: {}, resumed });
  const file = path.join(now, path.basename(root), "jobs", id, "job.json");
  await eventually(async () => expect(JSON.parse(await readFile(file, "utf8")).status).toBe("done"));
  await expect(stat(before)).rejects.toThrow("ENOENT");
});

test("a body that outlives a stop finishes its job, unless the job has gone on without it", async () => {
  const bodies: Run[] = [];
  const ends = [deferred(), deferred(), deferred()];
  const { host, start, job } = await withJobs(async (run) => {
    const number = bodies.push(run) - 1;
    await ends[number]?.promise;
    await host.jobList.done(run, { stage: `完成 ${number}`, result: {} });
  });
  const jobs = [await start(), await start()];
  await eventually(() => expect(bodies).toHaveLength(2));
  await host.stop();
  const [first] = bodies as [Run];
  await expect(host.agentTurns.runAiTurn(turnOf(first))).rejects.toThrow("制作任务已取消");
  await host.jobList.save(first, { stage: "正在拆件" });
  await host.start("one");
  expect(await job(jobs[0].id)).toMatchObject({ status: "interrupted", stage: "上次制作已中断" });

  const account = host.account ?? expect.fail("the host runs");
  const resumed = (await host.jobList.loadJobRecord(account, jobs[1].id)) ?? expect.fail("the job is there");
  host.pipeline._startEditorJob(account, { method: "startSplitPageJob", body: {}, resumed });
  await eventually(() => expect(bodies).toHaveLength(3));
  for (const end of ends) end.resolve();
  await eventually(async () =>
    expect(await job(jobs[0].id)).toMatchObject({ status: "done", stage: "完成 0" }),
  );
  await eventually(async () =>
    expect(await job(jobs[1].id)).toMatchObject({ status: "done", stage: "完成 2" }),
  );
});

test("a job that another computer has gone on with meanwhile is worked on no further here", async () => {
  const awake = deferred();
  const steps: string[] = [];
  const { host, root, start, job, stored } = await withJobs(async (run) => {
    await awake.promise;
    for (const stage of ["拆件", "保存"]) {
      steps.push(stage);
      await host.jobList.save(run, { stage });
    }
    steps.push("工程写入");
  });
  const { id } = await start();
  await eventually(async () => expect(await stored(id)).toMatchObject({ status: "running" }));
  const elsewhere = { ...(await stored(id)), computer: "other", status: "done", stage: "完成" };
  await writeFile(path.join(root, "jobs", id, "job.json"), JSON.stringify(elsewhere, null, 2));
  awake.resolve();
  await eventually(() => expect(host.jobList.isBusy).toBe(false));
  expect(await job(id)).toMatchObject({ status: "done", stage: "完成" });
  expect(steps).toEqual(["拆件", "保存"]);
});

test("an agent's turn shows on its job, and ends as the user, the agent or the clock wants", async () => {
  const ended = new Map<string, unknown>();
  const { agent, host, start, job, stored, call } = await withJobs(async (run) => {
    const wish = { ...turnOf(run), imagePaths: ["/missing.png"], timeoutMs: 1 };
    ended.set(run.job.id, await host.agentTurns.runAiTurn(wish));
    throw new Error("");
  });
  const first = await start();
  const turn = await agent.turn();
  expect(turn).toMatchObject({ cwd: path.join(host.userRoot("one"), "jobs", first.id), images: [] });
  const say = (delta: string) =>
    agent.tell({ method: "item/agentMessage/delta", params: { threadId: turn.threadId, delta } });
  for (let count = 0; count < 1000; count++) say(`第 ${count}\n行 `);
  expect((await job(first.id)).stage).toMatch(/^.{130,140}$/);
  expect((await job(first.id)).liveOutput.length).toBeGreaterThan(1400);
  agent.tell({
    method: "error",
    params: { threadId: turn.threadId, willRetry: true, error: { message: "忙" } },
  });
  expect((await job(first.id)).stage).toBe("模型服务响应异常，正在自动重试：忙");
  agent.say(turn.threadId, "好了");
  agent.end(turn.threadId);
  await eventually(async () =>
    expect(await job(first.id)).toMatchObject({ status: "failed", error: "失败了" }),
  );
  expect(ended.get(first.id)).toMatchObject({ finalText: "好了" });

  const second = await start();
  const { threadId } = await agent.turn(2);
  await call(`/api/jobs/${second.id}/cancel`, {});
  expect(agent.of("turn/interrupt")).toEqual([{ threadId, turnId: `turn-of-${threadId}` }]);
  expect(await job(second.id)).toMatchObject({ status: "cancelled", error: "" });

  const third = await start();
  await agent.turn(3);
  await eventually(async () =>
    expect((await job(third.id)).error).toBe("AI 制作超时（超过 1 分钟），已自动中止本次请求，请重试"),
  );
  const fourth = await start();
  await agent.turn(4);
  await host.stop();
  expect(await stored(fourth.id)).toMatchObject({
    status: "interrupted",
    stage: "上次制作已中断",
    error: null,
  });
  expect([host.activeJobCount, host.jobs.size, await host.busy()]).toEqual([0, 0, false]);
});

test("a job whose record can't be written stays with its reason, and is written once there is room", async () => {
  const { start, job, host, root, stored, call } = await withJobs(async (run) => {
    const record = path.join(run.folder, "job.json");
    await eventually(async () => {
      await rm(record, { force: true }); // an earlier write may still bring it back
      await mkdir(path.join(record, "taken"), { recursive: true });
    });
    throw new Error("ENOSPC: no space left on device, write");
  });
  const { id } = await start();
  const reason = { status: "failed", error: "磁盘空间不足，请清理后重试", canContinue: true };
  await eventually(async () => expect(await job(id)).toMatchObject(reason));
  await eventually(() => expect(host.jobList.activeCount).toBe(0));
  expect((await call("/api/jobs")).body.jobs).toMatchObject([{ id, ...reason }]);
  await rm(path.join(root, "jobs", id, "job.json"), { recursive: true });
  await host.stop();
  expect(await stored(id)).toMatchObject({ status: "failed", error: reason.error });
});

test("what a killed client left reads as interrupted, and can go on", async () => {
  const { call, root, host, job } = await withJobs(async () => {});
  const folder = (id: string) => path.join(root, "jobs", id);
  const leave = async (id: string, record: object) => {
    await mkdir(folder(id), { recursive: true });
    await writeFile(path.join(folder(id), "job.json"), JSON.stringify({ id, ...record }));
  };
  const plan = () => [
    { id: "bag", status: "running", conceptImageUrl: "/a" },
    { id: "shop", status: "queued" },
  ];
  const meta = { subpagePlan: plan(), regenQueue: ["shop"] };
  const project = { pages: [] };
  await leave("uijob-001", { kind: "concept", status: "running", stage: "绘制中", createdAt: "1", meta });
  await leave("uijob-002", {
    kind: "concept",
    status: "failed",
    createdAt: "2",
    result: { project, subpages: plan() },
  });
  await leave("uijob-003", {
    kind: "icon",
    status: "interrupted",
    createdAt: "3",
    widgetId: "w",
    meta: { iconPrompt: "剑" },
  });
  for (let count = 10; count < 80; count++) await leave(`uijob-${count}`, { status: "done", createdAt: "0" });
  await mkdir(folder("uijob-empty"));
  await mkdir(folder("_opt_working"));
  await mkdir(folder("cut-12345678"));

  const { jobs } = (await call("/api/jobs")).body;
  expect(jobs).toHaveLength(60);
  expect(jobs.slice(0, 3).map(({ id }: any) => id)).toEqual(["uijob-003", "uijob-002", "uijob-001"]);
  expect(jobs[2]).toMatchObject({ status: "interrupted", stage: "上次制作已中断", canContinue: true });
  expect(jobs[1].result).toEqual({
    subpages: [
      { id: "bag", status: "ready", conceptImageUrl: "/a", queuePosition: 0 },
      { id: "shop", status: "pending", queuePosition: 0 },
    ],
  });
  expect((await job("uijob-002")).result.project).toEqual(project);
  await eventually(() => expect(existsSync(folder("uijob-empty"))).toBe(false));
  expect(existsSync(folder("_opt_working")) && existsSync(folder("cut-12345678"))).toBe(true);

  const account = host.account ?? expect.fail("the host runs");
  const loaded = await host.jobList.loadJobRecord(account, "uijob-001");
  expect(loaded).toMatchObject({ status: "interrupted", stage: "上次制作已中断（停留在：绘制中）", meta });
  const icon = await host.jobList.loadJobRecord(account, "uijob-003");
  expect(icon && host.jobList.resumeArgs(icon)).toEqual({
    method: "startRegenIconJob",
    args: { pageId: "", widgetId: "w", widgetName: "", iconPrompt: "剑", styleHint: "" },
  });
  expect((await call("/api/jobs/none-there")).body.error).toBe("任务不存在");
  const deleted = await call("/api/jobs/uijob-002?deleteFiles=0", undefined, "DELETE");
  expect(await readdir(deleted.body.retainedDirectory)).toEqual(["job.json"]);

  await host.stop();
  await utimes(folder("cut-12345678"), 0, 0); // nobody works in it any more
  await host.start("one");
  expect([existsSync(folder("_opt_working")), existsSync(folder("cut-12345678"))]).toEqual([true, false]);
});

test("references of some megabytes are written once, and come back with the job", async () => {
  const { start, host, root, job } = await withJobs(async (run) => {
    for (const stage of ["一", "二"]) await host.jobList.save(run, { stage });
    await host.jobList.done(run, { stage: "完成", result: {} });
  });
  const referenceDataUrls = ["data:image/png;base64,".padEnd(3_000_000, "A"), "short"];
  const { id } = await start({ referenceDataUrls });
  await eventually(async () => expect((await job(id)).status).toBe("done"));
  const folder = path.join(root, "jobs", id);
  expect((await stat(path.join(folder, "job.json"))).size).toBeLessThan(10_000);
  expect(await readdir(path.join(folder, "texts"))).toHaveLength(1);

  await host.stop();
  await host.start("one");
  const account = host.account ?? expect.fail("the host runs");
  const record = (await host.jobList.loadJobRecord(account, id)) ?? expect.fail("the job is there");
  expect(host.jobList.resumeArgs(record)?.args).toEqual({ referenceDataUrls });
});
