import { mkdir, readFile, stat, writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import type { Channel } from "../../services/release/published.ts";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE } from "../common/client-files.ts";
import { fieldsOf } from "../common/fields.ts";
import type { SignedEnvelope } from "../common/signed-envelope.ts";
import { type DeltaFeed, feedManifest, releasePath } from "./delta-release.ts";
import { restore, type RestoreOptions } from "./delta-restore.ts";
import { downloadFile } from "./download-file.ts";
import { extract, verifyTree } from "./file-guards.ts";
import type { ReleaseNumbers } from "./release-manifest.ts";
import { LINES, Maker } from "../../services/release/testing/maker.ts";
import { serveReleases } from "../../services/release/testing/serve-releases.ts";

const FIRST = { version: "1.0.0", revision: 1 };

/** A maker who has published three releases. */
async function openMaker() {
  const maker = await Maker.open();
  const first = await maker.release("1.0.0");
  const lines = LINES.with(9_000, "const line9000 = 0.5;\n");
  await maker.change({ [CLIENT_ARCHIVE]: lines.join(""), constructor: "new", "resources/empty": "" });
  const second = await maker.release("1.0.1");
  await maker.change({ constructor: null, "resources/new": "other words" });
  const third = await maker.release("1.0.1");
  const readFeed = async (name: string) => {
    const file = path.join(maker.published.deltas("release"), name, "manifest.json");
    return feedManifest(JSON.parse(await readFile(file, "utf8")), maker.key.publicPem, "release");
  };
  const feedOf = ({ version, revision }: ReleaseNumbers) => readFeed(`${version}-${revision}`);
  return { maker, first, second, third, newest: await readFeed(""), feedOf };
}

/** Fetches a step's package and answers what builds its release. */
async function fetchStep(maker: Maker, step: DeltaFeed, url: string): Promise<RestoreOptions> {
  const folder = path.join(maker.folder, `step-${step.revision}`);
  const file = path.join(maker.folder, "package.zip");
  await downloadFile({
    file,
    url: `${url}client-updates/v3/release/${step.package.path}`,
    expected: step.package,
    retryDelay: 1,
  });
  await mkdir(folder);
  await extract(file, folder, step.bundleFiles);
  await verifyTree(folder, step.bundleFiles);
  return {
    base: "",
    baseVersion: step.plan.baseVersion,
    baseRevision: step.plan.baseRevision,
    target: path.join(maker.folder, `app-${step.revision}`),
    planEnvelope: step.planEnvelope,
    key: maker.key.publicPem,
    profile: "release",
    payload: path.join(folder, "payload.deflate"),
  };
}

test("builds the newest release out of the installed one, step by step, over a line that breaks", async () => {
  const { maker, first, newest, feedOf } = await openMaker();
  const server = await serveReleases(maker.published.folder, ["cut", "whole"]);
  const steps = await releasePath(newest, FIRST, feedOf);
  expect(steps.map(({ revision }) => revision)).toEqual([2, 3]);
  expect(newest.package.bytes).toBeLessThan(newest.target.package.bytes / 10);

  let base = first;
  let trustedBaseHashes;
  for (const step of steps) {
    const seen: string[] = [];
    const options = await fetchStep(maker, step, server.url);
    const target = await restore({
      ...options,
      base,
      trustedBaseHashes,
      skipFinalVerify: step !== newest,
      onProgress: ({ completed, total, file }) => seen.push(`${completed}/${total} ${file}`),
    });
    expect(seen.at(-1)).toMatch(new RegExp(`^${seen.length}/${seen.length} `));
    trustedBaseHashes = target.files;
    base = options.target;
  }
  await verifyTree(base, newest.target.files);
  const [installed, built] = await Promise.all(
    [first, base].map((tree) => stat(path.join(tree, CLIENT_EXECUTABLE))),
  );
  expect(built?.ino, "what hasn't changed takes no room").toBe(installed?.ino);
  expect((built?.mode ?? 0) & 0o100).toBe(process.platform === "win32" ? 0 : 0o100);
});

