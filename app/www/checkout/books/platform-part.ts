import { checkTotals } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { resolveCloseIndex } from '../../checks/platforms/closing-methods';
import { getOnlineOrderPaymentMethodIndex } from '../../checks/platforms/desk-order-money';
import { deskOnlinePlatform } from '../../checks/platforms/platform-desk';
import { roundMoney } from '../../core/formats/round-money';
import { PaysMap } from '../payment';

/** The platform has its part of the check already: it is booked under the guest's payment there. */
export function withPlatformPart(desk: Desk, pays: PaysMap): PaysMap {
  const { platformPaidPart } = checkTotals(desk.adisyon);
  const platform = deskOnlinePlatform(desk);
  if (!platformPaidPart || !platform) return pays;
  const index = resolveCloseIndex(platform, getOnlineOrderPaymentMethodIndex(desk));
  return { ...pays, [index]: roundMoney((pays[index] ?? 0) + platformPaidPart) };
}
