/*
 * Runs cloud generation through the opened audio host, from the order over polling and download to
 * the saved sound or piece. The fake cloud replaces only the service behind it; a test moves a job
 * along by assigning a new `cloud.task`, which the next poll reads. Because polling runs in the
 * background, the tests wait with `eventually` or `until` before they check a state or take the
 * next step.
 */
import path from "node:path";
import { readdir } from "node:fs/promises";
import { beforeEach, expect, test, vi } from "vitest";
import { deferred } from "../../common/deferred.ts";
import { eventually } from "../../common/testing/eventually.ts";
import { openAudio } from "../testing/open-audio.ts";

// A short pause between polls keeps the waiting tests quick.
beforeEach(() => vi.stubEnv("TOVIK_HQ_POLL_MS", "5"));

/** A cloud whose tasks stand as the test has set them. */
function fakeCloud() {
  const orders: any[] = [];
  const cloud = {
    orders,
    task: { status: "processing", progress: 40 } as Record<string, unknown>,
    generate: Promise.resolve(),
    types: ["audio/mpeg", undefined] as (string | undefined)[],
    // It reads `this`, so it has to be called on the cloud object; handed over as a bare function
    // it would lose its tasks and types.
    async call(method: string, payload?: any): Promise<unknown> {
      if (method === "hqStatus") return { available: true };
      if (method === "hqTask") return { task: this.task };
      if (method === "hqDownload") {
        // The last digit of the address picks the type: "/d/1" is sent as audio/mpeg, while "/d/2"
        // comes as a bare Buffer and is saved as .wav. The 300 bytes lie above the 256 below which
        // a download counts as empty.
        const contentType = this.types[Number(payload.downloadUrl.at(-1)) - 1];
        const buffer = Buffer.alloc(300);
        return contentType ? { buffer, contentType } : buffer;
      }
      if (method !== "hqGenerate") throw new Error("unsupported");
      // The order is recorded before the wait, so a test can see that it arrived while its answer
      // is still held back.
      orders.push(payload);
      await this.generate;
      return { tasks: payload.items.map(({ name }: any, at: number) => ({ id: `task-${at}`, title: name })) };
    },
  };
  return cloud;
}

const finished = {
  status: "completed",
  apimart_task_id: "v-1",
  tracks: [1, 2].map((index) => ({ index, download_url: `/d/${index}` })),
};

async function withCloud() {
  const cloud = fakeCloud();
  const audio = await openAudio({ cloud: (method, payload) => cloud.call(method, payload) });
  const until = (id: string, status: string) =>
    eventually(async () => {
      const job = (await audio.call(`/api/ai/jobs/${id}`)).body;
      expect(job.status).toBe(status);
      return job;
    });
  return { cloud, until, ...audio };
}

test("a cloud sound is polled, fetched and saved; its other version can follow", async () => {
  const { cloud, call, until, root } = await withCloud();
  const plannedItems = [{ name: "风", prompt: "wind", type: "LOOP", tags: ["自然"], category: "water" }];
  const { jobs } = (await call("/api/hq/generate", { plannedItems })).body;
  // The order carries the type in lower case and leaves out the tags, which are not part of what
  // the service is sent.
  expect(cloud.orders[0].items).toEqual([{ name: "风", prompt: "wind", type: "loop", category: "water" }]);
  expect(jobs[0]).toMatchObject({ provider: "apimart", step: "design", stage: "已提交云端，等待生成…" });
  await eventually(async () =>
    expect((await call(`/api/ai/jobs/${jobs[0].id}`)).body.stage).toBe("云端高品质生成中（40%）…"),
  );
  cloud.task = finished;
  const job = await until(jobs[0].id, "completed");
  // Both versions are downloaded, but only the first is imported by itself; the second waits for
  // import-track.
  expect(job.candidateTracks.map(({ importedId }: any) => importedId !== "")).toEqual([true, false]);
  expect((await readdir(path.join(root, "ai-jobs", job.id, "downloads"))).sort()).toEqual([
    "track-1.mp3",
    "track-2.wav",
  ]);
  const { sounds, samples } = (await call("/api/bootstrap")).body;
  const sound = sounds.find(({ id }: any) => id === job.resultSoundId);
  expect(sound).toMatchObject({ name: "风", category: "water", source: "apimart-suno" });
  expect(sound.tags).toContain("循环");
  // The studio renders it anew: a fade would be heard each time that it comes round.
  expect(sound.recipe.layers[0]).toMatchObject({ sampleId: samples[0].id, fadeInMs: 0, fadeOutMs: 0 });

  const second = await call(`/api/hq/jobs/${job.id}/import-track`, { trackIndex: 2 });
  expect(second.body.imported.name).toBe("风 · 候选2");
  expect(second.body.job.candidateTracks[1].importedId).toBe(second.body.imported.id);
  expect((await call(`/api/hq/jobs/${job.id}/track/2`)).status).toBe(200);
  expect((await call(`/api/hq/jobs/${job.id}/track/3`)).status).toBe(404);
});

