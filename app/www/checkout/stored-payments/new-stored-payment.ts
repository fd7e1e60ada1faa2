import { isActive } from '../../checks/adisyon-item';
import { checkIdentity, openedAt } from '../../checks/check-identity';
import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { getPartialSourceKeyFromSelectionKey } from '../../checks/payable-units';
import { isOnlineOrderDesk } from '../../checks/platforms/platform-desk';
import { NewDuty } from '../../core/duties/duty-shelf';
import { ServerRecord } from '../../core/records/server-record';
import { serverNow } from '../../core/session/server-clock';
import { readingOf } from '../books/check-reading';
import { paidOnlineOf } from '../books/guests-meanwhile';
import { Payment, isLastPayment, sumOf } from '../payment';
import { StoredPayment, StoredPaymentKind } from './stored-payment';
import { openUnits, soldLine } from './sold-units';

/** What a road knows of its sale beside desk and payment. */
export interface OwnDetails {
  kind: StoredPaymentKind;
  terminal: ServerRecord;
  /** Who began it. */
  staff?: string;
  /** Where the device has to know it before. */
  orderNo?: string;
  details?: ServerRecord;
}

export type NewSale = NewDuty<StoredPayment>;

const ASKED = { money: 'asked', check: 'open' } as const;

export function newStoredPayment(desk: Desk, payment: Payment, own: OwnDetails): NewSale {
  const { adisyon } = desk;
  const { pays, shares, part, accountId, balance } = payment;
  const isLast = isLastPayment(payment, desk);
  const payAmount = sumOf(pays);
  const left = isLast ? 0 : checkTotals(adisyon).remainingTotal - payAmount;
  const { orderNo = orderNoOf(desk) } = own;
  return {
    details: {},
    ...own,
    id: orderNo,
    orderNo,
    state: ASKED,
    ...checkOn(desk),
    payAmount,
    originalPays: pays,
    shares,
    cariUserId: accountId || null,
    partial: !!part && !isLast,
    paidByPhone: paidOnlineOf(desk),
    reading: readingOf(adisyon),
    mostByPhone: paidOnlineOf(desk) + Math.max(0, left),
    items: part && !isLast ? adisyon.items.filter(isActive).map(soldLine) : undefined,
    discount: isLast ? 0 : (part?.discount?.amount ?? 0),
    lines: part && !isLast ? part.selectionKeys.map(getPartialSourceKeyFromSelectionKey) : openUnits(adisyon),
    ...(balance && { kampo_kisi: balance.kisi }),
    createdAt: Date.now(),
  };
}

/** Where a sale is recorded. */
export const checkOn = (desk: Desk) => ({
  deskId: desk._id,
  deskName: desk.name.trim(),
  isTemp: desk.temp || isOnlineOrderDesk(desk),
  check: checkIdentity(desk),
  adisyon: {
    number: desk.adisyon['number'] ?? null,
    tsm_no: desk.adisyon['tsm_no'] ?? null,
    closed_at: desk.adisyon['closed_at'],
  },
});

/** What belongs to no table, such as a closed check whose money goes back. */
export const newSaleWithoutDesk = (
  own: Required<Omit<OwnDetails, 'staff'>> & Pick<StoredPayment, 'deskName' | 'payAmount'>,
): NewSale => ({
  ...own,
  id: own.orderNo,
  state: ASKED,
  deskId: '',
  isTemp: false,
  originalPays: {},
  cariUserId: null,
  partial: false,
  check: null,
  adisyon: { number: null, tsm_no: null },
  lines: [],
  createdAt: Date.now(),
});

/** The device knows the sale by it; a repeated one needs another. */
export const orderNoOf = ({ _id }: Pick<Desk, '_id'>): string => `${_id.slice(-8)}_${serverNow()}`;

/** Clocks may differ by so much. */
const LATER_MS = 60_000;

/** The check on the desk was opened after the sale of this number had begun: other guests sit there now. */
export const isOfNextGuests = (desk: Desk, orderNo: string): boolean =>
  openedAt(desk) > Number(orderNo.split('_').at(-1)) + LATER_MS;
