import { Content, type Routes } from "../http.ts";

// The client keeps this page loaded out of sight and sends its requests from it.
export const routes: Routes = {
  "GET /": () => new Content("text/html; charset=utf-8", "<!doctype html><title>Tovik</title>"),
};
