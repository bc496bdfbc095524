import { isMissing } from "../common/error-message.ts";

/** What a round through a workshop's folder finds. What can't be used is left out, and why is noted. */
export class Listing<T> {
  readonly found: T[] = [];
  readonly failures: unknown[] = [];

  /** A missing file is no failure: it may have gone since its folder was read. */
  readonly note = (error: unknown): void => {
    if (!isMissing(error)) this.failures.push(error);
  };

  /** Adds what the reads answer, in their order. They run side by side. */
  async add(reads: readonly (() => T | undefined | Promise<T | undefined>)[]): Promise<void> {
    const results = await Promise.all(
      reads.map(async (read) => {
        try {
          return await read();
        } catch (error) {
          this.note(error);
          return undefined;
        }
      }),
    );
    for (const one of results) if (one !== undefined) this.found.push(one);
  }
}
