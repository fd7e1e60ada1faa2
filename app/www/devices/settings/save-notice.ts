import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';

/** Tells how saving went. The newest result takes the place of the last, however fast the switches are tapped. */
@Injectable()
export class SaveNotice {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  show(saved: boolean): void {
    const id = 'printer-settings';
    if (saved) this.toasts.success(this.translations.text('SETTINGS.ORDER_RECEIPT.SAVE_SUCCESS'), { id });
    else this.toasts.error(this.translations.text('SETTINGS.ORDER_RECEIPT.SAVE_FAILED'), { id });
  }
}
