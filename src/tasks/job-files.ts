import { readdir, stat } from "node:fs/promises";
import path from "node:path";
import { isMissing } from "../common/error-message.ts";
import { fieldsOf, listOf, textOf, type Fields } from "../common/fields.ts";
import { FileFacts } from "../common/file-facts.ts";
import { accountKey } from "../common/sha256.ts";
import type {
  AudioTaskHost,
  CharacterTaskHost,
  EffectsTaskHost,
  MapTaskHost,
  UiTaskHost,
} from "./contract.ts";
import { mapPreviewAddresses } from "./map-task.ts";
import type { UiProjectNames } from "./ui-task.ts";

/** A workshop's jobs as its files tell them. */
export interface JobsOnDisk {
  readonly jobs: readonly Fields[];
  /** Whether every file was readable: only then is a job that is not here gone. */
  readonly whole: boolean;
}

const NO_JOBS: JobsOnDisk = { jobs: [], whole: true };

const documents = new FileFacts(fieldsOf);
const progressSteps = new FileFacts((progress) => textOf(fieldsOf(progress)["step"]));
const mapNames = new FileFacts((document) => {
  const { id, name } = fieldsOf(document);
  return { id: textOf(id), name: textOf(name) };
});
const uiProjects = new FileFacts(uiProjectNames);

/** States whose place among the steps does not depend on the runtime's progress file. */
const SETTLED = new Set(["editing", "preview_pending", "confirmed", "exported"]);
const REPORTED_STEPS = new Set(["reference", "art", "parts", "self_check"]);

export async function readDiskSkeletonJobs(
  host: CharacterTaskHost | undefined,
  owner: string | undefined,
): Promise<JobsOnDisk> {
  if (!host?.storage || !owner) return NO_JOBS;
  const root = path.join(host.storage, accountKey(owner), "jobs");
  const { jobs, whole } = await readJobFolders(root, /^[0-9a-f]{24}$/);
  const making = [...jobs].filter(([, job]) => !SETTLED.has(textOf(job["state"])));
  const files = new Map(making.map(([name]) => [name, path.join(root, name, "output", "progress.json")]));
  const progress = await progressSteps.read(root, [...files.values()]);
  return {
    whole,
    jobs: [...jobs].map(([name, job]) => {
      const named = { ...job, id: textOf(job["id"]) || name };
      const step = progress.facts.get(files.get(name) ?? "") ?? "";
      if (!REPORTED_STEPS.has(step)) return named;
      return { ...named, generationProgress: { ...fieldsOf(job["generationProgress"]), step } };
    }),
  };
}

export async function readDiskEffectsJobs(
  host: EffectsTaskHost | undefined,
  owner: string | undefined,
): Promise<JobsOnDisk> {
  if (!host || !owner) return NO_JOBS;
  const file = path.join(host.userDirectory(owner), "data", "studio.json");
  const { facts, whole } = await documents.read(file, [file]);
  return { jobs: listOf(facts.get(file)?.["jobs"]).map(fieldsOf), whole };
}

export const readDiskAudioJobs = (
  host: AudioTaskHost | undefined,
  owner: string | undefined,
): Promise<JobsOnDisk> =>
  readNamedJobs(host && owner && path.join(host.userRoot(owner), "ai-jobs"), /^[0-9a-f-]{36}$/i);

export async function readDiskMapJobs(
  host: MapTaskHost | undefined,
  owner: string | undefined,
): Promise<JobsOnDisk> {
  const root = resolveUserStorageRoot(host, owner);
  return readNamedJobs(root && path.join(root, "jobs"), JOB_NAME);
}

export async function readDiskUiJobs(
  host: UiTaskHost | undefined,
  owner: string | undefined,
): Promise<JobsOnDisk> {
  const root = resolveUserStorageRoot(host, owner);
  const { jobs, whole } = await readNamedJobs(root && path.join(root, "jobs"), JOB_NAME);
  return { jobs: jobs.map((job) => (job["steps"] ? job : withUiProgress(host, job))), whole };
}

/**
 * UI jobs as the running host shows them lack what the user asked for. Views that offer to draw or split a design again
 * start from it, and would otherwise send defaults in its place.
 */
export async function withUiWishes(
  host: UiTaskHost | undefined,
  owner: string | undefined,
  jobs: readonly Fields[],
): Promise<Fields[]> {
  const root = resolveUserStorageRoot(host, owner);
  const fileOf = (job: Fields) => path.join(root ?? "", "jobs", textOf(job["id"]), "job.json");
  const unknown = jobs.filter(
    (job) => JOB_NAME.test(textOf(job["id"])) && !host?.jobs.has(textOf(job["id"])),
  );
  const stored = root ? (await uiWishes.read(root, unknown.map(fileOf))).facts : undefined;
  return jobs.map((job) => {
    const known = host?.jobs.get(textOf(job["id"]));
    return {
      ...job,
      meta: { ...(known ? uiWishesOf(known) : stored?.get(fileOf(job))), ...fieldsOf(job["meta"]) },
    };
  });
}

const uiWishesOf = (job: unknown) => {
  const { params, prompt, iconPrompt, styleHint } = fieldsOf(fieldsOf(job)["meta"]);
  return { params, prompt, iconPrompt, styleHint };
};
const uiWishes = new FileFacts(uiWishesOf);

