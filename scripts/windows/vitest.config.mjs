import { defineConfig, mergeConfig } from "vitest/config";
import config from "../../vitest.config.ts";

export default mergeConfig(
  config,
  defineConfig({ test: { maxWorkers: 5, setupFiles: ["scripts/windows/not-under-wine.mjs"] } }),
);
