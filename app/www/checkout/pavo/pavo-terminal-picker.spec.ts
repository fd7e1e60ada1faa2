/*
 * Checks which terminal the picker returns, or which toast it raises, for a given set of
 * terminals, pairing answer and payment. Every row of the table runs through the same test body,
 * which sets the terminals, fixes what the server says about pairing, replaces the dialog by a
 * marker and compares one outcome.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { PavoTerminal } from '../../core/settings/payment-terminals';
import { NoAnswer } from '../../core/requests/server-calls';
import { serverBed } from '../../core/testing/server-bed';
import { Dialogs } from '../../shell/window/dialogs';
import { PaysMap } from '../payment';
import { PavoTerminalPicker } from './pavo-terminal-picker';
import { PavoService } from './pavo.service';

const till = { sicil_name: 'Kasa', sicil_no: '1' };
const garden = { sicil_name: 'Bahçe', sicil_no: '2' };
const local = { sicil_name: 'Salon', sicil_no: '3', gmp_id: '127.0.2.1' };

const text = (key: string) => `ORDERS_V2.PAVO_TERMINAL_MODAL.${key}`;

const cash = { 0: 100 };
/** No terminal knows it. */
const roomAccount = { 13: 100 };
/**
 * Only half of it is cash, and the other half is enough to need a terminal.
 */
const card = { 0: 50, 1: 50 };

// The columns are title, terminals, part payment only, paired serial numbers (null when the server
// is silent), outcome and payments. An outcome is a terminal, a toast key, 'asked' for the dialog,
// or undefined when no terminal is needed.
it.each<[string, PavoTerminal[], boolean, string[] | null, unknown, PaysMap?]>([
  ['takes the only one', [till], false, ['1'], till],
  ['takes the only one that is paired', [till, garden], false, ['2'], garden],
  ['needs no server for a terminal in the shop', [local], false, null, local],
  ['asks where there are several', [till, local], false, ['1'], 'asked'],
  ['asks for a part, so that nobody wonders where the others are', [till, local], true, ['1'], 'asked'],
  ['says that none sells a part', [till, garden], true, ['1', '2'], text('PARTIAL_GMP_ONLY')],
  ['says that none is paired', [till], false, [], text('NOT_PAIRED')],
  [
    'says that the server can’t be reached, not that none is paired',
    [till],
    false,
    null,
    'PAY_TOAST.NO_ANSWER',
  ],
  ['says that there is none', [], false, [], 'asked'],
  ['says so to whoever pays by card', [], false, [], 'asked', card],
  ['needs none for cash where there is none', [], false, [], undefined, cash],
  ['nor where none is paired, also for a part', [till, garden], true, [], undefined, cash],
  ['nor for what no terminal knows', [till], false, [], undefined, roomAccount],
  ['takes no silence about pairing for a no', [till], false, null, 'PAY_TOAST.NO_ANSWER', cash],
  ['sends cash to the one that is paired', [till, garden], false, ['2'], garden, cash],
])('%s', async (_, terminals, partialOnly, paired, outcome, pays) => {
  const bed = await serverBed();
  bed.set({ pavo: true, pavo_terminals: terminals });
  const status = vi.spyOn(TestBed.inject(PavoService), 'pairingStatus');
  // An empty list is truthy, so it stands for an answer that names no paired terminal; only null
  // makes the call fail.
  if (paired) status.mockResolvedValue(new Set(paired));
  else status.mockRejectedValue(new NoAnswer());
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockResolvedValue('asked' as never);
  const chosen = await TestBed.inject(PavoTerminalPicker).open({ partialOnly, pays });
  // Null and undefined both fall through to the first toast, so an expected undefined also means
  // that no toast came up.
  expect(chosen ?? bed.toasts[0]).toEqual(outcome);
});
