/*
 * Turns an offer into a complete release tree in the folder "app" of a stage. The offer becomes a
 * list of steps: either one whole package, or a chain of deltas in which each step's tree is the
 * base of the next. stageRelease takes them in order, and for each it downloads the package,
 * checks the room, unpacks or builds the tree, and removes what is no longer needed. packageBytes
 * and stagingBytes work out the download and the disk space from the same list, so they have to
 * match what the loop really does. A failure is passed on and leaves the stage as it then is.
 */
import { mkdir, readFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf } from "../common/fields.ts";
import type { Channel, UpdateState } from "./contract.ts";
import type { DeltaFeed } from "./delta-release.ts";
import { restore } from "./delta-restore.ts";
import { downloadFile } from "./download-file.ts";
import { extract, ordinaryDirectory, removeOwned, verifyTree } from "./file-guards.ts";
import {
  type PackageFile,
  type ReleaseManifest,
  type ReleaseNumbers,
  unpackedBytes,
} from "./release-manifest.ts";
import type { Offer } from "./release-server.ts";
import { requireSpace, SPACE_RESERVE, type SpaceReader } from "./stage-roots.ts";
import { goOn } from "./update-error.ts";

export interface StagingOptions {
  readonly offer: Offer;
  /** An empty folder in `root`, in which the release comes to lie as "app". */
  readonly stage: string;
  /**
   * Free space is measured here, and this is the folder that the published state names as the
   * storage directory.
   */
  readonly root: string;
  /** The installed client and its release. */
  readonly base: ReleaseNumbers & { readonly directory: string };
  /** Addresses of the channel's whole releases and of the steps between them. */
  readonly full: string;
  readonly delta: string;
  readonly key: string;
  readonly profile: Channel;
  readonly signal: AbortSignal;
  readonly downloadIdleMs: number;
  readonly retryDelay: number;
  readonly spaceReader: SpaceReader;
  readonly publish: (values: Partial<UpdateState>) => void;
}

/** One package that has to come, and the release that it brings. */
interface Step {
  readonly release: ReleaseManifest;
  readonly package: PackageFile;
  readonly feed?: DeltaFeed;
}

/**
 * An offer without steps counts as a single step with the whole package and no feed. The missing
 * feed is what later selects the full address and plain extraction.
 */
const stepsOf = ({ manifest, steps }: Offer): readonly Step[] =>
  steps?.map((feed) => ({ release: feed.target, package: feed.package, feed })) ?? [
    { release: manifest, package: manifest.package },
  ];

export const packageBytes = (offer: Offer): number =>
  stepsOf(offer).reduce((sum, step) => sum + step.package.bytes, 0);

/** How much room the release takes at most while it is made. */
export function stagingBytes(offer: Offer): number {
  let before = 0; // the first step starts from the installed client
  // The largest step decides, as its base, package, bundle and new tree lie on the disk together.
  // Take two deltas with packages of 10 MiB, bundles of 12 and trees of 100: the first needs 0 +
  // 10 + 100 + 12 + 64 = 186, the second 100 more for its base, so the answer is 286 MiB.
  return Math.max(
    ...stepsOf(offer).map(({ release, package: { bytes }, feed }) => {
      const unpacked = unpackedBytes(release.files);
      const needed = before + bytes + unpacked + unpackedBytes(feed?.bundleFiles ?? {}) + SPACE_RESERVE;
      // The next step's sum reads this, so the steps have to be gone through in order.
      before = unpacked;
      return needed;
    }),
  );
}

