import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CheckIdentity } from '../checks/check-identity';
import { pauseFor } from '../core/requests/pause-for';
import { ConfirmService } from '../shell/window/confirm.service';
import { TableService } from '../tables/desks/table.service';
import { tablesBed } from '../tables/testing/tables-bed';
import { BasketService } from './basket.service';
import { OtherGuests, areOthers } from './other-guests';

const hour = 3_600_000;
const check = (number: number, openedAt: number): CheckIdentity => ({ number, openedAt });

it.each<[string, CheckIdentity | null, CheckIdentity | null, boolean]>([
  ['the same guests', check(12, hour), check(12, hour), false],
  ['the next guests', check(12, hour), check(15, 3 * hour), true],
  ['nobody: the table is free', check(12, hour), null, false],
  ['guests who ordered by phone while the waiter chose', null, check(12, 2 * hour + 60_000), false],
  ['guests who came long after a table was opened that was empty', null, check(12, 3 * hour), true],
])('knows who sits at the table by now: %s', (_, tapped, now, expected) => {
  expect(areOthers({ check: tapped, at: 2 * hour }, now)).toBe(expected);
});

it('asks once whether a tea that was slept over belongs to the guests who sit there by now', async () => {
  const bed = tablesBed();
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  const [tables, basket] = [TestBed.inject(TableService), TestBed.inject(BasketService)];
  const at = (number: number) => ({ _id: 'd', status: 1, adisyon: { number, items: [{ _id: 'soup' }] } });
  void tables.setSelectedTable('d');
  await bed.answer('/table/get', at(12));
  basket.addToBasket({ _id: 'tea', name: 'Çay' });
  const guests = TestBed.inject(OtherGuests);
  expect(await guests.mayOrder('d')).toBe(true);

  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + hour);
  const isSent = guests.mayOrder('d');
  await bed.answer('/table/get', at(15));
  expect([await isSent, basket.unsentItems().length]).toEqual([false, 1]);

  ask.mockResolvedValue(true);
  const answers = [guests.mayOrder('d')];
  await bed.answer('/table/get', at(15));
  await pauseFor();
  answers.push(guests.mayOrder('d'));
  expect([await Promise.all(answers), ask.mock.calls.length]).toEqual([[true, true], 2]);
});
