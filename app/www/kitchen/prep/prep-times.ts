import { formatAppNumber } from '../../core/formats/app-number';
import { PrepOrder } from './prep-order';

const WARN_MIN = 5;
const LATE_MIN = 10;
const MINUTE_MS = 60_000;

/** Whole minutes since the order came. */
export const waitedMinutes = ({ createdAt }: PrepOrder, now: number): number =>
  Math.max(0, Math.floor((now - (createdAt ?? now)) / MINUTE_MS));

export function ageLevel(minutes: number): 'late' | 'warn' | '' {
  if (minutes >= LATE_MIN) return 'late';
  return minutes >= WARN_MIN ? 'warn' : '';
}

/** Minutes until a ready order leaves the board: 0 when it has, null when the server does not say. */
export const dropsInMin = ({ clearsAt }: PrepOrder, now: number): number | null =>
  clearsAt === null ? null : Math.max(0, Math.ceil((clearsAt - now) / MINUTE_MS));

/** How much of its time on the board a ready order still has, from 1 to 0. */
export function dropRatio({ clearsAt }: PrepOrder, now: number, autoClearMin: number): number {
  if (clearsAt === null) return 1;
  return Math.min(1, Math.max(0, (clearsAt - now) / (Math.max(1, autoClearMin * 60) * 1000)));
}

/** The orders of whatever is looked for. Names are Turkish, also where the screen is not. */
export function findOrders(orders: readonly PrepOrder[], query: string): readonly PrepOrder[] {
  const wanted = lowerCase(query.trim());
  if (!wanted) return orders;
  return orders.filter(({ deskName, saloonName, label }) =>
    [deskName, saloonName, label].some((name) => lowerCase(name).includes(wanted)),
  );
}

const lowerCase = (text: string): string => text.toLocaleLowerCase('tr');

/** "2× Çay, Simit, 0,5× Pilav": half a portion is told like two. */
export const itemsLine = ({ items }: PrepOrder): string =>
  items.map(({ name, count }) => (count === 1 ? name : `${formatAppNumber(count)}× ${name}`)).join(', ');
