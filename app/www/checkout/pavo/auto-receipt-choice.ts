import { CASH, methodOf } from '../../checks/payment-methods';
import { resolveCloseIndex } from '../../checks/platforms/closing-methods';
import { OnlineOrder, isPaidThere, sumsOf } from '../../checks/platforms/online-order';
import { OrderPlatform } from '../../checks/platforms/platforms';
import { textOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { PavoTerminal, isLocalPavoTerminal } from '../../core/settings/payment-terminals';
import { SETTINGS } from '../../core/settings/settings';

/** The other platforms' orders get no receipt by themselves. */
export const PAVO_AUTO_RECEIPT_SETTING_KEYS: Partial<Record<OrderPlatform, string>> = {
  deliveryhero: 'online_otomatik_fis_deliveryhero',
  trendyol: 'online_otomatik_fis_trendyol',
  fuudy: 'online_otomatik_fis_fuudy',
  migrosyemek: 'online_otomatik_fis_migrosyemek',
};

/** How settings name a terminal. */
export const pavoTerminalChoiceValue = ({ sicil_no }: PavoTerminal): string => `pavo:${textOf(sicil_no)}`;

/** The terminal that prints the receipts of a platform's orders by itself; null when the business wants none. */
export function autoReceiptTerminal(platform: OrderPlatform, settings: RestSettings): PavoTerminal | null {
  const key = PAVO_AUTO_RECEIPT_SETTING_KEYS[platform];
  if (!key) return null;
  const terminals = SETTINGS.getPavoTerminals.of(settings).filter(isLocalPavoTerminal);
  const choice = textOf(settings[key]) || (SETTINGS.shouldPrintOnlineReceipts.of(settings) && 'pavo');
  const chosen =
    choice === 'pavo' ? terminals[0] : terminals.find((one) => pavoTerminalChoiceValue(one) === choice);
  return chosen ?? null;
}

/**
 * Under which payment the receipt is printed; null when nobody can know before the guest has paid at the door, or when it
 * takes two.
 */
export function autoReceiptPayIndex(order: OnlineOrder): number | null {
  const { platform, payment } = order;
  if (!isPaidThere(order))
    return payment.methodIndex === CASH.index && !sumsOf(order).paidBefore ? CASH.index : null;
  const wanted = payment.methodIndex ?? -1;
  const index = isPrintable(wanted) ? wanted : resolveCloseIndex(platform, wanted);
  return isPrintable(index) ? index : null;
}

/** A terminal prints receipts for orders that were paid so on their platform. */
const isPrintable = (index: number): boolean => {
  const method = methodOf(index);
  return !!method?.online && !!method.pavo;
};
