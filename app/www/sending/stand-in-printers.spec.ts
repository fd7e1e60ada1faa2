/*
 * Checks which printers get a ticket when a line names some that the settings no longer have. Each
 * test puts a printer list into the test bed, replaces or watches the desktop print call, and
 * reads from it the addresses or job names that were used. What print resolves to is the list of
 * printers that failed, so an empty list means success.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { EscPosPrintRequest } from '../../page-bridge/desktop-api';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { PrintableOrderItem, TicketKind, kitchenLine } from './printable-item';
import { TicketPrinting } from './ticket-printing';

const kitchen = { name: 'Mutfak', ip: '127.0.0.31' };
const second = { name: 'Mutfak 2', ip: '127.0.0.32' };
const terrace = { name: 'Bar, üst kat', ip: '127.0.0.33' };

let bed: ServerBed;
let printing: TicketPrinting;

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  bed = await serverBed();
  printing = TestBed.inject(TicketPrinting);
});

const dish = (printer: string, unique_id = 'a'): PrintableOrderItem =>
  kitchenLine({ _id: 'p', unique_id, name: 'Pide', count: 1, printer });
const print = (kind: TicketKind, items: readonly PrintableOrderItem[], options = {}) =>
  printing.print(kind, items, { desk: null, deskName: 'Masa 1', user: '' }, options);

it.each<[string, object[], string, string[]]>([
  ['both printers', [kitchen, second], 'Mutfak, Mutfak 2', [kitchen.ip, second.ip]],
  ['the one that stands in for the other', [kitchen], 'Mutfak, Mutfak 2', [kitchen.ip]],
  ['the one that stands in for two', [kitchen], 'Mutfak 3, Mutfak 2', [kitchen.ip]],
  ['one whose name has a comma', [kitchen, terrace], 'bar,üst kat, Mutfak', [terrace.ip, kitchen.ip]],
  [
    'two, where none has such a name',
    [kitchen, { ...second, name: 'Bar' }],
    'Bar, Mutfak',
    [second.ip, kitchen.ip],
  ],
])('prints a dish once at %s', async (_, order_receipt_printers, named, ips) => {
  bed.set({ order_receipt_printers });
  const jobs = vi.spyOn(window.desktopApi!.printer!, 'print');
  for (const kind of ['order', 'cancel', 'change'] as const) {
    // Calls add up over the three kinds, so each must start from none.
    jobs.mockClear();
    expect(await print(kind, [dish(named)])).toEqual([]);
    expect(jobs.mock.calls.map(([{ ip }]) => ip)).toEqual(ips);
  }
});

it('prints what waits for a printer that is gone at its stand-in, which has printed its own', async () => {
  bed.set({ order_receipt_printers: [kitchen, second] });
  // A printer takes a job of one name once.
  const taken = new Set<string>();
  vi.spyOn(window.desktopApi!.printer!, 'print').mockImplementation(
    async ({ ip, job }: EscPosPrintRequest) => {
      // Only the working printer's job names count, and a set ignores a repeated one, as that
      // printer would.
      if (ip === kitchen.ip) taken.add(job!);
      return { ok: ip === kitchen.ip, message: '' };
    },
  );
  const both = dish('Mutfak, Mutfak 2');
  const items = [both, dish('Mutfak', 'b')];
  const failed = await print('order', items, { job: 'order 1' });
  expect([failed, taken.size]).toEqual([['Mutfak 2'], 1]);
  bed.set({ order_receipt_printers: [kitchen] });
  // Dish b never named the failed printer, so it is not printed again.
  expect(printing.linesFor(failed, items)).toEqual([both]);
  for (const only of [failed, printing.printersOf(items, failed)]) {
    const done = vi.fn();
    expect(await print('order', items, { job: 'order 1', only, done })).toEqual([]);
    expect(done).toHaveBeenCalledExactlyOnceWith('Mutfak', true);
    expect(taken.size).toBe(2);
  }
});
