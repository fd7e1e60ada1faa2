import { Injectable, effect, inject, untracked } from '@angular/core';
import { isTerminalStatus } from '../../checks/platforms/online-order';
import { Duties, DutyHeir } from '../../core/duties/duties';
import { Duty } from '../../core/duties/duty-shelf';
import { Translations } from '../../core/languages/translations';
import { ServerRecord, numberOf, textOf } from '../../core/records/server-record';
import { pauseFor } from '../../core/requests/pause-for';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { ToastOptions, Toasts } from '../../core/toasts/toasts';
import { canPrintHere } from '../../devices/printing';
import { dishNames } from '../../sending/printable-item';
import { TicketPrinting } from '../../sending/ticket-printing';
import { OrderNews } from '../store/order-news';
import { OnlineOrdersService } from '../store/online-orders.service';
import { ClaimedOrder, TillClaims } from './till-claims';

/** By then a till with a printer would have the order. */
export const NOBODY_PRINTS_MS = 90_000;
/** Not when the other tills try: while this one asks, they may not. */
const LOOKS_MS = [20_000, 55_000, 130_000, 300_000, 900_000];
/** By then the guests have asked for their food themselves. */
export const WANTED_MS = 60 * 60_000;

interface Named {
  /** What people call the order. */
  readonly name: string;
  readonly items: readonly { name: string; count: number }[];
}

/** An order that this device leaves to others to print. */
interface LeftToOthers extends Duty, ClaimedOrder {
  readonly name: string;
  readonly dishes: string;
  readonly since: number;
  /** Somebody has put its notice aside. */
  readonly isClosed?: boolean;
}

/** What people read of orders that no kitchen knows, as long as that is true. */
@Injectable({ providedIn: 'root' })
export class UnprintedOrders implements DutyHeir {
  private readonly duties = inject(Duties).of('unprinted', readLeft);
  private readonly orders = inject(OnlineOrdersService);
  private readonly news = inject(OrderNews);
  private readonly claims = inject(TillClaims);
  private readonly printing = inject(TicketPrinting);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** By session and order; whoever aborts one ends its looks. */
  private readonly followed = new Map<string, AbortController>();

  constructor() {
    effect(() => {
      const isOver = (id: string) => {
        const now = this.orders.find(id);
        return !!now && isTerminalStatus(now.status) && !this.orders.isPending(id);
      };
      const over = this.duties.own().filter(({ id }) => isOver(id));
      untracked(() => over.forEach(({ id }) => this.forget(id)));
    });
  }

  /** This device has no way to a printer, though the business has some. */
  isForOthers(): boolean {
    const { settings } = this;
    return (
      !canPrintHere() && !settings.isReceiptPrintDisabled() && settings.getOrderReceiptPrinters().length > 0
    );
  }

  /** Its tickets did not print here: their notice goes once another till has printed them. */
  failed(order: ClaimedOrder): Promise<void> {
    return this.follow(order, LOOKS_MS);
  }

  /** Somebody here takes it for one that the kitchen gets: people read it when no till that prints is awake. */
  leaveToOthers(
    { notificationId, platform }: ClaimedOrder,
    { name, items }: Named,
    since = Date.now(),
  ): void {
    for (const { id, since, isClosed } of this.duties.own())
      if (isClosed && Math.abs(Date.now() - since) > WANTED_MS) this.duties.end(id);
    if (this.isClosed(notificationId)) return;
    const about = { name, dishes: dishNames(items), since };
    this.duties.keep({ id: notificationId, notificationId, platform, ...about });
    void this.waitForOthers(notificationId);
  }

  /** People need not be told anew: they will be, or have read it. */
  isTold({ notificationId: id }: Pick<ClaimedOrder, 'notificationId'>): boolean {
    return this.isClosed(id) || this.followed.has(this.nameOf(id));
  }

  /**
   * It is too old to be cooked by itself: people decide whether anybody still waits for it. Whoever puts the notice aside has
   * decided for all tills.
   */
  ask(order: ClaimedOrder, { name, items }: Named, printAgain: () => void): void {
    const { notificationId: id } = order;
    this.printing.forgetFailure(`order ${id}`);
    const label = this.translations.text('ORDERS_V2.ALERTS.PRINT_AGAIN');
    this.say(
      id,
      { name, dishes: dishNames(items) },
      {
        action: { label, onClick: printAgain },
        onDismiss: () =>
          void this.claims.run(order, 'print', () => Promise.resolve(true), { unanswered: 'work' }),
      },
    );
  }

