import type { OnlineOrder } from './online-order';

export interface OrderCode {
  /** What staff call it: "ORDER_INBOX.CODE." and this is its text. The courier of the platform asks for the PIN. */
  readonly kind: 'CODE' | 'NO' | 'PIN';
  readonly value: string;
}

/** The codes by which the platform, its guest and its courier know an order. */
export function orderCodes({ platform, code }: Pick<OnlineOrder, 'platform' | 'code'>): OrderCode[] {
  if (platform === 'trendyol') {
    const [value, pin] = code.split(' - ').map((part) => part.trim());
    return [
      { kind: 'CODE' as const, value },
      { kind: 'PIN' as const, value: pin ?? '' },
    ].filter((each) => each.value);
  }
  const value = code.trim();
  return value ? [{ kind: platform === 'deliveryhero' ? 'CODE' : 'NO', value }] : [];
}

/** What staff call out; an order without a code goes by the end of its id. */
export const shortCode = (order: OnlineOrder): string =>
  orderCodes(order).find(({ kind }) => kind !== 'PIN')?.value ?? order.notificationId.slice(-8);

export const pinOf = (order: OnlineOrder): string =>
  orderCodes(order).find(({ kind }) => kind === 'PIN')?.value ?? '';
