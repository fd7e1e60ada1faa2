/*
 * Sends a branch's working hours and delivery time with PUT requests and reports each outcome in a
 * toast. Both senders share the private `send`, which turns a failed request into an error toast
 * and false, so callers need only look at the boolean. A delivery time that got through is
 * remembered by branch code for as long as this instance lives, and `deliveryTimeOf` gives it
 * back.
 */
import { Injectable, inject, signal } from '@angular/core';
import { withEntry } from '../../../core/records/changed-copies';
import { askAgain } from '../../../core/requests/retries';
import { environment } from '../../../core/requests/environment';
import { LONG_WAIT_MS, Refusal, ServerCalls } from '../../../core/requests/server-calls';
import { Toasts } from '../../../core/toasts/toasts';
import { UndoToastController } from '../../../shell/toasts/undo-toast';
import { PlatformWords } from '../platform-words';
import { WorkingDay, writeWeek } from './working-week';

/** In minutes, as guests read it. */
export interface DeliveryTime {
  readonly min: number;
  readonly max: number;
}

/** What goes straight to Uber Eats and is kept there. Its page provides it. */
@Injectable()
export class StoreRequests {
  private readonly calls = inject(ServerCalls);
  private readonly toasts = inject(Toasts);
  private readonly words = inject(PlatformWords);
  private readonly toast = new UndoToastController();

  /** By branch, what was sent during this visit: the platform doesn't tell it. */
  private readonly sent = signal<ReadonlyMap<string, DeliveryTime>>(new Map());

  deliveryTimeOf(code: string): DeliveryTime | undefined {
    return this.sent().get(code);
  }

  /** Both say whether the platform has taken it. */
  async sendHours(code: string, name: string, week: readonly WorkingDay[]): Promise<boolean> {
    // Closed days are left out of the list, so a week without an open day comes out empty and is
    // turned down before any request is made.
    const workingHours = writeWeek(week);
    if (!workingHours.length) {
      this.toasts.error(this.say('HOURS_REQUIRED'));
      return false;
    }
    const url = environment.trendyol_set_rest_working_hours_url;
    const isSent = await this.send(url, code, { workingHours }, 'HOURS_SAVE_FAILED');
    if (isSent) this.toast.show(this.say('HOURS_SENT'), name);
    return isSent;
  }

  async sendDeliveryTime(code: string, name: string, time: DeliveryTime): Promise<boolean> {
    const url = environment.trendyol_set_rest_delivery_time_url;
    const isSent = await this.send(url, code, time, 'DELIVERY_SAVE_FAILED');
    if (isSent) {
      // Done only after success, so that `deliveryTimeOf` doesn't return a time that failed to go
      // through.
      this.sent.update((all) => withEntry(all, code, time));
      this.toast.show(this.say('DELIVERY_SENT'), `${this.rangeOf(time)} · ${name}`);
    }
    return isSent;
  }

  /**
   * The unit is said once, with the longer time: 30 and 45 give "30–" followed by the MINUTES text
   * for 45.
   */
  rangeOf({ min, max }: DeliveryTime): string {
    return `${min}–${this.say('MINUTES', { count: max })}`;
  }

  private async send(url: string, code: string, content: object, failed: string): Promise<boolean> {
    const body = { rest_id: this.calls.restId(), platformRestaurantId: code, ...content };
    try {
      // The PUT may go out more than once, for example when an answer is lost. Each try carries
      // the same complete content, not a difference to what was there.
      await askAgain(() => this.calls.put(url, body, () => true, { ownToast: true, waitMs: LONG_WAIT_MS }));
      return true;
    } catch (error) {
      // A refusal's own message comes first. Other errors, and a refusal with an empty message,
      // get the text for `failed`.
      this.toasts.error((error instanceof Refusal && error.message) || this.say(failed));
      return false;
    }
  }

  private say(key: string, params?: Record<string, number>): string {
    return this.words.say('trendyol', key, params);
  }
}
