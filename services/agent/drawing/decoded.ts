import { PNG } from "pngjs";
import { render } from "./render.ts";
import { documentOf } from "./screen.ts";

/** A picture's pixels, whatever its format is. */
export async function decoded(file: Buffer, longest?: number): Promise<PNG> {
  const { width, height, type } = sizeIn(file);
  const scale = longest ? Math.min(1, longest / Math.max(width, height)) : 1;
  const size = { width: Math.round(width * scale), height: Math.round(height * scale) };
  const data = `data:image/${type};base64,${file.toString("base64")}`;
  const image = `<image width="${size.width}" height="${size.height}" preserveAspectRatio="none" xlink:href="${data}"/>`;
  const [png] = await render([documentOf(size, image)]);
  return PNG.sync.read(png as Buffer);
}

/** A file's ending says little: designs that users bring keep their format under another name. */
function sizeIn(file: Buffer): { width: number; height: number; type: "png" | "jpeg" } {
  if (file.readUInt32BE(0) === 0x89504e47)
    return { width: file.readUInt32BE(16), height: file.readUInt32BE(20), type: "png" };
  // A JPEG file tells its size in the first frame's header.
  for (
    let at = 2;
    file.readUInt16BE(0) === 0xffd8 && at + 9 < file.length;
    at += 2 + file.readUInt16BE(at + 2)
  ) {
    const marker = file[at + 1] ?? 0;
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker))
      return { width: file.readUInt16BE(at + 7), height: file.readUInt16BE(at + 5), type: "jpeg" };
  }
  throw new Error("练习引擎只能读取 PNG 和 JPEG 图片");
}
