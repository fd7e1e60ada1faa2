import { expect, it } from 'vitest';
import { countryCodeOf } from './countries';

it.each([
  [{ ulke: ' Fransa ', para_birimi: '£' }, 'FR'],
  [{ ulke: '', para_birimi: 'eur' }, 'FR'],
  [{ para_birimi: '£' }, 'GB'],
  [{ para_birimi: 'USD' }, 'TR'],
  [null, 'TR'],
])('a business with %j is in %s', (settings, code) => expect(countryCodeOf(settings)).toBe(code));
