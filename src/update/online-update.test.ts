import { renameSync, symlinkSync } from "node:fs";
import { access, appendFile, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { pack } from "../../services/release/client-tree.ts";
import { SigningKey } from "../../services/release/signing-key.ts";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE } from "../common/client-files.ts";
import { sha256 } from "../common/sha256.ts";
import type { SignedEnvelope } from "../common/signed-envelope.ts";
import type { DeltaFeed } from "./delta-release.ts";
import { openMachine } from "./testing/machine.ts";

const GIB = 1024 ** 3;

const stagesIn = async (root: string) => (await readdir(root)).filter((name) => name.startsWith("stage-"));

test("finds the newest release, fetches it step by step, and offers it again after a restart", async () => {
  const { open, root, installed, server } = await openMachine();
  const { updater, states } = open();
  await expect(updater.download()).rejects.toThrow("请先检查更新");
  expect(await updater.check()).toMatchObject({
    phase: "available",
    message: expect.stringMatching(/^发现增量更新 1\.0\.2（2 段，\d+\.\d KB）$/),
    latestVersion: "1.0.2",
    latestRevision: 3,
    notes: "修正",
    incremental: true,
  });
  const downloading = updater.download();
  await expect(updater.check()).rejects.toThrow("更新操作正在进行");
  await expect(updater.install(async () => {})).rejects.toThrow("请等待更新下载完成");
  expect(await downloading).toMatchObject({ phase: "ready", progress: 100, errorCode: null });
  expect(new Set(states.map(({ stepIndex, stepTotal }) => `${stepIndex}/${stepTotal}`))).toContain("2/2");
  const progress = states.filter(({ phase }) => phase === "downloading").map((state) => state.progress);
  expect(progress).toEqual(progress.toSorted((a, b) => a - b));
  const [stage = ""] = await stagesIn(root);
  expect((await readdir(path.join(root, stage))).sort()).toEqual(["app", "manifest.json"]);
  expect(await readFile(path.join(installed, CLIENT_ARCHIVE), "utf8")).not.toContain("program of");

  const later = open();
  await later.updater.restoreReady();
  expect(later.updater.state).toMatchObject({ phase: "ready", latestRevision: 3 });
  expect((await later.updater.check()).phase).toBe("ready");
  expect((await later.updater.download()).message).toBe("更新已下载，可重启使用");
  expect(await stagesIn(root)).toEqual([stage]);

  const updated = open({ currentVersion: "1.0.2", currentRevision: 3 });
  await updated.updater.restoreReady();
  expect((await updated.updater.check()).phase, "and forgets it once it runs").toBe("up-to-date");
  await updated.updater.markReady();
  expect(await readdir(root)).toEqual([]);

  await server.close();
  expect(await later.updater.check(), "what is there can still be installed").toMatchObject({
    phase: "ready",
    message: "连接中断，请稍后重试",
  });
});

test("says what is wrong with the server, and never takes an old or a foreign release", async () => {
  const { maker, open, server } = await openMachine();
  const published = maker.published.deltas("release");
  const newest = await readFile(path.join(published, "manifest.json"));
  const { updater } = open();
  await writeFile(
    path.join(published, "manifest.json"),
    await readFile(path.join(published, "1.0.1-2/manifest.json")),
  );
  expect(await open({ currentVersion: "1.0.2", currentRevision: 3 }).updater.check()).toMatchObject({
    phase: "up-to-date",
    message: "当前已是最新版本",
  });
  await writeFile(path.join(published, "manifest.json"), newest);
  const stranger = await SigningKey.open(path.join(maker.folder, "other.pem"));
  expect(await open({ key: stranger.publicPem }).updater.check()).toMatchObject({
    phase: "error",
    message: "增量更新签名无效",
  });
  await rm(path.join(published, "1.0.1-2/manifest.json"));
  expect((await updater.check()).message).toBe("缺少历史增量清单 1.0.1 / 2，无法升级到 1.0.2");
  await writeFile(path.join(published, "manifest.json"), "<!doctype html>");
  expect((await updater.check()).message).toBe("更新服务没有给出有效的回答，请检查网络后重试");
  await rm(path.join(published, "manifest.json"));
  expect((await updater.check()).message).toBe("当前渠道尚未发布在线更新");
  await server.close();
  const offline = open();
  await offline.updater.check();
  expect(offline.states.map(({ phase, message }) => `${phase} ${message}`).slice(1)).toEqual([
    "checking 网络传输中断，正在自动重试（1/2）…",
    "checking 网络传输中断，正在自动重试（2/2）…",
    "error 连接中断，请稍后重试",
  ]);
  expect(() => open({ deltaBaseURL: "http://127.0.0.1" })).toThrow("增量更新服务必须使用HTTPS");
});

