/** One measurement of `npm run bench`: what is ours beside a floor or a peer, taken in turns in the same run. */
export interface Bench {
  readonly name: string;
  /** Answers the rows to print, for example `{ "hall painted": 480, "empty page": 390 }`, in the unit named. */
  readonly unit: string;
  run(): Promise<Readonly<Record<string, number>>>;
}

/** Runs the subjects in turns, so that a busy machine slows all of them, and answers each one's median. */
export async function medians(
  rounds: number,
  subjects: Readonly<Record<string, () => unknown>>,
): Promise<Record<string, number>> {
  const times = new Map(Object.keys(subjects).map((name) => [name, [] as number[]]));
  for (let round = 0; round < rounds; round++)
    for (const [name, subject] of Object.entries(subjects)) {
      const started = performance.now();
      await subject();
      times.get(name)?.push(performance.now() - started);
    }
  const middle = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
  return Object.fromEntries([...times].map(([name, values]) => [name, Number(middle(values).toFixed(2))]));
}
