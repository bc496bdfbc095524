import { readFile } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { isFields } from "../common/fields.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { sha256 } from "../common/sha256.ts";
import { openEnvelope } from "../common/signed-envelope.ts";
import type { CoreBundle } from "./contract.ts";

/** Checks a workshop's signed core bundle and answers its files. The key is the client's own when none is given. */
export async function verifyAndUnpackBundle(
  envelope: unknown,
  system: string,
  publicKeyPem?: string,
): Promise<CoreBundle> {
  if (!isFields(envelope)) throw new Error("服务端核心运行包响应无效");
  if (envelope.schema !== 1 || envelope.runtime !== "tovik-workshop-core-v1" || envelope.system !== system)
    throw new Error(`服务端核心运行包标识不匹配（${system}）`);
  const payload = openEnvelope(envelope, {
    key: publicKeyPem ?? (await readFile(path.join(appFolder, "update-public.pem"), "utf8")),
    malformed: "服务端核心运行包缺少签名载荷",
    forged: `服务端核心运行包签名校验失败（${system}）`,
  });
  if (!isFields(payload) || payload.system !== system || !isFields(payload.files))
    throw new Error("服务端核心运行包内容结构无效");
  const files = Object.entries(payload.files).map(([name, file]) => [name, unpackFile(name, file)] as const);
  return { system, version: payload.version || 1, files: new Map(files) };
}

function unpackFile(name: string, file: unknown): Buffer {
  if (
    !isRelativeName(name) ||
    name.includes("/") ||
    !isFields(file) ||
    typeof file.base64 !== "string" ||
    typeof file.sha256 !== "string" ||
    !Number.isSafeInteger(file.bytes)
  )
    throw new Error(`核心运行包文件条目无效：${name}`);
  const bytes = Buffer.from(file.base64, "base64");
  if (bytes.length !== file.bytes || sha256(bytes) !== file.sha256)
    throw new Error(`核心运行包文件摘要校验失败：${name}`);
  return bytes;
}

export function fileOf(bundle: CoreBundle, file: string): Buffer {
  const bytes = bundle.files.get(file);
  if (!bytes) throw new Error(`服务端核心包缺少组件：${file}`);
  return bytes;
}
