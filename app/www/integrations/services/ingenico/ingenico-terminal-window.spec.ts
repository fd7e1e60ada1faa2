/*
 * Checks that fetched devices are offered just for the address that was asked, and that adding or
 * removing one device leaves the other in the settings. The first test works the rendered form,
 * holding back the bridge's answer to type in between. The second calls the methods of the window
 * and the page directly, and reads the result from the server.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { IngenicoService } from '../../../checkout/ingenico/ingenico.service';
import { RestSettings } from '../../../core/session/session-records';
import { serverBed } from '../../../core/testing/server-bed';
import { IngenicoPageComponent } from './ingenico-page.component';
import { IngenicoTerminalWindowComponent } from './ingenico-terminal-window.component';

// The second pattern matches a text without KASA1 anywhere in it; its s flag lets the dot pass
// over line breaks.
it.each([
  ['offers the devices of the bridge that was asked', '10.0.0.5:8080', /KASA1/],
  ['never offers them for an address that was typed meanwhile', '10.0.0.6:8080', /^((?!KASA1).)*$/s],
])('%s', async (_, typedMeanwhile, shown) => {
  await serverBed();
  // Stays open until the address has been changed, which puts the answer after the typing.
  const answer = Promise.withResolvers<object[]>();
  Object.assign(TestBed.inject(IngenicoService), { devices: () => answer.promise });
  const window = TestBed.createComponent(IngenicoTerminalWindowComponent);
  const find = <E extends HTMLElement>(selector: string) => document.querySelector(selector) as E;
  const type = (address: string) => {
    const field = find<HTMLInputElement>('input[placeholder="192.168.1.50"]');
    field.value = address;
    // Setting the value from code fires no event, so the form would not notice it.
    field.dispatchEvent(new Event('input'));
  };
  await window.whenStable();
  type('10.0.0.5:8080');
  find('app-busy-button[type=button] button').click();
  await window.whenStable();
  if (typedMeanwhile !== '10.0.0.5:8080') type(typedMeanwhile);
  answer.resolve([{ id: 'kasa1', name: 'KASA1', serial: '', isDefault: true, isBusy: false }]);
  // A timer runs after the waiting promise callbacks, so the answer has been dealt with by then.
  await new Promise((done) => setTimeout(done));
  await window.whenStable();
  expect(document.body.textContent).toMatch(shown);
});

it('adds a device beside the others, and removes it alone', async () => {
  const bed = await serverBed();
  const [till, bar] = ['Kasa', 'Bar'].map((name, i) => ({ name, ip: `10.0.0.${i}:8080` }));
  await bed.control('settings', { ingenico_terminals: [till] });
  const stored = async () =>
    (await bed.ask<{ rest: { settings: RestSettings } }>('/auth/me')).rest.settings['ingenico_terminals'];
  await TestBed.runInInjectionContext(() => new IngenicoTerminalWindowComponent())['add']([bar]);
  expect(await stored()).toEqual([till, bar]);
  await TestBed.runInInjectionContext(() => new IngenicoPageComponent())['remove'](bar);
  expect(await stored()).toEqual([till]);
});
