/*
 * Checks which answer the settings questions give for stored values of many types and spellings.
 * The helper puts a business record into the real token storage, and the service reads that
 * storage afresh whenever it is asked, so one service instance answers for whichever record was
 * stored last. No request is made here; the cases cover reading alone.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { RestSettings } from '../session/session-records';
import { RestSettingsService } from './rest-settings.service';
import { TokenStorageService } from '../session/token-storage.service';

/**
 * Replaces the stored record on each call but returns the same root service within a test. An
 * answer has to be asked for before the next call, as the loops below do.
 */
const business = (settings: RestSettings): RestSettingsService => {
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings });
  return TestBed.inject(RestSettingsService);
};

it('a switch is on for true, 1 and "1" alone, and takes its default when it was never set', () => {
  const on = [true, 1, '1', 'true', 0, '0', false, '', null, undefined].map((nakit) =>
    business({ nakit }).isNakitEnabled(),
  );
  expect(on).toEqual([true, true, true, false, false, false, false, false, true, true]);
  expect(business({}).isMarketEnabled()).toBe(false);
});

// Here 2 and "true" count as on, unlike under the strict rule above, while null falls back to the
// usual value.
it('some count as on however they are written, as the preferences show them', () => {
  const locks = [true, 2, 'true', 'false', '0', 0, null].map((siparis_sonrasi_kilitle) =>
    business({ siparis_sonrasi_kilitle }).shouldLockAfterOrder(),
  );
  expect(locks).toEqual([true, true, true, false, false, false, false]);
  expect(business({}).canSplitOnlinePayment()).toBe(true);
});

// In the last column the property name is the stored text and its value the expected answer: "2.7"
// is rounded down to 2, "25" is held at the most, 10, and "two" is no number and gives 1.
it.each<[string, (settings: RestSettingsService) => unknown, Record<string, unknown>]>([
  ['how_many_bill', (s) => s.getBillCopyCount(), { '3': 3, '2.7': 2, '0': 1, '25': 10, two: 1 }],
  ['order_ticket_desk_position', (s) => s.getOrderTicketDeskPosition(), { ' LEFT ': 'left', top: 'right' }],
  ['order_ticket_item_size', (s) => s.getOrderTicketItemSize(), { Normal: 'normal', '': 'buyuk' }],
  ['receipt_cek_no_size', (s) => s.getCheckNoSize(), { cok_buyuk: 'cok_buyuk', BUYUK: 'normal' }],
  ['fatura_limit', (s) => s.getFaturaLimit(), { '15000': 15000, '0': 12000, '-5': 12000 }],
  ['pavo_birim_kodu', (s) => s.getPavoUnitCode(), { ' kgm ': 'KGM', ' ': 'C62' }],
  ['primary_payment_slot', (s) => s.getPrimaryPaymentSlot(), { multinet: 'multinet', '': 'nakit' }],
  ['ui_saloon_online_window', (s) => s.getSaloonOnlineWindow(), { '0': true }],
  ['ui_saloon_occupancy', (s) => s.getSaloonOccupancyStyle(), { dots: 'dots', bars: 'line' }],
])('reads %s', (key, ask, answers) => {
  for (const [stored, expected] of Object.entries(answers)) {
    expect(ask(business({ [key]: stored }))).toBe(expected);
  }
});

it('answers its defaults on a device without a business, and for settings of a wrong type', () => {
  const settings = TestBed.inject(RestSettingsService);
  expect([settings.getBillCopyCount(), settings.getReceiptPrinterIp(), settings.getRestName()]).toEqual([
    1,
    null,
    '',
  ]);
  const broken = {
    order_receipt_printers: {},
    pavo_terminals: 'x',
    pavo_category_payments: [],
    fatura_limit: [],
  };
  // The instance injected above sees this record without being fetched again. A wrong type must
  // give an empty or usual value, since a throw would break whichever screen asks.
  business({ ...broken, primary_payment_slot: 5, customer_display: 'x', order_screen: 7 });
  expect([
    settings.getOrderReceiptPrinters(),
    settings.getPavoTerminals(),
    settings.getPavoCategoryPayments(),
    settings.getFaturaLimit(),
    settings.getPrimaryPaymentSlot(),
    settings.getCustomerDisplayMedia().items,
    settings.getOrderScreenConfig().saloonIds,
  ]).toEqual([[], [], {}, 12000, 'nakit', [], []]);
});

// The sector is asked first, so even a stored "1" for the guest question does not count.
it('a cosmetics store never asks for the number of guests', () =>
  expect(business({ ui_business_sector: 'cosmetics_store', kuver_sor: '1' }).shouldAskKuver()).toBe(false));

// The entry without an address is dropped and the other is trimmed. The last two lines change only
// this device's mark, not the business record, and the next call already answers false.
it('sees Ingenico terminals only where this device takes part', () => {
  const settings = business({
    ingenico: 1,
    ingenico_terminals: [{ name: 'x' }, { name: ' Bar ', ip: ' 10.0.0.7 ' }],
  });
  expect(settings.getIngenicoTerminals()).toEqual([{ name: 'Bar', ip: '10.0.0.7' }]);
  expect(settings.isIngenicoEnabled()).toBe(true);
  localStorage.setItem('kavro_ingenico_tablet_disabled', '1');
  expect(settings.isIngenicoEnabled()).toBe(false);
});
