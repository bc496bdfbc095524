// The sounds of the audio workshop: the account's own, and the samples of its libraries.
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { fieldsOf, listOf, numberOf, textOf, type Fields } from "../common/fields.ts";
import { FileFacts } from "../common/file-facts.ts";
import { isInside } from "../common/ordinary-path.ts";
import { stat } from "../common/quick-files.ts";
import { jsonIfPresent, listFiles, ordinary, readJsonText, relativeFile } from "../common/workshop-files.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import { Listing } from "./listing.ts";

interface SoundFacts {
  readonly id: string;
  readonly name: string;
  /** Empty without one. */
  readonly category: string;
  /** Seconds; 0 when nobody has measured it. */
  readonly duration: number;
  /** At most 40 points: enough for a small drawing. */
  readonly waveform: readonly number[];
}

/** A sound of the account. */
export interface SoundRecord extends SoundFacts {
  /** One that the audio workshop brings. */
  readonly builtin: boolean;
  readonly updatedAt: string;
  readonly base: string;
  /** The name of its file in that folder. */
  readonly wavName: string;
  readonly bytes: number;
}

/** A sample of a library. Whether its file is there shows when it is asked for. */
export interface SampleRecord extends SoundFacts {
  /** The library's folder. */
  readonly base: string;
  readonly file: string;
}

interface Taxonomy {
  readonly categories: readonly { readonly id: string; readonly name: string }[];
  /** By sound id. */
  readonly meta: Fields;
}

export interface SoundListing {
  readonly sounds: readonly SoundRecord[];
  /** Those whose id no sound has. */
  readonly samples: readonly SampleRecord[];
  /** The categories that the user has made. */
  readonly categories: Taxonomy["categories"];
  readonly failures: readonly unknown[];
}

export class SoundSource {
  readonly #records = new FileFacts(recordOf, readJsonText);
  readonly #indexes = new FileFacts(samplesOf, readJsonText);

  async list(sources: WorkshopSources): Promise<SoundListing> {
    const { audioDir, ensureAudioShowcase } = sources;
    const sounds = new Listing<SoundRecord>();
    let taxonomy = noTaxonomy;
    if (audioDir) {
      await ensureAudioShowcase?.().catch(sounds.note);
      try {
        const base = await ordinary(audioDir);
        taxonomy = await readTaxonomy(base);
        await this.#addSounds(sounds, base, taxonomy);
      } catch (error) {
        sounds.note(error);
      }
    }
    const libraries = new Listing<readonly SampleRecord[]>();
    await libraries.add(sampleLibraries(sources).map((library) => () => this.#samples(library)));
    const taken = new Set(sounds.found.map(({ id }) => id));
    const samples = libraries.found.flat().filter(({ id }) => !taken.has(id) && taken.add(id));
    return {
      sounds: sounds.found,
      samples,
      categories: taxonomy.categories,
      failures: [...sounds.failures, ...libraries.failures],
    };
  }

  async #addSounds(listing: Listing<SoundRecord>, base: string, { meta }: Taxonomy): Promise<void> {
    const plain = new Set(await listFiles(base, /./));
    const ids = [...plain].flatMap((name) => /^([a-z0-9-]{1,80})\.json$/i.exec(name)?.[1] ?? []);
    const wanted = ids.filter((id) => !fieldsOf(meta[id]).deleted);
    const fileOf = (id: string) => path.join(base, `${id}.json`);
    const { facts, failures } = await this.#records.read(base, wanted.map(fileOf));
    failures.forEach(listing.note);
    await listing.add(
      wanted.map((id) => async () => {
        const record = facts.get(fileOf(id));
        return record && soundRecord(id, record, fieldsOf(meta[id]), { base, plain });
      }),
    );
  }

  /** What a library's index lists, as far as it lies inside the library. */
  async #samples(library: string): Promise<readonly SampleRecord[]> {
    const index = path.join(library, "index.json");
    const { facts, failures } = await this.#indexes.read(library, [index]);
    if (failures.length > 0) throw failures[0];
    const samples = facts.get(index) ?? [];
    if (samples.length === 0) return [];
    const base = await ordinary(library);
    return samples.flatMap((sample) => {
      const file = path.resolve(base, sample.file);
      return isInside(base, file) ? [{ ...sample, base, file }] : [];
    });
  }

