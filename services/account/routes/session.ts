import type { Routes } from "../http.ts";

export const routes: Routes = {
  "GET /api/v1/session": ({ services, token }) => services.accounts.session(token),
};
