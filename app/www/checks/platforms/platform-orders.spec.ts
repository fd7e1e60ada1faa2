/*
 * Feeds small hand-written server records to the reader of each of five platforms and compares a
 * few fields of the order that comes out. Records are mostly bare, so a case also shows what a
 * reader falls back on when nearly everything is absent. The platform blocks share one
 * table-driven helper and one branch context. The last two tests go a step further: one reads an
 * order a second time without the server's check, the other works out from which moment an order's
 * age counts.
 */
import { describe, expect, it } from 'vitest';
import { ServerRecord } from '../../core/records/server-record';
import { readDeliveryHeroOrder } from './deliveryhero-order';
import { readFuudyOrder } from './fuudy-order';
import { readMigrosYemekOrder } from './migrosyemek-order';
import { OnlineOrder, ageCountsFrom } from './online-order';
import { PlatformContext, linesAsSold } from './order-record';
import { readReztoranOrder } from './reztoran-order';
import { readTrendyolOrder, trendyolRejectItemIds } from './trendyol-order';

/**
 * The branch as settings name it. The first Yemeksepeti case reads an empty record and gets
 * 'Galata', 'b' and 'c' back from here, so changing these values breaks it.
 */
const context: PlatformContext = { restId: 'r', remoteId: 'b', chainId: 'c', restName: 'Galata' };
/**
 * `seen` is a plain object, so the compiler does not notice a misspelt field of the order; the
 * case then fails when it runs.
 */
type Case = [what: string, record: ServerRecord, seen: object];

/**
 * toMatchObject ignores fields that `seen` leaves out, but arrays must have the same length, so
 * `items` and `options` also fix how many there are. The reader runs inside the test, so one that
 * throws fails its own case alone.
 */
const reads = (read: (record: ServerRecord, context: PlatformContext) => OnlineOrder, cases: Case[]) =>
  it.each(cases)('%s', (_, record, seen) => expect(read(record, context)).toMatchObject(seen));

// The sum of lines is 2 × 50 + 10 = 110, since the zeros in `god_price` and `totalNet` do not
// count as a total. The guest pays 110 − 11 = 99, which holds 99 × 10 / 110 = 9 of VAT. A
// departure time lifts status 1 to 2 but must not revive a cancelled order.
describe('Yemeksepeti', () =>
  reads(readDeliveryHeroOrder, [
    [
      'an order that nobody has named',
      {},
      {
        status: 0,
        customer: { name: 'Yemeksepeti' },
        restName: 'Galata',
        ref: { remoteId: 'b', chainId: 'c' },
      },
    ],
    ['a status as text', { durum: '2' }, { status: 2 }],
    ['a status that nobody knows', { durum: 5 }, { status: 0 }],
    ['food that has left the kitchen', { durum: 1, deliveryhero: { yolda_at: '2026-03-08' } }, { status: 2 }],
    ['food that nobody wants on its way', { durum: -1, yolda_at: '2026-03-08' }, { status: -1 }],
    [
      'the sum of its lines, with the VAT of what the guest pays',
      {
        adisyon: { god_price: 0 },
        deliveryhero: {
          price: { totalNet: 0, vatPercent: 10, discountAmountTotal: 11 },
          products: [{ unitPrice: '50', quantity: '2' }, { paidPrice: 10 }],
        },
      },
      { total: 110, taxTotal: 9 },
    ],
    ['a grand total alone', { price: { grandTotal: 99.9 } }, { total: 99.9 }],
    [
      'a door without an entrance',
      { delivery: { address: { floor: 3, flatNumber: '7', entrance: '' } } },
      { addressLines: ['Kat 3, Daire 7'] },
    ],
    [
      'choices within choices, and names in two languages',
      {
        products: [
          {
            name: { en: 'Menu', tr: 'Menü' },
            selectedToppings: [{ name: 'İçecek', children: [{ name: 'Ayran', quantity: 2, price: 15 }, {}] }],
          },
        ],
      },
      {
        items: [
          {
            name: 'Menü',
            options: [
              { name: 'İçecek', count: 1 },
              { name: 'Ayran', count: 2, price: 15 },
            ],
          },
        ],
      },
    ],
  ]));

