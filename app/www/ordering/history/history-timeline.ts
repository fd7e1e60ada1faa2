import { DeskEvent } from '../../core/events/desk-event';
import { ServerRecord, recordOf, textOf } from '../../core/records/server-record';
import { DeskHistoryHelpers, HistoryEntry, HistoryKind, toHistoryEntry } from './history-entry';
import { HistoryItemLine } from './history-items';

/** The time that somebody spent at the desk, and what they did there. */
export interface HistoryVisit {
  id: string;
  user: string;
  start: Date;
  /** Null while it lasts, and when the till went away with it. */
  end: Date | null;
  /** Things done without the desk being open on a till, such as a guest's order by phone. */
  standalone: boolean;
  deskName: string;
  entries: readonly HistoryEntry[];
}

export interface HistoryDay {
  key: string;
  date: Date;
  visits: readonly HistoryVisit[];
}

export interface DeskHistoryTimeline {
  /** The newest first, in all lists. */
  days: readonly HistoryDay[];
  /** Whatever is filtered, the figures are those of the whole check. */
  visitCount: number;
  addedCount: number;
  deletedCount: number;
  paymentCount: number;
  paidTotal: number;
  opened: HistoryEntry | null;
}

export type HistoryFilter = 'all' | keyof typeof HISTORY_FILTER_KINDS;

const HISTORY_FILTER_KINDS = {
  items: ['open', 'add', 'delete', 'price'],
  payments: ['payment', 'refund'],
  discounts: ['discount', 'discount_remove', 'ikram'],
} as const satisfies Record<string, readonly HistoryKind[]>;

/** Who came to the desk when, and did what there, from the log of the check. */
export function buildDeskHistoryTimeline(
  events: readonly DeskEvent[],
  helpers: DeskHistoryHelpers,
  filter: HistoryFilter = 'all',
): DeskHistoryTimeline {
  const visits = visitsOf(events, helpers);
  const entries = visits
    .flatMap((visit) => visit.entries)
    .sort((a, b) => a.date.getTime() - b.date.getTime());
  const ofKind = (...kinds: HistoryKind[]) => entries.filter(({ kind }) => kinds.includes(kind));
  return {
    days: daysOf(visits.map((visit) => withKinds(visit, filter)).filter((visit) => visit !== null)),
    visitCount: visits.filter(({ standalone }) => !standalone).length,
    addedCount: countOf(eachOnce(ofKind('open', 'add').flatMap(({ items }) => items))),
    deletedCount: countOf(ofKind('delete').flatMap(({ items }) => items)),
    paymentCount: ofKind('payment').length,
    paidTotal: sum(ofKind('payment'), ({ paid }) => paid),
    opened: ofKind('open')[0] ?? null,
  };
}

/** A text without a time zone is in the server's own, which is UTC. */
export function parseEventDate(value: unknown): Date | null {
  const text = textOf(value);
  const hasZone = /(?:Z|GMT|UTC|[+-]\d\d:?\d\d)$/i.test(text);
  const date = new Date(hasZone ? text : `${text}Z`);
  return text && !isNaN(date.getTime()) ? date : null;
}

type OpenVisit = HistoryVisit & { entries: HistoryEntry[] };

function visitsOf(events: readonly DeskEvent[], helpers: DeskHistoryHelpers): HistoryVisit[] {
  const visits: OpenVisit[] = [];
  const atDesk = new Map<string, OpenVisit>();
  const begin = (visit: OpenVisit) => {
    visits.push(visit);
    return visit;
  };
  for (const { id, action, user, date, deskName, data } of inOrder(events)) {
    const visit = atDesk.get(user);
    if (action === 'desk.enter') {
      const entered = { id, user, start: date, end: null, standalone: false, deskName, entries: [] };
      atDesk.set(user, begin(entered));
    } else if (action === 'desk.leave') {
      if (visit) visit.end = date;
      atDesk.delete(user);
    } else {
      const entry = toHistoryEntry({ id, action, user, date, deskName }, data, helpers);
      const last = visits.at(-1);
      const own =
        visit ??
        (last?.standalone && last.user === user
          ? last
          : begin({
              id: `solo-${id}`,
              user,
              start: date,
              end: null,
              standalone: true,
              deskName,
              entries: [],
            }));
      own.deskName ||= deskName;
      own.entries.push(entry);
    }
  }
  return visits;
}

/** The oldest first. An event that nobody can date has no place in it. */
function inOrder(events: readonly DeskEvent[]) {
  return events
    .map((event, position) => {
      const action = textOf(event.action);
      const data: ServerRecord = recordOf(event.data) ?? {};
      return {
        id: textOf(event.id) || textOf(event._id) || `${action}-${position}`,
        action,
        user: textOf(event.user),
        date: parseEventDate(event.date),
        deskName: textOf(data['desk_name']) || textOf(recordOf(data['desk'])?.['name']),
        data,
      };
    })
    .filter((event): event is typeof event & { date: Date } => event.date !== null)
    .sort((a, b) => a.date.getTime() - b.date.getTime());
}

/** Null when nothing of the visit is wanted. */
function withKinds(visit: HistoryVisit, filter: HistoryFilter): HistoryVisit | null {
  const kinds: readonly HistoryKind[] | null = filter === 'all' ? null : HISTORY_FILTER_KINDS[filter];
  const entries = visit.entries.filter(({ kind }) => !kinds || kinds.includes(kind));
  return kinds && !entries.length ? null : { ...visit, entries: entries.reverse() };
}

function daysOf(visits: readonly HistoryVisit[]): HistoryDay[] {
  const days: (HistoryDay & { visits: HistoryVisit[] })[] = [];
  for (const visit of visits.toReversed()) {
    const key = visit.start.toDateString();
    const day = days.at(-1);
    if (day?.key === key) day.visits.push(visit);
    else days.push({ key, date: visit.start, visits: [visit] });
  }
  return days;
}

/** What opens a check is also told as added. */
function eachOnce(items: readonly HistoryItemLine[]): readonly HistoryItemLine[] {
  const ids = new Set<string>();
  return items.filter(({ id }) => !id || (!ids.has(id) && ids.add(id)));
}

const countOf = (items: readonly HistoryItemLine[]): number =>
  items.reduce((total, { count }) => total + count, 0);

const sum = (entries: readonly HistoryEntry[], amount: (entry: HistoryEntry) => number): number =>
  entries.reduce((total, entry) => total + amount(entry), 0);