test("the local channel can do without steps", async () => {
  const { maker, open, root } = await openMachine("local");
  await rm(maker.published.deltas("local"), { recursive: true });
  const { updater } = open();
  expect((await updater.check()).message).toBe("发现新版本 1.0.2");
  expect((await updater.download()).phase).toBe("ready");
  const [stage = ""] = await stagesIn(root);
  await access(path.join(root, stage, "app", CLIENT_EXECUTABLE));
});

test("a download that can't be used leaves nothing, and can be tried again", async () => {
  const { open, root, server, maker } = await openMachine();
  const { updater } = open();
  await updater.check();
  for (const [trouble, code] of [
    ["endless", "UPDATE_SIZE"],
    ["spoil", "UPDATE_HASH"],
  ] as const) {
    server.troubles.push(...Array.from({ length: 9 }, () => trouble));
    expect(await updater.download()).toMatchObject({
      phase: "error",
      errorCode: code,
      canRetryDownload: true,
    });
    server.troubles.length = 0;
  }
  updater.onState = ({ phase }) => {
    if (phase === "verifying") updater.cancelDownload();
  };
  expect(await updater.download()).toMatchObject({
    phase: "error",
    errorCode: "UPDATE_CANCELLED",
    message: "下载已取消，可以重新下载更新",
  });
  updater.onState = undefined;
  expect(await readdir(root)).toEqual([]);
  await symlink(path.join(maker.folder, "key.pem"), path.join(root, "pending.json"));
  expect((await updater.download()).message).toBe("更新状态文件不能是链接");
  await rm(path.join(root, "pending.json"));

  server.troubles.push("endless");
  updater.onState = ({ message }) => {
    if (!message.startsWith("正在下载")) return;
    updater.onState = undefined;
    renameSync(root, `${root} elsewhere`);
    symlinkSync(`${root} elsewhere`, root);
  };
  expect(await updater.download(), "what can't be removed changes no reason").toMatchObject({
    errorCode: "UPDATE_SIZE",
    message: "更新下载超过签名清单大小；临时更新文件清理失败，将在后续启动重试：更新路径与物理目录不一致",
  });
  await rm(root);
  expect((await updater.download()).phase).toBe("ready");
});

test("a full disk makes way for another, and the fullest of all names what is missing", async () => {
  const { open, root, maker } = await openMachine();
  const [small, large] = ["small", "large"].map((name) => path.join(maker.folder, name)) as [string, string];
  const space = new Map([
    [root, (10 * GIB) / 1024],
    [small, (20 * GIB) / 1024],
    [large, GIB],
  ]);
  const spaceReader = async (folder: string) => space.get(folder) ?? 0;
  const { updater } = open({
    stageRoots: [path.join(maker.folder, "key.pem/none"), small, large],
    spaceReader,
  });
  await updater.check();
  expect((await updater.download()).storageDirectory).toBe(large);
  expect([await stagesIn(root), (await stagesIn(large)).length]).toEqual([[], 1]);
  space.set(large, 0);
  await rm(path.join(root, "pending.json"));
  const again = open({ stageRoots: [small, large], spaceReader }).updater;
  await again.check();
  expect(await again.download()).toMatchObject({
    errorCode: "ENOSPC",
    availableBytes: (20 * GIB) / 1024,
    message: expect.stringMatching(
      /^升级空间不足：.*small，需要 65 MB，可用 20 MB，还需释放 45 MB。释放空间后点击“下载更新”。$/,
    ),
  });
  expect(await stagesIn(large), "what no record names any more is gone").toEqual([]);
});

