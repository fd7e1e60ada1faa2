import { deskOf } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { cents, isActive, sum } from '../checks.ts';
import { collectDebt, debtOf } from '../debts.ts';
import { fiscalLines } from '../fiscal-lines.ts';
import type { Fields, Line, Receipt } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { bookStoredPayment } from './payments.ts';

/** Payments on Pavo terminals: through the maker's cloud, and those that a terminal in the shop has taken by itself. */
export const pavo: Routes<BusinessCall> = {
  'POST /pavo/pairing_request': ({ server, business, body }) =>
    server.devices.pavoCloud.startPairing(business, body['target_serial_number']),

  'POST /pavo/check_pairing': ({ server, body }) => server.devices.pavoCloud.checkPairing(body['pairing_id']),

  'GET /pavo/pairing_status': ({ server }) => server.devices.pavoCloud.pairedTerminals(),

  'POST /pavo/payment_link_request': ({ server, business, body }) =>
    server.devices.pavoCloud.request(business, body),

  'GET /pavo/link_status': ({ server, query }) =>
    server.devices.pavoCloud.statusOf(query['payment_link_reference']),

  'POST /pavo/cancel_link_request': ({ server, body }) => {
    server.devices.pavoCloud.cancel(body);
    return {};
  },

  'POST /pavo/retry_link_close': ({ server, business, body }) => {
    server.devices.pavoCloud.closeAgain(business, body['payment_link_reference']);
    return {};
  },

  'POST /pavo/send_order': ({ server, business, body }) => {
    server.devices.pavoCloud.shownDesk = deskOf(business, body['desk_id'])._id;
    return {};
  },

  /** The sale as terminals want it. */
  'POST /pavo/gmp_build_sale_data': ({ business, body }) => {
    const check = deskOf(business, body['desk_id']).adisyon;
    if (!check?.items.some(isActive)) throw new Refusal('adisyon not found');
    // For a receipt that nobody pays at the till, only the method is given.
    const auto = body['auto_pay_index'];
    const pays = auto == null ? body['pays'] : { [String(auto)]: check.total_price };
    const paid = auto == null ? Number(body['pay_amount']) : check.total_price;
    const lines = fiscalLines(check, body['selected_unique_ids'], paid);
    return { ...saleOf(pays, lines), CustomerParty: customerParty(body['invoice'] as Fields | null) };
  },

  /** Puts a receipt that a terminal has printed by itself on its table, which stays open. */
  'POST /pavo/gmp_save_receipt': ({ server, business, body, announce }) => {
    const { fiscalReceipts } = server.state;
    if (fiscalReceipts.some(({ order_no }) => order_no === body['order_no']))
      throw new Refusal('already saved', null, 409);
    const desk = deskOf(business, body['desk_id']);
    fiscalReceipts.push({ ...body, number: desk.adisyon?.number });
    const total = sum(Object.values(body['pays'] as Receipt['pays']));
    if (desk.adisyon) desk['fiscal_receipt'] = { sum: cents(total), terminal: body['sicil_no'] };
    announce('desk_update', { desk_id: desk._id });
    return {};
  },

  /** Books what a terminal in the shop has taken, for the check that was paid or for none. */
  'POST /pavo/gmp_confirm': (call) => {
    const { number } = (call.body['strict_adisyon'] ?? {}) as { number?: string };
    const now = deskOf(call.business, call.body['desk_id']).adisyon?.number;
    if (number && String(now) !== String(number))
      throw new Refusal('adisyon changed', { adisyon_changed: true }, 409);
    return bookStoredPayment(call);
  },

  /** The same for what a customer owes from before. */
  'POST /pavo/gmp_build_current_sale_data': ({ business, body }) =>
    saleOf(body['pays'], debtOf(business, body['gelir_cari_id']).items),

  'POST /pavo/gmp_confirm_cari': ({ business, body }) => {
    const { gelir_cari_id, payments, closed_by, sicil_no, sale_number } = body;
    const device = { serial_no: sicil_no, sale_number };
    return { paid_at: collectDebt(business, gelir_cari_id, { payments, closed_by, device }) };
  },

  'POST /pavo/current_sale_link_request': async ({ server, business, body }) => {
    debtOf(business, body['gelir_cari_id']);
    const { payment_reference } = await server.devices.pavoCloud.request(business, body);
    return { payment_reference };
  },

  /** A terminal has given the money of a closed check back. */
  'POST /pavo/mark_sale_canceled': ({ business, body }) => {
    const receipt = business.receipts.find(({ _id }) => _id === body['gelir_id']);
    if (!receipt) throw new Refusal('gelir not found');
    receipt['sale_canceled'] = true;
    return {};
  },
};

function saleOf(wanted: unknown, lines: Line[]): Fields {
  const pays = Array.isArray(wanted)
    ? (wanted as [number, number][])
    : Object.entries(wanted as Receipt['pays']);
  const amounts = pays.map(([index, amount]) => ({ index: String(index), Amount: Number(amount) }));
  return {
    TotalPrice: cents(sum(amounts.map(({ Amount }) => Amount))),
    AddedSaleItems: lines.map(saleItem),
    PaymentInformations: amounts
      .filter(({ index }) => !brands[index])
      .map(({ index, Amount }) => ({ ...kinds[index], Amount })),
    ExternalPayments: amounts
      .filter(({ index }) => brands[index])
      .map(({ index, Amount }) => ({ PaymentProviderBrandId: brands[index], Amount })),
  };
}

const saleItem = ({ name, count, total_price, kdv = 0 }: Line): Fields => ({
  Name: name,
  ItemQuantity: count,
  TotalPriceAmount: total_price,
  TaxRate: kdv,
});

/** By payment method: who brings the money, or of what type it is. Of others a terminal knows nothing, and asks for no card. */
const kinds: Record<string, Fields> = {
  0: { Mediator: 1 },
  1: { Mediator: 2 },
  7: { Mediator: 27 },
  16: { Mediator: 28 },
  19: { Type: 18 },
  20: { Type: 3 },
  99: { Mediator: 29 },
};

/** The firms whose payments a terminal hands on. */
const brands: Record<string, number> = {
  ...{ 2: 9, 3: 8, 4: 6, 5: 10, 11: 200, 12: 7 },
  ...{ 14: 204, 22: 201, 24: 12, 26: 202, 27: 203, 38: 11 },
};

const customerParty = (invoice: Fields | null): Fields | null =>
  invoice && {
    PartyName: invoice['unvan'],
    IsEFaturaMerchant: invoice['is_efatura_merchant'] === true,
  };
