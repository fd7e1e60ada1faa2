/*
 * Saves twice through the row, first a blank and then a padded key, and asks the server each time
 * what it holds.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { RestSettings } from '../../core/session/session-records';
import { serverBed } from '../../core/testing/server-bed';
import { SecretRowComponent, SecretPlace } from './secret-row.component';

it('replaces a key by a new one, and by nothing when nobody has typed one', async () => {
  const bed = await serverBed();
  await bed.control('settings', { pavo_api_key: 'old' });
  // This device gets only dots while the server holds 'old', so a save that sent the local value
  // back would be noticed.
  bed.set({ pavo_api_key: '••••' });
  const place: SecretPlace = {
    read: ({ pavo_api_key }) => pavo_api_key,
    write: (pavo_api_key) => ({ pavo_api_key }),
  };
  const inputs = { title: 'API Key', failed: '', place };
  const row = TestBed.createComponent(SecretRowComponent, {
    bindings: Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value)),
  });
  await row.whenStable();
  // ' ' trims to nothing, so saving succeeds without a change; ' new ' is stored without its
  // spaces. Both rounds use the same server, so the blank has to come first to find 'old'.
  for (const [typed, key] of [
    [' ', 'old'],
    [' new ', 'new'],
  ]) {
    row.componentInstance['typed'].set(typed);
    expect(await row.componentInstance['save']()).toBe(true);
    const { rest } = await bed.ask<{ rest: { settings: RestSettings } }>('/auth/me');
    expect(rest.settings['pavo_api_key']).toBe(key);
  }
});