test("a package with another plan than its feed is not built", async () => {
  const { maker, open, root } = await openMachine();
  const folder = maker.published.deltas("release");
  const read = async (name: string) =>
    JSON.parse(await readFile(path.join(folder, name), "utf8")) as SignedEnvelope;
  const documentOf = ({ payload }: SignedEnvelope) =>
    JSON.parse(Buffer.from(payload, "base64").toString("utf8")) as Pick<DeltaFeed, "package"> & {
      readonly plan: SignedEnvelope;
    };
  const feed = documentOf(await read("manifest.json"));
  const older = documentOf(await read("1.0.1-2/manifest.json"));
  const contents = { "payload.deflate": "", "patch-manifest.json": JSON.stringify(older.plan) };
  const files = Object.entries(contents).map(([name, text]) => [name, Buffer.from(text)] as const);
  const packed = await pack(path.join(folder, feed.package.path), files);
  const bundleFiles = Object.fromEntries(
    files.map(([name, bytes]) => [name, { bytes: bytes.length, sha256: sha256(bytes) }]),
  );
  const mixed = maker.key.seal({ ...feed, package: { ...feed.package, ...packed }, bundleFiles });
  await writeFile(path.join(folder, "manifest.json"), JSON.stringify(mixed));

  const { updater } = open();
  expect((await updater.check()).phase).toBe("available");
  expect(await updater.download()).toMatchObject({ phase: "error", message: "增量补丁与更新清单不一致" });
  expect(await readdir(root)).toEqual([]);
});

test("a stage that was changed is neither offered nor installed, and downloaded again", async () => {
  const { open, root } = await openMachine();
  const { updater } = open();
  await updater.check();
  await updater.download();
  const offered = open().updater;
  await offered.restoreReady();
  const [stage = ""] = await stagesIn(root);
  await appendFile(path.join(root, stage, "app", CLIENT_ARCHIVE), "more");
  const later = open().updater;
  await later.restoreReady();
  expect(later.state).toMatchObject({
    phase: "error",
    message: "先前下载的更新未通过校验，请重新检查更新",
  });
  await expect(later.install(async () => {})).rejects.toThrow("请先下载更新");

  const damaged = "已下载的更新文件已损坏，请点击“下载更新”重新下载";
  for (const each of [updater, offered]) {
    await expect(each.install(async () => {})).rejects.toThrow(damaged);
    expect(each.state).toMatchObject({ phase: "available", message: damaged, latestVersion: "1.0.2" });
  }
  expect(await offered.download()).toMatchObject({ phase: "ready", incremental: true });
  expect((await stagesIn(root)).length, "the damaged one is gone").toBe(1);
});

test("a client with damaged files gets the whole release, or hears what helps when there is none", async () => {
  const { maker, open, root, installed } = await openMachine();
  await rm(path.join(installed, "resources/audio_library/刀.txt"));
  const { updater } = open();
  await updater.check();
  expect(await updater.download()).toMatchObject({ phase: "ready", incremental: false });
  const [stage = ""] = await stagesIn(root);
  await access(path.join(root, stage, "app/resources/audio_library/刀.txt"));

  await rm(path.join(root, "pending.json"));
  await rm(path.join(maker.published.releases("release"), "1.0.2-3/package.zip"));
  const { updater: later } = open();
  await later.check();
  expect(await later.download()).toMatchObject({
    phase: "error",
    message: "客户端文件已损坏，请重新下载并安装完整客户端",
    canRetryDownload: true,
  });
  expect(await stagesIn(root)).toEqual([]);
});
