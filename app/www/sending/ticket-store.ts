import { CheckIdentity } from '../checks/check-identity';
import { listOf, recordOf, textOf } from '../core/records/server-record';
import { isWindowAlive, thisWindow } from '../core/session/window-life';
import { oneWindowAtATime } from '../core/session/one-window-at-a-time';
import {
  keepOnDevice,
  keysOnDevice,
  readFromDevice,
  readJsonFromDevice,
} from '../core/storage/device-storage';
import { PrintableOrderItem } from './printable-item';

/** What is asked for lines that the kitchen has. */
export interface ChangeNews {
  /** To be fired or held back, the same once more, none any more, or with other options. */
  change: 'serve' | 'again' | 'cancel' | 'change';
  status_title?: string;
  reason?: string;
  /** The lines that the check had before. */
  known?: readonly string[];
}

/** Lines of one order that the kitchen has not heard of, or a change to lines that it has. */
export interface UnheardOrder extends Partial<ChangeNews> {
  id: string;
  /** The window that looks after them. */
  window: string;
  rest: string;
  desk_id: string;
  desk_name: string;
  /** The check to which they were sent; null for the first order of a desk. */
  check: CheckIdentity | null;
  user: string;
  /** When they left for the server. */
  left: number;
  /**
   * What they wait for: the server's word, their printers, the money, or, after a failed print, a person. Only the last
   * two count as held, and only somebody's decision prints or drops them.
   */
  waits: 'server' | 'printer' | 'money' | 'person';
  /** People were told that it never arrived. When a check shows it all the same, it prints. */
  is_given_up?: boolean;
  /** Once the server has them they wait for the money. */
  until_paid: boolean;
  status_title: string;
  items: readonly PrintableOrderItem[];
  /** The printers that still have to print them; null for all. */
  printers: readonly string[] | null;
}

const KEY = 'kavro_unheard_order_';

/** Each order under a key of its own, so that two windows never write over each other. */
export function keepOrder(order: UnheardOrder): void {
  keepOnDevice(KEY + order.id, JSON.stringify(order));
}

export function forgetOrder(id: string): void {
  keepOnDevice(KEY + id, null);
}

/** It may have been printed since somebody read it. */
export const isStored = ({ id }: UnheardOrder): boolean => readFromDevice(KEY + id) !== null;

/** The orders of windows that are gone belong to this one from now on, and so do its own of an earlier session. */
export function takeOverOrders(rest: string, isKnown: (id: string) => boolean): Promise<UnheardOrder[]> {
  return oneWindowAtATime('unheard-orders', async () => {
    const taken: UnheardOrder[] = [];
    for (const order of storedOrders()) {
      const isElsewhere = order.window !== thisWindow && (await isWindowAlive(order.window));
      if (order.rest !== rest || isElsewhere || isKnown(order.id) || !isStored(order)) continue;
      const own = { ...order, window: thisWindow };
      keepOrder(own);
      taken.push(own);
    }
    return taken;
  });
}

export const storedOrder = (id: string): UnheardOrder | null => readOrder(KEY + id);

function storedOrders(): UnheardOrder[] {
  return keysOnDevice(KEY)
    .map(readOrder)
    .filter((order) => order !== null);
}

/** What cannot be read helps no kitchen. */
function readOrder(key: string): UnheardOrder | null {
  const order = recordOf(readJsonFromDevice(key));
  const isWhole = order && textOf(order['id']) && textOf(order['desk_id']) && listOf(order['items']).length;
  return isWhole ? ({ check: null, ...order } as unknown as UnheardOrder) : null;
}
