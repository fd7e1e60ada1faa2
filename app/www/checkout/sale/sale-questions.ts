import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../../basket/order-toasts';
import { Translations } from '../../core/languages/translations';
import { pauseFor } from '../../core/requests/pause-for';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { TableService } from '../../tables/desks/table.service';
import { SaleGuard, SalePermit } from './sale-guard';

const LOOK_MS = 500;

/** What a payment has to ask while people may be at another table already: there no question opens by itself. */
@Injectable({ providedIn: 'root' })
export class SaleQuestions {
  private readonly guard = inject(SaleGuard);
  private readonly tables = inject(TableService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(OrderToasts);
  private readonly translations = inject(Translations);

  /**
   * Opens the question, or a notice behind which it waits until somebody taps that, or is at the table again. Null when the
   * session has ended before: whoever signs in next is not asked.
   */
  async ask<T>(permit: SalePermit, desk: string, question: () => Promise<T>): Promise<T | null> {
    this.guard.enterPhase(permit, 'asking');
    const { session } = this.storage;
    // Nor may anybody answer who comes by a locked till.
    const isAway = () =>
      !this.storage.getPersonnel() ||
      ![undefined, permit.id, permit.openDesk].includes(this.tables.getSelectedTable()?._id);
    if (!isAway()) return question();
    const id = `question-${permit.id}`;
    const { promise: isTapped, resolve: onClick } = Promise.withResolvers<true>();
    const action = { label: this.translations.text('PAY_TOAST.ANSWER'), onClick: () => onClick(true) };
    this.toasts.always.warning('PAY_TOAST.HAS_QUESTION', { desk }, { id, duration: Infinity, action });
    while (isAway() && session === this.storage.session)
      if (await Promise.race([isTapped, pauseFor(LOOK_MS)])) break;
    this.toasts.dismiss(id);
    return session === this.storage.session ? question() : null;
  }
}
