/** The operations that a host must let end before it has stopped. */
export class RunningWork extends Set<Promise<unknown>> {
  /** Counts the work until it ends, in whatever way. */
  async track<T>(work: Promise<T>): Promise<T> {
    this.add(work);
    try {
      return await work;
    } finally {
      this.delete(work);
    }
  }

  /** Resolves when nothing runs, work that began meanwhile included. */
  async ended(): Promise<void> {
    while (this.size > 0) await Promise.allSettled(this);
  }
}
