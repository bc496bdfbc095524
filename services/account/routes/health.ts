import type { Routes } from "../http.ts";

export const routes: Routes = {
  "GET /api/v1/health": () => ({ ok: true, service: "tovik-account" }),
};