describe('Trendyol', () => {
  // Shared by the reader and the rejection test. The second line says quantity 9 but has one
  // piece, and its piece bears `id` instead of `packageItemId`.
  const lines = [
    { items: [{ packageItemId: 1, coupon: { amount: { seller: 5 } } }, { packageItemId: 2 }], price: 55 },
    { items: [{ id: 3, promotions: [{ amount: { seller: 2.5 } }] }], quantity: 9 },
  ];
  // Two pieces at 55 make 110. The pieces' discounts, 5 + 2.5 = 7.5, displace the order's 50, and
  // the tax is 102.5 × 10 / 110 = 9.32. A timestamp of 1e18 lies beyond what Date can hold, where
  // toISOString would throw, so the text must be empty. Months in Date.UTC count from zero: 2 is
  // March.
  reads(readTrendyolOrder, [
    [
      'a piece for each unit, and the discounts of the pieces before that of the order',
      { trendyol: { lines, coupon: { totalSellerAmount: 50 } } },
      { items: [{ count: 2, lineTotal: 110 }, { count: 1 }], discount: 7.5, total: 110, taxTotal: 9.32 },
    ],
    ['food that came back', { packageStatus: 'Returned' }, { status: -1 }],
    ['an order with a time beyond all days', { trendyol: { timestamp: 1e18 } }, { createdAt: '' }],
    ['food that is ready', { trendyol: { packageStatus: 'Invoiced' } }, { status: 1, isReady: true }],
    [
      'food for later',
      { trendyol: { isScheduled: true, scheduledDate: Date.UTC(2026, 2, 8, 19) } },
      { isPreOrder: true, scheduledAt: '2026-03-08T19:00:00.000Z' },
    ],
    [
      'an order from another of its apps',
      { trendyol: { userInformation: { appName: 'GALAXY' } } },
      { channel: { key: 'getir' } },
    ],
  ]);
  // Takes the raw record, not the order read from it, and gives ids as text, one for each piece
  // rather than each line.
  it('names every piece that nobody will bring', () =>
    expect(trendyolRejectItemIds({ trendyol: { lines } })).toEqual(['1', '2', '3']));
});

describe('Fuudy', () =>
  reads(readFuudyOrder, [
    ['a cancelled order, whatever its word says', { status_id: 11, _status: 'accepted' }, { status: -1 }],
    ['an order on its way', { _status: 'On-The Way' }, { status: 2 }],
    [
      'at least one of each dish',
      { foods: [{ quantity: 0, price: 12.346 }] },
      { items: [{ count: 1, price: 12.35 }] },
    ],
    ...['ONLINE ÖDEME', 'Online Ödeme', 'KREDİ KARTI İLE ÖDENDİ'].map((payment_method): Case => [
      payment_method,
      { payment_method },
      { payment: { isPaidOnline: true } },
    ]),
    ['cash', { payment_method: 'Kapıda Nakit' }, { payment: { isPaidOnline: false } }],
  ]));

// The price of 800 covers both pieces, while a choice costs 150 for each: 800 / 2 + 150 = 550
// kuruş, so 5.5 a piece and 11 for the line. A choice with quantity 0 is something to leave out.
// `isCancelled` outweighs the status word.
describe('Migros Yemek', () =>
  reads(readMigrosYemekOrder, [
    [
      'sums in kuruş',
      { totalPrice: 990, restaurantDiscountedPrice: 890 },
      { total: 9.9, discount: 1, customer: { name: 'İsimsiz Müşteri' } },
    ],
    [
      'choices in the price of the dish',
      {
        products: [
          {
            price: 800,
            amount: 2,
            options: [
              { headerName: 'Ek', itemNames: 'Peynir', primaryPrice: 150 },
              { headerName: 'Sos', itemNames: 'Acı', quantity: 0 },
            ],
          },
        ],
      },
      {
        items: [
          { price: 5.5, lineTotal: 11, options: [{ name: 'Ek: Peynir' }, { name: 'Çıkar: Sos: Acı' }] },
        ],
      },
    ],
    ['an order on its way', { status: 'IN-DELIVERY' }, { status: 2, isReady: true }],
    [
      'a guest without a name, and a phone without its zero',
      { customerFullName: 'NULL null', phoneNumber: '5321112233', isCancelled: true, status: 'NEW' },
      { customer: { name: 'İsimsiz Müşteri', phone: '05321112233' }, status: -1 },
    ],
  ]));

