/*
 * Works out the texts and payment details of a Trendyol order: its code, the customer's name and
 * phone, the address lines and how it is paid. Each function takes the outer record and unwraps it
 * itself, so callers can pass wrapped and plain records alike. The functions share no state and
 * can be called in any order. Most of them try several fields in turn, as the same fact may stand
 * in different places.
 */
import { ServerRecord, numberOf, recordOf, textOf } from '../../core/records/server-record';

/** How guests pay Trendyol, in the words that staff read. */
const PAYMENT_LABELS: Readonly<Record<string, string>> = {
  PAY_WITH_CARD: 'Trendyol Online',
  PAY_WITH_WALLET: 'Trendyol Cüzdan',
  PAY_WITH_MEAL_CARD: 'Yemek Kartı (Online)',
  PAY_WITH_ON_DELIVERY: 'Kapıda Ödeme',
  CASH: 'Nakit',
  CARD: 'Kredi/Banka Kartı',
  SODEXO_CARD: 'Pluxee (Kart)',
  SODEXO_CODE: 'Pluxee (Kod)',
  SETCARD_CARD: 'Setcard (Kart)',
  SETCARD_CODE: 'Setcard (Kod)',
  MULTINET_CARD: 'Multinet (Kart)',
  MULTINET_CODE: 'Multinet (Kod)',
  EDENRED_CARD: 'Edenred (Kart)',
  EDENRED_CODE: 'Edenred (Kod)',
  METROPOL_CARD: 'Metropol (Kart)',
  METROPOL_CODE: 'Metropol (Kod)',
  PAYEKART_CARD: 'Payekart (Kart)',
  PAYEKART_CODE: 'Payekart (Kod)',
  TOKENFLEX_MOBILE: 'Tokenflex (Mobil)',
  TOKENFLEX_CODE: 'Tokenflex (Kod)',
  IWALLET_CODE: 'iWallet (Kod)',
  'SODEXO-ONLINE': 'Pluxee Online',
  'PLUXEE-ONLINE': 'Pluxee Online',
  'PLUXEE - ONLINE': 'Pluxee Online',
  'MULTINET-ONLINE': 'Multinet Online',
  'EDENRED-ONLINE': 'Edenred Online',
  'SETCARD-ONLINE': 'Setcard Online',
};

/** An address field that only says who delivers. */
const PLATFORM_WORDS = 'tgo yemek';

/** The platform's own order, which some records wrap. */
export const unwrapTrendyolOrder = (record: ServerRecord): ServerRecord =>
  recordOf(record['trendyol']) ?? record;

/** "GO" for the platform's courier, "STORE" for the business's. */
export const trendyolDeliveryType = (record: ServerRecord): string =>
  (textOf(record['deliveryType']) || textOf(unwrapTrendyolOrder(record)['deliveryType'])).toUpperCase();

/** The order code with the pin that the courier asks for. */
export function trendyolGoOrderCode(record: ServerRecord): string {
  const order = unwrapTrendyolOrder(record);
  // The order number stands in when the address has no pin.
  const pin = textOf(recordOf(order['address'])?.['pinCode']) || textOf(order['orderNumber']);
  const codes = [textOf(order['orderCode'] ?? record['code']), pin].filter(Boolean);
  // The Set prints a code once when both parts are equal: "A12" and "4821" give "A12 - 4821",
  // while "A12" twice gives "A12". With neither, the order's id is used.
  return [...new Set(codes)].join(' - ') || textOf(order['id']);
}

export function trendyolGoCustomerName(record: ServerRecord): string {
  const order = unwrapTrendyolOrder(record);
  const customer = recordOf(order['customer']);
  // Trimming matters when both names are missing: the single space left over becomes empty, so the
  // next line can fall back to other fields and finally to the platform's name.
  const name = `${textOf(customer?.['firstName'])} ${textOf(customer?.['lastName'])}`.trim();
  return name || textOf(customer?.['name']) || textOf(order['orderCode']) || TRENDYOL_GO;
}

export function trendyolGoCustomerPhone(record: ServerRecord): string {
  const order = unwrapTrendyolOrder(record);
  // The phone in the address comes first, then the call centre's, then the customer's own; `??`
  // moves on only from null or undefined.
  return textOf(
    recordOf(order['address'])?.['phone'] ??
      order['callCenterPhone'] ??
      recordOf(order['customer'])?.['phone'],
  );
}

/** What a courier of the business needs to find the door; the platform's own has it on the phone. */
export function trendyolGoAddressLines(record: ServerRecord): string[] {
  // Only "GO" drops the address; an order with no delivery type keeps it.
  if (trendyolDeliveryType(record) === 'GO') return [];
  const address = recordOf(unwrapTrendyolOrder(record)['address']);
  // The whole field is dropped when it contains the platform's words, not just those words.
  const field = (name: string): string => {
    const text = textOf(address?.[name]);
    return text.toLocaleLowerCase('tr').includes(PLATFORM_WORDS) ? '' : text;
  };
  // An empty value yields an empty text, so no bare "Kat" is printed. Building 5 and door 3
  // without a floor read "Bina 5, Daire 3".
  const labelled = (label: string, name: string) => field(name) && `${label} ${field(name)}`;
  const join = (separator: string, ...texts: string[]) => texts.filter(Boolean).join(separator);
  return [
    join(' / ', field('neighborhood'), field('district'), field('city')),
    field('address1'),
    field('address2'),
    join(
      ', ',
      labelled('Bina', 'apartmentNumber'),
      labelled('Kat', 'floor'),
      labelled('Daire', 'doorNumber'),
    ),
    field('addressDescription'),
  ].filter(Boolean);
}

export function trendyolGoPayment(record: ServerRecord) {
  const order = unwrapTrendyolOrder(record);
  const payment = recordOf(order['payment']);
  const type = textOf(payment?.['paymentType']);
  // These two types only name the group; the actual card or means of payment lies one record
  // deeper.
  const inner: Readonly<Record<string, unknown>> = {
    PAY_WITH_MEAL_CARD: recordOf(payment?.['mealCard'])?.['cardSourceType'],
    PAY_WITH_ON_DELIVERY: recordOf(payment?.['onDelivery'])?.['paymentType'],
  };
  // On delivery with CASH inside, the code is CASH and the label "Nakit", yet `isPaidOnline` looks
  // at the outer type and is false. Other types have no inner entry and serve as the code
  // themselves.
  const code = textOf(inner[type]) || type;
  // The label is looked up as written, then in capitals, so "Pluxee-Online" is found too; an
  // unlisted code is shown as it came.
  return {
    label: PAYMENT_LABELS[code] ?? PAYMENT_LABELS[code.toUpperCase()] ?? code,
    methodIndex: numberOf(record['payment_method_index'] ?? order['payment_method_index']),
    isPaidOnline: type !== '' && type !== 'PAY_WITH_ON_DELIVERY',
  };
}

/**
 * May stand below its use because the name function reads it only when called, after the module
 * has loaded.
 */
const TRENDYOL_GO = 'Uber Eats Trendyol Go';
