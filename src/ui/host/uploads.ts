import { randomUUID } from "node:crypto";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { exactText, textOf } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";
import type { ProjectWork, UiAccount, UiTools } from "./contract.ts";
import { decodeAudioDataUrl, decodeFontDataUrl, decodeImageDataUrl, type DecodedFile } from "./data-urls.ts";
import { unpackEffect } from "./effect-package.ts";
import { probeImageDimensions } from "./image-headers.ts";
import { effectSummary } from "./source-effects.ts";
import { inWorkFolder } from "./work-folder.ts";

interface Role {
  readonly name: string;
  readonly folder: string;
  /** How the image tool cuts such a picture out of its ground. */
  readonly cutout?: readonly string[];
}

const ICON: Role = { name: "icon", folder: "icons", cutout: ["--max-size", "256", "--square"] };

/** What an uploaded picture can be for. */
const ROLES: readonly Role[] = [
  ICON,
  { name: "background", folder: "screens" },
  { name: "wordart", folder: "wordart", cutout: ["--max-size", "1024"] },
  { name: "part", folder: "parts" },
  { name: "reference", folder: "images" },
  { name: "widget", folder: "images" },
];

const newId = (prefix: string, length: number): string => prefix + randomUUID().slice(0, length);

/** Brings the user's own pictures, fonts, effects and sounds into a project. */
export const uploadsWith = (
  tools: UiTools,
): Readonly<Record<"uploadAsset" | "uploadFont" | "importEffect" | "importAudio", ProjectWork>> => ({
  async uploadAsset(account, projectId, { role, dataUrl, cutout }) {
    const { name, folder, cutout: options } = ROLES.find((each) => each.name === role) ?? ICON;
    const given = decodeImageDataUrl(dataUrl);
    const isCut = options && cutout !== false && given.ext !== ".gif";
    const { ext, buf } = isCut ? await cutOut(account, tools, given, options) : given;
    const file = `${folder}/${newId(`${name}_`, 8)}${ext}`;
    const { url } = await account.assets.saveProjectFile(projectId, file, buf);
    return { url, ...probeImageDimensions(buf) };
  },

  async uploadFont(account, projectId, { name, filename: given, dataUrl }) {
    const filename = exactText(given);
    const { ext, buf } = decodeFontDataUrl(dataUrl, filename);
    const id = newId("font-", 8);
    const { url } = await account.assets.saveProjectFile(projectId, `fonts/${id}${ext}`, buf);
    const called = textOf(name) || path.win32.basename(filename ?? "", ext);
    return {
      font: {
        id,
        name: cut(called.trim(), 48).trim() || "自定义字体",
        family: `TovikCustom_${id.replaceAll(/\W/g, "_")}`,
        url,
        filename: id + ext,
      },
    };
  },

  async importEffect({ assets, documents }, projectId, { name: given, zipBase64, dataUrl }) {
    const name = cut((textOf(given) || "导入特效").trim(), 60);
    const source = "本地导入特效";
    const id = newId("impfx-", 10);
    if (zipBase64 && typeof zipBase64 === "string") {
      const folder = path.join(assets.projectAssetDir(projectId), "effects", id);
      const zip = Buffer.from(zipBase64, "base64");
      const { summary } = await documents.writeFor("projects", projectId, () =>
        unpackEffect(zip, id, name, folder),
      );
      return { effect: effectSummary(summary, source) };
    }
    const { ext, buf } = decodeImageDataUrl(dataUrl);
    const { url } = await assets.saveProjectFile(projectId, `effects/${id}${ext}`, buf);
    const pictures = { imageUrl: url, previewUrl: url };
    return {
      effect: { id, kind: "image", name, source, category: "imported", ...pictures, duration: 1.5 },
    };
  },

  async importAudio({ assets }, projectId, { name: given, filename, dataUrl }) {
    const name = cut((textOf(given) || "本地交互音效").trim(), 64);
    const { ext, buf } = decodeAudioDataUrl(dataUrl, exactText(filename));
    const id = newId("impsfx-", 10);
    const { url } = await assets.saveProjectFile(projectId, `audio/${id}${ext}`, buf);
    return {
      sound: { id, kind: "file", name, source: "本地导入音效", category: "ui", url, duration: 0.6 },
    };
  },
});

/** The picture without its ground, or as it came when that fails. */
const cutOut = (
  account: UiAccount,
  tools: UiTools,
  file: DecodedFile,
  options: readonly string[],
): Promise<DecodedFile> =>
  inWorkFolder(path.join(account.root, "jobs/cut-"), async (folder) => {
    const [input, output] = [path.join(folder, `in${file.ext}`), path.join(folder, "out.png")];
    await writeFile(input, file.buf);
    const answer = await tools.tryPythonTool(account, ["cutout", input, output, ...options]);
    const buf = answer === undefined ? undefined : await readFile(output).catch(() => undefined);
    return buf ? { ext: ".png", buf } : file;
  });
