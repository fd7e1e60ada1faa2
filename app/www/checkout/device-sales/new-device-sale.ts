/*
 * Turns a desk as it was just read, and the payment about to be sent, into the plain record that
 * is stored until the books have the money. It copies what later passes need to recognise the
 * check, because the desk itself may change or vanish meanwhile. A second builder fills the same
 * shape with empty values where there is no desk.
 */
import { isActive } from '../../checks/adisyon-item';
import { checkIdentity } from '../../checks/check-identity';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { getPartialSourceKeyFromSelectionKey } from '../../checks/payable-units';
import { isOnlineOrderDesk } from '../../checks/platforms/platform-desk';
import { ServerRecord } from '../../core/records/server-record';
import { thisWindow } from '../../core/session/window-life';
import { paidOnlineOf } from '../books/guests-meanwhile';
import { Payment, isLastPayment, sumOf } from '../payment';
import { DeviceSale, DeviceSaleKind } from './device-sale';
import { openUnits, soldLine } from './sold-units';

/** What a road knows of its sale beside desk and payment. */
export interface OwnDetails {
  /**
   * Picks the entry of `PENDING_KINDS` that is asked about the sale later.
   */
  kind: DeviceSaleKind;
  terminal: ServerRecord;
  /** Who began it. */
  staff?: string;
  /** Where the device has to know it before. */
  orderNo?: string;
  details?: ServerRecord;
}

export function newDeviceSale(desk: Desk, payment: Payment, own: OwnDetails, rest: string): DeviceSale {
  const { _id, name, temp, adisyon } = desk;
  const { pays, part, accountId, balance } = payment;
  const isLast = isLastPayment(payment, desk);
  const payAmount = sumOf(pays);
  // What stays open after this payment: with 100 remaining and 30 paid now it is 70, and
  // `mostByPhone` becomes what was paid online plus 70. A last payment leaves 0.
  const left = isLast ? 0 : checkTotals(adisyon).remainingTotal - payAmount;
  // The order matters: `own` may replace the order number and the empty details above it, while
  // everything below it wins over `own`. An `orderNo` passed as undefined would also replace the
  // default, so leave the key out instead.
  return {
    orderNo: orderNoOf(desk),
    details: {},
    ...own,
    deskId: _id,
    deskName: name.trim(),
    isTemp: temp || isOnlineOrderDesk(desk),
    payAmount,
    originalPays: pays,
    cariUserId: accountId || null,
    partial: !!part && !isLast,
    check: checkIdentity(desk),
    adisyon: {
      number: adisyon['number'] ?? null,
      tsm_no: adisyon['tsm_no'] ?? null,
      closed_at: adisyon['closed_at'],
    },
    paidByPhone: paidOnlineOf(desk),
    mostByPhone: paidOnlineOf(desk) + Math.max(0, left),
    items: part && !isLast ? adisyon.items.filter(isActive).map(soldLine) : undefined,
    discount: isLast ? 0 : (part?.discount?.amount ?? 0),
    lines: part && !isLast ? part.selectionKeys.map(getPartialSourceKeyFromSelectionKey) : openUnits(adisyon),
    ...(balance && { kampo_kisi: balance.kisi }),
    createdAt: Date.now(),
    window: thisWindow,
    rest,
  };
}

/** What belongs to no table, such as a closed check whose money goes back. */
export const newSaleWithoutDesk = (
  own: Required<Omit<OwnDetails, 'staff'>> & Pick<DeviceSale, 'deskName' | 'payAmount'>,
  rest: string,
): DeviceSale => ({
  ...own,
  deskId: '',
  isTemp: false,
  originalPays: {},
  cariUserId: null,
  partial: false,
  check: null,
  adisyon: { number: null, tsm_no: null },
  lines: [],
  createdAt: Date.now(),
  window: thisWindow,
  rest,
});

/** The device knows the sale by it; a repeated one needs another. */
export const orderNoOf = ({ _id }: Pick<Desk, '_id'>): string => `${_id.slice(-8)}_${Date.now()}`;
