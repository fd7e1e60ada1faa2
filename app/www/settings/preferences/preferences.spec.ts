/*
 * Holds the preference rows against the code that acts on them. `changed` makes the edit that a
 * row would write, and `answers` stores the settings before and after it and asks the reader both
 * times; `obeyedBy` links each written key to its question. Storage and reader are fetched before
 * each test, and a test has to store settings before it asks. The later tests need no reader: they
 * check typed input, edits that touch more than one value, what is in sight, and the search.
 */
import { readFileSync } from 'node:fs';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsReader } from '../../core/settings/rest-settings.reader';
import { Preference, PreferenceGroup } from './preference';
import { PREFERENCE_GROUPS } from './preference-groups';
import { findPreferences, shownPreferences } from './preference-search';

/**
 * Gives the tests a reader to construct, while `keyof Reader` lets the compiler check the names of
 * the questions below.
 */
class Reader extends RestSettingsReader {}

/** Who obeys: a file of the pages with what it asks `RestSettingsReader`, or else the key itself. */
const obeyedBy: Record<string, string | [file: string, question?: keyof Reader]> = {
  siparis_sonrasi_kilitle: ['tables/desks/desk-leaving.service', 'shouldLockAfterOrder'],
  siparis_fiyat_degistir: ['ordering/actions/line-prices', 'getAllowPriceChange'],
  urun_fiyat_bir_kere_degis: ['ordering/actions/line-prices', 'getPriceChangeOnce'],
  sepet_fiyat_kalici_kaydet: ['ordering/actions/line-prices', 'getSaveBasketPricePermanent'],
  siparis_ekraninda_urun_resimlerini_gizle: [
    'ordering/products/product-browser.component',
    'shouldHideOrderScreenProductImages',
  ],
  siparis_ekraninda_resimsiz_urun_placeholder_gizle: [
    'ordering/products/product-browser.component',
    'shouldHidePlaceholderForProductsWithoutImage',
  ],
  favori_urunler_hep_gozuksun: ['core/menus/menu-refresh.service', 'areFavouritesAlwaysShown'],
  sepet_ayni_urun_birlestir: ['ordering/panel/basket-view', 'shouldMergeSameBasketProduct'],
  sepet_eksi_yarim: ['ordering/panel/line-counting', 'shouldHalveOnLastDecrease'],
  recete_silme_envanter: ['ordering/actions/line-deletion', 'shouldAskInventoryOnDelete'],
  kuver_sor: ['tables/desks/desk-actions.service', 'shouldAskKuver'],
  kuver_cinsiyet_detay: ['tables/desks/desk-actions.service', 'shouldAskKuverDetail'],
  cancel_send_notice: ['discounts/manager-approval', 'isCancelApprovalRequired'],
  cari_send_notice: ['discounts/manager-approval', 'isCariApprovalRequired'],
  pavo_cancel_send_notice: ['discounts/manager-approval', 'isPavoCancelApprovalRequired'],
  adisyonda_ikram_urun_varsa_iskonto_engelle: [
    'basket/check-discount',
    'shouldBlockDiscountWhenAdisyonHasIkramItem',
  ],
  walkin_masalar_online_kapatilmasin: ['reports/receipt/pays-editor.component', 'shouldKeepWalkinsOffline'],
  online_masa_kapamasi_parcali_odeme: ['reports/receipt/pays-editor.component', 'canSplitOnlinePayment'],
  online_masa_kapamasi_tutar_girerek: 'the reports: a single payment is always the whole check',
  deliveryhero_edenred_online_sadece_edenred_online: [
    'reports/receipt/pays-editor.component',
    'shouldKeepEdenredOnline',
  ],
  noprint: ['sending/ticket-delivery', 'isReceiptPrintDisabled'],
  fallback_printer: ['devices/printers/printing.service', 'getFallbackPrinterIp'],
  iptal_print_cancel: ['sending/ticket-delivery', 'shouldSkipCancelPrint'],
  receipt_cek_no_size: ['sending/ticket-printing', 'getCheckNoSize'],
  order_ticket_no_position: ['sending/ticket-printing', 'getOrderTicketNoPosition'],
  order_ticket_hide_adisyon_no: ['sending/ticket-printing', 'shouldHideOrderTicketAdisyonNo'],
  order_ticket_desk_position: ['sending/ticket-printing', 'getOrderTicketDeskPosition'],
  order_ticket_desk_size: ['sending/ticket-printing', 'getOrderTicketDeskSize'],
  order_ticket_item_size: ['sending/ticket-printing', 'getOrderTicketItemSize'],
  order_ticket_top_margin: ['sending/ticket-printing', 'shouldPrintOrderTicketTopMargin'],
  print_close: ['checkout/bills/bill-printing', 'shouldPrintBillOnClose'],
  receipt_show_pos_no: ['checkout/bills/bill-printing', 'shouldShowAdisyonPosNo'],
  receipt_print_paid_items: ['checkout/bills/bill-printing', 'shouldPrintReceiptPaidItems'],
  bill_cek_no_size: ['checkout/bills/bill-printing', 'getBillCheckNoSize'],
  how_many_bill: ['devices/printers/receipt-printer.service', 'getBillCopyCount'],
  adisyon_items_big: ['checkout/bills/bill-printing', 'shouldPrintAdisyonItemsBig'],
  receipt_print_item_notes: ['devices/printers/receipt-printer.service', 'shouldPrintReceiptItemNotes'],
  receipt_print_item_notes_bold: [
    'devices/printers/receipt-printer.service',
    'shouldPrintReceiptItemNotesBold',
  ],
  receipt_general_note_position: [
    'devices/printers/receipt-printer.service',
    'getReceiptGeneralNotePosition',
  ],
  reset_number: 'the server',
  acik_masa_varsa_gunsonu_alma: 'the server',
  gunsonu_timezone: ['day-end/day-end', 'getDayEndZone'],
  gunsonu_auto: 'the server',
  gunsonu_auto_h: 'the server',
  gunsonu_auto_m: 'the server',
  gunsonu_urun_satis_raporu: ['day-end/day-end', 'shouldPrintGunsonuProductSales'],
  online_siparise_urun_ekle: ['ordering/lines/line-adding', 'canAddItemsToOnlineOrder'],
  entegrasyon_otomatik_iptal: ['online-orders/store/order-news', 'shouldClearCancelledOrders'],
  show_previous_orders_length: 'the server',
  show_previous_orders_length_receipt: 'the server',
  close_desk_delete_noti: ['online-orders/board/orders.component', 'shouldHideClosedDeskNotifications'],
  pavo_multinet_harici: 'the server',
  pavo_metropol_harici: 'the server',
  pavo_kredi_menu_goster: 'the server',
  pavo_cari_yonlendir: ['checkout/pavo/pavo-sale', 'shouldRouteCariPaymentToPavo'],
  online_otomatik_pavo_fis: ['checkout/pavo/auto-receipt-choice', 'shouldPrintOnlineReceipts'],
  fatura_limit: ['checkout/invoice/armed-invoice', 'getFaturaLimit'],
  kampo_direct_payment: ['checkout/campus/campus-meals', 'isKampoDirectPaymentEnabled'],
  kampo_yeni_sistem: ['checkout/campus/campus-meals', 'isKampoNewSystemEnabled'],
  kampo_bakiye_kodu: ['checkout/campus/kampo-desk-host', 'isKampoBalanceCodeEnabled'],
  market: ['tables/desks/desk-leaving.service', 'isMarketEnabled'],
  floor_plan: ['tables/floor/floor-plan.service'],
  ui_business_sector: ['core/languages/sectors'],
  ui_background_pattern: ['tables/screen/table-orders.component', 'getBackgroundPattern'],
  ui_saloon_occupancy: ['tables/screen/table-orders.component', 'getSaloonOccupancyStyle'],
  ui_saloon_online_window: ['tables/screen/table-orders.component', 'getSaloonOnlineWindow'],
  personnel_pin_auto_unlock: ['sign-in/lock/pin-entry', 'shouldAutoUnlockPersonnelPin'],
};

