import { Desk } from '../../checks/desk';
import { isPlatformOrderDesk } from '../../checks/platforms/platform-desk';
import { isOnlinePlatformType } from '../../core/records/online-platforms';
import { listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { momentOf } from '../../core/session/server-clock';
import { SaloonWithDesks } from '../../tables/saloons/saloon';
import { PrepOrder } from '../prep/prep-order';

/** An order as guests look for it. */
export interface OrderScreenTicket {
  id: string;
  label: string;
  ready: boolean;
  /** Null where nobody says since when. */
  readyAt: number | null;
}

export interface BoardTicket {
  id: string;
  label: string;
  /** It has been called a moment ago. */
  pulse?: boolean;
}

/** For so long a number that is called draws the eye. */
const PULSE_MS = 15_000;
const ROUNDING_MS = 2_000;

/** The open checks of the rooms, in the order of the rooms and of their tables. */
export function deskTickets(saloons: readonly SaloonWithDesks[]): OrderScreenTicket[] {
  return saloons
    .filter((saloon) => !isOnlinePlatformType(saloon))
    .flatMap(({ desks }) => desks)
    .filter((desk) => hasOpenCheck(desk) && !isPlatformOrderDesk(desk))
    .map((desk) => {
      const state = recordOf(desk['siparis_ekrani']);
      const ready = state?.['hazirlandi'] === true;
      const readyAt = momentOf(state?.['hazirlandi_at']);
      return { id: desk._id, label: labelOf(desk), ready, readyAt: ready && readyAt ? readyAt : null };
    });
}

export const prepTickets = (orders: readonly PrepOrder[]): OrderScreenTicket[] =>
  orders.map(({ _id, label, ready, readyAt }) => ({ id: _id, label, ready, readyAt }));

/** As the server sends them to a screen that nobody signs in to. */
export function readTickets(value: unknown, now = Date.now()): OrderScreenTicket[] {
  return listOf(value).map((each) => {
    const ticket = recordOf(each);
    const age = numberOf(ticket?.['ready_age_seconds']);
    return {
      id: textOf(ticket?.['id']),
      label: textOf(ticket?.['label']) || '-',
      ready: !!ticket?.['ready'],
      readyAt: age === null ? null : now - age * 1000,
    };
  });
}

/**
 * Since when each order is ready. The server rounds its ages, so what was known before counts: two orders of one moment would
 * change places with every reading. Where nobody says it, this board saw it first just now.
 */
export function readyMoments(
  tickets: readonly OrderScreenTicket[],
  before: ReadonlyMap<string, number> | undefined,
  now: number,
): ReadonlyMap<string, number> {
  return new Map(
    tickets
      .filter(({ ready }) => ready)
      .map(({ id, readyAt }) => {
        const known = before?.get(id);
        const isSame = known !== undefined && Math.abs((readyAt ?? known) - known) < ROUNDING_MS;
        return [id, isSame ? known : (readyAt ?? now)];
      }),
  );
}

/** Both halves of the board; of what is ready the latest comes first. */
export function splitTickets(
  tickets: readonly OrderScreenTicket[],
  readySince: ReadonlyMap<string, number>,
  now: number,
): { preparing: BoardTicket[]; ready: BoardTicket[] } {
  const ageOf = ({ id }: OrderScreenTicket) => Math.max(0, now - (readySince.get(id) ?? now));
  return {
    preparing: tickets.filter(({ ready }) => !ready).map(({ id, label }) => ({ id, label })),
    ready: tickets
      .filter(({ ready }) => ready)
      .sort((a, b) => ageOf(a) - ageOf(b))
      .map((ticket) => ({ id: ticket.id, label: ticket.label, pulse: ageOf(ticket) < PULSE_MS })),
  };
}

/** What is paid is still being made. Some rooms come with the totals of their checks alone. */
const hasOpenCheck = ({ adisyon }: Desk): boolean =>
  adisyon.items.some((item) => !item.canceled && !item.deleted) ||
  (adisyon.is_summary && adisyon.total_price > 0);

const labelOf = ({ name, adisyon }: Desk): string =>
  textOf(adisyon['order_code']) || textOf(adisyon['number'] ?? name) || '-';
