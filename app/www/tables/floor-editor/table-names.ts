import { foldTurkish } from '../../core/formats/fold-turkish';

/**
 * The name that follows the highest number with this prefix, which ends in a blank where one belongs. Those that other rooms
 * have are skipped: the kitchen's tickets name no room.
 */
export function nextTableName(
  names: readonly string[],
  prefix: string,
  elsewhere: readonly string[] = [],
): string {
  const taken = new Set(numbersWith(prefix, elsewhere));
  let next = Math.max(0, ...numbersWith(prefix, names)) + 1;
  while (taken.has(next)) next++;
  return `${prefix.trimStart()}${next}`;
}

/** For the server "MASA 1" and "Masa 1" are one name. */
function numbersWith(prefix: string, names: readonly string[]): number[] {
  const start = foldTurkish(prefix);
  return names
    .map(foldTurkish)
    .filter((name) => name.startsWith(start))
    .map((name) => name.slice(start.length).trim())
    .filter((rest) => /^\d+$/.test(rest))
    .map(Number);
}
