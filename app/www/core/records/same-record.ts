/** Whether two records say the same. */
export function sameRecord(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!a || !b || typeof a !== 'object' || typeof b !== 'object') return false;
  const [one, other] = [a as Record<string, unknown>, b as Record<string, unknown>];
  const fields = Object.keys(one);
  return (
    fields.length === Object.keys(other).length &&
    Array.isArray(a) === Array.isArray(b) &&
    fields.every((field) => field in other && sameRecord(one[field], other[field]))
  );
}

/** The fields of `now` that say something else than they did before. */
export function changedFields<T extends object>(before: T, now: T): Partial<T> {
  const isChanged = ([field, value]: [string, unknown]) => !sameRecord(value, before[field as keyof T]);
  return Object.fromEntries(Object.entries(now).filter(isChanged)) as Partial<T>;
}
