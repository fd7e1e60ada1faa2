/*
 * Keeps the seller's account for a marketplace and moves its orders from step to step. An order
 * lives on the desk under 'trendyol_eticaret', where orderAtMarketplace builds it from the open
 * check and orderOf finds it again. An action is checked against the watch-only setting and the
 * order's present status before it changes the order in place, and answerFor then reads the result
 * back from the desk. Account data passes through withSecret and checkKeys on its way in and
 * through told on its way out.
 */
import { deskOf } from '../business.ts';
import type { BusinessCall, Routes } from '../calls.ts';
import { idOf } from '../ids.ts';
import { rightKey } from '../outside-services.ts';
import type { Desk, Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import type { LocalServer } from '../server.ts';

interface Order extends Fields {
  status: string;
  satirlar: { line_id: number; adet: number }[];
}

/** Orders of a marketplace, each on a table of its own until the carrier has it. */
export const marketplace: Routes<BusinessCall> = {
  'GET /trendyol_eticaret/settings': ({ server }) => told(server.state.sellerAccount),

  'POST /trendyol_eticaret/settings': ({ server, body }) => {
    const account = withSecret(server, body);
    // A refusal here leaves the stored account and the settings as they were.
    checkKeys(account);
    server.state.sellerAccount = account;
    // The action route and answerFor read the watch-only switch from these settings and not from
    // the account, so both have to change together.
    server.changeSettings(() => ({
      trendyol_eticaret: account['aktif'],
      trendyol_eticaret_izle: account['sadece_izle'],
    }));
    return told(account);
  },

  'POST /trendyol_eticaret/test': ({ server, body }) => {
    checkKeys(withSecret(server, body));
    return { mesaj: `${String(body['seller_id'])} numaralı satıcıya bağlanıldı.` };
  },

  'GET /trendyol_eticaret/order': (call) => answerFor(call, call.query['desk_id']),

  'POST /trendyol_eticaret/action': (call) => {
    const { desk_id, islem, fatura_no, reason_id, satirlar } = call.body;
    const order = orderOf(deskOf(call.business, desk_id));
    if (call.business.rest.settings['trendyol_eticaret_izle']) throw new Refusal('Sadece izle açık.');
    // A status without an entry in stepsFrom, such as UnSupplied, gives undefined and is refused
    // like a step that isn't listed.
    if (!stepsFrom[order.status]?.includes(String(islem)))
      throw new Refusal(`Sipariş bu durumda güncellenemez: ${order.status}`);
    if (islem === 'picking') order.status = 'Picking';
    if (islem === 'invoiced') Object.assign(order, { status: 'Invoiced', fatura_no });
    if (islem === 'unsupplied') {
      if (!reason_id) throw new Refusal('Sebep zorunludur.');
      for (const { line_id, adet } of satirlar as Order['satirlar']) {
        const line = order.satirlar.find((one) => one.line_id === line_id);
        if (!line) throw new Refusal('Sipariş satırı bulunamadı.');
        line.adet -= adet;
      }
      // Lines that have run out leave the order. With 3 pieces and 1 unsupplied, the line stays
      // with 2 and the status doesn't change; the order becomes UnSupplied once no line is left.
      order.satirlar = order.satirlar.filter(({ adet }) => adet > 0);
      if (!order.satirlar.length) order.status = 'UnSupplied';
    }
    return answerFor(call, desk_id);
  },
};

/** An empty secret means the one of before. */
function withSecret({ state }: LocalServer, body: Fields): Fields {
  // The || also skips an empty text, which ?? would keep. The form can therefore be saved without
  // typing the secret again, as told reports just whether there is one.
  return { ...body, api_secret: body['api_secret'] || state.sellerAccount['api_secret'] };
}

function checkKeys({ api_key, api_secret }: Fields): void {
  if (api_key !== rightKey || api_secret !== rightKey)
    throw new Refusal('Trendyol API bilgilerini kabul etmedi.', null, 400);
}

/** The secret stays here. */
function told({ api_secret, ...account }: Fields): Fields {
  const tanimli = !!account['seller_id'];
  return { ...account, tanimli, api_secret_var: !!api_secret, son_senkron: null, diger_restoranlar: [] };
}

/**
 * The steps open to an order in each status. They lead forward: a picked order can't be picked
 * again, and an invoiced one can still lose lines.
 */
const stepsFrom: Record<string, string[]> = {
  Created: ['picking', 'invoiced', 'unsupplied'],
  ReadyToShip: ['picking', 'invoiced', 'unsupplied'],
  Picking: ['invoiced', 'unsupplied'],
  Invoiced: ['unsupplied'],
};

/** Makes the desk's check one that somebody has ordered at the marketplace. */
export function orderAtMarketplace(desk: Desk): void {
  // The digits of the desk's name become the order number. "Masa 12" gives "12", and its lines get
  // the ids 1200, 1201 and so on, by which the unsupplied step finds them. The desk needs an open
  // check by now, since its items become the lines.
  const number = desk.name.replace(/\D+/g, '');
  const order: Order = {
    order_number: number,
    status: 'Created',
    kargo_firmasi: 'Trendyol Express',
    kargo_takip_no: `7330${number}`,
    kargo_takip_link: `https://kargotakip.trendyol.com/?orderNumber=${number}`,
    satirlar: desk.adisyon!.items.map(({ name, count }, place) => ({
      line_id: Number(number) * 100 + place,
      urun: name,
      barkod: idOf('barcode', name).slice(0, 13),
      adet: count,
    })),
  };
  Object.assign(desk, { temp: true, online_platform: 'trendyol_eticaret', trendyol_eticaret: order });
}

function answerFor({ business }: BusinessCall, deskId: unknown): Fields {
  const sadece_izle = !!business.rest.settings['trendyol_eticaret_izle'];
  return { siparis: orderOf(deskOf(business, deskId)), ayar: { sadece_izle } };
}

function orderOf(desk: Desk): Order {
  const order = desk['trendyol_eticaret'] as Order | undefined;
  if (!order) throw new Refusal('Bu masaya bağlı Trendyol siparişi yok.');
  return order;
}
