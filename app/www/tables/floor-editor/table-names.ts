import { foldTurkish } from '../../core/formats/fold-turkish';

/**
 * The name that follows the highest number with this prefix, which ends in a blank where one belongs. For the server
 * "MASA 1" and "Masa 1" are one name.
 */
export function nextTableName(names: Iterable<string>, prefix: string): string {
  const start = foldTurkish(prefix);
  const numbers = [...names]
    .map(foldTurkish)
    .filter((name) => name.startsWith(start))
    .map((name) => name.slice(start.length).trim())
    .filter((rest) => /^\d+$/.test(rest));
  return `${prefix.trimStart()}${Math.max(0, ...numbers.map(Number)) + 1}`;
}
