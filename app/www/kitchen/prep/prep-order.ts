import { listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { momentOf } from '../../core/session/server-clock';

/** What the kitchen makes for one check of a direct sale. */
export interface PrepOrder {
  _id: string;
  deskName: string;
  saloonName: string;
  /** The number that the guest looks for. */
  label: string;
  items: readonly PrepItem[];
  ready: boolean;
  paid: boolean;
  /** Moments on this device's clock; null where the server does not say. */
  createdAt: number | null;
  readyAt: number | null;
  /** When it leaves the pickup board. */
  clearsAt: number | null;
}

export interface PrepItem {
  name: string;
  count: number;
  note: string;
}

export interface PrepOrderList {
  orders: readonly PrepOrder[];
  /** Minutes after which a ready order leaves the board. */
  autoClearMin: number;
}

export function readPrepOrders(data: unknown): PrepOrderList {
  const answer = recordOf(data);
  return {
    orders: listOf(answer?.['orders'])
      .map((order) => readPrepOrder(order))
      .filter((order) => order !== null),
    autoClearMin: numberOf(answer?.['auto_clear_min']) || 3,
  };
}

/** Null for what is no order. Ages count from now on, so that a clock that runs wrong shows no wrong ages. */
export function readPrepOrder(value: unknown, now = Date.now()): PrepOrder | null {
  const record = recordOf(value);
  if (!record) return null;
  const [age, left] = [numberOf(record['ready_age_seconds']), numberOf(record['auto_clear_in_seconds'])];
  const createdAt = momentOf(record['created_at']);
  return {
    _id: textOf(record['_id']),
    deskName: textOf(record['desk_name']),
    saloonName: textOf(record['saloon_name']),
    label: textOf(record['label']) || '-',
    items: listOf(record['items']).map(readItem),
    ready: record['ready'] === true,
    paid: record['paid'] === true,
    createdAt: Number.isNaN(createdAt) ? null : createdAt,
    readyAt: age === null ? null : now - age * 1000,
    clearsAt: left === null ? null : now + left * 1000,
  };
}

function readItem(value: unknown): PrepItem {
  const item = recordOf(value);
  return {
    name: textOf(item?.['name']),
    count: numberOf(item?.['count']) || 1,
    note: textOf(item?.['note']),
  };
}