/** Downloads a release and makes its whole tree, verified file by file. */
export async function stageRelease(options: StagingOptions): Promise<void> {
  const { offer, stage, root, signal, spaceReader } = options;
  const steps = stepsOf(offer);
  const totalBytes = packageBytes(offer);
  const archive = path.join(stage, "package.zip");
  let receivedBytes = 0;
  let base: StepBase = options.base;
  for (const [index, step] of steps.entries()) {
    goOn(signal);
    const { release } = step;
    const isLast = index === steps.length - 1;
    // Three steps make "step-1", "step-2" and "app"; a single one goes straight to "app".
    const target = path.join(stage, isLast ? "app" : `step-${index + 1}`);
    const label = step.feed ? `${release.version}（${index + 1}/${steps.length}）` : release.version;
    const publish = (values: Partial<UpdateState>) =>
      options.publish({ stepIndex: index + 1, stepTotal: steps.length, ...values });
    await ordinaryDirectory(target);
    publish({ phase: "downloading", message: `正在下载 ${label}…`, storageDirectory: root });
    // Progress covers all packages together. With packages of 30 and 10 bytes, 5 bytes into the
    // second are (30 + 5) / 40, shown as 87 percent.
    const before = receivedBytes;
    await download(step, archive, options, {
      onProgress: (progress) =>
        publish({
          ...progress,
          receivedBytes: before + progress.receivedBytes,
          totalBytes,
          progress: Math.floor(((before + progress.receivedBytes) / totalBytes) * 100),
          message:
            progress.idleSeconds >= 3 ? "网络暂时没有新增数据，正在等待自动恢复…" : `正在下载 ${label}…`,
        }),
      onRetry: ({ attempt }) =>
        publish({
          message: `连接中断，正在续传 ${label}（重试 ${attempt}）…`,
          retryAttempt: attempt,
          bytesPerSecond: 0,
        }),
    });
    // The package is already on the disk, so its bytes are not asked for again. The room is
    // measured anew because it may have shrunk during the download.
    await requireSpace(root, unpackedBytes(release.files) + SPACE_RESERVE, spaceReader);
    goOn(signal);
    publish({ phase: "verifying", message: `正在校验并准备 ${label}…`, bytesPerSecond: 0 });
    if (step.feed)
      await build(step.feed, { archive, base, target, isLast }, options, (done) =>
        publish({ message: `正在应用 ${label} 增量（${done.completed}/${done.total}）…` }),
      );
    else {
      await extract(archive, target, release.files);
      await verifyTree(target, release.files);
    }
    // The next step downloads to this same path.
    await removeOwned(archive, stage);
    // At index 0 the base is the installed client, which has to stay. Later it is the tree of the
    // step before, which nothing needs once the new one is made. This must happen before base is
    // set anew.
    if (index > 0) await removeOwned(base.directory, stage);
    base = { directory: target, version: release.version, revision: release.revision, verified: release };
    receivedBytes += step.package.bytes;
  }
  goOn(signal);
}

/**
 * The installed client comes without a manifest, so the first delta gets no base hashes; later
 * ones get those of the release just made.
 */
type StepBase = StagingOptions["base"] & { readonly verified?: ReleaseManifest };

function download(
  step: Step,
  file: string,
  { full, delta, signal, downloadIdleMs, retryDelay }: StagingOptions,
  listeners: Pick<Parameters<typeof downloadFile>[0], "onProgress" | "onRetry">,
): Promise<number> {
  return downloadFile({
    file,
    url: `${step.feed ? delta : full}/${step.package.path}`,
    expected: step.package,
    signal,
    idleMs: downloadIdleMs,
    retryDelay,
    ...listeners,
  });
}

/** Makes a step's release out of the one before it. */
async function build(
  feed: DeltaFeed,
  places: {
    readonly archive: string;
    readonly base: StepBase;
    readonly target: string;
    readonly isLast: boolean;
  },
  { stage, key, profile, signal }: StagingOptions,
  onProgress: Parameters<typeof restore>[0]["onProgress"],
): Promise<void> {
  const { archive, base, target, isLast } = places;
  const bundle = path.join(stage, "delta");
  // Without the recursive option this fails if the folder exists, so the removal at the end of
  // build is what lets the next step run.
  await mkdir(bundle);
  await extract(archive, bundle, feed.bundleFiles);
  await verifyTree(bundle, feed.bundleFiles);
  const { payload, signature } = fieldsOf(
    JSON.parse(await readFile(path.join(bundle, "patch-manifest.json"), "utf8")),
  );
  // The bundle carries its own copy of the plan. It has to equal the one in the feed, and restore
  // then works with the feed's.
  if (payload !== feed.planEnvelope.payload || signature !== feed.planEnvelope.signature)
    throw new Error("增量补丁与更新清单不一致");
  // The final check is skipped for trees in the middle of the chain. The last one, which becomes
  // "app", gets it.
  await restore({
    base: base.directory,
    baseVersion: base.version,
    baseRevision: base.revision,
    target,
    planEnvelope: feed.planEnvelope,
    key,
    profile,
    payload: path.join(bundle, "payload.deflate"),
    signal,
    trustedBaseHashes: base.verified?.files,
    skipFinalVerify: !isLast,
    ...(onProgress && { onProgress }),
  });
  await removeOwned(bundle, stage);
}
