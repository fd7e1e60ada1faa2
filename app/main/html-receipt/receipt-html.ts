/*
 * Builds a receipt page from an order whose fields may be missing or come in several shapes. The
 * page template asks small helpers for its parts, and each of them settles what a missing value
 * prints. Texts pass through the html tag, which escapes whatever is not already Html, so names
 * and notes from the order can't add markup. The language is chosen once, at the top, and handed
 * down as texts.
 */
import { html, Html } from './html.ts';
import { receiptTexts, type ReceiptTexts } from './receipt-texts.ts';

/** An order as far as its receipt reads it. */
export interface ReceiptOrder {
  /**
   * May come wrapped as { $numberLong: '481' }, which orderNumber unwraps; it is printed as #481.
   */
  order_id?: string | number | { $numberLong: string };
  order_date?: ReceiptDate;
  tsm_no?: string;
  adisyon?: { tsm_no?: string };
  currency?: { symbol?: string };
  orderType?: string;
  selectedOrderTime?: ReceiptDate;
  customerDetails?: { name?: string; phone?: string };
  paymentMethod?: string;
  selectedAddress?: Partial<Record<'address' | 'district' | 'county' | 'province' | 'postal_code', string>>;
  orderNote?: string;
  items: ReceiptItem[];
  netTotal?: Amount;
  vatTotal?: Amount;
  deliveryFee?: Amount;
  grandTotal?: Amount;
  site_url?: string;
}

interface ReceiptItem {
  quantity?: Amount;
  label?: string;
  totalPrice?: Amount;
  customerNote?: string;
  removedIngredients?: string[];
  selectedExtras?: Record<string, { extra_name?: string; extra_price?: Amount }[]>;
}

/**
 * Amounts go through Number before they are compared or formatted, so '500' and 500 print alike.
 */
type Amount = number | string;
type ReceiptDate = string | { $date: string | number };

/** The receipt of an order as one page, 72 mm wide, with its style. */
export function getReceiptHTML(order: ReceiptOrder, language = 'en'): string {
  const texts = receiptTexts(language);
  // A missing amount, or one that is no number, prints as 0.00; '500' becomes "500.00 ₺". Without
  // a currency the symbol is left out.
  const money = (amount?: Amount) => `${(Number(amount) || 0).toFixed(2)} ${order.currency?.symbol ?? ''}`;
  return String(
    html`<!doctype html>
      <html lang="${language === 'tr' ? 'tr' : 'en'}">
        <head>
          <meta charset="utf-8" />
          <meta
            http-equiv="Content-Security-Policy"
            content="default-src 'none'; style-src 'unsafe-inline'"
          />
          <style>
            ${style}
          </style>
        </head>
        <body>
          <header>
            <h1>${texts.orderNo}: #${orderNumber(order)}</h1>
            <p>${dateText(order.order_date, texts)}</p>
          </header>
          <section>${details(order, texts)}</section>
          <table>
            ${order.items.map((item) => itemRows(item, texts, money))}
          </table>
          <section>${totals(order, texts, money)}</section>
          <footer>
            <p>${texts.enjoy}</p>
            <p>${origin(order.site_url, texts)}</p>
          </footer>
        </body>
      </html>`,
  );
}

/**
 * Wrapped in Html because the tag would otherwise turn the quotes around the font name into
 * character references, which browsers don't decode inside a style element.
 */
const style = new Html(`
  * { box-sizing: border-box; margin: 0; padding: 0; }
  body { width: 100%; font: 14px 'Courier New', monospace; color: #000; background: #fff; }
  header, footer { text-align: center; }
  header { border-bottom: 3px solid; padding-bottom: 4px; }
  h1 { font-size: 20px; text-transform: uppercase; }
  header p, footer { font-size: 12px; }
  section { border-bottom: 3px solid; padding: 4px 0; }
  table + section { border: 0; }
  .row { display: flex; justify-content: space-between; gap: 8px; }
  .row span:last-child { text-align: right; overflow-wrap: anywhere; }
  .paid { text-align: right; font-size: 18px; font-weight: bold; }
  .total { border-top: 3px solid; font-size: 18px; font-weight: bold; }
  table { width: 100%; border-collapse: collapse; table-layout: fixed; }
  td { vertical-align: top; overflow-wrap: anywhere; }
  td:nth-child(1) { width: 10%; font-weight: bold; }
  td:nth-child(2) { width: 65%; }
  td:nth-child(3) { width: 25%; text-align: right; white-space: nowrap; }
  .item { font-weight: bold; }
  tbody { border-bottom: 1px dashed; }
`);

/**
 * A condition that fails leaves false, undefined or an empty text in the list; the filter at the
 * end keeps the Html parts alone.
 */
