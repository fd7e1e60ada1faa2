import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';

/** What the screen has to tell. The newest takes the place of the last, however fast its controls are tapped. */
@Injectable()
export class ScreenNotice {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  show(kind: 'success' | 'warning' | 'error', key: string): void {
    this.toasts[kind](this.translations.text(key), { id: 'printer-settings' });
  }

  saved(saved: boolean): void {
    if (saved) this.show('success', 'SETTINGS.ORDER_RECEIPT.SAVE_SUCCESS');
    else this.show('error', 'SETTINGS.ORDER_RECEIPT.SAVE_FAILED');
  }
}
