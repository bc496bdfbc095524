/** Lets a promise run on its own and reports its failure, which would otherwise end the process. */
export function background(what: string, work: Promise<unknown>): void {
  work.catch((error: unknown) => console.error(`${what}:`, error));
}
