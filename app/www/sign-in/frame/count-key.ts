/** The key of a text about a number of things; one thing has a text of its own. */
export function countKey(key: string, count: number): string {
  return count === 1 ? `${key}_ONE` : key;
}
