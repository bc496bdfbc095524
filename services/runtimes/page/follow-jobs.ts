import { attempt } from "./attempt.ts";

/** Keeps a page up to date. Jobs go on by themselves; the client also sends a focus event when it has changed one. */
export function followJobs(store: { load(): Promise<unknown>; readonly running: boolean }): void {
  const load = () => attempt(store.load());
  setInterval(() => store.running && load(), 1200);
  addEventListener("focus", load);
}
