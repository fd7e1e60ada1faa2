/*
 * Tries the cash handover window against a test server: what it works out from a count, what it
 * selects in the amount field, and what it asks and keeps on saving. Most cases go through
 * `openWindow`, which builds the component without a template and reads its signals. Only the test
 * of the selection opens a real dialog, because it needs a field in the document.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { serverBed } from '../../core/testing/server-bed';
import { ConfirmService } from '../../shell/window/confirm.service';
import { Dialogs } from '../../shell/window/dialogs';
import { KasaDevriModalComponent } from './kasa-devri-modal.component';

/** The window over a till that holds 1500.10. */
async function openWindow(fault?: object) {
  // The order matters. The handover is written to the server of the bed, the fault follows so that
  // it can't hit that write, and the component comes last because its constructor begins to load
  // at once.
  const bed = await serverBed();
  await TestBed.inject(RestSettingsService).saveKasaDevri(1500.1);
  if (fault) await bed.control('faults', fault);
  const page = TestBed.runInInjectionContext(() => new KasaDevriModalComponent());
  // The constructor can't be awaited. isLoading falls after a refusal too, so this wait ends
  // either way.
  await vi.waitUntil(() => !page['isLoading']());
  return { bed, page };
}

it.each([
  ['', null, 'YOK'],
  ['1.500,10', 0, 'YOK'],
  ['1500.20', 0.1, 'FAZLA'],
  ['0', -1500.1, 'EKSIK'],
])('"%s" counted is %s beside what should be there', async (counted, difference, verdict) => {
  const { page } = await openWindow();
  page['sayilan'].set(counted);
  // The amount carried over is already filled in, with a decimal comma. 1500.20 less 1500.10 is
  // rounded to 0.1. An empty count gives null and yet the verdict YOK, while '0' is a real count
  // and leaves 1500.10 missing.
  expect([page['tutar'](), page['fark']()]).toEqual(['1500,1', difference]);
  expect(page['verdict']()).toBe(`SETTINGS.KASA_DEVRI.FARK_${verdict}`);
});

it('lets the next amount take the place of the last one, also after a tap into the field', async () => {
  await serverBed();
  await TestBed.inject(RestSettingsService).saveKasaDevri(300);
  void TestBed.inject(Dialogs).open(KasaDevriModalComponent, {});
  const field = () => document.querySelector<HTMLInputElement>('.window-frame input')!;
  const selected = () => field().value.slice(field().selectionStart!, field().selectionEnd!);
  await vi.waitFor(() => expect(selected()).toBe('300'));
  // Puts the cursor behind the last digit, so that nothing is selected and only the click can
  // bring the selection back.
  field().setSelectionRange(3, 3);
  field().click();
  await vi.waitFor(() => expect(selected()).toBe('300'));
});

it('hands over without knowing what should be there, and keeps what was typed when that is refused', async () => {
  const refusal = { status: 200, body: { status: false } };
  const { bed, page } = await openWindow({ path: '/rest/kasa_durumu', ...refusal });
  page['tutar'].set('12.500');
  page['sayilan'].set('1');
  expect(page['fark']()).toBeNull();

  // The first question is answered with no, later ones with yes: the first save posts nothing, and
  // the second gets as far as the refusal.
  vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValueOnce(false).mockResolvedValue(true);
  const closed = vi.fn();
  page.closed.subscribe(closed);
  await bed.control('faults', { method: 'POST', path: '/rest/kasa_devri', ...refusal });
  // Somebody thinks better of it, then the server refuses.
  await page['save'](new Event('submit'));
  await page['save'](new Event('submit'));
  expect([closed.mock.calls.length, page['tutar']()]).toEqual([0, '12.500']);
  // Now the answer is lost instead of refused, and the window must close all the same.
  await bed.control('faults', { method: 'POST', path: '/rest/kasa_devri', kind: 'lose-answer' });
  await page['save'](new Event('submit'));
  expect(closed).toHaveBeenCalledOnce();
  const sent = await bed.control<{ path: string; body: object }[]>('requests');
  // The dot in '12.500' parts the thousands, whereas in '1500.20' above it stands before the
  // decimals.
  expect(sent.findLast(({ path }) => path === '/rest/kasa_devri')!.body).toMatchObject({
    tutar: 12_500,
    sayilan: 1,
  });
});

// The till should now hold 1490.10. A count of 1500.10 is 10 too much, so the question names the
// change, and a no empties the count. A count of 1490.10 leaves no difference, so the change goes
// unmentioned and the count stays.
it.each([
  ['the count matches no more', '1500,10', ['DEVIR_TUTARI', 'EXPECTED_LESS', 'FARK_FAZLA'], ''],
  ['it matches only now', '1490,10', ['DEVIR_TUTARI', 'ARE_YOU_SURE', 'FARK_YOK'], '1490,10'],
])('money went out of the till while somebody counted, and %s', async (_, counted, words, left) => {
  const { bed, page } = await openWindow();
  page['sayilan'].set(counted);
  // An expense booked after the window has loaded. Saving loads again because something was
  // counted, and so finds 10 less than at first.
  await bed.ask('/reports/giders', { aciklama: 'Buz', fiyat: 10 });
  const ask = vi.spyOn(TestBed.inject(ConfirmService), 'ask').mockResolvedValue(false);
  await page['save'](new Event('submit'));
  const text = ask.mock.calls[0]![0].text!;
  expect([words.filter((word) => text.includes(word)), page['sayilan']()]).toEqual([words, left]);
});
