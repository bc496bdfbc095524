import { lstat, readdir, readFile, realpath, stat } from "node:fs/promises";
import path from "node:path";
import { contentType } from "../common/content-type.ts";
import { fieldsOf, listOf, textOf, type Fields } from "../common/fields.ts";
import { isInside, readOrdinary } from "../common/ordinary-path.ts";
import { parseJson } from "../common/parse-json.ts";
import { accountKey } from "../common/sha256.ts";
import type { TaskContext, TaskMedia, TaskSystem } from "./contract.ts";
import {
  assetFile,
  findMapJobPreviewOnDisk,
  isSafeId,
  readDiskEffectsJobs,
  resolveUserStorageRoot,
} from "./job-files.ts";
import { uiPreviewAddresses } from "./ui-task.ts";
import { workshopOf } from "./workshops.ts";

const IMAGE_BYTES = 25 * 1024 * 1024;
const AUDIO_BYTES = 30 * 1024 * 1024;

/**
 * A task's picture, one sub-page's design ("subpage:" and its id) or a finished sound ("audio"). Null when there is
 * none. Only files of the account's own folder are read.
 */
export async function getTaskMedia(
  context: TaskContext,
  system: string,
  id: string,
  subKey = "",
): Promise<TaskMedia | null> {
  const { owner } = context;
  const workshop = workshopOf(system);
  if (!owner || !workshop?.id.test(id) || !workshop.host(context)) return null;
  const find = MEDIA[system as TaskSystem]; // a system with a workshop is one of the five
  return (await find({ ...context, owner, id, subKey })) ?? null;
}

interface MediaCall extends TaskContext {
  readonly owner: string;
  readonly id: string;
  readonly subKey: string;
}

const MEDIA: Readonly<Record<TaskSystem, (task: MediaCall) => Promise<TaskMedia | undefined>>> = {
  async ui({ uiHost, owner, id, subKey }) {
    const root = resolveUserStorageRoot(uiHost, owner);
    if (!root) return undefined;
    const job = fieldsOf(uiHost?.jobs.get(id) ?? (await readJob(path.join(root, "jobs", id))));
    for (const place of subKey.startsWith("subpage:") ? subPageImages(job, subKey.slice(8)) : uiImages(job)) {
      const file = await findUiAssetOnDisk(root, textOf(place));
      if (file) return picture(root, [file]);
    }
    return undefined;
  },

  async map({ mapHost, owner, id }) {
    const root = resolveUserStorageRoot(mapHost, owner);
    if (!root) return undefined;
    const job = fieldsOf(mapHost?.jobs?.get(id) ?? (await readJob(path.join(root, "jobs", id))));
    const file = await findMapJobPreviewOnDisk(root, job);
    return file ? picture(root, [file]) : undefined;
  },

  async skeleton({ host, owner, id }) {
    if (!host?.storage) return undefined;
    const root = path.join(host.storage, accountKey(owner));
    const folder = path.join(root, "jobs", id);
    const thumbnails = path.join(folder, "runtime-cache", "thumbnails");
    const names = await readdir(thumbnails).catch(() => []);
    const latest = names.findLast((name) => name.endsWith(".png"));
    return picture(root, [latest ? path.join(thumbnails, latest) : path.join(folder, "reference.png")]);
  },

  async effects({ effectsHost, owner, id }) {
    if (!effectsHost) return undefined;
    const root = effectsHost.userDirectory(owner);
    const { jobs } = await readDiskEffectsJobs(effectsHost, owner);
    const result = textOf(jobs.find((job) => textOf(job["id"]) === id)?.["resultId"]);
    const finished = result && effectsHost.outputPath(owner).directory;
    const folders = [path.join(root, "data", "jobs", id), path.join(root, "jobs", id)];
    if (finished && isInside(finished, path.join(finished, result)))
      folders.unshift(path.join(finished, result));
    for (const folder of folders) {
      const names = ["preview.webp", "preview.gif", "preview.png", "atlas.png", "sheet.png"];
      const found = await picture(
        folder,
        names.map((name) => path.join(folder, name)),
      );
      if (found) return found;
    }
    return undefined;
  },

  async audio({ audioHost, owner, id, subKey }) {
    if (!audioHost) return undefined;
    const root = audioHost.userRoot(owner);
    const folder = path.join(root, "ai-jobs", id);
    if (subKey !== "audio") {
      const names = ["reference.png", "reference.jpg", "reference.jpeg", "reference.webp"];
      return picture(
        root,
        names.map((name) => path.join(folder, name)),
      );
    }
    const job = await readJob(folder);
    const sound = textOf(job["resultSoundId"]) || textOf(job["resultBgmId"]);
    if (!isSafeId(sound)) return undefined;
    const files = [audioHost.catalogDir(owner), path.join(root, "bgm"), folder].flatMap((place) =>
      [".wav", ".ogg", ".mp3"].map((ending) => path.join(place, sound + ending)),
    );
    return media("audio", root, files, AUDIO_BYTES);
  },
};

const picture = (root: string, files: readonly string[]) => media("image", root, files, IMAGE_BYTES);

/** The first of the files that may be read. */
async function media(
  kind: TaskMedia["kind"],
  root: string,
  files: readonly string[],
  atMost: number,
): Promise<TaskMedia | undefined> {
  for (const file of files) {
    const bytes = await readOrdinaryBuffer(root, file, atMost);
    if (!bytes) continue;
    const mime = contentType(file);
    return { ok: true, kind, mime, dataUrl: `data:${mime};base64,${bytes.toString("base64")}` };
  }
  return undefined;
}

/** A file's bytes, if it lies in the folder with all links resolved and is itself no link, not empty and not too large. */
async function readOrdinaryBuffer(root: string, file: string, atMost: number): Promise<Buffer | undefined> {
  if (!isInside(path.resolve(root), path.resolve(file))) return undefined;
  try {
    const [inside, real, own] = await Promise.all([realpath(root), realpath(file), lstat(file)]);
    if (own.isSymbolicLink() || !isInside(inside, real)) return undefined;
    const bytes = await readOrdinary(real, { atMost, linked: "", invalid: "" });
    return bytes.length > 0 ? bytes : undefined;
  } catch {
    return undefined;
  }
}

const readJob = async (folder: string): Promise<Fields> => {
  try {
    return fieldsOf(parseJson(await readFile(path.join(folder, "job.json"), "utf8")));
  } catch {
    return {};
  }
};

/** The file that a UI job names by its path or by its address in the workshop. */
async function findUiAssetOnDisk(root: string, place: string): Promise<string | undefined> {
  const file =
    path.isAbsolute(place) && isInside(path.resolve(root), path.resolve(place))
      ? place
      : assetFile(root, "ui-assets", place);
  return file && (await stat(file).catch(() => undefined)) ? file : undefined;
}

function subPageImages(job: Fields, id: string): unknown[] {
  const plan = fieldsOf(job["meta"])["subpagePlan"];
  const pages = listOf(Array.isArray(plan) ? plan : fieldsOf(job["result"])["subpages"]).map(fieldsOf);
  const page = pages.find((one) => textOf(one["id"]) === id);
  return [page?.["conceptDiskPath"], page?.["conceptImageUrl"]];
}

const uiImages = (job: Fields): unknown[] => [
  fieldsOf(job["meta"])["conceptDiskPath"],
  ...uiPreviewAddresses(job),
];
