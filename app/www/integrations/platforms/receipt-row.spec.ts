/*
 * Follows one receipt setting through reading, choosing, undoing and a value that fits no
 * terminal. The component gets an injector of its own, in which `PlatformSettings` is a stub that
 * knows just the platform.
 */
import { EnvironmentInjector, createComponent, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { serverBed } from '../../core/testing/server-bed';
import { PlatformSettings } from './platform-settings';
import { ReceiptRowComponent } from './receipt-row.component';

const key = 'online_otomatik_fis_fuudy';
/**
 * The first one, without a `gmp_id`, is not among the expected choices. The last has no name, so
 * its number is shown.
 */
const pavo_terminals = [
  { sicil_no: 'cloud' },
  { sicil_no: 'A1', sicil_name: 'Kasa', gmp_id: '10.0.0.5' },
  { sicil_no: 'B2', gmp_id: '10.0.0.6' },
];

it('offers the terminals of the shop, tells of one that is gone, and takes a choice back', async () => {
  const bed = await serverBed();
  const settings = { pavo: true, pavo_terminals, [key]: 'pavo' };
  await bed.control('settings', settings);
  bed.set(settings);
  const page = { provide: PlatformSettings, useValue: { page: { platform: 'fuudy' } } };
  const environmentInjector = createEnvironmentInjector([page], TestBed.inject(EnvironmentInjector));
  const row = createComponent(ReceiptRowComponent, { environmentInjector }).instance;
  expect(row['choices']().map(({ value }) => value)).toEqual(['', 'pavo:A1', 'pavo:B2']);
  expect([row['choices']()[2]!.text, row['chosen'](), row['isMissing']()]).toEqual([
    'Pavo · B2',
    'pavo:A1',
    false,
  ]);

  // Reads the session's settings anew at each call, so that `waitFor` can see them change.
  const stored = () => (TestBed.inject(TokenStorageService).getRest()!.settings as RestSettings)[key];
  row['choose']('');
  await vi.waitFor(() => expect(stored()).toBe(''));
  // The undo hangs on the toast, which has to be there before it can be called.
  await vi.waitFor(() => expect(row['form'].toast.data()).not.toBeNull());
  row['form'].toast.data()!.undo!();
  await vi.waitFor(() => expect(stored()).toBe('pavo:A1'));
  bed.set({ [key]: 'pavo:sold' });
  expect(row['isMissing']()).toBe(true);
});
