/*
 * Holds the lines of two desks until paid and lets the question about them be put aside, rest and
 * come back. The dialog is replaced by a stub that notes each desk name and returns `answer`, so
 * every `ask` shows at most one desk.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Desk } from '../../checks/desk';
import { KitchenTickets } from '../../sending/kitchen-tickets';
import { Dialogs } from '../../shell/window/dialogs';
import { bed, desk, line, openPayingTable, tables } from '../testing/paying-table';
import { HeldLineQuestion } from './held-line-question';

it('asks about every table whose kitchen waits, also about one that is gone, until somebody has answered', async () => {
  await openPayingTable();
  const tickets = TestBed.inject(KitchenTickets);
  const asked: string[] = [];
  let answer: boolean | null = null;
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation((async (
    _: unknown,
    about: { deskName: string },
  ) => {
    asked.push(about.deskName);
    return answer;
  }) as never);
  const ask = () => TestBed.inject(HeldLineQuestion).ask(() => false);
  const hold = async (at: Desk) =>
    tickets.arrived(tickets.hold(at, [{ ...line, unique_id: at._id }], { untilPaid: true }), at);
  const gone = { ...desk, _id: 'gone', name: 'Bar 7' };
  await hold(gone);
  await hold(desk);
  // The desk on the screen is never asked about, so it has to be deselected first.
  tables().clearSelectedTable();

  // The window goes with the screen below it.
  await ask();
  await ask();
  expect(asked).toEqual(['Bar 7', desk.name]);
  await ask();
  expect(asked).toHaveLength(2);

  const now = performance.now();
  // `now` was read after both desks were put aside, so 120 seconds on, neither rests any longer.
  vi.spyOn(performance, 'now').mockImplementation(() => now + 120_000);
  answer = true;
  await ask();
  await ask();
  expect(asked.slice(2)).toEqual(['Bar 7', desk.name]);
  // The tickets come out after `ask` has returned, hence the waiting.
  await vi.waitFor(async () => expect(await bed.papers()).toHaveLength(2));
  expect(tickets.heldLines().size).toBe(0);
});