  /** Somebody has answered at another till. */
  isAnswered(id: string): void {
    this.toasts.dismiss(toastAbout(id));
  }

  inherited(ids: readonly string[]): void {
    for (const id of ids) void this.waitForOthers(id);
  }

  /** These phone orders wait for a printer. Of the others a claim tells whether that is true: a list may be older, or nobody's. */
  async waiting(listed: ReadonlySet<string | undefined>): Promise<void> {
    const { session } = this.storage;
    const isMissing = ({ id, platform, isClosed }: LeftToOthers) =>
      platform === 'qr' && !isClosed && !listed.has(id);
    const look = async (order: LeftToOthers) => {
      const isElsewhere = await this.claims.isElsewhere(order, 'print');
      if (isElsewhere && session === this.storage.session) this.forget(order.id);
    };
    await Promise.all(this.duties.own().filter(isMissing).map(look));
  }

  /** Nobody has to read of it any more, unless it waits once more. */
  forget(id: string): void {
    this.followed.get(this.nameOf(id))?.abort();
    this.followed.delete(this.nameOf(id));
    this.duties.end(id);
    this.printing.forgetFailure(`order ${id}`);
    this.toasts.dismiss(toastAbout(id));
  }

  private async waitForOthers(id: string): Promise<void> {
    const order = this.duties.find(id);
    if (!order) return;
    const age = Math.abs(Date.now() - order.since);
    if (age > WANTED_MS) this.duties.end(id);
    else await this.follow(order, [Math.max(0, NOBODY_PRINTS_MS - age), ...LOOKS_MS], () => this.tell(id));
  }

  private async follow(
    order: ClaimedOrder,
    looks: readonly number[],
    isFree?: () => Promise<void>,
  ): Promise<void> {
    const { notificationId: id } = order;
    const { session } = this.storage;
    const name = this.nameOf(id);
    if (!id || this.followed.has(name)) return;
    const looking = new AbortController();
    const { signal } = looking;
    this.followed.set(name, looking);
    const isOver = () =>
      signal.aborted ||
      session !== this.storage.session ||
      this.claims.isDoneHere(order, 'print') ||
      this.isClosed(id);
    for (const pause of looks) {
      await pauseFor(pause, signal);
      const isElsewhere = isOver() ? null : await this.claims.isElsewhere(order, 'print');
      if (isOver()) break;
      if (isElsewhere) return this.forget(id);
      if (isElsewhere === false) await isFree?.();
    }
    if (!signal.aborted) this.followed.delete(name);
  }

  private async tell(id: string): Promise<void> {
    // It may have been cancelled while this device slept, and its platform lists it no more.
    if (await this.news.tellsCancelled(id)) return this.forget(id);
    const order = this.duties.find(id);
    if (!order) return;
    this.say(id, order, { onDismiss: () => void this.duties.change(id, { isClosed: true }) });
  }

  private say(
    id: string,
    { name, dishes }: Pick<LeftToOthers, 'name' | 'dishes'>,
    options: Pick<ToastOptions, 'action' | 'onDismiss'>,
  ): void {
    const text = this.translations.text('ORDERS_V2.ALERTS.NOBODY_PRINTED', { order: name });
    const description = this.translations.text('ORDERS_V2.ALERTS.TELL_KITCHEN', { items: dishes });
    const stays = { duration: Infinity, closeButton: true };
    this.toasts.error(text, { id: toastAbout(id), description, ...stays, ...options });
  }

  private isClosed(id: string): boolean {
    return this.duties.everywhere().some((duty) => duty.id === id && !!duty.isClosed);
  }

  private nameOf(id: string): string {
    return `${this.storage.session} ${id}`;
  }
}

const toastAbout = (id: string): string => `unprinted-${id}`;

const readLeft = (stored: ServerRecord): LeftToOthers =>
  ({
    ...stored,
    since: numberOf(stored['since']) ?? 0,
    name: textOf(stored['name']),
  }) as unknown as LeftToOthers;
