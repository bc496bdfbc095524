import { Desktop, openApp } from "../platform/platform.ts";
import { updates } from "../update/update.ts";
import { enter } from "./entry.ts";

const app = openApp(import.meta.dirname);
await enter({
  app,
  // Tests of the whole client put no window on anybody's screen.
  openDesktop: (options) =>
    Desktop.open(app, { ...options, offScreen: process.env.TOVIK_OFF_SCREEN === "1" }),
  updates,
  // A second start ends before it needs all this.
  start: async (client) => (await import("./main.ts")).main(client),
});
// The client carries the work of all workshops: what one of them failed to catch must not end that of the others.
for (const event of ["uncaughtException", "unhandledRejection"] as const)
  process.on(event, (error: unknown) => console.error("Nobody caught this:", error));
