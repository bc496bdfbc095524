// The pictures that stand for an effect on a page.
import { stat } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, textOf, type Fields } from "../common/fields.ts";
import { rasterMime } from "../common/raster-mime.ts";
import { fileReader, firstPresent, ordinary, relativeFile } from "../common/workshop-files.ts";

/** What a workshop takes as a picture of an effect. */
export interface PreviewRule {
  /** In bytes. */
  readonly largest: number;
  readonly smallestGif: number;
  /** The names that a still may have, the best first. */
  readonly posterCandidates: (detail: Fields, manifest: Fields) => readonly string[];
}

/** Where an effect's pictures are looked for: by what is recorded of it, and by reading its files. */
export interface EffectPictures {
  readonly detail: Fields;
  readonly manifest: Fields;
  /** A second folder for stills, with its closing slash. */
  readonly folder?: string;
  /** Nothing for a file that isn't there or is larger. */
  readonly read: (name: string, largest: number) => Promise<Buffer | undefined>;
}

/** Those of an effect with a folder on this machine. */
export const folderPictures = (base: string, detail: Fields, manifest: unknown): EffectPictures => ({
  detail,
  manifest: fieldsOf(manifest),
  read: async (name, largest) => {
    const found = await stat(await ordinary(path.join(base, relativeFile(name))));
    return found.isFile() && found.size <= largest ? fileReader(base, name) : undefined;
  },
});

/** The best moving preview. */
export const gifPreview = (
  { detail, read }: EffectPictures,
  { largest, smallestGif }: PreviewRule,
): Promise<Buffer | undefined> =>
  firstPresent(
    gifCandidates(detail).map((name) => async () => {
      const bytes = await read(name, largest);
      return bytes && bytes.length >= smallestGif && validGif(bytes) ? bytes : undefined;
    }),
  );

/** The best still, with its type. */
export const posterPreview = (
  { detail, manifest, folder, read }: EffectPictures,
  { largest, posterCandidates }: PreviewRule,
): Promise<{ readonly bytes: Buffer; readonly type: string } | undefined> =>
  firstPresent(
    posterCandidates(detail, manifest)
      .flatMap((name) => (folder ? [name, folder + name] : [name]))
      .map((name) => async () => {
        const bytes = await read(name, largest);
        const type = bytes && rasterMime(bytes);
        return type ? { bytes, type } : undefined;
      }),
  );

const gifNames = ["card-preview.gif", "catalog-card.gif", "preview.gif", "thumbnail.gif"];

/** Moving previews, the best first. */
function gifCandidates(detail: Fields): string[] {
  const recorded = [detail.cardPreview, detail.catalogPreview].map((preview) =>
    textOf(fieldsOf(preview).path),
  );
  const fitting = recorded.filter((name) => gifNames.includes(name.toLowerCase()));
  return [...new Set([...fitting, ...gifNames])];
}

const validGif = (bytes: Buffer): boolean => /^GIF8[79]a$/.test(bytes.toString("latin1", 0, 6));
