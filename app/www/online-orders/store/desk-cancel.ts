import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Translations } from '../../core/languages/translations';
import { ServerRecord, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { pauseFor } from '../../core/requests/pause-for';
import { LONG_WAIT_MS, ServerCalls, silently } from '../../core/requests/server-calls';
import { failureOf } from '../../core/requests/server-failures';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { Dialogs } from '../../shell/window/dialogs';
import { TillClaims } from '../automations/till-claims';
import { CancelledIngredientsComponent } from './cancelled-ingredients.component';
import { OrderOnTable, PrintedReceipts } from './printed-receipts';

/** What the server says to the cancelling of a check. */
const CANCELED = 'CANCELED';
const CHOICE_REQUIRED = 'INVENTORY_CHOICE_REQUIRED';
/** How often a locked till looks whether somebody is there again. */
const LOCKED_MS = 1_000;

/**
 * Cancels what stands on the table of a cancelled order. Where the dishes have recipes, somebody has to say whether their
 * ingredients are on the shelf again; one till asks.
 */
@Injectable({ providedIn: 'root' })
export class DeskCancel {
  private readonly calls = inject(ServerCalls);
  private readonly receipts = inject(PrintedReceipts);
  private readonly claims = inject(TillClaims);
  private readonly dialogs = inject(Dialogs);
  private readonly storage = inject(TokenStorageService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /**
   * Answers whether this till has cancelled the check. An order that is just being rejected here is claimed before the other
   * tills hear of it.
   */
  run(order: OrderOnTable, reason: string, isCancelled: Promise<boolean> | true = true): Promise<boolean> {
    const cancel = async () =>
      (await isCancelled) && this.cancel(order, reason.trim() || 'Sipariş iptal edildi.');
    // Of what the platform has cancelled every till hears; of what is rejected here, this one alone.
    const unanswered = isCancelled === true ? 'wait' : 'work';
    return this.claims.run(order, 'cancel_items', cancel, { unanswered });
  }

  private async cancel(order: OrderOnTable, reason: string): Promise<boolean> {
    const { notificationId: notification_id, platform } = order;
    // It goes with the table, and people have to hear of it.
    await this.receipts.find(order);
    const ask = (choice?: { envanter: boolean }): Promise<ServerRecord> => {
      const body = { notification_id, platform, reason, ...choice };
      const options = { ...silently, waitMs: LONG_WAIT_MS };
      return this.calls.post(
        environment.online_desk_cancel_url,
        body,
        (data) => recordOf(data) ?? {},
        options,
      );
    };
    try {
      const answer = await ask();
      if (answer['code'] !== CHOICE_REQUIRED) return answer['code'] === CANCELED;
      const choice = await this.askForIngredients(this.textFor(answer));
      if (!choice) return false;
      return (await ask({ envanter: choice === 'inventory' }))['code'] === CANCELED;
    } catch (error) {
      const failed = this.say('ITEMS_DELETE_FAILED');
      this.toasts.error(failed, { description: failureOf(error).message || undefined });
      return false;
    }
  }

  /** The window goes with the order screen below it, perhaps before anybody has read it: then it comes once more. */
  private async askForIngredients(text: string): Promise<'inventory' | 'waste' | null> {
    const { session } = this.storage;
    for (;;) {
      const { url } = this.router;
      const choice = await this.dialogs.open(CancelledIngredientsComponent, { text });
      if (choice || url === this.router.url) return choice;
      // Nothing covers the keys of a locked till.
      while (!this.storage.getPersonnel()) {
        if (session !== this.storage.session) return null;
        await pauseFor(LOCKED_MS);
      }
    }
  }

  private textFor(answer: ServerRecord): string {
    const name = textOf(answer['desk_name']);
    const count = (field: string) => ({ count: numberOf(answer[field]) ?? 0 });
    return [
      name ? this.say('DESK_CHECK_CANCELLED', { name }) : this.say('ORDER_CANCELLED'),
      this.say('ALL_ITEMS_WILL_BE_CANCELLED', count('item_count')),
      this.say('RECIPE_ITEMS_QUESTION', count('recete_count')),
    ].join(' ');
  }

  private say(key: string, params?: Record<string, string | number>): string {
    return this.translations.text(`ORDERS_V2.ONLINE_DESK_CANCEL.${key}`, params);
  }
}