describe('Reztoran', () => {
  // Builds a chain of depth + 1 choices, one on each level, from `o40` down to `o0` for 40.
  const nested = (depth: number): object => ({
    isim: `o${depth}`,
    opsiyonlar: depth ? [nested(depth - 1)] : [],
  });
  // A zero for the door means paid, while a missing, null or empty sum means unknown. The empty
  // text matters because Number('') is 0 and would pass for paid.
  reads(readReztoranOrder, [
    ['a status that nobody knows', { durum: 7 }, { status: 0, code: '' }],
    [
      'an address in lines',
      { adres: 'Galata<br>Beyoğlu <BR/><br /> İstanbul' },
      { addressLines: ['Galata', 'Beyoğlu', 'İstanbul'] },
    ],
    [
      'a payment at the door',
      { reztoran_odeme: { toplam: 150, kapida_alinacak: 150 } },
      { total: 150, payment: { isPaidOnline: false, toCollect: 150 } },
    ],
    [
      'nothing to collect',
      { reztoran_odeme: { toplam: 150, kapida_alinacak: 0 } },
      { payment: { isPaidOnline: true } },
    ],
    ...[{}, { kapida_alinacak: null }, { kapida_alinacak: '' }].map((named): Case => [
      `${JSON.stringify(named)} as no word about what to collect`,
      { reztoran_odeme: { toplam: 150, ...named } },
      { payment: { isPaidOnline: false, toCollect: null } },
    ]),
    [
      'choices that repeat themselves',
      {
        porsiyon: [
          {
            fiyat: 10,
            odeme_sekli: 'Getir Online',
            printer: 'None',
            opsiyonlar: [{ isim: 'Az Acılı Az Acılı' }, { isim: 'Az Acılı' }],
            cikarilabilir_urunler: ['AZ ACILI', 'Soğan'],
          },
          null,
        ],
      },
      {
        total: 10,
        items: [
          {
            printer: '',
            note: 'Online ödendi',
            options: [
              { name: 'Az Acılı', count: 2 },
              { name: 'Soğan çıkarılacak', count: 1 },
            ],
          },
        ],
      },
    ],
  ]);
  // 41 levels go in and 11 options come out, so the depth limit must hold however far the data
  // nests.
  it('reads choices within choices only so deep', () =>
    expect(
      readReztoranOrder({ porsiyon: [{ opsiyonlar: [nested(40)] }] }, context).items[0]!.options,
    ).toHaveLength(11));
});

it('knows what the guest chose also where the server’s check does not say it', () => {
  const pizza = { name: 'Pizza', variation: { name: 'Büyük' }, selectedToppings: [{ name: 'Mantar' }] };
  const told = { adisyon: { items: [{ name: 'Pizza' }] }, deliveryhero: { products: [pizza] } };
  const options = (items: OnlineOrder['items']) => items.map((item) => item.options.map(({ name }) => name));
  const order = readDeliveryHeroOrder(told, context);
  // The check's line wins on the first reading and has no choices. Without this the next
  // expectation would prove little.
  expect(options(order.items)).toEqual([[]]);
  // linesAsSold reads `raw` again with `adisyon` set to null, so the platform's products serve;
  // the variation comes before the toppings.
  expect(options(linesAsSold(order, readDeliveryHeroOrder))).toEqual([['Büyük', 'Mantar']]);
});

it.each([
  ['an order once it is accepted', '12:00', '', '12:00'],
  ['one that nobody has accepted since it came', '', '', '11:00'],
  ['a pre-order once it is wanted', '12:00', '2026-03-09T01:00Z', '01:00'],
  ['a pre-order that nobody has accepted', '', '2026-03-09T01:00Z', '01:00'],
  ['a pre-order that was accepted late', '12:00', '2026-03-08T11:30Z', '12:00'],
  ['a pre-order for a time that nobody can read', '12:00', 'bu akşam', '12:00'],
])('counts the age of %s', (_, accepted, scheduledAt, from) => {
  // An empty text stays empty here, so that ageCountsFrom falls back on `createdAt`; with the date
  // around it, it would be truthy and parse to NaN.
  const acceptedAt = accepted && `2026-03-08T${accepted}Z`;
  const since = ageCountsFrom({ createdAt: '2026-03-08T11:00Z', acceptedAt, scheduledAt });
  // Compares hours and minutes in UTC, whatever the machine's zone. toISOString throws on NaN, so
  // an unreadable `scheduledAt` that leaked into the result would fail the test.
  expect(new Date(since).toISOString().slice(11, 16)).toBe(from);
});
