import { Injectable, signal } from '@angular/core';

/** The currency of the business. */
@Injectable({ providedIn: 'root' })
export class CurrencyStateService {
  private readonly symbol = signal('TRY');
  readonly currency = this.symbol.asReadonly();

  syncFromStorage(): void {}
}
