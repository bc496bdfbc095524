import type { Routes } from "../http.ts";
import { coreBundle } from "../published.ts";

export const routes: Routes = {
  "GET /api/v1/systems/ui/production-bundle": coreBundle("ui"),
};
