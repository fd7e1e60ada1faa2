/*
 * Checks the plain functions behind the printer list: giving out cable addresses, recognising IPv4
 * and replacing an entry without touching the list passed in.
 */
import { expect, it } from 'vitest';
import { changePrinter, isIpv4, nextCableIp } from './printer-list';

const bar = { name: 'Bar', ip: '192.168.1.32' };
const kitchen = { name: 'Mutfak', ip: '192.168.1.31' };

// The lowest free number wins, so the gap at 2 is filled before 4 is used, and the count goes no
// higher than 254.
it.each([
  [[], '127.0.1.1'],
  [[1, 3], '127.0.1.2'],
  [Array.from({ length: 254 }, (_, i) => i + 1), '127.0.1.254'],
])('with %j taken, the next printer on a cable gets %s', (taken, next) =>
  expect(nextCableIp(taken.map((number) => ({ name: 'x', ip: `127.0.1.${number}` })))).toBe(next),
);

// 300 has the right number of digits and fails only the limit of 255.
it.each([
  ['192.168.1.50', true],
  ['010.000.001.001', true],
  ['192.168.1.300', false],
  ['10.0.0', false],
  ['printer.local', false],
])('%s is an address: %s', (address, valid) => expect(isIpv4(address)).toBe(valid));

it('changes the printer that was opened, wherever it stands by now', () => {
  const moved = { ...bar, ip: '192.168.1.40' };
  expect(changePrinter([kitchen, bar], bar, moved)).toEqual([kitchen, moved]);
  expect(changePrinter([bar], bar, null)).toEqual([]);
  // Null, unlike an unchanged list, tells the caller that the entry is gone.
  expect(changePrinter([kitchen], bar, moved)).toBeNull();
});
