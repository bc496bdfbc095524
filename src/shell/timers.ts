import { background } from "../common/background.ts";
import type { Updater } from "../update/contract.ts";

export interface TimersOptions {
  readonly signedIn: () => boolean;
  readonly refreshTasks: () => Promise<unknown>;
  readonly refreshPages: () => Promise<unknown>;
  readonly updater: Updater | undefined;
}

/** What the client does by itself while it runs, besides keeping the session. Answers the end. */
export function startTimers({ signedIn, refreshTasks, refreshPages, updater }: TimersOptions): () => void {
  const check = () => {
    if (updater && !updater.operation) background("Looking for an update", updater.check());
  };
  const pages = () => background("Refreshing pages", refreshPages());
  const firstPages = setTimeout(pages, 4000);
  const firstCheck = setTimeout(check, 10_000);
  const taskTrayPoll = setInterval(() => {
    if (signedIn()) background("Tasks", refreshTasks());
  }, 2500);
  const updatePoll = setInterval(() => {
    check();
    pages();
  }, 300_000);
  return () => {
    for (const timer of [firstPages, firstCheck, taskTrayPoll, updatePoll]) clearTimeout(timer);
  };
}
