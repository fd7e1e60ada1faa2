/** Two rooms with a desk in every state, so that a theme can be judged on a busy evening. */

interface Line {
  name: string;
  price: number;
  count: number;
  /**
   * A line without a note gets an empty text in the check.
   */
  note?: string;
  /**
   * On the house: the line keeps its price in the check but adds nothing to the total.
   */
  ikram?: true;
}

const soup: Line[] = [
  { name: 'Mercimek Çorbası', price: 140, count: 2, note: 'Limon bol olsun' },
  { name: 'Kaşarlı Pide', price: 290, count: 1 },
  { name: 'Ayran', price: 60, count: 2 },
];

/**
 * Comes to 2 × 460 + 3 × 150 + 180 = 1550, without the Künefe. The interceptor's spec expects this
 * sum.
 */
const family: Line[] = [
  { name: 'Adana Kebap', price: 460, count: 2 },
  { name: 'Lahmacun', price: 150, count: 3 },
  { name: 'Çoban Salata', price: 180, count: 1 },
  { name: 'Künefe', price: 240, count: 1, ikram: true },
];

const coffee: Line[] = [
  { name: 'Türk Kahvesi', price: 110, count: 2 },
  { name: 'San Sebastian Cheesecake', price: 260, count: 1 },
];

const lunch: Line[] = [
  { name: 'İskender', price: 520, count: 1 },
  { name: 'Cacık', price: 120, count: 1 },
  { name: 'Şalgam', price: 70, count: 2 },
];

interface Desk {
  name: string;
  /** 0 free, 1 open on a till, 2 lines sent, 3 check printed. */
  status: 0 | 1 | 2 | 3;
  /**
   * A desk without lines gets an empty object as its check.
   */
  lines?: Line[];
  /**
   * Written into the check as it is, 0 when left out, and not added to the total.
   */
  kuver?: number;
}

/**
 * Room ids need the prefix "demo-", by which the interceptor knows sample records. Desk ids come
 * from the position in the list, so moving a desk gives it another id.
 */
const saloons: { _id: string; name: string; desks: Desk[] }[] = [
  {
    _id: 'demo-salon',
    name: 'Salon',
    desks: [
      { name: 'Masa 1', status: 0 },
      { name: 'Masa 2', status: 2, lines: soup, kuver: 2 },
      { name: 'Masa 3', status: 3, lines: family, kuver: 4 },
      { name: 'Masa 4', status: 1, lines: lunch },
      { name: 'Masa 5', status: 0 },
      { name: 'Masa 6', status: 2, lines: coffee },
      { name: 'Masa 7', status: 0 },
      { name: 'Masa 8', status: 2, lines: family, kuver: 4 },
    ],
  },
  {
    _id: 'demo-bahce',
    name: 'Bahçe',
    desks: [
      { name: 'Bahçe 1', status: 2, lines: lunch },
      { name: 'Bahçe 2', status: 0 },
      { name: 'Bahçe 3', status: 3, lines: coffee },
      { name: 'Bahçe 4', status: 0 },
    ],
  },
];

/** What the server would answer at this address; null for what the sample floor does not have. */
export function sampleAnswer(address: URL): unknown {
  // Paths are compared by their ending, so the host and a prefix such as /v1 make no difference.
  const path = address.pathname;
  const saloonId = address.searchParams.get('saloon_id');
  const deskId = address.searchParams.get('desk_id');
  if (path.endsWith('/saloon/get_saloons')) return saloons.map(summary);
  if (path.endsWith('/saloon/get')) return saloonRecords().find(({ _id }) => _id === saloonId) ?? null;
  // Looks through the desks of both rooms, as the request names no room. A desk id contains its
  // room's id, so it is found once at most.
  if (path.endsWith('/table/get'))
    return (
      saloonRecords()
        .flatMap(({ desks }) => desks)
        .find(({ _id }) => _id === deskId) ?? null
    );
  // Answers for whatever desk id is given, without looking whether the floor has such a desk.
  if (path.endsWith('/table/payments') && deskId)
    return { payments: [], totals: { count: 0, paid_total: 0, online_total: 0 } };
  return null;
}

/**
 * A desk is busy in every state but 0: five of the eight in the first room, two of the four in the
 * second.
 */
const summary = ({ _id, name, desks }: (typeof saloons)[number]) => ({
  _id,
  name,
  desk_count: desks.length,
  busy_desk_count: desks.filter(({ status }) => status !== 0).length,
});

/**
 * Built anew for each request, so the times in the checks stay the same number of minutes behind
 * the clock. Desks are numbered from 1.
 */
const saloonRecords = () =>
  saloons.map(({ _id, name, desks }) => ({
    _id,
    name,
    desks: desks.map((desk, index) => deskRecord(_id, desk, index + 1)),
  }));

/**
 * The third desk of "demo-bahce" becomes "demo-bahce-3". Only a desk with status 1 is shown as
 * locked by somebody.
 */
function deskRecord(saloonId: string, { name, status, lines, kuver = 0 }: Desk, number: number) {
  const _id = `${saloonId}-${number}`;
  return {
    _id,
    name,
    status,
    room_id: saloonId,
    saloon_id: saloonId,
    temp: false,
    locked_by: status === 1 ? 'demo-garson' : null,
    number,
    adisyon: lines ? check(_id, lines, kuver) : {},
  };
}

/**
 * Several desks share one list of lines, so the desk id is part of each unique_id. Lines are 20,
 * 24, 28 and 32 minutes old, within the 35 of the check; a fifth would be 36 and so older than its
 * check.
 */
const check = (deskId: string, lines: Line[], kuver: number) => ({
  total_price: lines.reduce((sum, { price, count, ikram }) => sum + (ikram ? 0 : price * count), 0),
  kuver,
  items: lines.map(({ name, price, count, note = '', ikram = false }, index) => ({
    _id: `demo-product-${index + 1}`,
    unique_id: `${deskId}-item-${index + 1}`,
    name,
    price,
    price_orj: price,
    count,
    ikram,
    note,
    kdv: 10,
    printer: '',
    t: minutesAgo(20 + 4 * index),
  })),
  notes: [],
  _created_at: minutesAgo(35),
});

const minutesAgo = (minutes: number): string => new Date(Date.now() - minutes * 60_000).toISOString();
