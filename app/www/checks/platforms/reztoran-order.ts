/*
 * Turns a Reztoran server record into an OnlineOrder. readReztoranOrder picks the guest, the
 * payment and the order fields out of the record, and readItem makes one item of each portion. The
 * choices of a portion pass through optionsOf, where choicesIn walks the nested lists and nameOf
 * tidies each name. Results come from the arguments alone, with no state kept between calls. A
 * missing guest, payment or dish is read as an empty record, so a sparse order still yields a
 * complete object with fallback texts.
 */
import { roundMoney } from '../../core/formats/round-money';
import {
  ServerRecord,
  listOf,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
} from '../../core/records/server-record';
import { utcTime } from '../../core/records/server-time';
import { OnlineOrder, OnlineOrderItem, OnlineOrderOption, PAID_NOTE } from './online-order';
import {
  PlatformContext,
  amountIn,
  joined,
  serverFields,
  statusOfNumber,
  sumForDoor,
  sumOfLines,
  textFrom,
  textIn,
} from './order-record';

/** Payments that the guest has made already, as the platform spells them. */
const PAID_ONLINE = new Set([
  'Online Kredi Karti',
  'Online Kredi Kartı',
  'Online Kredi/Banka Kartı',
  'Cüzdan',
  'Getir Online',
  'Online Ödeme',
  'Online Kredi Kartı ile Ödeme',
  'Biriktirdiğim Puanlar',
  'Online Kredi / Banka Kartı ile Ödeme',
  'PAY_WITH_CARD',
  'PAY_WITH_WALLET',
  'Fuudy Online Ödeme',
  'Online Ödeme (Visa)',
  'Trendyol',
  'OnlineCard',
  'Online Kredi / Banka Kartı',
  'Garanti Pay',
  'BKM Express',
  'Online',
  'Online Ödeme Alındı',
  'MoneyPay ile Öde',
  'Winwin',
  'No Payment',
  'Pay With Iyzico',
  'stripe',
  'iyzico',
]);

/** Choices within choices, as deep as anybody reads them. */
const MAX_DEPTH = 10;

export function readReztoranOrder(record: ServerRecord, context: PlatformContext): OnlineOrder {
  const guest = recordOf(record['musteri']) ?? {};
  const payment = recordOf(record['reztoran_odeme']) ?? {};
  // map also hands readItem the position, which becomes the id of a portion when neither it nor
  // its dish has one.
  const items = recordsOf(record['porsiyon']).map(readItem);
  // Kept apart from the fallback to the sum of the lines, because the test for online payment
  // needs the stated amount: 150 with 0 to collect counts as paid, while a total of 0 with 0 to
  // collect does not, unless `tamami_online` is true.
  const total = amountIn(payment, 'toplam');
  const toCollect = sumForDoor(payment['kapida_alinacak']);
  const scheduledAt = textOf(record['ileri_tarih_siparisi']);
  return {
    ...serverFields('reztoran', record, context),
    code: textOf(record['id']),
    restName: context.restName,
    status: statusOfNumber(record['durum']),
    rawStatus: textOf(record['_status']),
    isReady: record['hazir'] === true,
    createdAt: utcTime(record['created_at']),
    customer: {
      id: textOf(guest['id']),
      name: textFrom(record['gelal_isim'], guest['isim']) || 'Reztoran',
      phone: textOf(guest['telefon']),
    },
    items,
    note: textOf(record['not']),
    isPreOrder: scheduledAt !== '',
    scheduledAt,
    addressLines: textOf(record['adres'])
      .split(/<\s*\/?\s*br\s*\/?\s*>/i)
      .map((line) => line.trim())
      .filter(Boolean),
    isPlatformCourier: false,
    total: total || sumOfLines(items),
    taxTotal: 0,
    ref: { orderId: textOf(record['id']), token: '', chainId: '', remoteId: context.remoteId },
    payment: {
      label: textOf(payment['metin']),
      methodIndex: numberOf(record['payment_method_index']),
      isPaidOnline: payment['tamami_online'] === true || (total > 0 && toCollect === 0),
      toCollect,
    },
  };
}

