import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Desk } from '../../checks/desk';
import { formatAppPercent } from '../../core/formats/app-number';
import { TextParams, Translations } from '../../core/languages/translations';
import { ServerRecord, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { pauseFor } from '../../core/requests/pause-for';
import { Refusal, ServerCalls, silently } from '../../core/requests/server-calls';
import { ofVisit } from '../../tables/desks/table.service';
import { ReztoranOutcome } from './discount-subject';

/** The platform is asked after 3 s, then every 4 s, eight times in all. */
const FIRST_POLL_MS = 3000;
const NEXT_POLL_MS = 4000;
const POLLS = 8;

interface Waiting {
  deskId: string;
  tell(outcome: ReztoranOutcome): void;
}

/** Guests of the reservation platform show a code, and the level of their card gives them a discount. */
@Injectable({ providedIn: 'root' })
export class ReztoranService {
  private readonly calls = inject(ServerCalls);
  private readonly toasts = inject(OrderToasts).always;
  private readonly translations = inject(Translations);
  private readonly waiting = ofVisit<Waiting | null>(null);

  /** Ends once the platform has answered; it never does when the desk is left before. */
  async applyDeskLoyalty(desk: Desk, bahane_id: string, option: string): Promise<ReztoranOutcome> {
    const { promise, resolve } = Promise.withResolvers<ReztoranOutcome>();
    const waiting = { deskId: desk._id, tell: resolve };
    // The platform may be faster than the server's own answer.
    this.waiting.set(waiting);
    try {
      const body = { desk_id: desk._id, bahane_id, option };
      await this.calls.post(environment.reztoran_apply_desk_loyalty_url, body, () => undefined, {
        ownToast: true,
      });
    } catch (error) {
      // Without an answer the code may be on its way all the same.
      if (error instanceof Refusal) this.conclude(rejected(error.message));
    }
    void this.poll(waiting);
    return promise;
  }

  /** Lets the server look whether the platform has said something. */
  private async poll(waiting: Waiting): Promise<void> {
    for (let i = 0; i < POLLS; i++) {
      await pauseFor(i ? NEXT_POLL_MS : FIRST_POLL_MS);
      if (this.waiting() !== waiting) return;
      const body = { rest_id: this.calls.restId() };
      this.calls
        .post(environment.reztoran_poll_commands_url, body, () => undefined, silently)
        .catch(() => undefined);
    }
  }

  /** The platform says what became of a code, or who sits at a table. */
  hear(notice: unknown): void {
    const said = recordOf(notice);
    if (!said || said['durum'] === 'bekliyor') return;
    const isAwaited = said['type'] !== 'unlock' && textOf(said['desk_id']) === this.waiting()?.deskId;
    if (!isAwaited) return this.tell(said);
    if (said['durum'] !== 'uygulandi') return this.conclude(rejected(textOf(said['message'])));
    const [level, percent] = [textOf(said['bahane']), numberOf(said['yuzde'])];
    this.conclude({ status: 'applied', level, percent, message: '' });
  }

  /** Somebody has used the code elsewhere, or has left the table meanwhile. */
  private tell(said: ServerRecord): void {
    const desk = textOf(said['desk_name']);
    const about = (text: string) => (desk ? `${desk}: ${text}` : text);
    const say = (key: string, params: TextParams) =>
      about(this.translations.text(`NOTIFICATIONS.GLOBAL_SOCKET.${key}`, params));
    const [customer, message] = [textOf(said['musteri']), textOf(said['message'])];
    if (said['type'] === 'unlock') {
      if (customer) this.toasts.info(say('REZTORAN_CUSTOMER', { customer }));
    } else if (said['durum'] === 'uygulandi') {
      const percent = textOf(said['yuzde']);
      const params = { reason: textOf(said['bahane']), percent: percent && ` ${formatAppPercent(percent)}` };
      this.toasts.success(say('REZTORAN_DISCOUNT_APPLIED', params));
    } else if (message) this.toasts.warning(about(message));
  }

  private conclude(outcome: ReztoranOutcome): void {
    this.waiting()?.tell(outcome);
    this.waiting.set(null);
  }
}

const rejected = (message: string): ReztoranOutcome => ({
  status: 'rejected',
  level: '',
  percent: null,
  message,
});
