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

  /** Opens the question, or a notice behind which it waits until somebody taps that, or is at the table again. */
  async ask<T>(permit: SalePermit, desk: string, question: () => Promise<T>): Promise<T> {
    this.guard.enterPhase(permit, 'asking');
    const { session } = this.storage;
    const isAtOther = () =>
      ![undefined, permit.id, permit.openDesk].includes(this.tables.getSelectedTable()?._id);
    if (!isAtOther()) return question();
    const id = `question-${permit.id}`;
    const { promise: isTapped, resolve: onClick } = Promise.withResolvers<true>();
    const action = { label: this.translations.text('PAY_TOAST.ANSWER'), onClick: () => onClick(true) };
    this.toasts.always.warning('PAY_TOAST.HAS_QUESTION', { desk }, { id, duration: Infinity, action });
    // The end of the session is one of the question too.
    while (isAtOther() && session === this.storage.session)
      if (await Promise.race([isTapped, pauseFor(LOOK_MS)])) break;
    this.toasts.dismiss(id);
    return question();
  }
}
