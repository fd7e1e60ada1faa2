import { listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { Desk, DeskStatus, readDesk } from '../../checks/desk';

/** A dining room, or the open orders of an online platform as if they were one. */
export interface Saloon {
  _id: string;
  name: string;
  /** '' for a room, else the platform. */
  type: string;
  /** Null where the server does not say. */
  desk_count: number | null;
  /** The desks that are not free. */
  busy_desk_count: number | null;
  [field: string]: unknown;
}

export interface SaloonWithDesks extends Saloon {
  desks: readonly Desk[];
}

/** Without its desks, which come when the saloon is opened. Null for what is no saloon. */
export function readSaloon(value: unknown): Saloon | null {
  const record = recordOf(value);
  const _id = textOf(record?.['_id']);
  if (!record || !_id) return null;
  const type = textOf(record['type']);
  return {
    ...record,
    _id,
    name: textOf(record['name']),
    type: type.toLowerCase() === 'none' ? '' : type,
    desk_count: numberOf(record['desk_count']),
    busy_desk_count: numberOf(record['busy_desk_count']),
    desks: undefined,
  };
}

export function readSaloonWithDesks(value: unknown): SaloonWithDesks | null {
  const saloon = readSaloon(value);
  if (!saloon) return null;
  const desks = listOf(recordOf(value)?.['desks'])
    .map((desk) => readDesk(desk, saloon._id))
    .filter((desk) => desk !== null);
  const busy = desks.filter(({ status }) => status !== DeskStatus.free);
  return { ...saloon, desks, desk_count: desks.length, busy_desk_count: busy.length };
}