test("changes no client and takes no package that isn't the one that the step was made with", async () => {
  const { maker, first, second, newest } = await openMaker();
  const server = await serveReleases(maker.published.folder);
  const options = { ...(await fetchStep(maker, newest, server.url)), base: second };
  const other = path.join(maker.folder, "other");
  await writeFile(other, "other");
  const refused = (changes: Partial<RestoreOptions>) => expect(restore({ ...options, ...changes })).rejects;
  await refused({ baseVersion: "1.0.0" }).toThrow("此补丁适用于 1.0.1，当前版本是 1.0.0");
  await refused({ baseRevision: 1 }).toThrow("发行修订与增量基线不符");
  await refused({ payload: other }).toThrow("增量数据摘要错误");
  await refused({ target: path.join(second, "inside") }).toThrow("增量安装目录无效");
  await refused({ target: first }).toThrow("增量目标必须是空物理目录");
  await refused({ base: first }).toThrow(/^已安装文件不符合增量基线：.*；未修改原客户端$/);
  const { payload } = options.planEnvelope;
  const plan = fieldsOf(JSON.parse(Buffer.from(payload, "base64").toString("utf8")));
  const data = { ...newest.plan.data, rawBytes: 1 };
  const planEnvelope = maker.key.seal({ ...plan, patches: {}, data });
  await refused({ planEnvelope }).toMatchObject({ code: "ERR_BUFFER_TOO_LARGE" }); // more than was announced
  const signal = AbortSignal.abort(new Error("any reason"));
  await refused({ signal }).toMatchObject({ code: "UPDATE_CANCELLED", message: "增量更新已取消" });
});

test("finds the way from the running release to the newest, or says why there is none", async () => {
  const { newest, feedOf } = await openMaker();
  const way = (running: ReleaseNumbers, read = feedOf) => expect(releasePath(newest, running, read)).rejects;
  await way({ version: "0.9.0", revision: 1 }).toMatchObject({ code: "ENOENT" }); // the first has none before it
  await way({ version: "1.0.0", revision: 2 }).toThrow("缺少适用于 1.0.0 / 2 的增量路径");
  await way({ version: "1.00.0", revision: 1 }).toThrow("缺少适用于 1.00.0 / 1 的增量路径");
  await way(FIRST, async () => newest).toThrow("历史增量清单版本不符：1.0.1 / 2");
  const circle = { ...newest, plan: { ...newest.plan, baseRevision: newest.revision } };
  await expect(releasePath(circle, FIRST, feedOf)).rejects.toThrow("增量清单中的上一版本无效：1.0.1 / 3");
});

test("refuses signed steps whose parts don't belong together or reach beyond their sources", async () => {
  const { maker, newest, feedOf } = await openMaker();
  const { key } = maker;
  const older = await feedOf({ version: "1.0.1", revision: 2 });
  const open = ({ payload }: SignedEnvelope) =>
    fieldsOf(JSON.parse(Buffer.from(payload, "base64").toString("utf8")));
  const feedText = await readFile(path.join(maker.published.deltas("release"), "manifest.json"), "utf8");
  const feedEnvelope = JSON.parse(feedText) as SignedEnvelope;
  const readFeed = (changes: object, channel: Channel = "release") =>
    feedManifest(key.seal({ ...open(feedEnvelope), ...changes }), key.publicPem, channel);
  const readPlan = (changes: object) =>
    readFeed({ plan: key.seal({ ...open(newest.planEnvelope), ...changes }) });
  expect(readFeed({})).toEqual(newest);

  const name = "resources/new";
  const patch = (ops: unknown, base: unknown = null) => ({ patches: { [name]: { base, ops } } });
  const { bytes = 0 } = newest.target.files[name] ?? {};
  for (const [read, message] of [
    [() => readFeed({}, "local"), "增量更新渠道不兼容"],
    [() => readFeed({ plan: older.planEnvelope }), "增量下载信息无效"],
    [() => readFeed({ package: { ...newest.package, path: "1.0.1-3/package.zip" } }), "增量下载信息无效"],
    [() => readFeed({ bundleFiles: {} }), "增量压缩包索引无效"],
    [
      () => readFeed({ bundleFiles: { ...newest.bundleFiles, "../x": newest.package } }),
      "增量压缩包文件无效",
    ],
    [() => readPlan({ target: older.targetEnvelope }), "增量目标版本与完整签名不一致"],
    [() => readPlan({ data: {} }), "增量数据索引无效"],
    [() => readPlan({ patches: { constructor: { base: null, ops: [] } } }), "增量文件索引无效"],
    [() => readPlan(patch([[0, 0, bytes]])), "增量复制范围无效"],
    [() => readPlan(patch([[1, 0, 1e9]])), "增量复制范围无效"],
    [() => readPlan(patch([[1, -1, bytes]])), "增量复制范围无效"],
    [() => readPlan(patch([[1, 0, bytes - 1]])), "增量文件大小与目标不一致"],
    [() => feedManifest({ ...feedEnvelope, signature: "" }, key.publicPem, "release"), "增量更新签名无效"],
  ] as const)
    expect(read, message).toThrow(message);
});
