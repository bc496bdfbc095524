import { generateKeyPairSync } from "node:crypto";
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { expect, test } from "vitest";
import { SigningKey } from "../../services/release/signing-key.ts";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE } from "../common/client-files.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";
import { compare, compareRelease, manifest } from "./release-manifest.ts";

const MIB = 1024 * 1024;
const file = { bytes: 1, sha256: "a".repeat(64) };
const files = { [CLIENT_EXECUTABLE]: file, [CLIENT_ARCHIVE]: file };
const release = {
  schema: 2,
  runtime: "windows-full-v1",
  platform: "win32",
  arch: "x64",
  profile: "release",
  version: "1.2.10",
  revision: 7,
  notes: "",
  files,
  package: { path: "1.2.10-7/package.zip", ...file },
};

async function openKey(): Promise<SigningKey> {
  const place = path.join(await temporaryFolder(), "key.pem");
  const { privateKey } = generateKeyPairSync("ed25519");
  await writeFile(place, privateKey.export({ type: "pkcs8", format: "pem" }));
  return SigningKey.open(place);
}

test("takes a signed release, and nothing that breaks a rule", async () => {
  const key = await openKey();
  const read = (changes: object, channel = "release") =>
    manifest(key.seal({ ...release, ...changes }), key.publicPem, channel as "release");
  expect(read({})).toEqual(release);
  expect(read({ files: { ...files, big: { ...file, bytes: 512 * MIB } } }).files.big?.bytes).toBe(512 * MIB);

  for (const [changes, message] of [
    [{ version: "1.2" }, "更新版本号无效"],
    [{ version: "1.2.34567" }, "更新版本号无效"],
    [{ profile: "local" }, "更新包与当前客户端不兼容"],
    [{ revision: 0 }, "更新包与当前客户端不兼容"],
    [{ revision: "7" }, "更新包与当前客户端不兼容"],
    [{ files: [file] }, "更新清单不完整"],
    [{ notes: "a".repeat(10_001) }, "更新清单不完整"],
    [{ files: { [CLIENT_EXECUTABLE]: file } }, "更新包缺少客户端运行文件"],
    [{ files: { ...files, big: { ...file, bytes: 512 * MIB + 1 } } }, "更新文件无效"],
    [{ files: { ...files, "../out": file } }, "更新文件无效"],
    [{ files: { ...files, odd: { ...file, sha256: "A".repeat(64) } } }, "更新文件无效"],
    [
      {
        files: {
          ...files,
          ...Object.fromEntries([1, 2, 3, 4].map((n) => [String(n), { ...file, bytes: 512 * MIB }])),
        },
      },
      "更新包解压后超过大小限制",
    ],
    [{ package: { ...release.package, path: "1.2.10-6/package.zip" } }, "更新下载信息无效"],
    [{ package: { ...release.package, bytes: 0 } }, "更新下载信息无效"],
  ] as const)
    expect(() => read(changes), JSON.stringify(changes).slice(0, 100)).toThrow(message);

  const { payload, signature } = key.seal(release);
  const changed = payload.replace(/^./, "f");
  const stranger = await openKey();
  expect(() => manifest({ payload, signature }, stranger.publicPem, "release")).toThrow("更新签名无效");
  expect(() => manifest({ payload: changed, signature }, key.publicPem, "release")).toThrow("更新签名无效");
  expect(() => manifest({ payload: "a".repeat(3_000_001), signature }, key.publicPem, "release")).toThrow(
    "更新清单无效",
  );
  expect(() => manifest(null, key.publicPem, "release")).toThrow("更新清单无效");
});

test("orders releases by the numbers of their versions, then by their revisions", () => {
  expect(compare("1.2.3", "1.2.10")).toBe(-1);
  expect(compare("2.0.0", "1.9999.9")).toBe(1);
  expect(compare("1.02.3", "1.2.3")).toBe(0);
  expect(compareRelease({ version: "1.0.0", revision: 3 }, { version: "1.0.0", revision: 2 })).toBe(1);
  expect(compareRelease({ version: "1.0.0", revision: 3 }, { version: "1.0.1", revision: 2 })).toBe(-1);
});
