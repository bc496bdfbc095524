import { copyFile, readFile } from "node:fs/promises";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import type { WorkshopSources } from "../../hosting/contract.ts";
import type { UiAccount, UiTools } from "../host/contract.ts";
import { openMedia, type UiMedia } from "../host/media.ts";
import { openAccount } from "../host/served-account.ts";

export interface OpenMedia {
  readonly media: UiMedia;
  readonly account: UiAccount;
  /** The same account after a restart of the host. */
  readonly again: () => Promise<UiAccount>;
  /** What the image tool was asked for: each command with its options … */
  readonly calls: string[];
  /** … and the engine for pixel art. */
  readonly batches: any[];
}

/** The workshop's media for one account, with picture tools that hand back what they are given. */
export async function openTestMedia({
  workshops = {},
  nineSlice,
}: { workshops?: WorkshopSources; nineSlice?: object } = {}): Promise<OpenMedia> {
  const calls: string[] = [];
  const batches: any[] = [];
  const image: UiTools["runPythonTool"] = async (_account, [command, file = "", out = "", ...options]) => {
    calls.push([command, ...options].join(" "));
    await copyFile(file, out);
    return {};
  };
  const tools: UiTools = {
    runPythonTool: image,
    tryPythonTool: image,
    runPythonTools: (account, calls) =>
      Promise.all(calls.map(async (call) => ({ answer: await image(account, call) }))),
    async runPerfectPixelEngine(_account, [, spec = ""]) {
      const batch = JSON.parse(await readFile(spec, "utf8"));
      batches.push(batch);
      await Promise.all(batch.items.map(({ src, dst }: any) => copyFile(src, dst)));
      return {
        paletteHex: ["#000000", "#ffffff"],
        results: batch.items.map(({ id }: any) => ({
          id,
          nineSlice,
          audit: { checks: { hardEdge: { passed: true } } },
        })),
      };
    },
  };
  const coreModule = () => Promise.reject(new Error("no core"));
  const media = openMedia({ tools, development: false, workshops: () => workshops, coreModule });
  const place = { owner: "one", root: await temporaryFolder(), signal: new AbortController().signal };
  const again = () => openAccount(place, media.openSources(place));
  return { media, account: await again(), again, calls, batches };
}
