/** Runs a job for each item, four at a time. After a failure no other begins, and all have ended when it is told. */
export async function fourAtOnce<T>(items: readonly T[], job: (item: T) => Promise<void>): Promise<void> {
  const left = [...items];
  const failures: unknown[] = [];
  const work = async () => {
    for (let item = left.shift(); item !== undefined && failures.length === 0; item = left.shift())
      await job(item).catch((error: unknown) => failures.push(error));
  };
  await Promise.all([work(), work(), work(), work()]);
  if (failures.length > 0) throw failures[0];
}
