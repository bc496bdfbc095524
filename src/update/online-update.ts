import path from "node:path";
import { errorCode, errorMessage, isMissing } from "../common/error-message.ts";
import { failureText, reasonText } from "../common/failure-text.ts";
import { formatBytes } from "../common/model/format-bytes.ts";
import { save } from "../common/save.ts";
import { updateOrigin } from "../common/servers.ts";
import type { Channel, EntryUpdater, UpdateState } from "./contract.ts";
import { DAMAGED_BASE } from "./delta-restore.ts";
import { ordinaryDirectory, removeOwned } from "./file-guards.ts";
import type { PreparedInstall } from "./install-plan.ts";
import { type CanInstall, DAMAGED_STAGE, Installer } from "./installer.ts";
import {
  compareRelease,
  isVersion,
  manifest,
  refuseUnless,
  type ReleaseNumbers,
} from "./release-manifest.ts";
import { ReleaseRecords, type StageRecord } from "./release-records.ts";
import { NOT_FOUND, type Offer, ReleaseServer } from "./release-server.ts";
import { packageBytes, stageRelease, stagingBytes } from "./stage-release.ts";
import {
  chooseRoot,
  diskSpace,
  requireSpace,
  SpaceError,
  type SpaceReader,
  STATE_RESERVE,
  storageRoots,
} from "./stage-roots.ts";
import { goOn, UpdateError } from "./update-error.ts";
import { newFolder } from "./update-folders.ts";

export interface OnlineUpdateOptions {
  /** Where the records lie, and the releases too as long as there is room. */
  readonly root: string;
  readonly profile: Channel;
  readonly currentVersion: string;
  readonly currentRevision?: number;
  /** The maker's public key, as PEM text. */
  readonly key: string;
  /** Where the server has whole releases, and the steps between them. */
  readonly baseURL?: string;
  readonly deltaBaseURL: string;
  readonly retryDelay?: number;
  readonly downloadIdleMs?: number;
  readonly stageRoots?: readonly string[];
  readonly spaceReader?: SpaceReader;
  /** The client that runs. */
  readonly executable?: string;
}

/** The client's one updater: finds a newer release, fetches it, hands over to its installation, and sees at each start
 * that the right release runs. */
export class OnlineUpdate implements EntryUpdater {
  readonly #root: string;
  readonly #stageRoots: readonly string[];
  readonly #profile: Channel;
  readonly #key: string;
  readonly #running: ReleaseNumbers;
  readonly #executable: string;
  readonly #addresses: { readonly full: string; readonly delta: string };
  readonly #retryDelay: number;
  readonly #downloadIdleMs: number;
  readonly #spaceReader: SpaceReader;
  readonly #server: ReleaseServer;
  readonly #records: ReleaseRecords;
  readonly #installer: Installer;
  #state: UpdateState;
  #operation: Promise<unknown> | undefined;
  #offer: Offer | undefined;
  /** A verified stage of the offered release. */
  #ready: StageRecord | undefined;
  #cancellation: AbortController | undefined;
  onState: ((state: UpdateState) => void) | undefined;

