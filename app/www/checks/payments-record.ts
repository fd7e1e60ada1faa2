import {
  ServerRecord,
  amountOf,
  isSet,
  numberOf,
  recordOf,
  recordsOf,
  textOf,
} from '../core/records/server-record';

/** What was paid on a check so far, by whom and how. */
export interface PaymentsRecord {
  /** In the server's order. */
  payments: readonly PaymentEntry[];
  totals: {
    /** From every side. */
    paid_total: number;
    /** The part of it that guests paid from their phones. */
    online_total: number;
  };
  /** A guest is paying right now. */
  online_pending: OnlinePending | null;
}

export interface PaymentEntry {
  id: string;
  /** "partial" for a part of the check. */
  kind: string;
  canceled: boolean;
  canceled_because: string;
  total: number;
  items: readonly PaidItem[];
  methods: readonly { idx: number | null; name: string }[];
  /** ISO 8601; '' when nobody knows. */
  at: string;
  /** "qr" for a guest's phone; anything else is a till. */
  source: string;
  payer: string;
  staff: string;
  /** Whoever it was, in the server's words. */
  by: string;
  plan: { kind: string; parts: number; text: string } | null;
}

export interface PaidItem {
  name: string;
  count: number;
  price: number;
  product_id: string;
  image: string;
}

export interface OnlinePending {
  amount: number;
  payer: string;
  /** Until the guest's time to pay is over. */
  seconds_left: number;
  /** The `unique_id`s of the lines being paid. */
  keys: ReadonlySet<string>;
}

export function readPaymentsRecord(value: unknown): PaymentsRecord | null {
  const record = recordOf(value);
  if (!record) return null;
  const totals = recordOf(record['totals']);
  return {
    payments: recordsOf(record['payments']).map(readEntry),
    totals: {
      paid_total: amountOf(totals?.['paid_total']),
      online_total: amountOf(totals?.['online_total']),
    },
    online_pending: readPending(record['online_pending']),
  };
}

function readEntry(entry: ServerRecord): PaymentEntry {
  const plan = recordOf(entry['plan']);
  return {
    id: textOf(entry['id']),
    kind: textOf(entry['kind']),
    canceled: isSet(entry['canceled']),
    canceled_because: textOf(entry['canceled_because']),
    total: amountOf(entry['total']),
    items: recordsOf(entry['items']).map((item) => ({
      name: textOf(item['name']),
      count: amountOf(item['count']) || 1,
      price: amountOf(item['price']),
      product_id: textOf(item['product_id']),
      image: textOf(item['image']),
    })),
    methods: recordsOf(entry['methods']).map(({ idx, name }) => ({ idx: numberOf(idx), name: textOf(name) })),
    at: textOf(entry['at']),
    source: textOf(entry['source']),
    payer: textOf(entry['payer']),
    staff: textOf(entry['staff']),
    by: textOf(entry['by']),
    plan: plan && { kind: textOf(plan['kind']), parts: amountOf(plan['parts']), text: textOf(plan['text']) },
  };
}

function readPending(value: unknown): OnlinePending | null {
  const pending = recordOf(value);
  return (
    pending && {
      amount: amountOf(pending['amount']),
      payer: textOf(pending['payer']),
      seconds_left: amountOf(pending['seconds_left']),
      keys: new Set(
        recordsOf(pending['items'])
          .map((item) => textOf(item['key']))
          .filter(Boolean),
      ),
    }
  );
}
