// Pictures that a user brings from the web or the clipboard for the agent to look at.
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { reasonText } from "../../common/failure-text.ts";
import { exactText, fieldsOf, firstText, listOf, numberOf } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";
import { rasterMime } from "../../common/raster-mime.ts";
import type { UiAccount, UiTools } from "./contract.ts";
import { imageExtension, MAX_UPLOAD_BYTES } from "./data-urls.ts";
import { WebPictureError } from "./safe-address.ts";
import { downloadPicture, type WebClient } from "./web-picture.ts";
import { inWorkFolder } from "./work-folder.ts";

/** Pictures up to this size are shown as they came. */
const SMALL = 4 * 1024 * 1024;

interface NormalImage {
  readonly mime: string;
  readonly dataUrl: string;
  /** Absent for a picture that was passed on as it is. */
  readonly width?: number;
  readonly height?: number;
}

export interface ReferenceImage {
  /** With its ending. */
  readonly name: string;
  readonly dataUrl: string;
  /** 0 when unknown. */
  readonly width: number;
  readonly height: number;
  readonly sourceUrl?: string;
}

/** Reference pictures from the web and the clipboard. A failure's `code` says what is wrong. */
export class ReferenceImages {
  readonly #tools: UiTools;
  readonly #client: WebClient;

  constructor(tools: UiTools, client: WebClient) {
    this.#tools = tools;
    this.#client = client;
  }

  async fetchReferenceImage(account: UiAccount, address: string): Promise<ReferenceImage> {
    const { bytes, contentType, url } = await downloadPicture(address, this.#client, account.signal);
    const name = nameIn(url);
    const image = await this._normalizeBufferToImageDataUrl(
      account,
      bytes,
      path.extname(name) || endingOf(contentType),
    );
    return {
      name: (cut(name.replace(/\.[^.]{1,8}$/, ""), 48) || "网络参考图") + imageExtension(image.mime),
      dataUrl: image.dataUrl,
      width: image.width ?? 0,
      height: image.height ?? 0,
      sourceUrl: url.href,
    };
  }

  async readClipboardReferenceImages(
    account: UiAccount,
  ): Promise<{ images: ReferenceImage[]; failedUrls: { url: string; error: string }[] }> {
    return inWorkFolder(path.join(account.root, ".tmp_clip_"), async (folder) => {
      const options = ["--out-dir", folder, "--max-count", "8", "--max-edge", "2048"];
      const found = fieldsOf(await this.#tools.tryPythonTool(account, ["clipboard-image", ...options]));
      const images: ReferenceImage[] = [];
      for (const one of listOf(found.images).map(fieldsOf)) {
        const bytes = await readFile(exactText(one.path) ?? "").catch(() => Buffer.alloc(0));
        if (bytes.length === 0 || bytes.length > MAX_UPLOAD_BYTES) continue;
        images.push({
          name: firstText(one.name) || `剪贴板图片_${images.length + 1}.png`,
          dataUrl: dataUrl(firstText(one.mime) || "image/png", bytes),
          width: numberOf(one.width),
          height: numberOf(one.height),
        });
      }
      const failedUrls: { url: string; error: string }[] = [];
      // A copied picture often comes with its address too.
      const copied = images.length > 0 ? [] : listOf(found.urls).slice(0, 8);
      for (const one of copied) {
        const url = firstText(one, fieldsOf(one).url);
        try {
          images.push(await this.fetchReferenceImage(account, url));
        } catch (error) {
          // Other copied addresses may well lead to no picture.
          if (fieldsOf(one).source === "html") failedUrls.push({ url, error: reasonText(error) });
        }
      }
      return { images, failedUrls };
    });
  }

  /** Makes any picture one that pages can show. `ending` tells the tool what a file without signature may be. */
  async _normalizeBufferToImageDataUrl(
    account: UiAccount,
    bytes: Buffer,
    ending = ".img",
  ): Promise<NormalImage> {
    if (bytes.length < 16) throw new WebPictureError("NOT_IMAGE", "图片数据无效或为空");
    const mime = rasterMime(bytes);
    const asItIs = mime && { mime, dataUrl: dataUrl(mime, bytes) };
    if (asItIs && bytes.length <= SMALL) return asItIs;
    return inWorkFolder(path.join(account.root, ".tmp_imgnorm_"), async (folder) => {
      const input = path.join(
        folder,
        `input${/^\.[a-z0-9]{1,8}$/i.test(ending) ? ending.toLowerCase() : ".img"}`,
      );
      const output = path.join(folder, "output.png");
      await writeFile(input, bytes);
      const call = ["normalize-image", input, output, "--max-edge", "2048"];
      const answer = await this.#tools.tryPythonTool(account, call);
      if (answer === undefined) {
        if (asItIs) return asItIs;
        throw new WebPictureError("NOT_IMAGE", "无法将该资源解析为有效图片");
      }
      const made = fieldsOf(answer);
      const madeMime = firstText(made.mime) || "image/png";
      return {
        mime: madeMime,
        width: numberOf(made.width),
        height: numberOf(made.height),
        dataUrl: dataUrl(madeMime, await readFile(firstText(made.path) || output)),
      };
    });
  }
}

const dataUrl = (mime: string, bytes: Buffer): string => `data:${mime};base64,${bytes.toString("base64")}`;

/** What the file behind an address is called; empty when that can't be told. */
function nameIn({ pathname }: URL): string {
  try {
    const name = decodeURIComponent(pathname.slice(pathname.lastIndexOf("/") + 1));
    return name.replaceAll(/[\\/:*?"<>|]+/g, "_").trim();
  } catch {
    return "";
  }
}

const ENDINGS = { bmp: ".bmp", webp: ".webp", jpeg: ".jpg" } as const;

const endingOf = (contentType: string): string =>
  Object.entries(ENDINGS).find(([type]) => contentType.includes(type))?.[1] ?? ".png";