  /** Looks a sample up in all libraries. */
  async findSample(id: string, sources: WorkshopSources): Promise<SampleRecord | undefined> {
    for (const library of sampleLibraries(sources)) {
      const samples = await this.#samples(library).catch(() => []);
      const found = samples.find((sample) => sample.id === id);
      if (found) return found;
    }
    return undefined;
  }

  clear(): void {
    this.#records.clear();
    this.#indexes.clear();
  }
}

/** The sample libraries of an account: the one that the client ships, then the account's own. */
function sampleLibraries({ audioDir, audioLibraryRoot }: WorkshopSources): string[] {
  if (!audioDir && !audioLibraryRoot) return [];
  return [
    audioLibraryRoot ?? path.resolve(appFolder, "../audio_library"),
    ...(audioDir ? [path.join(audioDir, "../custom-samples")] : []),
  ];
}

const noTaxonomy: Taxonomy = { categories: [], meta: {} };

async function readTaxonomy(audioDir: string): Promise<Taxonomy> {
  const taxonomy = fieldsOf(
    await jsonIfPresent(path.join(audioDir, "../taxonomy.json")).catch(() => undefined),
  );
  const categories = listOf(taxonomy.customCategories)
    .map(fieldsOf)
    .map(({ id, name }) => ({ id: textOf(id), name: textOf(name) }))
    .filter(({ id, name }) => id && name);
  return { categories, meta: fieldsOf(taxonomy.soundMeta) };
}

const numbers = (value: unknown) => listOf(value).filter((one): one is number => typeof one === "number");

const thin = (waveform: readonly number[], step: number): readonly number[] =>
  waveform.filter((_, index) => index % step === 0).slice(0, 40);

const durationOf = (value: unknown): number => Math.max(0, numberOf(value));

/** What a listing keeps of a sound's record; its recipe may be long. */
function recordOf(document: unknown) {
  const { wavFile, name, category, builtin, updatedAt, analysis } = fieldsOf(document);
  return {
    wavFile: textOf(wavFile),
    name: textOf(name),
    category: textOf(category),
    builtin: Boolean(builtin),
    updatedAt: textOf(updatedAt),
    duration: durationOf(fieldsOf(analysis).durationSec),
    waveform: thin(numbers(fieldsOf(analysis).waveform), 4),
  };
}

/** The sizes of sounds by their records. A sound is written before its record, so one look for each record does. */
const sizes = new WeakMap<object, number>();

async function soundRecord(
  id: string,
  stored: ReturnType<typeof recordOf>,
  given: Fields,
  { base, plain }: { readonly base: string; readonly plain: ReadonlySet<string> },
): Promise<SoundRecord | undefined> {
  const { wavFile, ...record } = stored;
  const wavName = relativeFile(wavFile || `${id}.wav`);
  const file = path.join(base, wavName);
  // Of what lies in the folder itself it is known that it's a file and no link.
  const isPlain = plain.has(wavName);
  const bytes = (isPlain && sizes.get(stored)) || (await fileSize(isPlain ? file : await ordinary(file)));
  if (bytes === undefined) return undefined;
  sizes.set(stored, bytes);
  return {
    ...record,
    id,
    name: textOf(given.name) || record.name || id,
    category: (textOf(given.category) || record.category).trim(),
    base,
    wavName,
    bytes,
  };
}

async function fileSize(file: string): Promise<number | undefined> {
  const found = await stat(file);
  return found.isFile() ? found.size : undefined;
}

const samplesOf = (document: unknown) =>
  listOf(fieldsOf(document).samples)
    .map(fieldsOf)
    .flatMap((sample) => {
      const id = textOf(sample.id);
      const file = textOf(sample.path).replaceAll("\\", "/").replace(/^\/+/, "");
      if (!id || !file) return [];
      const waveform = numbers(sample.waveform);
      return [
        {
          id,
          file,
          name: textOf(sample.name) || id,
          category: textOf(sample.category).trim(),
          duration: durationOf(sample.durationSec),
          waveform: thin(waveform, Math.max(1, Math.floor(waveform.length / 40))),
        },
      ];
    });
