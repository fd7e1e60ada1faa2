/*
 * Puts a feed entry into the words of its row: title, detail, who dealt with it and when it came.
 * Most of it depends on the entry's kind alone; only handled also asks the feed what was done on
 * this till. Whatever is missing or no valid date becomes an empty text.
 */
import { Injectable, inject } from '@angular/core';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { formatAppDate } from '../../core/formats/app-date';
import { getCurrentLocale } from '../../core/languages/current-locale';
import { Translations } from '../../core/languages/translations';
import { joined } from '../store/guest-request';
import { FeedItem } from './feed-item';
import { NotificationFeed } from './notification-feed';

/** How the inbox speaks of what arrived. */
@Injectable({ providedIn: 'root' })
export class InboxTexts {
  private readonly feed = inject(NotificationFeed);
  private readonly translations = inject(Translations);

  title({ kind, desk, platform }: FeedItem): string {
    if (kind === 'order') return desk || platformOf(platform)?.label || '';
    // A table order whose platform is not "qr" was not placed by the guest, so it gets a title of
    // its own.
    const isWaiters = kind === 'qr_order' && platform !== 'qr';
    return this.say(`ORDER_INBOX.KIND.${isWaiters ? 'TABLINO' : kind.toUpperCase()}`);
  }

  detail({ kind, platform, code, desk, room, paymentMethod, note }: FeedItem): string {
    // Stays empty without a code, so that no lone "#" appears.
    const number = code && `#${code}`;
    if (kind === 'order') return joined(platformOf(platform)?.label ?? '', number);
    const more = { qr_order: number, waiter: '', bill: paymentMethod, payment: note }[kind];
    return joined(desk, room, more);
  }

  /** Who has dealt with what a guest asked for, and when. */
  handled(item: FeedItem): string {
    if ((item.kind !== 'waiter' && item.kind !== 'bill') || this.feed.isUnread(item)) return '';
    // What was done on this till goes before the server's fields, which may come from an older
    // reading of the list.
    const here = this.feed.handledHere().get(item.id);
    const who = here?.by || item.readBy;
    const time = formatAppDate(here?.at ?? item.readAt, 'time');
    if (who) return this.say('ORDER_INBOX.HANDLED_BY', { who, time });
    return time && this.say('ORDER_INBOX.HANDLED', { time });
  }

  /** Such as "12 Mar 14:05". */
  when(time: string): string {
    const date = new Date(time);
    if (isNaN(date.getTime())) return '';
    const day = date.toLocaleDateString(getCurrentLocale(), { day: 'numeric', month: 'short' });
    return `${day} ${formatAppDate(time, 'time')}`;
  }

  day(time: string, now: number): string {
    const date = new Date(time);
    if (isNaN(date.getTime())) return '';
    const today = new Date(now).setHours(0, 0, 0, 0);
    if (date.getTime() >= today) return this.say('ORDER_INBOX.RANGE.TODAY');
    // Hour -24 of today's midnight is the midnight before it by the calendar, also when the clocks
    // changed and the day had 23 or 25 hours.
    if (date.getTime() >= new Date(today).setHours(-24)) return this.say('ORDER_INBOX.RANGE.YESTERDAY');
    return date.toLocaleDateString(getCurrentLocale(), { weekday: 'long', day: 'numeric', month: 'long' });
  }

  private say(key: string, params?: Record<string, string | number>): string {
    return this.translations.text(key, params);
  }
}

export const platformOf = (key: string) => (key in PLATFORMS ? PLATFORMS[key as OrderPlatform] : null);
