import type { FileTable } from "../common/client-files.ts";
import { entryOf, fieldsOf, isFields, listOf, type Fields } from "../common/fields.ts";
import { openEnvelope, type SignedEnvelope } from "../common/signed-envelope.ts";
import type { Channel } from "./contract.ts";
import { safeName } from "./file-guards.ts";
import {
  compareRelease,
  isCount,
  isDigest,
  isVersion,
  manifest,
  type PackageFile,
  refuseUnless,
  type ReleaseManifest,
  type ReleaseNumbers,
} from "./release-manifest.ts";

/** Copies `length` bytes from `offset`: kind 0 out of the file's earlier version, kind 1 out of the release's new bytes. */
export type PatchStep = readonly [kind: 0 | 1, offset: number, length: number];

/** How a release is made out of the one before it. */
export interface DeltaPlan extends ReleaseNumbers {
  readonly baseVersion: string;
  readonly baseRevision: number;
  /** The new bytes, packed, and how many they are unpacked. */
  readonly data: FileTable[string] & { readonly rawBytes: number };
  /** Every file that is new or has changed. A `base` is the file's earlier version. */
  readonly patches: Readonly<
    Record<string, { readonly base: FileTable[string] | null; readonly ops: readonly PatchStep[] }>
  >;
}

/** One step between two releases, as its signed feed tells of it. */
export interface DeltaFeed extends ReleaseNumbers {
  /** Holds exactly the files of `bundleFiles`. */
  readonly package: PackageFile;
  readonly bundleFiles: FileTable;
  readonly planEnvelope: SignedEnvelope;
  readonly plan: DeltaPlan;
  /** The signed manifest of the release that the step leads to, as it came. */
  readonly targetEnvelope: SignedEnvelope;
  readonly target: ReleaseManifest;
}

const MIB = 1024 * 1024;

/** Answers the step between two releases that a signed feed tells of, with its plan and its target looked through. */
export function feedManifest(envelope: unknown, key: string, channel: Channel): DeltaFeed {
  const feed = signed(envelope, key);
  const { version, revision, bundleFiles } = feed;
  refuseUnless(
    feed.schema === 1 &&
      feed.runtime === "windows-delta-feed-v1" &&
      feed.profile === channel &&
      isVersion(version) &&
      isCount(revision, 0),
    "增量更新渠道不兼容",
  );
  const { plan, target, targetEnvelope } = planManifest(feed.plan, key, channel);
  refuseUnless(
    version === target.version &&
      revision === target.revision &&
      fieldsOf(feed.package).path === `${version}-${revision}/from-${plan.baseVersion}.zip` &&
      isDigest(feed.package, 1, 256 * MIB),
    "增量下载信息无效",
  );
  refuseUnless(
    isFields(bundleFiles) &&
      Object.keys(bundleFiles).length <= 20 &&
      ["payload.deflate", "patch-manifest.json"].every((name) => Object.hasOwn(bundleFiles, name)),
    "增量压缩包索引无效",
  );
  refuseUnless(
    Object.entries(bundleFiles).every(([name, file]) => safeName(name) && isDigest(file, 0, 512 * MIB)),
    "增量压缩包文件无效",
  );
  // Every field has been looked at.
  const checked = feed as unknown as Pick<DeltaFeed, "version" | "revision" | "package" | "bundleFiles">;
  return { ...checked, planEnvelope: feed.plan as SignedEnvelope, plan, target, targetEnvelope };
}

export interface VerifiedPlan {
  readonly plan: DeltaPlan;
  readonly target: ReleaseManifest;
  readonly targetEnvelope: SignedEnvelope;
}

/** Answers a signed plan, in which every copy is known to stay within its source and to give files of the right size. */
export function planManifest(envelope: unknown, key: string, channel: Channel): VerifiedPlan {
  const plan = signed(envelope, key);
  const { version, revision, patches } = plan;
  refuseUnless(
    plan.schema === 1 &&
      plan.runtime === "windows-delta-plan-v1" &&
      plan.profile === channel &&
      isVersion(plan.baseVersion) &&
      isVersion(version) &&
      isCount(revision, 1),
    "增量补丁版本或渠道不兼容",
  );
  const target = manifest(plan.target, key, channel);
  refuseUnless(version === target.version && revision === target.revision, "增量目标版本与完整签名不一致");
  const rawBytes = fieldsOf(plan.data).rawBytes;
  refuseUnless(
    isDigest(plan.data, 0, 512 * MIB) &&
      isCount(rawBytes, 0, 512 * MIB) &&
      isFields(patches) &&
      Object.keys(patches).length <= 10_000,
    "增量数据索引无效",
  );
  for (const [name, patch] of Object.entries(patches))
    checkPatch(patch, entryOf(target.files, name), rawBytes);
  return {
    plan: plan as unknown as DeltaPlan, // every field has been looked at
    target,
    targetEnvelope: plan.target as SignedEnvelope,
  };
}

function checkPatch(patch: unknown, made: FileTable[string] | undefined, rawBytes: number): void {
  const { base, ops } = fieldsOf(patch);
  refuseUnless(
    made !== undefined &&
      (base === null || isDigest(base, 0, 512 * MIB)) &&
      Array.isArray(ops) &&
      ops.length <= 500_000,
    "增量文件索引无效",
  );
  const baseBytes = base === null ? 0 : Number(fieldsOf(base).bytes);
  let length = 0;
  for (const step of ops) {
    refuseUnless(isWithin(listOf(step), baseBytes, rawBytes), "增量复制范围无效");
    length += Number(listOf(step)[2]);
  }
  refuseUnless(length === made.bytes, "增量文件大小与目标不一致");
}

function isWithin(step: readonly unknown[], baseBytes: number, rawBytes: number): boolean {
  const [kind, offset, length] = step;
  const source = kind === 0 ? baseBytes : kind === 1 ? rawBytes : -1;
  return step.length === 3 && isCount(offset, 0) && isCount(length, 1) && offset + length <= source;
}

function signed(envelope: unknown, key: string): Fields {
  const document = openEnvelope(envelope, {
    key,
    longest: 12 * MIB,
    malformed: "增量更新清单无效",
    forged: "增量更新签名无效",
  });
  return fieldsOf(document);
}

/** The steps that lead from the running release to the newest, the oldest first. `readFeed` answers the step that leads
 * to a release. */
export async function releasePath(
  newest: DeltaFeed,
  running: ReleaseNumbers,
  readFeed: (release: ReleaseNumbers) => Promise<DeltaFeed>,
): Promise<DeltaFeed[]> {
  const steps: DeltaFeed[] = [];
  for (let step = newest; ;) {
    const base = { version: step.plan.baseVersion, revision: step.plan.baseRevision };
    refuseUnless(
      isCount(base.revision, 1) && compareRelease(base, step) < 0 && base.revision < step.revision,
      `增量清单中的上一版本无效：${step.version} / ${step.revision}`,
    );
    steps.unshift(step);
    if (isSame(base, running)) return steps;
    refuseUnless(
      compareRelease(base, running) > 0,
      `缺少适用于 ${running.version} / ${running.revision} 的增量路径`,
    );
    step = await readFeed(base);
    refuseUnless(isSame(step, base), `历史增量清单版本不符：${base.version} / ${base.revision}`);
  }
}

const isSame = (one: ReleaseNumbers, other: ReleaseNumbers): boolean =>
  one.version === other.version && one.revision === other.revision;