  constructor(options: OnlineUpdateOptions) {
    const { profile, currentVersion, currentRevision = 0, key, retryDelay = 750 } = options;
    const { baseURL = `${updateOrigin}/client-updates/v2`, deltaBaseURL } = options;
    refuseUnless(["release", "local"].includes(profile), "更新渠道无效");
    refuseUnless(isVersion(currentVersion), "更新版本号无效");
    refuseUnless(new URL(baseURL).protocol === "https:", "更新服务必须使用HTTPS");
    refuseUnless(new URL(deltaBaseURL).protocol === "https:", "增量更新服务必须使用HTTPS");
    const inChannel = (base: string) => `${base.replace(/\/$/, "")}/${profile}`;
    this.#addresses = { full: inChannel(baseURL), delta: inChannel(deltaBaseURL) };
    this.#root = path.resolve(options.root);
    const roots = [this.#root, ...(options.stageRoots ?? storageRoots(this.#root))];
    this.#stageRoots = [...new Set(roots.map((root) => path.resolve(root)))];
    this.#profile = profile;
    this.#key = key;
    this.#running = { version: currentVersion, revision: currentRevision };
    this.#executable = options.executable ?? process.execPath;
    this.#retryDelay = retryDelay;
    this.#downloadIdleMs = options.downloadIdleMs ?? 20_000;
    this.#spaceReader = options.spaceReader ?? diskSpace;
    this.#state = {
      phase: "idle",
      currentVersion,
      profile,
      message: "可检查客户端更新",
      progress: 0,
      canRetryDownload: false,
    };
    const shared = { root: this.#root, stageRoots: this.#stageRoots, profile, executable: this.#executable };
    this.#records = new ReleaseRecords({ ...shared, key });
    this.#installer = new Installer({
      ...shared,
      records: this.#records,
      running: this.#running,
      publish: (values) => this.publish(values),
    });
    this.#server = new ReleaseServer({
      ...this.#addresses,
      key,
      profile,
      retryDelay,
      onRetry: (retry) => this.publish({ message: `网络传输中断，正在自动重试（${retry}/2）…` }),
    });
  }

  get state(): UpdateState {
    return this.#state;
  }

  get operation(): Promise<unknown> | undefined {
    return this.#operation;
  }

  publish(values: Partial<UpdateState>): UpdateState {
    const canRetryDownload = values.phase === "error" && this.#offer !== undefined;
    this.#state = { ...this.#state, ...values, canRetryDownload };
    try {
      this.onState?.(this.#state);
    } catch (error) {
      console.error("Update state:", error);
    }
    return this.#state;
  }

  async #exclusive<T>(work: () => Promise<T>, refusal = "更新操作正在进行"): Promise<T> {
    if (this.#operation) throw new Error(refusal);
    const operation = work();
    this.#operation = operation;
    try {
      return await operation;
    } finally {
      this.#operation = undefined;
    }
  }

  check(): Promise<UpdateState> {
    return this.#exclusive(() => this.#findNewest());
  }

  async #findNewest(): Promise<UpdateState> {
    const before = this.#state.phase;
    this.publish({ phase: "checking", message: "正在检查新版本…" });
    try {
      return this.#show(await this.#server.newest(this.#running));
    } catch (error) {
      return this.publish({ phase: before === "ready" ? "ready" : "error", message: failureText(error) });
    }
  }

  #show(newest: Offer): UpdateState {
    const { manifest: release, steps } = newest;
    const latestVersion = release.version;
    const incremental = steps && { incremental: true };
    if (compareRelease(release, this.#running) <= 0) {
      this.#offer = this.#ready = undefined;
      return this.publish({
        phase: "up-to-date",
        message: "当前已是最新版本",
        latestVersion,
        ...incremental,
        progress: 0,
      });
    }
    if (this.#ready && compareRelease(this.#ready, release) !== 0) this.#ready = undefined;
    this.#offer = newest;
    const downloadBytes = packageBytes(newest);
    const [found, prepared] = steps
      ? [
          `发现增量更新 ${latestVersion}（${steps.length} 段，${formatBytes(downloadBytes)}）`,
          "增量更新已准备好，可重启使用",
        ]
      : [`发现新版本 ${latestVersion}`, "更新已下载，可重启使用"];
    return this.publish({
      ...(this.#ready
        ? { phase: "ready", message: prepared, progress: 100 }
        : { phase: "available", message: found, progress: 0 }),
      ...released(newest),
      ...(steps && { incremental: true, downloadBytes }),
    });
  }

  download(): Promise<UpdateState> {
    return this.#exclusive(async () => {
      let offer = this.#offer;
      if (!offer) throw new Error("请先检查更新");
      manifest(offer.envelope, this.#key, this.#profile);
      if (this.#ready && compareRelease(this.#ready, offer.manifest) === 0) {
        const verified = await this.#records.verifyRecord(this.#ready).catch(() => undefined);
        if (verified)
          return this.publish({ phase: "ready", message: "更新已下载，可重启使用", progress: 100 });
        await this.#forgetReady();
      }
      // One that an earlier start has downloaded knows no steps.
      if (!offer.steps && this.#profile === "release") {
        const state = await this.#findNewest();
        offer = this.#offer;
        if (state.phase !== "available" || !offer) return state;
      }
      this.#cancellation = new AbortController();
      const { signal } = this.#cancellation;
      try {
        this.#ready = await this.#stage(offer, signal).catch((error: unknown) => {
          if (errorCode(error) !== DAMAGED_BASE) throw error;
          return this.#repair(offer, signal);
        });
        return this.publish({ phase: "ready", message: "更新已下载，重启后使用新版本", progress: 100 });
      } catch (error) {
        this.#ready = undefined;
        return this.publish({
          phase: "error",
          progress: 0,
          bytesPerSecond: 0,
          ...failure(error),
        });
      } finally {
        this.#cancellation = undefined;
      }
    });
  }

  cancelDownload(): UpdateState {
    if (!this.#cancellation) return this.#state;
    this.#cancellation.abort(new UpdateError("UPDATE_CANCELLED", "下载已取消"));
    return this.publish({ phase: "cancelling", message: "正在取消下载…" });
  }

  /** Fetches the release as a whole, since a file of the installed client has gone or changed and no step fits it. */
  async #repair({ envelope, manifest: release }: Offer, signal: AbortSignal): Promise<StageRecord> {
    try {
      return await this.#stage({ envelope, manifest: release }, signal);
    } catch (cause) {
      if (errorCode(cause) !== NOT_FOUND) throw cause;
      throw new UpdateError(DAMAGED_BASE, "客户端文件已损坏，请重新下载并安装完整客户端", { cause });
    }
  }

  /** Puts the whole release on a disk that has room for it. */
  async #stage(offer: Offer, signal: AbortSignal): Promise<StageRecord> {
    const root = this.#root;
    const requiredBytes = stagingBytes(offer);
    const clean = (place: string) => this.#records.cleanupStages(place);
    this.publish({
      phase: "downloading",
      message: "正在检查升级空间并清理失效缓存…",
      incremental: offer.steps !== undefined,
      progress: 0,
      receivedBytes: 0,
      totalBytes: packageBytes(offer),
      errorCode: null,
      requiredBytes,
    });
    await ordinaryDirectory(root);
    await clean(root);
    await requireSpace(root, STATE_RESERVE, this.#spaceReader);
    const left = new Set(this.#stageRoots);
    let refusal: unknown;
    for (;;) {
      const choice = { root, roots: [...left], bytes: requiredBytes, spaceReader: this.#spaceReader, clean };
      const chosen = await chooseRoot(choice).catch((error: unknown) => {
        throw errorCode(error) === undefined && refusal ? refusal : error;
      });
      const { version, revision } = offer.manifest;
      const record = { directory: newFolder("stage", chosen, revision), version, revision };
      try {
        await this.#fill(record.directory, chosen, offer, signal);
      } catch (error) {
        await discard(record.directory, chosen, error);
        if (!["ENOSPC", "EACCES", "EPERM", "EROFS"].includes(errorCode(error) ?? "")) throw error;
        refusal = error;
        left.delete(chosen);
        this.publish({
          phase: "downloading",
          message: "当前升级目录无法继续写入，正在尝试其他磁盘…",
          progress: 0,
          receivedBytes: 0,
        });
        continue;
      }
      try {
        await requireSpace(root, STATE_RESERVE, this.#spaceReader);
        goOn(signal);
        await this.#records.writePending(record);
        return record;
      } catch (error) {
        await discard(record.directory, chosen, error);
        throw error;
      }
    }
  }

  async #fill(stage: string, root: string, offer: Offer, signal: AbortSignal): Promise<void> {
    await ordinaryDirectory(stage);
    await stageRelease({
      offer,
      stage,
      root,
      base: { ...this.#running, directory: path.dirname(this.#executable) },
      ...this.#addresses,
      key: this.#key,
      profile: this.#profile,
      signal,
      downloadIdleMs: this.#downloadIdleMs,
      retryDelay: this.#retryDelay,
      spaceReader: this.#spaceReader,
      publish: (values) => {
        // What still runs after a cancellation doesn't take it back.
        if (!signal.aborted) this.publish(values);
      },
    });
    await save(path.join(stage, "manifest.json"), offer.envelope, { compact: true });
  }

  activate(canInstall: CanInstall): Promise<string> {
    return this.#whenReady((ready) => this.#installer.activate(ready, canInstall));
  }

  install(canInstall: CanInstall): Promise<PreparedInstall> {
    return this.#whenReady((ready) => this.#installer.install(ready, canInstall));
  }

  #whenReady<T>(work: (ready: StageRecord) => Promise<T>): Promise<T> {
    return this.#exclusive(async () => {
      if (!this.#ready) throw new Error("请先下载更新");
      try {
        return await work(this.#ready);
      } catch (error) {
        if (errorCode(error) === DAMAGED_STAGE) {
          await this.#forgetReady();
          this.publish({ phase: "available", message: errorMessage(error), progress: 0 });
        }
        throw error;
      }
    }, "请等待更新下载完成");
  }

  /** The stage was damaged, so that the release has to be downloaded again. */
  async #forgetReady(): Promise<void> {
    this.#ready = undefined;
    await this.#records.removePending().catch(() => undefined); // the next download names its own
  }

  async restoreReady(): Promise<void> {
    try {
      const pending = await this.#records.readPending();
      if (!pending) return;
      if (compareRelease(pending, this.#running) <= 0) return await this.#records.removePending();
      const stage = await this.#records.verifyRecord(pending);
      this.#ready = pending;
      this.#offer = stage;
      this.publish({
        phase: "ready",
        message: "更新已下载，重启后使用新版本",
        progress: 100,
        ...released(stage),
      });
    } catch (error) {
      if (isMissing(error)) return;
      this.publish({ phase: "error", message: "先前下载的更新未通过校验，请重新检查更新" });
    }
  }

  resumeInstallation(): Promise<PreparedInstall | undefined> {
    return this.#installer.resumeInstallation();
  }

  boot(executable: string): Promise<string | undefined> {
    return this.#installer.boot(executable);
  }

  markReady(): Promise<void> {
    return this.#installer.markReady();
  }
}

const released = ({ manifest: { version, revision, notes, publishedAt } }: Pick<Offer, "manifest">) => ({
  latestVersion: version,
  latestRevision: revision,
  notes,
  ...(publishedAt !== undefined && { publishedAt }),
});

/** Removes a stage that came to nothing. Where that fails, so does the download, with the reason that there was before. */
async function discard(stage: string, root: string, reason: unknown): Promise<void> {
  try {
    await removeOwned(stage, root);
  } catch (error) {
    if (reason instanceof Error)
      reason.message += `；临时更新文件清理失败，将在后续启动重试：${reasonText(error)}`;
    throw reason;
  }
}

/** What the user gets to read of a download that has failed. */
function failure(error: unknown): Partial<UpdateState> {
  const code = errorCode(error) ?? "UPDATE_FAILED";
  const reason = errorMessage(error);
  const message = ["EACCES", "EPERM", "EROFS", "EBUSY"].includes(code)
    ? `升级文件无法写入或正被占用。关闭其他客户端窗口，检查目录写入权限后点击“下载更新”。${reason}`
    : code === "UPDATE_CANCELLED"
      ? "下载已取消，可以重新下载更新"
      : code === "ENOSPC" && !(error instanceof SpaceError)
        ? "升级磁盘空间不足，已清理本次未完成下载。释放空间后点击“下载更新”。"
        : failureText(error);
  const space = error instanceof SpaceError ? error : undefined;
  return {
    message,
    errorCode: code,
    ...(space && { requiredBytes: space.requiredBytes }), // otherwise what the download has told at its start
    availableBytes: space?.availableBytes,
  };
}