/** The account's folder of the map or UI workshop. */
export function resolveUserStorageRoot(
  host: MapTaskHost | UiTaskHost | undefined,
  owner: string | undefined,
): string | undefined {
  if (!host || !owner) return undefined;
  if (host.userRoot) return host.userRoot(owner);
  if ("userDirectory" in host && host.userDirectory) return host.userDirectory(owner);
  return "storage" in host && host.storage ? path.join(host.storage, accountKey(owner)) : undefined;
}

/** Map names by map id. A project's name wins over a template's. */
export async function readMapTitleIndex(
  host: MapTaskHost | undefined,
  owner: string | undefined,
): Promise<ReadonlyMap<string, string>> {
  const root = resolveUserStorageRoot(host, owner);
  const titles = new Map<string, string>();
  if (!root) return titles;
  for (const folder of ["projects", "templates"])
    for (const { id, name } of await readDocuments(mapNames, path.join(root, folder)))
      if (id && name && !titles.has(id)) titles.set(id, name);
  return titles;
}

export async function readUiProjectIndex(
  host: UiTaskHost | undefined,
  owner: string | undefined,
): Promise<ReadonlyMap<string, UiProjectNames>> {
  const root = resolveUserStorageRoot(host, owner);
  const projects = root ? await readDocuments(uiProjects, path.join(root, "projects")) : [];
  return new Map(projects.filter(({ id }) => id).map((project) => [project.id, project]));
}

/** A map job's picture on the disk, under the addresses it names or else in its folder. */
export async function findMapJobPreviewOnDisk(
  root: string | undefined,
  job: Fields,
): Promise<string | undefined> {
  const id = textOf(job["id"]);
  if (!root || !id) return undefined;
  for (const address of mapPreviewAddresses(job)) {
    const file = assetFile(root, "map-assets", address);
    if (file && (await fileSize(file)) !== undefined) return file;
  }
  for (const name of MAP_PREVIEWS) {
    const file = path.join(root, "jobs", id, name);
    if (await fileSize(file)) return file;
  }
  return undefined;
}

const MAP_PREVIEWS = [
  "concept_pixel.png",
  "concept_fit.png",
  "concept_approved.png",
  "concept.png",
  "concept.webp",
  "concept.jpg",
  "clean_pixel.png",
  "clean_base.png",
  "merged.png",
  "expand.png",
  "asset.png",
  "output.png",
];

/** An id from outside that may become part of a path. */
export const isSafeId = (id: string): boolean => /^[a-z0-9][a-z0-9_-]{1,63}$/i.test(id);

/** The file behind an address such as "/api/ui-assets/<project>/<path>?v=1", if it is one. */
export function assetFile(
  root: string,
  route: "map-assets" | "ui-assets",
  address: string,
): string | undefined {
  const match = new RegExp(`^/api/${route}/([^/]+)/(.+)$`).exec(address.split("?")[0] ?? "");
  try {
    const id = decodeURIComponent(match?.[1] ?? "");
    const name = decodeURIComponent(match?.[2] ?? "");
    return isSafeId(id) && name && !name.includes("..") ? path.join(root, "assets", id, name) : undefined;
  } catch {
    return undefined; // an escape that decodes to nothing names no file
  }
}

const fileSize = (file: string): Promise<number | undefined> =>
  stat(file).then(
    (found) => found.size,
    () => undefined,
  );

const JOB_NAME = /^[a-z0-9_-]{8,64}$/i;

async function readNamedJobs(folder: string | undefined, name: RegExp): Promise<JobsOnDisk> {
  if (!folder) return NO_JOBS;
  const { jobs, whole } = await readJobFolders(folder, name);
  return { jobs: [...jobs.values()].filter((job) => textOf(job["id"])), whole };
}

/** Every job.json below a folder, by the name of its own folder. */
async function readJobFolders(folder: string, name: RegExp) {
  const names = await list(folder);
  const files = new Map(
    names?.filter((one) => name.test(one)).map((one) => [one, path.join(folder, one, "job.json")]),
  );
  const { facts, whole } = await documents.read(folder, [...files.values()]);
  const jobs = new Map<string, Fields>();
  for (const [one, file] of files) {
    const job = facts.get(file);
    if (job) jobs.set(one, job);
  }
  return { jobs, whole: whole && names !== undefined };
}

async function readDocuments<T>(facts: FileFacts<T>, folder: string): Promise<T[]> {
  const names = (await list(folder))?.filter((name) => name.endsWith(".json")) ?? [];
  const found = await facts.read(
    folder,
    names.map((name) => path.join(folder, name)),
  );
  return [...found.facts.values()];
}

/** What a folder holds; nothing when it is missing, undefined when it can't be read. */
const list = (folder: string): Promise<string[] | undefined> =>
  readdir(folder).catch((error: unknown) => (isMissing(error) ? [] : undefined));

function withUiProgress(host: UiTaskHost | undefined, job: Fields): Fields {
  try {
    return { ...job, ...host?.computeUiJobProgress(job) };
  } catch {
    return job;
  }
}

function uiProjectNames(document: unknown): UiProjectNames {
  const project = fieldsOf(document);
  return {
    id: textOf(project["id"]),
    name: textOf(project["name"]) || "UI 工程",
    pages: listOf(project["pages"]).map((entry) => {
      const page = fieldsOf(entry);
      const widgets = listOf(page["widgets"]).map((one) => {
        const widget = fieldsOf(one);
        return [textOf(widget["id"]), textOf(widget["name"]) || textOf(widget["text"])] as const;
      });
      return {
        id: textOf(page["id"]),
        name: textOf(page["name"]) || textOf(page["title"]),
        widgets: new Map(widgets),
      };
    }),
  };
}
