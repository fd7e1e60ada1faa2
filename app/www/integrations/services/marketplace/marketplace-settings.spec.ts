/*
 * Checks the way of marketplace settings from the server to the page and back: what fills the gaps
 * of a sparse record, which forms of a date are understood, and that saving one switch keeps the
 * stored keys. The first tests call the reading and writing functions alone, while the last runs
 * the page against a server bed.
 */
import { ElementRef, EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { rightKey } from '../../../../../local-server/outside-services';
import { serverBed } from '../../../core/testing/server-bed';
import { marketplaceBody, readMarketplaceSettings } from './marketplace-settings';
import { TrendyolEticaretPageComponent } from './trendyol-eticaret-page.component';

it('reads what older servers leave out, and gives back what the page does not show', () => {
  const settings = readMarketplaceSettings({
    seller_id: 42,
    api_key: 'k',
    ortam: 'test',
    son_senkron: 'soon',
  });
  expect(settings.switches).toEqual({
    aktif: true,
    sadece_izle: false,
    stok_dus: true,
    adisyon_aktif: false,
  });
  // The number 42 is typed text by now, and 'test' as the ortam is expected to go back as 'prod'.
  const typed = { sellerId: '42', apiKey: settings.apiKey, apiSecret: '', switches: settings.switches };
  expect(marketplaceBody(settings, typed)).toMatchObject({
    api_key: 'k',
    api_secret: '',
    ortam: 'prod',
    store_front_code: 'TR',
  });
});

// A text, a count of milliseconds and a wrapped date, all for the same moment.
it.each([['2026-03-01T10:00:00Z'], [1772359200000], [{ $date: '2026-03-01T10:00:00Z' }]])(
  'reads %j as the time of the last sync',
  (son_senkron) =>
    expect(readMarketplaceSettings({ son_senkron }).lastSync?.toISOString()).toBe('2026-03-01T10:00:00.000Z'),
);

it('saves a switch with the keys that nobody has typed again', async () => {
  const bed = await serverBed();
  const account = { seller_id: '42', api_key: rightKey, api_secret: rightKey };
  await bed.ask('/trendyol_eticaret/settings', account);
  // Outside a rendered view nothing provides an ElementRef, so the injector for the page is given
  // one.
  const place = [{ provide: ElementRef, useValue: new ElementRef(document.body) }];
  const injector = createEnvironmentInjector(place, TestBed.inject(EnvironmentInjector));
  const page = injector.runInContext(() => new TrendyolEticaretPageComponent());
  // The switch is flipped after the stored settings have arrived, so that the save starts from
  // them.
  await expect.poll(() => page['stored']()?.isLinked).toBe(true);
  page['flip']('sadece_izle', true);
  await page['save'](new Event('submit'));
  expect(await bed.ask('/trendyol_eticaret/settings')).toMatchObject({
    api_key: rightKey,
    api_secret_var: true,
    sadece_izle: true,
  });
});
