import type { FileTable } from "../common/client-files.ts";
import { fieldsOf, isFields } from "../common/fields.ts";
import { openEnvelope } from "../common/signed-envelope.ts";
import type { Channel } from "./contract.ts";
import { compare, isCount, isDigest, refuseUnless } from "./release-manifest.ts";

const MIB = 1024 * 1024;

/** What the hall's page or a workshop's may consist of. */
export interface PageRules {
  readonly runtime: string;
  /** Begins the texts of failures. */
  readonly whose: "" | "工坊";
  /** How many characters the manifest may have, and how many bytes the server's answer. */
  readonly longest: number;
  readonly largestFile: number;
  readonly largest: number;
  /** Fails when a bundle has other names than it may. */
  readonly checkNames: (names: readonly string[]) => void;
  readonly fileFault: (name: string) => string;
}

/** The files of the hall's page. */
export const names = [
  "template-shell.html",
  "template-shell.js",
  "template-shell.css",
  "tovik-logo.svg",
  "update-notice.js",
] as const;

export const HALL_PAGES: PageRules = {
  runtime: "windows-shell-page-v1",
  whose: "",
  longest: 64_000,
  largestFile: MIB,
  largest: 2 * MIB,
  checkNames: (given) =>
    refuseUnless(
      given.length === names.length && names.every((name) => given.includes(name)),
      "页面更新与当前客户端不兼容",
    ),
  fileFault: () => "页面资源索引无效",
};

/** Whether a workshop's pages may have a file of this name. */
export const safeName = (name: string): boolean =>
  !name.includes("..") &&
  /^(assets\/)?[a-z0-9][a-z0-9._-]{0,120}\.(html|js|mjs|css|svg|png|webp|ico)$/i.test(name);

export const workshopPages = (system: string): PageRules => ({
  runtime: `windows-${system}-page-v1`,
  whose: "工坊",
  longest: 256_000,
  largestFile: 4 * MIB,
  largest: 16 * MIB,
  checkNames(given) {
    refuseUnless(given.length >= 1 && given.length <= 128, "工坊页面资源数量无效");
    const unsafe = given.find((name) => !safeName(name));
    refuseUnless(unsafe === undefined, `工坊页面资源索引无效：${unsafe}`);
  },
  fileFault: (name) => `工坊页面资源索引无效：${name}`,
});

export interface PageBundleManifest {
  readonly revision: number;
  readonly files: FileTable;
}

/** Answers the newer pages that a signed manifest tells of, when this client can show them. */
export function verify(
  envelope: unknown,
  rules: PageRules,
  client: { readonly key: string; readonly version: string; readonly profile: Channel },
): PageBundleManifest {
  const { whose, runtime, longest, largestFile, largest } = rules;
  const bundle = fieldsOf(
    openEnvelope(envelope, {
      key: client.key,
      longest,
      malformed: `${whose}页面更新清单无效`,
      forged: `${whose}页面更新签名无效`,
    }),
  );
  const { revision, minClientVersion, files } = bundle;
  refuseUnless(
    bundle.schema === 1 &&
      bundle.runtime === runtime &&
      bundle.profile === client.profile &&
      isCount(revision, 1) &&
      typeof minClientVersion === "string" &&
      /^\d+(\.\d+){2}$/.test(minClientVersion) &&
      compare(client.version, minClientVersion) >= 0 &&
      isFields(files),
    `${whose}页面更新与当前客户端不兼容`,
  );
  rules.checkNames(Object.keys(files));
  for (const [name, file] of Object.entries(files))
    refuseUnless(isDigest(file, 1, largestFile), rules.fileFault(name));
  const table = files as FileTable; // every entry has been looked at
  const total = Object.values(table).reduce((sum, { bytes }) => sum + bytes, 0);
  refuseUnless(total <= largest, `${whose}页面资源过大`);
  return { revision, files: table };
}
