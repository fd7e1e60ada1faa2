import { changedFields, sameRecord } from './same-record';

/**
 * Lays what somebody has made of a list (`after`, which was `before`) over the list as it is by now. Entries are found by their
 * identity, never by their place: what others have added, changed or taken off meanwhile stays so. An order that somebody has
 * given the list is a change too. Laid over twice, it says the same.
 */
export function withListChange<T>(
  now: readonly T[],
  change: { before: readonly T[]; after: readonly T[] },
  identity: (entry: T) => string = JSON.stringify,
): T[] {
  const changed = withEntriesChanged(now, change, identity);
  const order = identitiesOf(change.after, identity);
  const unordered = identitiesOf(withEntriesChanged(change.before, change, identity), identity);
  if (sameRecord(unordered, order)) return changed;
  const ids = identitiesOf(changed, identity);
  const ordered = order.flatMap((id) => (ids.includes(id) ? [changed[ids.indexOf(id)]] : []));
  return [...ordered, ...changed.filter((_, place) => !order.includes(ids[place]))];
}

/** Each in its place, and the new ones at the end. */
function withEntriesChanged<T>(
  now: readonly T[],
  { before, after }: { before: readonly T[]; after: readonly T[] },
  identity: (entry: T) => string,
): T[] {
  const [was, is, there] = [before, after, now].map((list) => identitiesOf(list, identity));
  const change = ([entry, id]: [T, string]): T[] => {
    const place = was.indexOf(id);
    if (place < 0) return [entry];
    if (is.includes(id)) {
      const changed = changedFields(before[place] as object, after[is.indexOf(id)] as object);
      return [Object.keys(changed).length ? { ...entry, ...changed } : entry];
    }
    // What has another identity now stays in its place.
    const next = is[place];
    return next === undefined || was.includes(next) || there.includes(next) ? [] : [after[place]];
  };
  const changed = now.flatMap((entry, place) => change([entry, there[place]]));
  const known = identitiesOf(changed, identity);
  return [...changed, ...after.filter((_, place) => !was.includes(is[place]) && !known.includes(is[place]))];
}

/** One for each entry: older lists may hold an identity twice, or entries without any. */
export function identitiesOf<T>(list: readonly T[], identity: (entry: T) => string): string[] {
  const ids = list.map(identity);
  return ids.map((id, place) => {
    const before = ids.slice(0, place).filter((other) => other === id).length;
    return before ? `${id} ${before + 1}` : id;
  });
}
