import { KeyLock } from "../common/key-lock.ts";
import type { AutoShutdownState, TaskReport, TaskSnapshot } from "./contract.ts";
import type { WorkObservation } from "./power-off/auto-shutdown.ts";

export interface TaskSnapshotsOptions {
  readonly limit: number;
  /** The signed-in account. */
  readonly owner: () => string | undefined;
  readonly collect: (owner: string) => Promise<TaskSnapshot>;
  /** Whether the client is busy in any way; never fails. */
  readonly busy: () => Promise<boolean>;
  readonly shutdown: { readonly state: AutoShutdownState; observe(work: WorkObservation): AutoShutdownState };
  /** Shows a snapshot wherever tasks are shown. */
  readonly push: (report: TaskReport) => void;
}

/** The latest task snapshot of the signed-in account, with the state of the power-off. */
export class TaskSnapshots {
  readonly #options: TaskSnapshotsOptions;
  readonly #refreshes = new KeyLock<string>();
  /** The refresh of each account that hasn't read anything yet. */
  readonly #next = new Map<string, Promise<TaskReport>>();
  #latest: TaskSnapshot;
  #begun = 0;
  /** The refresh that the latest snapshot came from. */
  #shown = 0;

  constructor(options: TaskSnapshotsOptions) {
    this.#options = options;
    this.#latest = emptySnapshot(options.limit);
  }

  get latestTaskSnapshot(): TaskReport {
    return { ...this.#latest, autoShutdown: this.#options.shutdown.state };
  }

  /** Collects the tasks anew. On a busy machine they change faster than they can be read, so an account has one refresh
   * at a time, and one more for all that asked meanwhile. */
  async refreshTaskTray(): Promise<TaskReport> {
    const account = this.#options.owner();
    if (!account) return this.#take(emptySnapshot(this.#options.limit), ++this.#begun);
    const next =
      this.#next.get(account) ??
      this.#refreshes.run(account, async () => {
        await Promise.resolve(); // a change often asks twice
        this.#next.delete(account);
        return this.#refresh(account);
      });
    this.#next.set(account, next);
    return next;
  }

  /** What comes late, or for an account that is gone, is dropped, and the latest snapshot stands. */
  async #refresh(account: string): Promise<TaskReport> {
    const { owner, collect, busy, shutdown } = this.#options;
    const number = ++this.#begun;
    const snapshot = await collect(account);
    const work = { running: snapshot.running, queued: snapshot.queuedCount, busy: await busy() };
    if (account !== owner() || number < this.#shown) return this.latestTaskSnapshot;
    shutdown.observe(work);
    return this.#take(snapshot, number);
  }

  /** Takes a snapshot that was collected for another purpose. */
  take(snapshot: TaskSnapshot): void {
    this.#take(snapshot, ++this.#begun);
  }

  #take(snapshot: TaskSnapshot, number: number): TaskReport {
    this.#shown = number;
    this.#latest = snapshot;
    this.broadcastTaskSnapshot();
    return this.latestTaskSnapshot;
  }

  /** Shows the latest snapshot again, after the power-off has changed. */
  broadcastTaskSnapshot(): void {
    this.#options.push(this.latestTaskSnapshot);
  }
}

export const emptySnapshot = (limit: number): TaskSnapshot => ({
  limit,
  running: 0,
  queuedCount: 0,
  unfinishedCount: 0,
  completedCount: 0,
  tasks: [],
  recentCompleted: [],
});
