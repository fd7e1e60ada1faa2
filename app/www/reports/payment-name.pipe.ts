import { Pipe, PipeTransform, inject } from '@angular/core';
import { ON_ACCOUNT } from '../checks/payment-methods';
import { Translations } from '../core/languages/translations';
import { PayLine } from './report-receipt';

const NAMES: Readonly<Record<number, string | undefined>> = {
  0: 'PAYMENTS.METHODS.CASH',
  1: 'PAYMENTS.METHODS.CREDIT_CARD',
  [ON_ACCOUNT]: 'REPORTS.PAGE.CARI',
};

/** Cash, card and accounts in the person's language: the server names them in Turkish. The others are names of firms. */
@Pipe({ name: 'paymentName', pure: false })
export class PaymentNamePipe implements PipeTransform {
  private readonly translations = inject(Translations);

  transform({ index, label }: Pick<PayLine, 'index' | 'label'>): string {
    const name = NAMES[index];
    return name ? this.translations.text(name) : label;
  }
}
