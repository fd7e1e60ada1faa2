import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { pauseFor } from '../../core/requests/pause-for';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { canPrintHere } from '../../devices/printing';
import { dishNames } from '../../sending/printable-item';
import { TicketPrinting } from '../../sending/ticket-printing';
import { ClaimedOrder, TillClaims } from './till-claims';

/** By then a till with a printer would have the order. */
export const NOBODY_PRINTS_MS = 90_000;
/** Not when the other tills try: while this one asks, they may not. */
const LOOKS_MS = [20_000, 55_000, 130_000, 300_000, 900_000];

interface Named {
  /** What people call the order. */
  readonly name: string;
  readonly items: readonly { name: string; count: number }[];
}

/** What people read of orders that no kitchen knows, as long as that is true. */
@Injectable({ providedIn: 'root' })
export class UnprintedOrders {
  private readonly claims = inject(TillClaims);
  private readonly printing = inject(TicketPrinting);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly followed = new Set<string>();

  /** This device has no way to a printer, though the business has some. */
  isForOthers(): boolean {
    const { settings } = this;
    return (
      !canPrintHere() && !settings.isReceiptPrintDisabled() && settings.getOrderReceiptPrinters().length > 0
    );
  }

  /** Its tickets did not print here: their notice goes once another till has printed them. */
  async failed(order: ClaimedOrder): Promise<void> {
    const { notificationId: id } = order;
    const { session } = this.storage;
    if (!id || this.followed.has(id)) return;
    this.followed.add(id);
    for (const pause of LOOKS_MS) {
      await pauseFor(pause);
      if (session !== this.storage.session || this.claims.isDoneHere(order, 'print')) break;
      if (!(await this.claims.isElsewhere(order, 'print'))) continue;
      this.forget(id);
      break;
    }
    this.followed.delete(id);
  }

  /** Nobody has to read of it any more. */
  forget(id: string): void {
    this.printing.forgetFailure(`order ${id}`);
    this.toasts.dismiss(toastAbout(id));
  }

  /** No till that prints is awake: somebody has to tell the kitchen. */
  tell(order: ClaimedOrder, { name, items }: Named): void {
    const text = this.translations.text('ORDERS_V2.ALERTS.NOBODY_PRINTED', { order: name });
    const id = toastAbout(order.notificationId);
    this.toasts.error(text, { id, description: dishNames(items), duration: Infinity, closeButton: true });
    void this.failed(order);
  }
}

const toastAbout = (id: string): string => `unprinted-${id}`;
