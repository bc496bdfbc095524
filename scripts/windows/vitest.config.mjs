import { defineConfig, mergeConfig } from "vitest/config";
import { BaseSequencer } from "vitest/node";
import config from "../../vitest.config.ts";

/** Where the client meets Windows most, with its files, processes and updates: CI has no time for all tests. */
const FIRST = /\/src\/(agents|common|hosting|platform|shell|update)\//;

class Sequencer extends BaseSequencer {
  /** @override @param {Parameters<BaseSequencer["sort"]>[0]} files */
  async sort(files) {
    const sorted = await super.sort(files);
    return [true, false].flatMap((first) => sorted.filter(({ moduleId }) => FIRST.test(moduleId) === first));
  }
}

export default mergeConfig(
  config,
  defineConfig({
    test: {
      // What runs in the browser or on the far side of the client's connections meets nothing of Windows, unless a page
      // is tried with its host.
      exclude: ["src/**/{model,page,stage}/**/!(practice|real-host).test.ts", "services/**"],
      env: { TEMP: "C:\\t" }, // Wine's realpath fails for long paths
      maxWorkers: 5,
      retry: 1, // a fault fails twice, a Wine that is out of breath doesn't
      testTimeout: 90_000, // all that a program asks of Windows goes a long way here
      setupFiles: ["scripts/windows/not-under-wine.mjs"],
      sequence: { sequencer: Sequencer },
    },
  }),
);
