import { Desktop, openApp } from "../platform/platform.ts";
import { enter } from "./entry.ts";

const app = openApp(import.meta.dirname);
await enter({
  app,
  openDesktop: (options) => Desktop.open(app, options),
  updates: undefined,
  // A second start ends before it needs all this.
  start: async (client) => (await import("./main.ts")).main(client),
});
