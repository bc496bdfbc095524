const idOf = (value: unknown): unknown =>
  typeof value === "object" && value !== null && "id" in value ? value.id : undefined;

function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (typeof one !== "object" || typeof other !== "object" || !one || !other) return false;
  if (Array.isArray(one) !== Array.isArray(other)) return false;
  const [before, after] = [one as Record<string, unknown>, other as Record<string, unknown>];
  const names = Object.keys(before);
  return (
    names.length === Object.keys(after).length && names.every((name) => isSame(before[name], after[name]))
  );
}

/** What came anew from the host, with the old records in the place of those that say the same. So a view that
 * compares by identity draws only what has changed, and nothing when nothing has. */
export function keepUnchanged<T>(before: T, after: T): T {
  if (!Array.isArray(before) || !Array.isArray(after)) return isSame(before, after) ? before : after;
  const known = new Map(before.map((item, index) => [idOf(item) ?? index, item]));
  const items = after.map((item, index) => {
    const old = known.get(idOf(item) ?? index);
    return isSame(old, item) ? old : item;
  });
  const same = items.length === before.length && items.every((item, index) => item === before[index]);
  return same ? before : (items as T);
}
