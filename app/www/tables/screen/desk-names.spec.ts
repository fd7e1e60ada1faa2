/*
 * Checks that the next desk number passes over names with more than four digits, and that a joined
 * emoji counts as one letter.
 */
import { expect, it } from 'vitest';
import { firstLetters, nextDeskNumber } from './desk-names';

it.each([
  [['Masa 3', 'Masa 12', 'Bar'], 13],
  [['Bar'], 1],
  [[], 1],
  [['1-2'], 13],
  [['Masa 3', 'Can 0532 123 45 67'], 4],
])('beside %j a desk gets the number %i', (names, number) => expect(nextDeskNumber(names)).toBe(number));

it('cuts a name where people see a letter end', () =>
  expect(firstLetters('Ayşe 👩‍👩‍👧 ve é', 9)).toBe('Ayşe 👩‍👩‍👧 ve'));