/**
 * Part of the settings in `answers`, so that a row whose choices depend on the printers has some
 * to offer.
 */
const printers = [
  { name: 'Bar', ip: '10.0.0.7' },
  { name: 'Kasa', ip: '10.0.0.8', receipt: true },
];
/**
 * All rows, also those that a given business would not see, because `shownPreferences` is not
 * applied. The boxes of a `several` row are not among them.
 */
const rows = PREFERENCE_GROUPS.flatMap(({ rows }) => rows);
let storage: TokenStorageService;
let reader: Reader;

beforeEach(() => {
  storage = TestBed.inject(TokenStorageService);
  // The reader is made with `new`, so it needs an injection context for any `inject` in its
  // initialisers.
  reader = TestBed.runInInjectionContext(() => new Reader());
});

it('every preference that can be changed is obeyed by somebody', () => {
  // Boxes are added by hand, since `changed` gives nothing for the row that holds them. The set
  // folds keys that several rows write, such as `floor_plan`.
  const written = new Set(
    rows
      .flatMap((row) => [row, ...('boxes' in row ? row.boxes : [])])
      .flatMap((row) => Object.keys(changed(row, {}))),
  );
  // Fails both ways: for a row that writes a key without an entry, and for an entry that no row
  // writes any more. Both sides are sorted because arrays are compared in order.
  expect([...written].sort(), '`obeyedBy` says who reads each of them').toEqual(Object.keys(obeyedBy).sort());

  for (const [key, by] of Object.entries(obeyedBy)) {
    // A plain string only tells the reader of the table who obeys; there is nothing to look up.
    if (typeof by === 'string') continue;
    const [file, question] = by;
    // A text search in the source, with a path that starts at the working directory. Without a
    // question, as for `floor_plan`, the file has to contain the key in single quotes.
    expect(readFileSync(`app/www/${file}.ts`, 'utf8'), key).toContain(question ?? `'${key}'`);
    // Two different answers show that the change reaches the reader; a single one means that the
    // key or the question doesn't fit.
    if (question) expect(answers(question, key), key).toHaveLength(2);
  }
});

