import { Injectable, inject } from '@angular/core';
import { OnlineOrder, orderNetTotal } from '../checks/platforms/online-order';
import { orderCodes } from '../checks/platforms/order-codes';
import { PLATFORMS } from '../checks/platforms/platforms';
import { formatAppDate } from '../core/formats/app-date';
import { CurrencyStateService } from '../core/formats/currency-state.service';
import { Translations } from '../core/languages/translations';
import { OrderBrand, OrderToast } from '../shell/toasts/order-toast';
import { countdownText } from '../shell/toasts/payment-toast.component';
import { PlatformDesks } from './desks/platform-desks';

const MINUTE = 60_000;
const DISHES = 3;

/** How orders are spoken of on every screen: the board, their window, the toasts. */
@Injectable({ providedIn: 'root' })
export class OrderTexts {
  private readonly desks = inject(PlatformDesks);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  customer({ customer, platform }: OnlineOrder): string {
    return customer.name.trim() || PLATFORMS[platform].label;
  }

  total(order: OnlineOrder): string {
    return this.currency.format(orderNetTotal(order));
  }

  codes(order: OnlineOrder): { label: string; value: string }[] {
    return orderCodes(order).map(({ kind, value }) => ({
      label: this.translations.text(`ORDER_INBOX.CODE.${kind}`),
      value,
    }));
  }

  /** How the guest has paid, or will. A platform's own words are Turkish, and stand only for what nothing else is known of. */
  payment({ payment }: OnlineOrder): string {
    const { label, methodIndex, isPaidOnline } = payment;
    if (isPaidOnline) return this.translations.text('NOTIFICATIONS_WIDGET.PAID_ONLINE_TEXT');
    if (methodIndex !== null) return this.desks.methodLabel(methodIndex);
    return label.trim() || this.translations.text('ORDERS_V2.ONLINE_CLOSE.ON_DELIVERY');
  }

  /** When it is wanted, who takes the money, and who brings it. */
  facts(order: OnlineOrder): string[] {
    const { payment, addressLines, isPlatformCourier, isPreOrder, scheduledAt } = order;
    const fact = (name: string, params?: Record<string, string>) =>
      this.translations.text(`ORDER_INBOX.FACT.${name}`, params);
    const facts: string[] = [];
    if (isPreOrder && scheduledAt) facts.push(fact('PRE', { time: formatAppDate(scheduledAt, 'time') }));
    if (payment.isPaidOnline) facts.push(fact('ONLINE'));
    // Some platforms say "Kapıda" themselves.
    else if (payment.label)
      facts.push(fact('PAY', { method: this.payment(order).replace(/^Kapıda\s+/i, '') }));
    if (!addressLines.length) facts.push(fact('PICKUP'));
    else if (isPlatformCourier) facts.push(fact('PLATFORM_COURIER', { platform: brandOf(order).label }));
    else facts.push(fact('OWN_COURIER'));
    return facts;
  }

  /** How long ago that was; after some hours the time of day says more. */
  ago(time: string, now: number): string {
    const minutes = Math.floor((now - Date.parse(time)) / MINUTE);
    if (isNaN(minutes)) return '';
    if (minutes < 1) return this.translations.text('ORDER_INBOX.AGO.NOW');
    if (minutes < 60) return this.translations.text('ORDER_INBOX.AGO.MIN', { n: minutes });
    if (minutes < 360) return this.translations.text('ORDER_INBOX.AGO.HOUR', { n: Math.floor(minutes / 60) });
    return formatAppDate(time, 'time');
  }
}

/** The service through which the order came, else the platform itself. */
export const brandOf = ({ channel, platform }: OnlineOrder): OrderBrand => ({
  label: channel?.label || PLATFORMS[platform].label,
  color: channel?.brandColor || PLATFORMS[platform].brandColor,
});

/** What is left of the time to accept an order; null when the platform gives none. */
export function timeLeft(
  { createdAt, expiresAt }: OnlineOrder,
  now: number,
): { ms: number; share: number } | null {
  const ends = Date.parse(expiresAt);
  const whole = ends - Date.parse(createdAt);
  if (isNaN(whole)) return null;
  const ms = Math.max(0, ends - now);
  return { ms, share: Math.min(1, ms / Math.max(1, whole)) };
}

/** The same by the second, as it is shown where somebody waits for it. */
export function countdown(order: OnlineOrder, now: number): OrderToast['deadline'] {
  const left = timeLeft(order, now);
  const text = left && countdownText(Math.ceil(left.ms / 1000));
  return left && { share: left.share, text: text!, isUrgent: left.ms <= MINUTE };
}

/** The first dishes, and how many more lines there are. */
export const firstDishes = ({ items }: OnlineOrder): { dishes: string[]; more: number } => ({
  dishes: items.slice(0, DISHES).map(({ count, name }) => `${count}× ${name}`),
  more: Math.max(0, items.length - DISHES),
});
