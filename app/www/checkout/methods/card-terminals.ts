import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { getPartialPayableUnitItems, pickUnits } from '../../checks/payable-units';
import { CASH, methodOf } from '../../checks/payment-methods';
import { isDeskPaidOnline, isPlatformCourierDesk } from '../../checks/platforms/desk-order-money';
import { deskOnlinePlatform, isPlatformProduct } from '../../checks/platforms/platform-desk';
import { recordOf } from '../../core/records/server-record';
import { hasPendingReceipt } from '../pavo/auto-receipt';
import { Payment, PaysMap } from '../payment';

/** The platform has the money or a part of it, or its courier takes it. */
export const isPlatformsMoney = (desk: Desk): boolean =>
  isDeskPaidOnline(desk) || isPlatformCourierDesk(desk) || checkTotals(desk.adisyon).paidBeforeDoor > 0;

/** The same, or a terminal has taken the money by itself, or prints the order's receipt right now. */
export const isTakenElsewhere = (desk: Desk): boolean =>
  !!deskOnlinePlatform(desk) &&
  (desk['is_tsm_payed'] === true || isPlatformsMoney(desk) || hasPendingReceipt(desk._id));

/**
 * The order's receipt has been printed already, and cash needs no second one. A card is charged all the same. Where most of
 * what is paid was added here, a receipt is printed: better some dishes on two than most of them on none.
 */
export function hasItsReceipt({ pays, part }: Payment, { fiscal_receipt, adisyon }: Desk): boolean {
  if (!recordOf(fiscal_receipt) || Object.keys(pays).some((index) => Number(index) !== CASH.index))
    return false;
  const units = getPartialPayableUnitItems(adisyon);
  const paid = part ? pickUnits(units, part.selectionKeys) : units;
  const sumOf = (isSoldThere: boolean) =>
    paid.reduce((sum, { item, amount }) => sum + (isPlatformProduct(item) === isSoldThere ? amount : 0), 0);
  return sumOf(true) >= sumOf(false);
}

/** Something in it is known to terminals: cash and whatever else is not can be taken where there is none. */
export const needsTerminal = (pays: PaysMap): boolean =>
  Object.keys(pays).some((index) => Number(index) !== CASH.index && methodOf(index)?.pavo);

/** Nothing is left of a check that guests have paid by phone. */
export const isPaidByPhone = ({ sum }: Payment, { adisyon }: Desk): boolean =>
  sum <= 0.009 && adisyon.online_pays.length > 0;

/** Nobody shows a card for it. */
export const isCardless = ({ pays }: Payment): boolean =>
  Object.keys(pays).length > 0 && Object.keys(pays).every((index) => methodOf(index)?.isCardless);
