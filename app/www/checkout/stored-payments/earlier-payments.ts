/*
 * Turns a stored sale of the older shape into a list of one record with id and state, or an empty
 * list without an order number.
 */
import { ServerRecord, isSet, recordOf, textOf } from '../../core/records/server-record';
import { readReason } from './handed-over';
import type { MoneyState, PaymentState } from './payment-state';

/** As the version before has kept it, which knew a check by its number alone at times. */
export function readEarlierSale(stored: ServerRecord): ServerRecord[] {
  const id = textOf(stored['orderNo']);
  if (!id) return [];
  const number = Number(recordOf(stored['adisyon'])?.['number']);
  const check = number ? { number, openedAt: 0 } : null;
  // Order matters: a stored check replaces the one made from the number, while id and state
  // replace whatever was stored.
  return [{ check, ...stored, id, state: stateOf(stored) }];
}

function stateOf(stored: ServerRecord): PaymentState {
  const why = readReason(textOf(stored['told']).replace('_PARTIAL', ''));
  const isOver = isSet(stored['isCheckGone']) || why === 'ADISYON_CHANGED';
  const isUnwanted = isSet(stored['isOverruled']) || isSet(recordOf(stored['details'])?.['is_given_up']);
  // The furthest step wins: a sale with both sentAt and isOverruled is 'sent', not 'unwanted'.
  const money: MoneyState = why
    ? 'told'
    : stored['sentAt']
      ? 'sent'
      : stored['confirmPayload']
        ? 'taken'
        : isUnwanted
          ? 'unwanted'
          : 'asked';
  return { money, check: isOver ? 'over' : 'open', ...(why && { why }) };
}
