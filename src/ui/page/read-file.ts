import { fileToDataUrl } from "../../common/page/pictures.ts";

/** A chosen file as a data address. */
export const readFileAsDataUrl = (file: File): Promise<string> =>
  fileToDataUrl(file).catch((cause: unknown) => {
    throw new Error("读取本地文件失败", { cause });
  });

/** The bytes of a chosen archive in base64. */
export const readFileAsBase64 = (file: File): Promise<string> =>
  fileToDataUrl(file).then(
    (address) => address.slice(address.indexOf(",") + 1),
    (cause: unknown) => {
      throw new Error("读取压缩包失败", { cause });
    },
  );