it('shows each switch as the tills obey it, however it is stored', () => {
  for (const row of rows) {
    // A row that writes nothing, such as a notice, gives an undefined key here, finds no entry and
    // is skipped below.
    const [key] = Object.keys(changed(row, {}));
    const [, question] = typeof obeyedBy[key] === 'object' ? obeyedBy[key] : [];
    // How full a room is can be shown in two ways.
    if (row.kind !== 'switch' || !question || key === 'ui_saloon_occupancy') continue;
    // The same meaning can be stored as a boolean, a number or a string, and `null` stands for a
    // key without a value. The row reads the settings directly and the reader goes through the
    // storage; `toBe` wants the very same result from both, not just something truthy.
    for (const stored of [true, 1, '1', 'true', false, 0, '0', 'false', null]) {
      const settings = { [key]: stored };
      storage.setRest({ _id: 'r1', settings });
      const obeyed = (reader[question] as () => unknown)();
      expect(row.read(settings), `${key} stored as ${JSON.stringify(stored)}`).toBe(obeyed);
    }
  }
});

it('shows to a business that never chose what is usual', () => {
  // With empty settings, `read` gives the default. The expected list follows the order of the
  // rows, so moving a switch changes it too, and `floor_plan` stands there twice because two
  // switches that are on write that key.
  const isOn = (row: Preference) => row.kind === 'switch' && row.read({});
  expect(rows.filter(isOn).flatMap((row) => Object.keys(changed(row, {})))).toEqual([
    'siparis_fiyat_degistir',
    'kuver_sor',
    'online_masa_kapamasi_parcali_odeme',
    'online_masa_kapamasi_tutar_girerek',
    'receipt_print_item_notes',
    'entegrasyon_otomatik_iptal',
    'floor_plan',
    'floor_plan',
    'ui_saloon_occupancy',
    'ui_saloon_online_window',
  ]);
});