function details(order: ReceiptOrder, texts: ReceiptTexts): Html[] {
  // Just the exact word "Delivery" counts. Another type is shown as takeaway, and without a type
  // that row is left out.
  const isDelivery = order.orderType === 'Delivery';
  // The order's own number wins over the one in adisyon. Blanks are trimmed, so ' ' prints no row.
  const posNumber = String(order.tsm_no || order.adisyon?.tsm_no || '').trim();
  const requested = order.selectedOrderTime;
  const isPaid = ['stripe', 'iyzico'].includes(String(order.paymentMethod).toLowerCase());
  return [
    order.orderType && row(texts.type, bold(isDelivery ? texts.delivery : texts.takeaway)),
    posNumber && row(texts.posNo, posNumber),
    requested && requested !== 'ASAP' && row(texts.reqDate, dateText(requested, texts)),
    row(texts.customer, bold(order.customerDetails?.name || '-')),
    row(texts.phone, order.customerDetails?.phone || '-'),
    row(texts.payment_method, paymentText(order.paymentMethod, texts)),
    isPaid && html`<p class="paid">${texts.paid}</p>`,
    isDelivery && row(texts.address, addressText(order, texts)),
    order.orderNote && row(texts.note, bold(order.orderNote)),
  ].filter((part) => part instanceof Html);
}

/**
 * Each item is a table body of its own, which gives it the dashed line below. Notes, removed
 * ingredients and extras follow as rows whose first cell stays empty, so that they line up under
 * the label.
 */
function itemRows(item: ReceiptItem, texts: ReceiptTexts, money: (amount?: Amount) => string): Html {
  const line = (text: string, price = '') =>
    html`<tr>
      <td></td>
      <td>${text}</td>
      <td>${price}</td>
    </tr>`;
  const removed = item.removedIngredients ?? [];
  // Empty or missing groups are dropped here, or their name would stand as a heading with nothing
  // below it.
  const extras = Object.entries(item.selectedExtras ?? {}).filter(([, group]) => group?.length > 0);
  return html`<tbody>
    <tr class="item">
      <td>${item.quantity}x</td>
      <td>${item.label}</td>
      <td>${money(item.totalPrice)}</td>
    </tr>
    ${item.customerNote ? line(item.customerNote) : ''} ${removed.length > 0 ? line(texts.removedHeader) : ''}
    ${removed.map((name) => line(`- ${name}`))}
    ${extras.map(([name, group]) => [
      line(name),
      ...group.map((extra) => line(`+ ${extra.extra_name}`, money(extra.extra_price))),
    ])}
  </tbody>`;
}

/**
 * VAT and delivery fee appear when above zero. A missing one becomes NaN, which is not greater
 * than 0, so its row is dropped as well; net and grand total are printed regardless.
 */
function totals(order: ReceiptOrder, texts: ReceiptTexts, money: (amount?: Amount) => string): Html[] {
  return [
    row(texts.netTotal, money(order.netTotal)),
    Number(order.vatTotal) > 0 && row(texts.vat, money(order.vatTotal)),
    Number(order.deliveryFee) > 0 && row(texts.delivery, money(order.deliveryFee)),
    html`<p class="row total"><span>${texts.total}</span><span>${money(order.grandTotal)}</span></p>`,
  ].filter((part) => part instanceof Html);
}

/**
 * The inner ?. is needed for null, whose typeof is 'object' too; a missing id ends as an empty
 * text.
 */
function orderNumber({ order_id: id }: ReceiptOrder): string {
  return String((typeof id === 'object' ? id?.$numberLong : id) ?? '');
}

/**
 * What can't be read as a date is printed as it came. A date and time without an offset is taken
 * as local time, so '2026-03-05T18:30:00' shows 18:30 in every time zone.
 */
function dateText(date: ReceiptDate | undefined, texts: ReceiptTexts): string {
  if (!date) return '';
  if (date === 'ASAP') return date;
  const value = typeof date === 'object' ? date.$date : date;
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? String(value) : time.toLocaleString(texts.locale);
}

/**
 * The key ignores case. 'meal_voucher' has no text of its own and becomes "Meal Voucher"; 'stripe'
 * becomes the online text with "(Stripe)" behind it.
 */
function paymentText(method: string | undefined, texts: ReceiptTexts): string {
  const key = String(method ?? '').toLowerCase();
  const title = key.replaceAll('_', ' ').replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());
  if (key === 'cash' || key === 'credit_card') return texts[key];
  return key === 'stripe' || key === 'iyzico' ? `${texts.online} (${title})` : title;
}

/**
 * Without an address object the text for the restaurant stands in; with one, its empty parts are
 * skipped, so no stray commas appear.
 */
function addressText({ selectedAddress: place }: ReceiptOrder, texts: ReceiptTexts): string {
  if (!place) return texts.from_rest;
  return [place.address, place.district, place.county, place.province, place.postal_code]
    .filter(Boolean)
    .join(', ');
}

/**
 * A web address is printed as it is, another non-empty value such as 'app' becomes the text for
 * the application, and a missing one leaves the paragraph empty.
 */
function origin(site: string | undefined, texts: ReceiptTexts): string {
  return site?.startsWith('http') ? site : site ? texts.app : '';
}

const row = (label: string, value: string | Html) =>
  html`<p class="row"><span>${label}:</span><span>${value}</span></p>`;
const bold = (text: string) => html`<b>${text}</b>`;
