import { Injectable, inject } from '@angular/core';
import { moneyDueBack } from '../../checks/check-totals';
import { Desk } from '../../checks/desk';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';

/** Guests have paid by phone, and all that they had ordered was taken off: their check ends with their table, unpaid and forgotten. */
@Injectable({ providedIn: 'root' })
export class MoneyDueBack {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  /** `desk` is as it was read right before it is emptied. */
  tell({ _id, name: desk, adisyon }: Desk): void {
    const sums = moneyDueBack(adisyon);
    if (!sums) return;
    const [taken, owed, amount] = [sums.taken, sums.owed, sums.amount].map((sum) =>
      this.currency.format(sum),
    );
    const text = this.translations.text('PAY_TOAST.MONEY_DUE_BACK', { desk, taken, owed, amount });
    this.toasts.warning(text, { id: idFor(_id), duration: Infinity });
  }

  /** Somebody has ordered meanwhile, and the check goes on. */
  takeBack({ _id }: Desk): void {
    this.toasts.dismiss(idFor(_id));
  }
}

const idFor = (deskId: string): string => `money-due-back-${deskId}`;
