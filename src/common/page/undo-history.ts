/** Steps that a user can take back, and then take again. */
export class UndoHistory<Step> {
  readonly #most: number;
  #done: Step[] = [];
  #undone: Step[] = [];

  /** Of more than `most` steps the oldest are forgotten. */
  constructor(most: number) {
    this.#most = most;
  }

  get canUndo(): boolean {
    return this.#done.length > 0;
  }
  get canRedo(): boolean {
    return this.#undone.length > 0;
  }

  /** Keeps what stood before an edit. What has been taken back can't be taken again after it. */
  record(before: Step): void {
    this.#done.push(before);
    if (this.#done.length > this.#most) this.#done.shift();
    this.#undone = [];
  }

  /** Answers what stood one step ago, if there was one, and keeps what stands now for the way back. */
  undo(now: Step): Step | undefined {
    return step(this.#done, this.#undone, now);
  }

  redo(now: Step): Step | undefined {
    return step(this.#undone, this.#done, now);
  }

  clear(): void {
    this.#done = [];
    this.#undone = [];
  }
}

function step<Step>(from: Step[], to: Step[], now: Step): Step | undefined {
  const found = from.pop();
  if (found !== undefined) to.push(now);
  return found;
}
