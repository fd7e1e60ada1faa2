/*
 * Checks, against a test server, that changes to Pavo's settings touch one terminal and leave the
 * others alone. The server is given its settings first, the components' own methods then run, and
 * the result is read back from the server.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { PavoService } from '../../../checkout/pavo/pavo.service';
import { RestSettings } from '../../../core/session/session-records';
import { ServerBed, serverBed } from '../../../core/testing/server-bed';
import { PavoPageComponent } from './pavo-page.component';
import { PavoTerminalRowComponent } from './pavo-terminal-row.component';
import { PavoTerminalWindowComponent } from './pavo-terminal-window.component';

let bed: ServerBed;
beforeEach(async () => void (bed = await serverBed()));

/**
 * Asks the server anew, so the tests see what was really stored and not what the app believes.
 */
const stored = async () => (await bed.ask<{ rest: { settings: RestSettings } }>('/auth/me')).rest.settings;

it('adds a terminal once, though the answer got lost, and removes it alone', async () => {
  await bed.control('settings', { pavo_terminals: [{ sicil_no: 'A1' }] });
  await bed.control('faults', { method: 'POST', path: '/rest/update_settings', kind: 'lose-answer' });
  // Only the class is needed, so it is made without its template; the brackets reach its protected
  // members.
  const window = TestBed.runInInjectionContext(() => new PavoTerminalWindowComponent());
  window['name'].set('Bar');
  // The spaces are deliberate: the stored number must come out as "B2".
  window['number'].set(' B2 ');
  expect(await window['save']()).toBe(true);
  const terminals = [{ sicil_no: 'A1' }, { sicil_name: 'Bar', sicil_no: 'B2' }];
  expect((await stored())['pavo_terminals']).toEqual(terminals);
  TestBed.runInInjectionContext(() => new PavoPageComponent())['remove'](terminals[1]);
  // `remove` returns nothing to wait for, so the server is asked until the list is right.
  await expect.poll(async () => (await stored())['pavo_terminals']).toEqual([terminals[0]]);
});

it('pairs one terminal and leaves the others paired', async () => {
  await bed.control('settings', { pavo_pairing: { A1: { target_fingerprint: 'a' } } });
  // Only the check of the code is replaced; storing the fingerprint still goes to the test server.
  vi.spyOn(TestBed.inject(PavoService), 'checkPairing').mockResolvedValue('b');
  const row = TestBed.createComponent(PavoTerminalRowComponent, {
    bindings: [inputBinding('terminal', () => ({ sicil_no: 'B2' }))],
  });
  await row.whenStable();
  await row.componentInstance['complete']({ id: '1', code: '123456' });
  expect((await stored())['pavo_pairing']).toEqual({
    A1: { target_fingerprint: 'a' },
    B2: { target_fingerprint: 'b' },
  });
});
