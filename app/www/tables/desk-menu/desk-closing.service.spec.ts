/*
 * Checks how the closing of a desk shows on the desk and in the notices, with `closeWith` replaced
 * by prepared results. One table covers phases and messages, the other whether the desk is opened
 * afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { readDesk } from '../../checks/desk';
import { DeskActionsService } from '../desks/desk-actions.service';
import { quickTime, tablesBed } from '../testing/tables-bed';
import { DeskClosingService } from './desk-closing.service';

const closed = 'DESK_QUICK_CLOSE.CLOSED_WITH';

// The columns are the result (null for a rejected call), the phase right after it, and the notice,
// where an empty text means that nothing is said.
it.each([
  ['closed', { ok: true, message: '' }, 'closed', closed],
  ['paid, and the payment has said so', { ok: true, message: '', isTold: true }, 'closed', ''],
  ['refused with a reason', { ok: false, message: 'Kart reddedildi' }, undefined, 'Kart reddedildi'],
  ['refused without one', { ok: false, message: '' }, undefined, 'DESK_QUICK_CLOSE.CLOSE_FAILED'],
  ['not answered', null, undefined, 'DESK_QUICK_CLOSE.CLOSE_FAILED'],
])('a desk is %s', async (_, result, phase, told) => {
  quickTime();
  const bed = tablesBed();
  const close = vi
    .spyOn(TestBed.inject(DeskActionsService), 'closeWith')
    .mockImplementation(async () => result ?? Promise.reject(new Error('offline')));
  const closing = TestBed.inject(DeskClosingService);
  const desk = readDesk({ _id: 'd', name: 'Masa 4', status: 2 })!;

  // Both calls start before either is answered. The second finds the phase `closing` and returns,
  // hence the single call expected below.
  const runs = [0, 1].map(() => closing.close(desk, { index: 1, label: 'Kart' }));
  expect(closing.phaseOf('d')).toBe('closing');
  await Promise.all(runs);
  expect(close).toHaveBeenCalledOnce();
  expect(closing.phaseOf('d')).toBe(phase);
  expect(bed.told.join()).toBe(told);
  // After 900 ms the mark of a closed desk is gone; a failed one had none left to remove.
  vi.advanceTimersByTime(900);
  expect(closing.phaseOf('d')).toBeUndefined();
});

it.each([
  ['opens a desk where somebody has to see to the rest', '/orders/table', 1],
  ['but not for whoever has gone on', '/reports', 0],
])('%s', async (_, url, opened) => {
  const bed = tablesBed();
  const actions = TestBed.inject(DeskActionsService);
  const open = vi.spyOn(actions, 'open').mockResolvedValue();
  vi.spyOn(actions, 'closeWith').mockImplementation(async () => {
    // Changes the address while the closing is under way; the service compares it with the one it
    // noted at the start.
    bed.router.url = url;
    return { ok: false, message: 'The order was cancelled', deskId: 'd' };
  });
  await TestBed.inject(DeskClosingService).close(readDesk({ _id: 'd' })!, { index: 1, label: 'Kart' });
  expect(open).toHaveBeenCalledTimes(opened);
});
