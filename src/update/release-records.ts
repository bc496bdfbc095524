import { lstat, readdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { CLIENT_EXECUTABLE } from "../common/client-files.ts";
import { errorCode, missingIs } from "../common/error-message.ts";
import { exactText, type Fields, fieldsOf } from "../common/fields.ts";
import { isInside, samePlace } from "../common/ordinary-path.ts";
import { parseJson } from "../common/parse-json.ts";
import { isBusy, retryPhysical } from "../common/retry-physical.ts";
import type { SignedEnvelope } from "../common/signed-envelope.ts";
import type { Channel } from "./contract.ts";
import { atomicJSON, existingDirectory, removeOwned, verifyTree } from "./file-guards.ts";
import { RESULT_FILE } from "./install-plan.ts";
import { readMessage } from "./read-message.ts";
import {
  isCount,
  isVersion,
  manifest,
  type ReleaseManifest,
  type ReleaseNumbers,
} from "./release-manifest.ts";
import { isFolderOf } from "./update-folders.ts";

/** A folder that holds a whole release, and which release that is. */
export interface StageRecord extends ReleaseNumbers {
  readonly directory: string;
}

/** What the updater remembers from start to start. */
export interface ReleaseRecord {
  /** The release that the client should run, and the one to fall back to. */
  readonly active?: StageRecord | null;
  readonly previous?: StageRecord | null;
  /** A start out of the active stage has begun and not reported ready. */
  readonly booting?: boolean;
  /** The revision that was given up last. */
  readonly failed?: number | null;
  readonly failedVersion?: string;
  /** Why, until a client has come up that tells its user. */
  readonly failureReason?: string | undefined;
  /** The client that users start, once a release was installed there. */
  readonly stableExecutable?: string | undefined;
  /** The folder of the install that was handed over last, until its end is known. */
  readonly installPlan?: string | undefined;
}

export interface Stage {
  readonly record: StageRecord;
  /** The client in it. */
  readonly app: string;
  readonly executable: string;
  readonly envelope: SignedEnvelope;
  readonly manifest: ReleaseManifest;
}

export interface ReleaseRecordsOptions {
  /** The folder of the updates. */
  readonly root: string;
  /** Where stages may lie. */
  readonly stageRoots: readonly string[];
  readonly key: string;
  readonly profile: Channel;
  /** The client that runs. */
  readonly executable: string;
}

const PENDING = "pending.json";
export const STATE = "state-v3.json";
/** An older client's, whose shortcut may still lead to the stage that it names. */
const OLD_STATE = "state.json";

/** The releases on this machine: which one should run, which one waits, and the folders that hold them. What a record
 * says of a path is never trusted. */
export class ReleaseRecords {
  readonly #options: ReleaseRecordsOptions;

  constructor(options: ReleaseRecordsOptions) {
    this.#options = options;
  }

  async readState(): Promise<ReleaseRecord> {
    return releaseRecord((await this.#read(STATE)) ?? (await this.#read(OLD_STATE)));
  }

  writeState(state: ReleaseRecord): Promise<void> {
    return atomicJSON(this.#options.root, STATE, state);
  }

  /** The downloaded release that isn't installed yet. */
  async readPending(): Promise<StageRecord | undefined> {
    return stageRecord(await this.#read(PENDING));
  }

  writePending(record: StageRecord): Promise<void> {
    return atomicJSON(this.#options.root, PENDING, record);
  }

  async removePending(): Promise<void> {
    await retryPhysical(() => rm(path.join(this.#options.root, PENDING), { force: true }));
  }

  async #read(name: string): Promise<Fields | undefined> {
    const file = path.join(this.#options.root, name);
    const found = await lstat(file).catch(missingIs(undefined));
    if (found?.isSymbolicLink()) throw new Error("更新状态文件不能是链接");
    return found && fieldsOf(await readMessage(file));
  }

  /** Looks through the whole stage that a record names. */
  async verifyRecord(record: StageRecord): Promise<Stage> {
    const stage = await this.readStage(record);
    await verifyTree(stage.app, stage.manifest.files);
    return stage;
  }

  /** The stage that a record names, with its signed manifest; its files may still be any. */
  async readStage(record: StageRecord): Promise<Stage> {
    const { directory, version, revision } = record;
    const root = path.dirname(directory);
    const wellPlaced =
      this.#options.stageRoots.includes(root) &&
      isFolderOf("stage", directory) &&
      path.basename(directory).startsWith(`stage-${revision}-`);
    if (!wellPlaced) throw new Error("已下载更新路径无效");
    await existingDirectory(root);
    await existingDirectory(directory);
    const file = path.join(directory, "manifest.json");
    if ((await lstat(file)).isSymbolicLink()) throw new Error("更新清单不能是链接");
    const envelope = parseJson(await readFile(file, "utf8")) as SignedEnvelope; // verified at once
    const release = manifest(envelope, this.#options.key, this.#options.profile);
    if (release.version !== version || release.revision !== revision) throw new Error("更新版本记录不一致");
    const app = path.join(directory, "app");
    return { record, app, executable: path.join(app, CLIENT_EXECUTABLE), envelope, manifest: release };
  }

  /** Removes from a folder of stages what no record names any more. */
  async cleanupStages(root = this.#options.root): Promise<void> {
    const state = await this.readState();
    const old = releaseRecord(await this.#read(OLD_STATE));
    const kept = [state.active, state.previous, old.active, old.previous, await this.readPending()];
    const isKept = (place: string) =>
      isFolderOf("stage", place)
        ? kept.some((record) => record && samePlace(path.resolve(record.directory), place))
        : !isFolderOf("install", place) || isUnfinished(place, state.installPlan);
    for (const name of await entriesOf(root)) {
      const place = path.join(root, name);
      if (isInside(place, this.#options.executable) || (await isKept(place))) continue;
      await removeOwned(place, root).catch(stillInUse);
    }
  }
}

async function entriesOf(root: string): Promise<string[]> {
  try {
    await existingDirectory(root);
    return await readdir(root);
  } catch (error) {
    if (["ENOENT", "EACCES", "EPERM", "ENODEV"].includes(errorCode(error) ?? "")) return [];
    throw error;
  }
}

const isUnfinished = async (install: string, recorded: string | undefined): Promise<boolean> =>
  recorded !== undefined &&
  samePlace(path.resolve(recorded), install) &&
  (await hasInstalled(install)) === undefined;

/** Whether an install has put its release in place; nothing while it hasn't ended. */
export async function hasInstalled(install: string): Promise<boolean | undefined> {
  const file = path.join(install, RESULT_FILE);
  if (!(await lstat(file).catch(missingIs(undefined)))?.isFile()) return undefined;
  const { installed } = fieldsOf(await readMessage(file));
  return typeof installed === "boolean" ? installed : undefined;
}

function stillInUse(error: unknown): void {
  if (!isBusy(error)) throw error;
}

function stageRecord(value: unknown): StageRecord | undefined {
  const { directory, version, revision } = fieldsOf(value);
  const whole = typeof directory === "string" && isVersion(version) && isCount(revision, 1);
  return whole ? { directory, version, revision } : undefined;
}

/** Keeps what else a record holds, as another client may have written it. */
function releaseRecord(found: Fields = {}): ReleaseRecord {
  return {
    ...found,
    active: stageRecord(found.active) ?? null,
    previous: stageRecord(found.previous) ?? null,
    booting: found.booting === true,
    stableExecutable: exactText(found.stableExecutable),
    installPlan: exactText(found.installPlan),
    failureReason: exactText(found.failureReason),
  };
}
