import { Injectable, inject, signal } from '@angular/core';
import { RECEIPT_SETTINGS } from '../languages/receipt-settings';
import { TokenStorageService } from '../session/token-storage.service';
import { businessCurrency } from './currency-symbol';

/** The currency of the business, for every amount on the screen and on receipts. */
@Injectable({ providedIn: 'root' })
export class CurrencyStateService {
  private readonly storage = inject(TokenStorageService);
  private readonly receipts = inject(RECEIPT_SETTINGS);
  private readonly symbol = signal('TRY');

  readonly currency = this.symbol.asReadonly();

  /** To be called whenever the stored business record may have changed. */
  syncFromStorage(): void {
    const symbol = businessCurrency(this.storage.getUser(), this.storage.getRest());
    this.symbol.set(symbol);
    this.receipts?.setCurrency(symbol);
  }
}
