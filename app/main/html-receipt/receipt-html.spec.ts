/*
 * Checks the receipt through the text a guest would read, not through its markup. The first test
 * runs one full delivery in Turkish and compares every line; the second looks at payment names in
 * the fallback language.
 */
import { expect, it } from 'vitest';
import { getReceiptHTML, type ReceiptOrder } from './receipt-html.ts';

/** What a person reads on the receipt, one printed line a line. */
function read(order: Partial<ReceiptOrder>, language?: string): string[] {
  // The order of steps matters: the style goes first, or its rules would count as text, and white
  // space is collapsed before closing tags become line ends, or those would be lost too.
  return getReceiptHTML({ items: [], ...order }, language)
    .replace(/<style>[^]*<\/style>/, '')
    .replace(/\s+/g, ' ')
    .replace(/<\/(p|tr|h1)>/g, '\n')
    .replace(/<\/(td|span)>/g, ' ')
    .replace(/<[^>]*>/g, '')
    .split('\n')
    .map((line) => line.replace(/ +/g, ' ').trim())
    .filter(Boolean);
}

it('prints a delivery with all that belongs to it', () => {
  // Mixes the accepted shapes: wrapped id and date, amounts as text and as numbers. "ASAP", a VAT
  // of 0 and the empty group "Boş" must leave no line.
  const order: ReceiptOrder = {
    order_id: { $numberLong: '481' },
    order_date: { $date: '2026-03-05T18:30:00' },
    adisyon: { tsm_no: ' 77 ' },
    currency: { symbol: '₺' },
    orderType: 'Delivery',
    selectedOrderTime: 'ASAP',
    customerDetails: { name: 'Ayşe <b>' },
    paymentMethod: 'Stripe',
    orderNote: 'Zil bozuk',
    items: [
      {
        quantity: 2,
        label: 'Köfte',
        totalPrice: '500',
        customerNote: 'az tuzlu',
        removedIngredients: ['soğan'],
        selectedExtras: { Sos: [{ extra_name: 'Acı', extra_price: 5 }], Boş: [] },
      },
      { quantity: 1, label: 'Ayran', totalPrice: 35 },
    ],
    netTotal: 540,
    vatTotal: 0,
    deliveryFee: 20,
    grandTotal: 560,
    site_url: 'app',
  };
  expect(read(order, 'tr')).toEqual([
    'SİPARİŞ: #481',
    '05.03.2026 18:30:00',
    'Tip: Teslimat',
    'POS NO: 77',
    'Müşteri: Ayşe &#60;b&#62;',
    'Telefon: -',
    'Ödeme Biçimi: Online Ödeme (Stripe)',
    'ÖDENDİ',
    'Adres: Restorandan',
    'Not: Zil bozuk',
    '2x Köfte 500.00 ₺',
    'az tuzlu',
    'ÇIKARILANLAR',
    '- soğan',
    'Sos',
    '+ Acı 5.00 ₺',
    '1x Ayran 35.00 ₺',
    'Net Toplam: 540.00 ₺',
    'Teslimat: 20.00 ₺',
    'TOPLAM 560.00 ₺',
    'Afiyet Olsun!',
    'Uygulama Siparişi',
  ]);
});

it.each([
  ['CREDIT_CARD', 'Payment Method: Credit Card'],
  ['meal_voucher', 'Payment Method: Meal Voucher'],
])('names the payment %s in English for any other language', (paymentMethod, line) => {
  // French has no texts here, so English is expected; "ASAP" as a date passes through unformatted.
  expect(read({ paymentMethod, order_date: 'ASAP' }, 'fr')).toEqual(expect.arrayContaining([line, 'ASAP']));
});
