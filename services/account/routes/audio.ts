import { audioQuality } from "../audio-quality.ts";
import type { Routes } from "../http.ts";
import { coreBundle } from "../published.ts";

export const routes: Routes = {
  "GET /api/v1/systems/audio/production-bundle": coreBundle("audio"),
  ...audioQuality,
};
