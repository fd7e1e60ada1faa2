import {
  ServerRecord,
  amountOf,
  firstPresent,
  isSet,
  listOf,
  recordOf,
  textOf,
} from '../../core/records/server-record';

/** An order of the Trendyol marketplace, which stands on a desk of its own until the carrier has it. */
export interface TrendyolEticaretOrder {
  order_number: string;
  status: string;
  /** The carrier, and under which number and address the parcel is followed. */
  kargo_firmasi: string;
  kargo_takip_no: string;
  kargo_takip_link: string;
  /** Of the invoice. */
  fatura_no: string;
  satirlar: readonly TrendyolEticaretLine[];
}

export interface TrendyolEticaretLine {
  /** Goes back as it came: the marketplace counts its lines. */
  line_id: string | number;
  urun: string;
  barkod: string;
  adet: number;
}

export type TrendyolEticaretActionRequest = { desk_id: string } & (
  | { islem: 'picking' }
  | { islem: 'invoiced'; fatura_no: string }
  | {
      islem: 'unsupplied';
      reason_id: number;
      satirlar: readonly Pick<TrendyolEticaretLine, 'line_id' | 'adet'>[];
    }
);
export type TrendyolAction = TrendyolEticaretActionRequest['islem'];

export interface TrendyolEticaretAnswer {
  order: TrendyolEticaretOrder | null;
  /** The business only watches its orders here; null when the server does not say. */
  sadece_izle: boolean | null;
}

/** What the marketplace takes for an order in this state. */
const ACTIONS: Readonly<Partial<Record<string, readonly TrendyolAction[]>>> = {
  Created: ['picking', 'invoiced', 'unsupplied'],
  ReadyToShip: ['picking', 'invoiced', 'unsupplied'],
  Picking: ['invoiced', 'unsupplied'],
  Invoiced: ['unsupplied'],
  Shipped: [],
  Delivered: [],
  Cancelled: [],
  UnSupplied: [],
  Returned: [],
};

export const isKnownStatus = (status: string): boolean => status in ACTIONS;

export const allowsAction = (order: TrendyolEticaretOrder | null, action: TrendyolAction): boolean =>
  !!order && !!ACTIONS[order.status]?.includes(action);

/** Why the business cannot send what was ordered, by the marketplace's own numbers. */
export const UNSUPPLIED_REASONS = [500, 501, 502, 504, 505, 506] as const;

/** Newer servers wrap the order. */
export function readTrendyolEticaretAnswer(data: unknown): TrendyolEticaretAnswer {
  const answer = recordOf(data) ?? {};
  const order = recordOf(answer['siparis']) ?? recordOf(answer['order']) ?? answer;
  const watch = [answer, order, recordOf(answer['ayar']) ?? {}].map((record) => record['sadece_izle']);
  const sadece_izle = watch.find((flag) => flag !== null && flag !== undefined);
  // A plain yes tells of no order: its status is no word.
  const isOrder = Object.keys(order).length > 0 && order['status'] !== true;
  return {
    order: isOrder ? readOrder(order) : null,
    sadece_izle: sadece_izle === undefined ? null : isSet(sadece_izle),
  };
}

function readOrder(order: ServerRecord): TrendyolEticaretOrder {
  const text = (field: string) => textOf(order[field]);
  return {
    order_number: text('order_number'),
    status: text('status'),
    kargo_firmasi: text('kargo_firmasi'),
    kargo_takip_no: text('kargo_takip_no'),
    // Whatever the marketplace sends, a tap on it opens a web page and runs nothing.
    kargo_takip_link: /^https?:\/\//i.test(text('kargo_takip_link')) ? text('kargo_takip_link') : '',
    fatura_no: text('fatura_no'),
    satirlar: listOf(order['satirlar'])
      .map((line) => recordOf(line) ?? {})
      .map((line) => ({
        line_id: line['line_id'] as string | number,
        urun: textOf(line['urun']),
        barkod: textOf(line['barkod']),
        adet: amountOf(firstPresent(line, 'adet')),
      }))
      .filter(({ line_id }) => textOf(line_id)),
  };
}
