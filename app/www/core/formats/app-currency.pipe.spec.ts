/*
 * Checks that the impure pipe, which remembers its last result, still formats the same 1.5 again
 * once the locale or the business's currency has changed.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { setCurrentLocale } from '../languages/current-locale';
import { RECEIPT_SETTINGS } from '../languages/receipt-settings';
import { AppCurrencyPipe } from './app-currency.pipe';
import { TokenStorageService } from '../session/token-storage.service';

// The locale outlives a test, so it is set back to Turkish.
afterEach(() => setCurrentLocale('tr'));

it('shows an unchanged amount anew when the language or the currency changes', () => {
  const setCurrency = vi.fn();
  TestBed.configureTestingModule({
    providers: [AppCurrencyPipe, { provide: RECEIPT_SETTINGS, useValue: { setCurrency } }],
  });
  const pipe = TestBed.inject(AppCurrencyPipe);
  expect([pipe.transform(1.5), pipe.transform(0), pipe.transform('')]).toEqual(['₺1,50', '₺0,00', null]);

  setCurrentLocale('en');
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings: { para_birimi: 'gbp' } });
  // Lets pending effects run before setCurrency is checked.
  TestBed.tick();
  expect(pipe.transform(1.5)).toBe('£1.50');
  expect(setCurrency).toHaveBeenLastCalledWith('£');
});
