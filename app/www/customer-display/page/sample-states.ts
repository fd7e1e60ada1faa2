/*
 * Gives fixed states of the display, complete enough to be drawn without a till or a server. They
 * are built once, while the module loads, and that includes drawing the bank's code. The order is
 * shared by the cart and the bank state, so a change to it shows in both.
 */
import { qrDrawing } from '../../shell/pairing/qr-code.component';
import { CustomerDisplayState, DisplayOrder } from '../customer-display-state';

/**
 * The numbers fit together: 440, 60 and 140 make the subtotal of 640, and less the discount of 40
 * that is 600 net. The tax is not added on top. The bank state and the thanks repeat the 600, so
 * they have to change along with it.
 */
const order: DisplayOrder = {
  desk: { name: 'Masa 12', checkNo: '4471' },
  items: [
    { name: 'Adana Kebap', count: 2, unitPrice: 220, lineTotal: 440, note: 'Acılı', imageUrl: '' },
    { name: 'Ayran', count: 2, unitPrice: 30, lineTotal: 60, note: '', imageUrl: '' },
    { name: 'Künefe', count: 1, unitPrice: 140, lineTotal: 140, note: '', imageUrl: '' },
  ],
  notes: [{ title: 'Adisyon notu', text: 'Doğum günü: künefe mumla gelsin' }],
  totals: { subtotal: 640, kdv: 58.18, discount: 40, paid: 0, net: 600 },
};

/**
 * The 8 returns in the stamps of the result: 5 of 8 are filled, which leaves the 3 orders that its
 * text speaks of.
 */
const ticker = ['Her 8 siparişte künefe bizden'];

/** Moments of a visit, for whoever wants to see the display without a till. Any other name shows the welcome. */
export const sampleStates: Readonly<Record<string, CustomerDisplayState>> = {
  cart: { active: true, ...order },
  bank: {
    active: true,
    ...order,
    bankQr: { imageUrl: codeOf('Lale Lokantası · Masa 12 · 600,00 TRY'), amount: 600 },
  },
  thanks: { active: false, thanks: { total: 600, method: 'Kart' } },
  loyalty: {
    active: false,
    loyalty: {
      id: 'demo',
      kind: 'input',
      title: 'Bu siparişiniz hediyenize sayılsın',
      text: 'Telefon numaranızı girin; her 8 siparişte künefe bizden.',
      badge: 'İlk siparişinize %10 indirim',
      dial: '+90',
      mask: '000 000 00 00',
      ticker: [...ticker, 'İlk siparişinize %10 indirim'],
      labels: {
        confirm: 'Onayla',
        skip: 'Şimdi değil',
        clear: 'Temizle',
        privacy: 'Numaranız yalnızca size özel fırsatlar için kullanılır.',
      },
    },
  },
  'loyalty-result': {
    active: false,
    loyalty: {
      id: 'demo',
      kind: 'result',
      title: 'Yeniden hoş geldiniz',
      text: '3 sipariş sonra künefe bizden.',
      stamps: { filled: 5, total: 8 },
      ticker,
    },
  },
};

/** As a picture, like the code that a business has from its bank. */
function codeOf(text: string): string {
  // Runs while the module loads, so a text for which there is no drawing would make the import
  // itself fail.
  const { size, path } = qrDrawing(text)!;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${size} ${size}"><path d="${path}"/></svg>`;
  // The picture is full of quotes, spaces and angle brackets, which have to be escaped inside an
  // address.
  return `data:image/svg+xml,${encodeURIComponent(picture)}`;
}
