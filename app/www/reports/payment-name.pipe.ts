import { Pipe, PipeTransform, inject } from '@angular/core';
import { methodOf } from '../checks/payment-methods';
import { Translations } from '../core/languages/translations';
import { PayLine } from './report-receipt';

/** Cash, card and accounts in the person's language: the server names them in Turkish. The others are names of firms. */
@Pipe({ name: 'paymentName', pure: false })
export class PaymentNamePipe implements PipeTransform {
  private readonly translations = inject(Translations);

  transform({ index, label }: Pick<PayLine, 'index' | 'label'>): string {
    const name = methodOf(index)?.name;
    return name ? this.translations.text(name) : label;
  }
}
