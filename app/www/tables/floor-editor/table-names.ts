/** The name that follows the highest number with this prefix. The prefix ends in a blank where one belongs. */
export function nextTableName(names: Iterable<string>, prefix: string): string {
  const numbers = [...names]
    .map((name) => name.trim())
    .filter((name) => name.startsWith(prefix) && /^\d+$/.test(name.slice(prefix.length)))
    .map((name) => Number(name.slice(prefix.length)));
  return `${prefix}${Math.max(0, ...numbers) + 1}`;
}
