/*
 * Checks that the page stays with a branch while codes change. The address is a subject, and the
 * replaced navigate writes into it, which closes the loop: a changed code alters the list, the
 * page's effect finds the new id, and the address follows. The steps build on each other, so their
 * order matters.
 */
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router, convertToParamMap } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { serverBed } from '../../core/testing/server-bed';
import { PlatformPageComponent } from './platform-page.component';
import { PlatformSettings } from './platform-settings';

const [moda, galata] = ['Moda', 'Galata'].map((rest_name) => ({
  chain_id: 'lale',
  remote_id: `ys-${rest_name.toLowerCase()}`,
  rest_name,
  printer: '',
}));

it('stays with a branch whose code is put right, taken back or swapped with that of another', async () => {
  // It has to hold a value at once, because the page reads it through toSignal with requireSync.
  const address = new BehaviorSubject(convertToParamMap({ sube: 'ys-moda' }));
  const snapshot = { paramMap: convertToParamMap({ key: 'deliveryhero' }) };
  const route = { snapshot, queryParamMap: address };
  TestBed.configureTestingModule({ providers: [{ provide: ActivatedRoute, useValue: route }] });
  const bed = await serverBed();
  const settings = { deliveryhero: true, deliveryhero_rests: [moda, galata] };
  await bed.control('settings', settings);
  bed.set(settings);
  TestBed.inject(Router).navigate = async (_, { queryParams } = {}) => {
    address.next(convertToParamMap(queryParams!));
    return true;
  };
  const fixture = TestBed.createComponent(PlatformPageComponent);
  // The component provides its own PlatformSettings, so it must come from the component's
  // injector.
  const page = fixture.debugElement.injector.get(PlatformSettings);
  // Detecting changes first lets the effect move the address before the branch is looked up by it.
  const branch = () => {
    fixture.detectChanges();
    return page.entered().find(({ id }) => id === address.value.get('sube'));
  };
  const recode = async (code: string) => {
    await page.changeField(branch()!, 'remote_id', code, code);
    return [branch()?.id, branch()?.name];
  };
  expect(await recode('ys-typo')).toEqual(['ys-typo', 'Moda']);
  expect(await recode('ys-moda')).toEqual(['ys-moda', 'Moda']);
  expect(await recode('ys-new')).toEqual(['ys-new', 'Moda']);
  page.form.toast.data()!.undo!();
  await vi.waitFor(() => expect(branch()?.id).toBe('ys-moda'));

  // For a moment both have the same code.
  expect(await recode('ys-galata')).toEqual(['ys-galata', 'Moda']);
  // Moda stands first and keeps the plain id, so Galata has become the second of that code.
  address.next(convertToParamMap({ sube: 'ys-galata 2' }));
  expect(await recode('ys-moda')).toEqual(['ys-moda', 'Galata']);
  address.next(convertToParamMap({ sube: 'ys-galata' }));
  expect(branch()?.name).toBe('Moda');
});
