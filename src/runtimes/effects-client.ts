import { readFile } from "node:fs/promises";
import path from "node:path";
import { parseJson } from "../common/parse-json.ts";
import type { EffectsHostOptions } from "../hosting/contract.ts";
import { SharedEffects } from "./effects-catalog.ts";
import { SystemHost } from "./effects-host.ts";
import { localShaderEffects } from "./local-effects.ts";

/** Makes sure of a Python with the image packages and answers its interpreter. */
export type PrepareProcessing = () => Promise<{ readonly python: string }>;

/** Builds the effects workshop's host: connected to the account server, to the shared catalogue and to the Python that
 * works on its pictures. */
export function createEffectsClient(options: EffectsHostOptions, prepare?: PrepareProcessing): SystemHost {
  const { api, verify, developmentBundle } = options;
  return new SystemHost({
    ...options,
    directory: path.join(options.directory, "systems"),
    catalog: (host) =>
      new SharedEffects({
        ...options,
        userDirectory: (owner) => host.userDirectory(owner),
        ...(developmentBundle && { localEffects: localShaderEffects }),
      }),
    productionPolicy: () => api("/api/v1/systems/effects/production-policy"),
    productionBundle: async () =>
      developmentBundle
        ? parseJson(await readFile(developmentBundle, "utf8"))
        : api("/api/v1/systems/effects/production-bundle"),
    prepareProcessing:
      prepare &&
      (async (owner) => {
        await verify(owner);
        const { python } = await prepare();
        await verify(owner);
        process.env.TOVIK_PYTHON_EXE = python; // for every process that starts from now on
        return { python, requiresGodot: false, requiresGlobalSkills: false };
      }),
  });
}
