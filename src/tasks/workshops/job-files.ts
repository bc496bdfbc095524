import { readdir, readFile, stat } from "node:fs/promises";
import path from "node:path";
import { isMissing } from "../../common/error-message.ts";
import { fieldsOf, textOf, type Fields } from "../../common/fields.ts";
import { FileFacts } from "../../common/file-facts.ts";
import { parseJson } from "../../common/parse-json.ts";
import { accountKey } from "../../common/sha256.ts";
import type { MapHost, UiTaskHost } from "../contract.ts";

/** A workshop's jobs as its host or its files tell them. */
export interface JobsRead {
  readonly jobs: readonly Fields[];
  /** Whether these are all: only then is a job that is not here gone. */
  readonly whole: boolean;
  /** The running host did not answer, so nobody knows what it works on. */
  readonly silent?: true;
}

export const NO_JOBS: JobsRead = { jobs: [], whole: true };

/** Documents as they are, kept while their files don't change. */
export const documents = new FileFacts(fieldsOf);

/** The account's folder of the map or UI workshop. */
export function resolveUserStorageRoot(
  host: MapHost | UiTaskHost | undefined,
  owner: string | undefined,
): string | undefined {
  if (!host || !owner) return undefined;
  if (host.userRoot) return host.userRoot(owner);
  if ("userDirectory" in host && host.userDirectory) return host.userDirectory(owner);
  return "storage" in host && host.storage ? path.join(host.storage, accountKey(owner)) : undefined;
}

/** What the folders of the map and UI workshops' jobs are called. */
export const JOB_NAME = /^[a-z0-9_-]{8,64}$/i;

export async function readNamedJobs(folder: string | undefined, name: RegExp): Promise<JobsRead> {
  if (!folder) return NO_JOBS;
  const { jobs, whole } = await readJobFolders(folder, name);
  return { jobs: [...jobs.values()].filter((job) => textOf(job.id)), whole };
}

/** Every job.json below a folder, by the name of its own folder. */
export async function readJobFolders(folder: string, name: RegExp) {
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

/** The job in a folder; without any field when it can't be read. */
export const readJob = async (folder: string): Promise<Fields> => {
  try {
    return fieldsOf(parseJson(await readFile(path.join(folder, "job.json"), "utf8")));
  } catch {
    return {};
  }
};

/** How long a folder without news is taken as it was seen, in milliseconds. */
const LOOK_AGAIN = 10_000;

/** What all documents of a folder say. The client moves each that it writes into its place, which changes the folder's
 * own time; what others write into one without moving it is seen when all are looked at again. */
export class FolderFacts<T> {
  readonly #files: FileFacts<T>;
  readonly #seen = new Map<string, { readonly changed: number; readonly at: number; readonly facts: T[] }>();

  constructor(pick: (document: unknown, file: string) => T) {
    this.#files = new FileFacts(pick);
  }

  async read(folder: string): Promise<readonly T[]> {
    const at = performance.now();
    const changed = await stat(folder).then(
      ({ mtimeMs }) => mtimeMs,
      () => undefined,
    );
    const seen = this.#seen.get(folder);
    if (seen && seen.changed === changed && at - seen.at < LOOK_AGAIN) return seen.facts;
    const names = await list(folder);
    const files = names?.filter((name) => name.endsWith(".json")).map((name) => path.join(folder, name));
    const found = await this.#files.read(folder, files ?? []);
    const facts = [...found.facts.values()];
    if (files && found.whole && changed !== undefined) this.#seen.set(folder, { changed, at, facts });
    return facts;
  }
}

/** What a folder holds; nothing when it is missing, undefined when it can't be read. */
const list = (folder: string): Promise<string[] | undefined> =>
  readdir(folder).catch((error: unknown) => (isMissing(error) ? [] : undefined));
