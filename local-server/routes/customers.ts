/*
 * Searches, pages and edits the customer list of one business, and lists or settles the receipts
 * booked in a customer's name. Debts are collected through collectDebt, and a customer who still
 * owes cannot be deleted. Search text and stored fields pass through the same folding helpers
 * below, so a change to one side of the comparison has to reach the other too.
 */
import { dateOf } from '../business-days.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { cents } from '../checks.ts';
import { collectDebt, customerOf } from '../debts.ts';
import { newId } from '../ids.ts';
import type { Customer, Fields, Line } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** The customer book. */
export const customers: Routes<BusinessCall> = {
  'GET /customer/get_customers': ({ business, query }) => {
    const { search = '', customer_type = 'all' } = query;
    const skip = Number(query['skip']) || 0;
    // A limit of 0, or text that is no number, also becomes 10, which keeps the page calculation
    // below from dividing by zero.
    const limit = Number(query['limit']) || 10;
    // A telephone number is searched as one run of digits; other text is split, and every word has
    // to occur somewhere in the customer's fields, in any order.
    const words = isTel(search) ? [digitsOf(search)] : lowerCase(search).split(/\s+/);
    const platforms = query['platforms']?.split(',') ?? [];
    const found = business.customers.filter((customer) => {
      if (customer_type !== 'all' && customer.customerType !== customer_type) return false;
      if (platforms.length && !platforms.some((platform) => cameBy(customer, platform))) return false;
      if (!search) return true;
      const text = ['name', 'ad', 'soyad', 'sirket', 'tel', 'musteri_vkn'].map((field) => customer[field]);
      // Holds the number both as written and as bare digits, so spaces in the book do not hide it
      // from a search by telephone.
      const folded = lowerCase([...text, digitsOf(String(customer['tel'] ?? ''))].join(' '));
      return words.every((word) => folded.includes(word));
    });
    // Pages count from 1: skip 20 with limit 10 is page 3.
    return { customers: found.slice(skip, skip + limit), page: Math.floor(skip / limit) + 1, limit };
  },

  'GET /customer/stats': ({ business }) => ({
    total: business.customers.length,
    total_cari_user: business.customers.filter(({ customerType }) => customerType === 'cariUser').length,
  }),

  'POST /customer/new': ({ business, body }) => {
    const sent = body['customer'] as Fields | undefined;
    if (!sent?.['name'] && !sent?.['ad'] && !sent?.['sirket']) throw new Refusal('invalid customer payload');
    const _id = newId();
    // New customers go to the front of the list. The id and the zero totals come after the sent
    // fields, so a till cannot set them here.
    business.customers.unshift({
      ...sent,
      ...kindIn(body),
      _id,
      total_debt: 0,
      total_orders: 0,
      total_spend: 0,
    });
    return { inserted_id: _id };
  },

  'GET /customer/get': ({ business, query }) => customerOf(business, query['customer_id']),

  'POST /customer/update': ({ business, body }) => {
    const sent = body['customer'] as Fields | undefined;
    // Fields that were not sent keep their values, but the kind is set each time: a body without
    // cari makes the customer a callerUser.
    Object.assign(customerOf(business, sent?.['_id']), sent, kindIn(body));
    return {};
  },

  'POST /customer/delete': ({ business, body }) => {
    const customer = customerOf(business, body['customer_id']);
    if (customer.total_debt > 0) throw new Refusal('customer has unpaid receipts');
    business.customers.splice(business.customers.indexOf(customer), 1);
    return {};
  },

  /** The closed checks in a customer's name, the latest first. */
  'GET /customer/gelirs': ({ business, query }) => {
    // Days are compared as text, so the default end "9999" leaves the range open at the top.
    const { customer_id, cari_only, date_from = '', date_to = '9999' } = query;
    const skip = Number(query['skip']) || 0;
    const found = business.receipts.filter((receipt) => {
      const day = dateOf(new Date(String(receipt['closed_at'])));
      const isKind = cari_only !== 'true' || receipt['is_cari_order'] === true;
      return receipt['customer_id'] === customer_id && isKind && day >= date_from && day <= date_to;
    });
    // Reversed before slicing, so that skip counts from the latest receipt.
    const page = found.toReversed().slice(skip, skip + (Number(query['limit']) || 10));
    return {
      gelirs: page.map((receipt) => ({
        ...receipt,
        items: receipt.items.map(gelirItem),
        item_count: receipt.items.length,
      })),
    };
  },

  /** A customer pays at the end of the month what was written on the account. */
  'POST /customer/pay_gelir': ({ business, body: { gelir_id, payments, closed_by } }) => ({
    paid_at: collectDebt(business, gelir_id, { payments, closed_by }),
  }),
};

/** The list that the till names, whatever the record itself says. */
function kindIn({ cari }: Fields) {
  const customerType: Customer['customerType'] = cari ? 'cariUser' : 'callerUser';
  return { customerType, customerTypeLabel: customerType };
}

const onlinePlatforms = ['getir', 'deliveryhero', 'trendyol', 'migrosyemek', 'wix', 'fuudy'];

/**
 * The name "oplatform" stands for the whole list above: a customer with a getir entry matches both
 * "getir" and "oplatform".
 */
const cameBy = (customer: Customer, platform: string): boolean =>
  !!customer[platform] || (platform === 'oplatform' && onlinePlatforms.some((name) => !!customer[name]));

/** As `toLocaleLowerCase('tr')`, which takes a third of a second for twenty thousand customers. */
const lowerCase = (text: string): string => text.replaceAll('İ', 'i').replaceAll('I', 'ı').toLowerCase();

/** A telephone shows who calls as 0532 … or +90 532 …; the book has neither 0 nor 90. */
const isTel = (text: string): boolean => /^\+?\d[\d ()-]{3,}$/.test(text);
/**
 * The prefix goes only when exactly ten digits follow it: 0555 000 00 00 becomes 5550000000, while
 * a shorter piece keeps its leading 0.
 */
const digitsOf = (tel: string): string => tel.replace(/\D/g, '').replace(/^(0|90|0090)(?=\d{10}$)/, '');

/**
 * An old price is given only for a gift or a changed price, otherwise it is 0. Two pieces at 80
 * that were 100 give old_price 100 and total_price 160; as a gift the total is 0.
 */
function gelirItem(line: Line): Fields {
  const { name, count, price, price_orj = price, note } = line;
  const ikram = Boolean(line.ikram || line['is_ikram']);
  const old_price = ikram || price_orj !== price ? price_orj : 0;
  const total_price = ikram ? 0 : cents(price * count);
  return { name, count, price, old_price, total_price, ikram, menu_name: line['category'], note };
}
