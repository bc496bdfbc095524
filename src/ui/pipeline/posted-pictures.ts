import { randomUUID } from "node:crypto";
import type { UiAccount } from "../host/contract.ts";
import { decodeImageDataUrl } from "../host/data-urls.ts";

const MOST = 8;

/** Six hexadecimal digits that keep names of files apart. */
export const randomHex = (digits = 6): string => randomUUID().replaceAll("-", "").slice(0, digits);

export const isPicture = (value: unknown): value is string =>
  typeof value === "string" && value.startsWith("data:image/");

/** The pictures that a request brings along as data URLs: each once, at most eight. */
export const postedPictures = (...values: readonly unknown[]): readonly string[] =>
  [...new Set(values.flat().filter(isPicture))].slice(0, MOST);

/** Keeps posted pictures as a project's references and answers their addresses. One that can't be read is left out. */
export async function storeReferences(
  account: UiAccount,
  projectId: string,
  name: string,
  pictures: readonly string[],
): Promise<readonly string[]> {
  const urls: string[] = [];
  for (const [index, picture] of pictures.entries()) {
    const url = await storeReference(account, projectId, `${name}_${index + 1}`, picture);
    if (url) urls.push(url);
  }
  return urls;
}

export async function storeReference(
  { assets }: UiAccount,
  projectId: string,
  name: string,
  picture: string,
): Promise<string> {
  try {
    const { ext, buf } = decodeImageDataUrl(picture);
    return (await assets.saveProjectFile(projectId, `refs/${name}_${randomHex()}${ext}`, buf)).url;
  } catch (error) {
    console.error(`reference ${name}:`, error);
    return "";
  }
}
