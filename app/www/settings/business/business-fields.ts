import { listOf, numberOf, textOf } from '../../core/records/server-record';
import { Rest, RestSettings } from '../../core/session/session-records';

/** Who hears of what: each list is one field of the business, its entries joined by commas. */
export type ContactKind = 'manager_email' | 'telephone';

export const readContacts = (rest: Rest | null, kind: ContactKind): string[] =>
  textOf(rest?.[kind])
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean);

/** Puts an entry before another one, or at the end. */
export function moved(list: readonly string[], entry: string, before: string | undefined): string[] {
  const others = list.filter((each) => each !== entry);
  const place = before === undefined ? -1 : others.indexOf(before);
  return others.toSpliced(place < 0 ? others.length : place, 0, entry);
}

/** What stands on receipts and invoices. */
export interface BusinessInfo {
  unvan: string;
  vergi_no: string;
  address: string;
}

export const readInfo = (rest: Rest | null): BusinessInfo => ({
  unvan: textOf(rest?.['unvan']),
  vergi_no: textOf(rest?.['vergi_no']),
  address: textOf(rest?.['address']),
});

/** Latitude and longitude as they are stored; null where nobody has entered them: new businesses stand at 0, 0. */
export function readLocation(rest: Rest | null): readonly [string, string] | null {
  const place = listOf(rest?.['location']);
  if (place.length !== 2 || !place.some((part) => numberOf(part))) return null;
  return [textOf(place[0]), textOf(place[1])];
}

/** What a person has typed, with a point or a comma; null when there is no such place. */
export function locationFrom(latitude: string, longitude: string): [number, number] | null {
  const [lat, lng] = [latitude, longitude].map((text) => numberOf(text.replace(',', '.')));
  return lat === null || lng === null || Math.abs(lat) > 90 || Math.abs(lng) > 180 ? null : [lat, lng];
}

const DESKS_OF_ROOM = 25;

/** The most tables that may be open at once in the room of one platform. */
export function readDeskLimit({ desk_count_of_room }: RestSettings): number {
  const limit = Math.round(numberOf(desk_count_of_room) ?? 0);
  return limit > 0 ? limit : DESKS_OF_ROOM;
}

/** Whatever is typed, at least one table. */
export const deskLimitFrom = (text: string): number => Math.max(1, Math.round(numberOf(text) ?? 1));