/**
 * A portion is one piece, so its line total equals its price, and two portions of the same dish
 * stay two items.
 */
function readItem(portion: ServerRecord, place: number): OnlineOrderItem {
  const dish = recordOf(portion['urun']) ?? {};
  const price = roundMoney(amountIn(portion, 'fiyat'));
  const printer = textOf(portion['printer']);
  // The spelling has to match an entry of the set exactly, capitals and Turkish letters included.
  const isPaid = PAID_ONLINE.has(textOf(portion['odeme_sekli']));
  return {
    id: textFrom(portion['id'], dish['id']) || String(place),
    name: textOf(dish['urun_adi']) || textOf(portion['porsiyon_adi']) || '-',
    count: 1,
    price,
    lineTotal: price,
    printer: printer.toLowerCase() === 'none' ? '' : printer,
    note: joined(' · ', textOf(portion['not']), isPaid ? PAID_NOTE : ''),
    isPaid,
    options: optionsOf(portion),
  };
}

/** What was chosen, what is left out, and then the choices within choices. */
function optionsOf(portion: ServerRecord): OnlineOrderOption[] {
  const { chosen, within } = choicesIn(
    [...listOf(portion['opsiyonlar']), ...listOf(portion['ucretsiz_ekstralar'])],
    0,
  );
  // Turkish lower-casing makes "ILIK" and "ılık" the same name, so an ingredient that was chosen
  // is not also printed as left out. Choices within choices are not compared.
  const names = new Set(chosen.map(({ name }) => name.toLocaleLowerCase('tr')));
  const leftOut = listOf(portion['cikarilabilir_urunler'])
    .map((one) => nameOf(recordOf(one)) || textOf(one))
    .filter((name) => name && !names.has(name.toLocaleLowerCase('tr')))
    .map((name) => ({ name: `${name} çıkarılacak`, count: 1, price: 0 }));
  return [...chosen, ...leftOut, ...within];
}

/** Like choices count as one. */
function choicesIn(
  list: readonly unknown[],
  depth: number,
): { chosen: OnlineOrderOption[]; within: OnlineOrderOption[] } {
  // A Map keeps the order of first appearance: Kaşar, Soğan, Kaşar gives Kaşar with count 2, then
  // Soğan.
  const counts = new Map<string, number>();
  const within: OnlineOrderOption[] = [];
  for (const option of list.map(recordOf)) {
    const name = nameOf(option);
    // An option without a name is dropped together with whatever is nested in it.
    if (!option || !name) continue;
    counts.set(name, (counts.get(name) ?? 0) + 1);
    const inner = ['opsiyonlar', 'alt_opsiyonlar', 'secenekler'].map((field) => listOf(option[field]));
    const deeper = inner.find(({ length }) => length);
    // The outermost list has depth 0, so lists down to depth 10 are read and anything deeper is
    // ignored.
    if (!deeper || depth >= MAX_DEPTH) continue;
    const found = choicesIn(deeper, depth + 1);
    // Each level puts one more dash in front, so a choice two levels down reads "- - Acı".
    within.push(...[...found.chosen, ...found.within].map((one) => ({ ...one, name: `- ${one.name}` })));
  }
  return { chosen: [...counts].map(([name, count]) => ({ name, count, price: 0 })), within };
}

const nameOf = (option: ServerRecord | null): string =>
  option ? withoutEcho(textIn(option, 'isim', 'name')) : '';

/** The platform sometimes writes the end of a name twice: "Az Acılı Az Acılı". */
function withoutEcho(name: string): string {
  const words = name.split(/\s+/);
  // Two words are tried before one. "Az Acılı Az Acılı" compares "Az Acılı" with "Az Acılı" and
  // loses its last two words; "Acılı Acılı" has too few words for that and is caught at length 1.
  // At most one repetition is removed.
  for (const length of [2, 1]) {
    const [before, tail] = [words.slice(-2 * length, -length), words.slice(-length)];
    if (words.length >= 2 * length && before.join(' ') === tail.join(' '))
      return words.slice(0, -length).join(' ');
  }
  return name;
}