/** What the question gives before and after the page has changed the preference; one, when it makes no difference. */
function answers(question: keyof Reader, key: string): unknown[] {
  const settings = { order_receipt_printers: printers };
  // Looks in `rows` alone. For a key that only a box writes there is no change, so both rounds
  // would store the same settings and give one answer.
  const change = rows.map((row) => changed(row, settings)).find((change) => key in change);
  return [
    ...new Set(
      [settings, { ...settings, ...change }].map((settings) => {
        // Has to come before the question, which is answered from the storage. For
        // `siparis_fiyat_degistir`, on by default, the first round gives true and the second, with
        // the switch turned, false.
        storage.setRest({ _id: 'r1', settings });
        return (reader[question] as () => unknown)();
      }),
    ),
  ];
}

/** The settings that another value of the row makes. */
function changed(row: Preference, settings: RestSettings): RestSettings {
  const now = { settings };
  switch (row.kind) {
    case 'switch':
      return row.write(!row.read(settings))(settings);
    case 'count':
      return row.write(row.read(settings) + 1)(settings);
    case 'number':
    case 'amount':
      // This value, like the time below, has to be acceptable to each row of its kind: a refusal
      // is null, and calling that throws. For WARN_MIN, 77 lies between the refused 0 and 1441.
      return row.write('77')!(settings);
    case 'time':
      return row.write('04:30')!(settings);
    case 'choice':
    case 'pictures':
      // The last choice that is not the current one: of a, b and c with c stored, it is b. If
      // there is no other choice, the empty string is written.
      return row.write(
        row.choices(now, 'en').findLast(({ value }) => value !== row.read(settings))?.value ?? '',
      )(settings);
    default:
      // Notices, the device's own switch and rows with boxes write no settings themselves; whoever
      // needs the boxes has to pass them in one by one.
      return {};
  }
}

/**
 * Takes the first row whose title key contains the fragment. A dot at its end, as in
 * `AUTO_CLOSE.TIME.`, closes the name, so that a longer name with the same beginning doesn't
 * match.
 */
const row = (title: string) => rows.find((row) => row.title.includes(title))!;

// `undefined` stands for refused input. In an amount, "15.000" is fifteen thousand, while
// "15000.9" loses its fraction without rounding up; 0.5, a negative amount and an empty field all
// end at 12000. A time is split into two strings that keep their leading zero, and an empty one is
// refused.
it.each<[title: string, typed: string, stored: RestSettings | undefined]>([
  ['FATURA_LIMIT', '15.000', { fatura_limit: 15000 }],
  ['FATURA_LIMIT', '15000.9', { fatura_limit: 15000 }],
  ['FATURA_LIMIT', '15 bin', undefined],
  ['FATURA_LIMIT', '0.5', { fatura_limit: 12000 }],
  ['FATURA_LIMIT', '-5', { fatura_limit: 12000 }],
  ['FATURA_LIMIT', '', { fatura_limit: 12000 }],
  ['AUTO_CLOSE.TIME.', '05:30', { gunsonu_auto_h: '05', gunsonu_auto_m: '30' }],
  ['AUTO_CLOSE.TIME.', '', undefined],
  ['WARN_MIN', '0', undefined],
  ['WARN_MIN', '1441', undefined],
])('%s typed as "%s"', (title, typed, stored) => {
  const field = row(title);
  // Narrows the type to rows that take typed text, and fails loudly if the title leads to a row of
  // another kind.
  if (field.kind !== 'number' && field.kind !== 'amount' && field.kind !== 'time') throw new Error(title);
  expect(field.write(typed)?.({})).toEqual(stored);
});

// All three start with `noprint` on. Only the step from another sector to restaurant turns it off;
// choosing restaurant again, or moving from retail to a salon, leaves it as it was.
it.each<[string, RestSettings, string, unknown]>([
  ['a shop that turns out to be a restaurant', { ui_business_sector: 'retail' }, 'restaurant', false],
  ['a restaurant that stays one', { ui_business_sector: 'restaurant' }, 'restaurant', true],
  ['a shop that is a salon', { ui_business_sector: 'retail' }, 'beauty_salon', true],
])('gives kitchen tickets to %s', (_, business, sector, noprint) => {
  const type = row('APPEARANCE.SECTOR.');
  const settings = { ...business, noprint: true };
  const change = type.kind === 'pictures' && type.write(sector)(settings);
  // The edit is laid over the stored settings, so a key that it doesn't mention keeps its value.
  // For the first case, retail with `noprint` true becomes restaurant with `noprint` false.
  expect({ ...settings, ...change }).toEqual({ ui_business_sector: sector, noprint });
});

