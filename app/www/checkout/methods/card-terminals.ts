import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { methodOf } from '../../checks/payment-methods';
import { isDeskPaidOnline, isPlatformCourierDesk } from '../../checks/platforms/desk-order-money';
import { deskOnlinePlatform } from '../../checks/platforms/platform-desk';
import { hasPendingReceipt } from '../pavo/auto-receipt';
import { Payment } from '../payment';

/** The platform has the money or a part of it, or its courier takes it. */
export const isPlatformsMoney = (desk: Desk): boolean =>
  isDeskPaidOnline(desk) || isPlatformCourierDesk(desk) || checkTotals(desk.adisyon).paidBeforeDoor > 0;

/** The same, or a terminal has taken the money by itself, or prints the order's receipt right now. */
export const isTakenElsewhere = (desk: Desk): boolean =>
  !!deskOnlinePlatform(desk) &&
  (desk['is_tsm_payed'] === true || isPlatformsMoney(desk) || hasPendingReceipt(desk._id));

/** Nothing is left of a check that guests have paid by phone. */
export const isPaidByPhone = ({ sum }: Payment, { adisyon }: Desk): boolean =>
  sum <= 0.009 && adisyon.online_pays.length > 0;

/** Nobody shows a card for it. */
export const isCardless = ({ pays }: Payment): boolean =>
  Object.keys(pays).length > 0 && Object.keys(pays).every((index) => methodOf(index)?.isCardless);
