import { Injectable, computed, effect, inject } from '@angular/core';
import { RECEIPT_SETTINGS } from '../languages/receipt-settings';
import { TokenStorageService } from '../session/token-storage.service';
import { Digits, formatAppCurrency } from './app-number';
import { businessCurrency } from './currency-symbol';

/** The currency of the business, for every amount on the screen and on receipts. */
@Injectable({ providedIn: 'root' })
export class CurrencyStateService {
  private readonly storage = inject(TokenStorageService);
  private readonly receipts = inject(RECEIPT_SETTINGS);

  readonly currency = computed(() => businessCurrency(this.storage.getRest()));

  constructor() {
    effect(() => this.receipts?.setCurrency(this.currency()));
  }

  /** An amount as people read it. */
  format(amount: number, digits?: Digits): string {
    return formatAppCurrency(amount, this.currency(), digits);
  }
}