it('changes the floor plan as a whole, with what others keep in it', () => {
  const warning = row('WARN_MIN');
  // `floor_plan` is written as one object, so the edit has to carry along what it doesn't know,
  // here `colour` and `show.seats`, or it would be lost. Absent values are filled in with
  // defaults, and the typed 90.4 becomes 90.
  const stored = { floor_plan: { colour: 'red', show: { waiter: true, seats: 4 } } };
  expect(warning.kind === 'number' && warning.write('90.4')?.(stored)).toEqual({
    floor_plan: {
      enabled: true,
      default_view: 'auto',
      fill_screen: true,
      duration_warn_min: 90,
      duration_alert_min: 120,
      colour: 'red',
      show: { total: true, duration: true, guests: true, waiter: true, seats: 4 },
    },
  });
});

const titles = (groups: readonly PreferenceGroup[]) =>
  groups.flatMap(({ rows }) => rows.map(({ title }) => title));

// Settings come as strings and numbers too: '1' and 'true' count as on, '0' and 0 as off. Covers
// are hidden in a cosmetics store even when `kuver_sor` is on, whereas halving stays in sight as
// long as it is switched on, so that it can be switched off. A manager address of only a comma and
// spaces counts as nobody.
it.each<[string, RestSettings, manager_email: string, there: string, isThere: boolean]>([
  ['no table is covered in a cosmetics store', cosmetics({ kuver_sor: true }), '', 'ASK_COVER', false],
  ['nor anything halved', cosmetics({}), '', 'BASKET_HALF', false],
  ['unless it still is', cosmetics({ sepet_eksi_yarim: '1' }), '', 'BASKET_HALF', true],
  [
    'a delivery platform brings the online orders',
    cosmetics({ fuudy: 'true' }),
    '',
    'HIDE_CLOSED_DESK',
    true,
  ],
  ['which it has none of else', cosmetics({}), '', 'HIDE_CLOSED_DESK', false],
  ['a shop that covers nobody does not count women', { kuver_sor: 0 }, '', 'GUEST_BREAKDOWN', false],
  ['nobody approves', { cari_send_notice: true }, ' , ', 'NO_MANAGER', true],
  ['nothing waits for them', { cari_send_notice: '0' }, '', 'NO_MANAGER', false],
  ['somebody approves', { cari_send_notice: true }, 'lale@demo.test', 'NO_MANAGER', false],
])('%s', (_, settings, manager_email, there, isThere) => {
  const shown = titles(shownPreferences(PREFERENCE_GROUPS, { settings, manager_email }));
  // Compares by fragment, so a case that expects false fails if any shown title contains it.
  expect(shown.some((title) => title.includes(there))).toBe(isThere);
});

function cosmetics(settings: RestSettings): RestSettings {
  // The case's own settings come last and could replace the sector.
  return { ui_business_sector: 'cosmetics_store', ...settings };
}

// The first search has two terms in another order than the title, in capitals and without the
// cedilla; folding makes FIS fit "fişi", and the double space adds no empty term. "IZIN" finds the
// dotted İ. "mutfak" stands only in the heading, which brings both rows, and "kasa" stands
// nowhere, so the group itself drops out.
it.each([
  ['FIS  sipariş', ['Sipariş fişi boyu']],
  ['IZIN', ['İzinler']],
  ['mutfak', ['Sipariş fişi boyu', 'İzinler']],
  ['kasa', []],
])('a search for "%s" finds %s', (search, found) => {
  const rows = ['Sipariş fişi boyu', 'İzinler'].map((title): Preference => ({ kind: 'notice', title }));
  const groups = [{ title: 'Mutfak', rows }];
  expect(titles(findPreferences(groups, search, ({ title }) => [title]))).toEqual(found);
});
