/** Gives a granted slot back; to be called once the host counts the job as running itself. */
export type ReleaseSlot = () => void;

/** A workshop host's handle on the places for AI jobs, which all workshops of the client share. */
export interface SlotGate {
  hasFreeSlot(): boolean;
  /** Null when the job has to wait. */
  tryAcquire(id: string): ReleaseSlot | null;
  waitForSlot(id: string, onPositionChange?: (position: number) => void): Promise<ReleaseSlot>;
  cancelWaiter(id: string): boolean;
  /** To be called whenever a running job has ended, and when the host stops. */
  drainSlots(): void;
}

export interface SlotOptions {
  readonly slotGate?: SlotGate | null | undefined;
  /** Throws when no place is free; asked only where there is no gate to wait at. */
  readonly canStartTask?: (() => void) | null | undefined;
}

/** How a host carries one job through its wait and into its count of running jobs. */
export interface SlotEntry {
  /** The id under which the host lists the job, so that the task views reach it while it waits. */
  readonly id: string;
  /** The job has to wait: first without a position, then with its place from 1, whenever that changes. */
  waiting(position?: number): void;
  /** Asked after a wait: throws when the job was stopped or the host no longer serves the same account. */
  check(): void;
  /** Puts the job into the host's count of running jobs. */
  enter(): void;
}

export interface SlotJob<T> extends SlotEntry {
  run(): Promise<T>;
  /** Takes the job out of the count again, whether it was finished or failed. */
  leave(): void;
}

/**
 * Gives an AI job one of the client's shared places, after a wait if need be. Up to that wait everything
 * happens at once, so a caller can answer with the job as it then is. A cancelled wait and a failed check
 * end the call before `enter`. The host calls the gate's `drainSlots` when the job has left its count.
 */
export async function enterSlot(options: SlotOptions, job: SlotEntry): Promise<void> {
  const gate = options.slotGate;
  if (!gate) {
    options.canStartTask?.();
    job.enter();
    return;
  }
  let release = gate.tryAcquire(job.id);
  try {
    if (!release) {
      job.waiting();
      release = await gate.waitForSlot(job.id, (position) => job.waiting(position));
      job.check();
    }
    job.enter();
  } finally {
    release?.(); // without a pause after `enter`, so that the place is never free in between
  }
}

/** Runs an AI job in one of the client's shared places, for a host that sees the job through in one call. */
export async function runInSlot<T>(options: SlotOptions, job: SlotJob<T>): Promise<T> {
  await enterSlot(options, job);
  try {
    return await job.run();
  } finally {
    job.leave();
    options.slotGate?.drainSlots();
  }
}
