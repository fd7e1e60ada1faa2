/*
 * Checks the next number for names with several, no or split digits, and for no names.
 */
import { expect, it } from 'vitest';
import { nextDeskNumber } from './next-desk-number';

it.each([
  [['Masa 3', 'Masa 12', 'Bar'], 13],
  [['Bar'], 1],
  [[], 1],
  [['1-2'], 13],
])('beside %j a desk gets the number %i', (names, number) => expect(nextDeskNumber(names)).toBe(number));