test("a cloud job goes on with its task after a cancel and after a restart, but not when that failed", async () => {
  const { cloud, call, until, host } = await withCloud();
  const { jobs } = (await call("/api/hq/generate", { kind: "music", naturalPrompt: "城" })).body;
  const [{ id }] = jobs;
  // The job must have stored the maker's number before it is cancelled, since the test is about
  // going on with a known task.
  cloud.task = { status: "processing", apimart_task_id: "v-1" };
  await eventually(async () => expect((await call(`/api/ai/jobs/${id}`)).body.apimartTaskId).toBe("v-1"));
  const cancelled = (await call(`/api/ai/jobs/${id}/cancel`, {})).body;
  expect(cancelled.stage).toBe("已停止本地轮询（远端任务编号已保留，可随时续查）");

  await call(`/api/ai/jobs/${id}/retry`, {});
  await until(id, "running");
  await host.stop();
  await host.start("one");
  expect((await call(`/api/ai/jobs/${id}`)).body.status).toBe("interrupted");
  cloud.task = finished;
  await call(`/api/ai/jobs/${id}/retry`, {});
  const done = await until(id, "completed");
  // Two retries have followed the one order: a retry polls the task that the job already has and
  // does not order again.
  expect(cloud.orders).toHaveLength(1);
  const pieces = (await call("/api/bgm")).body.bgm;
  expect(pieces.find(({ id }: any) => id === done.resultBgmId)).toMatchObject({ key: "G大调" });

  // Even a completed job can be retried and then takes over the failure of its task. After that a
  // further retry is refused, as the task itself has ended.
  cloud.task = { status: "failed", error: "没有灵感" };
  await call(`/api/ai/jobs/${id}/retry`, {});
  expect(await until(id, "failed")).toMatchObject({ error: "没有灵感", stage: "未完成" });
  expect((await call(`/api/ai/jobs/${id}/retry`, {})).body.error).toBe(
    "云端生成已失败，请在新增窗口重新生成",
  );
});

test("a stop during the submission leaves a job that can be gone on with", async () => {
  const { cloud, host, root } = await withCloud();
  // The answer is held back so that the stop falls between the sending of the order and its reply.
  // The reply still has to be recorded: the job ends as interrupted but has its task number, and
  // no polling is left running.
  const answer = deferred();
  cloud.generate = answer.promise;
  const asked = host.cloud.startHqGenerate(root, "one", { naturalPrompt: "剑" });
  await eventually(() => expect(cloud.orders).toHaveLength(1));
  await host.stop();
  answer.resolve();
  const { jobs } = await asked;
  expect(jobs).toMatchObject([{ status: "interrupted", serverTaskId: "task-0" }]);
  expect(host.activeAiCount).toBe(0);
});

test("without a cloud there is a reason, and no job", async () => {
  const { call } = await openAudio();
  const status = (await call("/api/hq/status")).body;
  expect(status).toMatchObject({ available: false, unavailable_reason: "当前环境未连接到Tovik服务器" });
  expect((await call("/api/hq/generate", { naturalPrompt: "剑" })).body.error).toBe(
    "当前未连接到Tovik服务器，无法使用高品质生成",
  );
  // Planning complains about the empty request, not about the absent cloud.
  expect((await call("/api/hq/plan", {})).body.error).toMatch(/^请用自然语言输入/);
});
