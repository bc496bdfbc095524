// Files that a page sends inside JSON, as base64 data URLs.
import path from "node:path";
import { rasterMime } from "../../common/raster-mime.ts";
import { isValidImageBytes } from "./image-headers.ts";

export const MAX_UPLOAD_BYTES = 48 * 1024 * 1024;

export interface DecodedFile {
  /** With its dot. */
  readonly ext: string;
  readonly buf: Buffer;
}

interface Form {
  /** What stands before the data; its first group names the type. */
  readonly head: RegExp;
  readonly wrong: string;
  readonly wrongSize: string;
}

function decode(value: unknown, { head, wrong, wrongSize }: Form): { type: string; buf: Buffer } {
  const text = typeof value === "string" ? value.trim() : "";
  const [found, type = ""] = head.exec(text) ?? [];
  if (found === undefined || text.includes("\n")) throw new Error(wrong);
  const buf = Buffer.from(text.slice(found.length), "base64");
  if (buf.length === 0 || buf.length > MAX_UPLOAD_BYTES) throw new Error(wrongSize);
  return { type: type.toLowerCase(), buf };
}

const IMAGE: Form = {
  head: /^data:image\/(png|jpe?g|webp|gif);base64,/i,
  wrong: "请提供有效的 PNG / JPG / WebP / GIF 图片",
  wrongSize: "图片体积超出限制",
};
const AUDIO: Form = {
  head: /^data:audio\/([\w.+-]+);base64,/i,
  wrong: "请提供有效的 WAV / OGG / MP3 / FLAC 音频文件",
  wrongSize: "音频体积超出限制",
};
const FONT: Form = {
  head: /^data:([^;]+);base64,/i,
  wrong: "请提供有效的 TTF / OTF / WOFF / WOFF2 字体文件",
  wrongSize: "字体文件体积超出限制",
};

export function decodeImageDataUrl(value: unknown): DecodedFile {
  const { type, buf } = decode(value, IMAGE);
  // A phone's HEIC may be called .jpg, and browsers go by the name.
  if (!rasterMime(buf) && !/^GIF8[79]a/.test(buf.toString("latin1", 0, 6))) throw new Error(IMAGE.wrong);
  return { ext: type === "jpeg" ? ".jpg" : `.${type}`, buf };
}

export function decodeAudioDataUrl(value: unknown, filename = "sound.wav"): DecodedFile {
  const { type, buf } = decode(value, AUDIO);
  const told = ["wav", "ogg", "flac"].find((name) => type.includes(name)) ?? "mp3";
  return { ext: extensionOf(filename, [".wav", ".ogg", ".mp3", ".flac"]) ?? `.${told}`, buf };
}

export function decodeFontDataUrl(value: unknown, filename = "custom-font.ttf"): DecodedFile {
  const { type, buf } = decode(value, FONT);
  const told = ["woff2", "woff", "otf"].find((name) => type.includes(name));
  const guessed = told ?? (type.includes("opentype") ? "otf" : "ttf");
  return { ext: extensionOf(filename, [".ttf", ".otf", ".woff", ".woff2"]) ?? `.${guessed}`, buf };
}

function extensionOf(filename: string, known: readonly string[]): string | undefined {
  const ext = path.extname(filename).toLowerCase();
  return known.includes(ext) ? ext : undefined;
}

const EXTENSIONS: Readonly<Record<string, string>> = { "image/jpeg": ".jpg", "image/webp": ".webp" };

/** The ending that belongs to a type of picture. */
export const imageExtension = (mime: string | undefined): string => EXTENSIONS[mime ?? ""] ?? ".png";

/** A picture that the agent answered with: a data URL, or base64 alone. Nothing for anything else. */
export function decodeImageResultPayload(raw: unknown): DecodedFile | undefined {
  const text = typeof raw === "string" ? raw.trim() : "";
  if (text.startsWith("data:image/"))
    try {
      const file = decodeImageDataUrl(text);
      return isValidImageBytes(file.buf) ? file : undefined;
    } catch {
      return undefined;
    }
  if (text.length < 64 || /[^a-z0-9+/=\r\n]/i.test(text)) return undefined;
  const buf = Buffer.from(text, "base64");
  return isValidImageBytes(buf) ? { ext: imageExtension(rasterMime(buf)), buf } : undefined;
}
