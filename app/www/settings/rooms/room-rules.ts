import { Desk, DeskStatus } from '../../checks/desk';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { Saloon } from '../../tables/saloons/saloon';

/** The server opens it for the orders of a platform. */
export const isOnline = ({ type }: Pick<Saloon, 'type'>): boolean => !!type;

/**
 * A check that would be lost with its desk. Where every line is on the house or paid already, nothing is owed on it; a desk
 * that a till has merely opened has none.
 */
export function hasCheck({ adisyon, status }: Desk): boolean {
  if (adisyon.remaining_total > 0) return true;
  const { is_summary, items } = adisyon;
  return status > DeskStatus.held && (is_summary || items.some((line) => !line.deleted && !line.canceled));
}

/** On a platform's order somebody works as soon as it is open. */
export const isOccupied = (desk: Desk, saloon: Pick<Saloon, 'type'>): boolean =>
  hasCheck(desk) || (isOnline(saloon) && desk.status !== DeskStatus.free);

export const named = <T extends { name: string }>(list: readonly T[], term: string): readonly T[] =>
  list.filter(({ name }) => foldTurkish(name).includes(foldTurkish(term)));
