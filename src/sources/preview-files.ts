// Which pictures may stand for an effect, and whether a file is really one.
import { fieldsOf, textOf, type Fields } from "../common/fields.ts";

export const largestPreview = 6 * 1024 * 1024;

const gifNames = ["card-preview.gif", "catalog-card.gif", "preview.gif", "thumbnail.gif"];

/** Moving previews, the best first. */
export function gifCandidates(detail: Fields): string[] {
  const recorded = [detail.cardPreview, detail.catalogPreview].map((preview) =>
    textOf(fieldsOf(preview).path),
  );
  const fitting = recorded.filter((name) => gifNames.includes(name.toLowerCase()));
  return [...new Set([...fitting, ...gifNames])];
}

/** Stills, the best first. */
export function posterCandidates(detail: Fields, manifest: Fields): string[] {
  const names = [
    "catalog-poster.png",
    detail.poster,
    fieldsOf(manifest.runtime).poster,
    "poster.png",
    "poster.webp",
    "poster.jpg",
  ].map(textOf);
  return [
    ...new Set(names.filter((name) => /^[\w./-]+\.(png|webp|jpe?g)$/i.test(name) && !name.includes(".."))),
  ];
}

export const validGif = (bytes: Buffer): boolean =>
  bytes.length <= largestPreview && /^GIF8[79]a$/.test(bytes.toString("latin1", 0, 6));

const PNG = Buffer.from("89504e470d0a1a0a", "hex");
const JPEG = Buffer.from("ffd8ff", "hex");

/** What kind of picture the bytes are, by their beginning. */
export function rasterMime(bytes: Buffer): string | undefined {
  if (bytes.length < 12 || bytes.length > largestPreview) return undefined;
  if (bytes.subarray(0, 8).equals(PNG)) return "image/png";
  if (bytes.subarray(0, 3).equals(JPEG)) return "image/jpeg";
  const isWebp = bytes.toString("latin1", 0, 4) === "RIFF" && bytes.toString("latin1", 8, 12) === "WEBP";
  return isWebp ? "image/webp" : undefined;
}
