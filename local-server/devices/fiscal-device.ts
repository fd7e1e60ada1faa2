import { cents, sum } from '../checks.ts';
import type { Fields } from '../records.ts';
import { nextLook, takeTime, type Guest } from './stand-in.ts';

export const fiscalTroubles = [
  'none',
  /** Takes its time to answer. */
  'slow',
  /** Somebody works on its own screen. */
  'busy',
  /** Takes the money, and cannot print the receipt. */
  'out of paper',
  /** Hears every request and answers none. */
  'deaf',
  /** The bridge falls over once the first payment is taken, and is there again at once. */
  'restarts',
  /** The same before anything is taken. */
  'restarts while it asks',
  /** The same, and the service in front of it says that nobody is there. */
  'restarts behind the service',
  /** Takes the money and prints, and the answer gets lost. Then all is well. */
  'charges without an answer',
  /** The same, and the bridge says that it has lost the device. */
  'charges without its cable',
  /** The device is there, and its bridge is not. */
  'bridge is off',
  /** Takes the first payment of a receipt and refuses the second. */
  'refuses the second card',
  /** Does not take a receipt back. */
  'keeps receipts',
] as const;

/** What happens at the device, as its owner has set it. */
export interface Happenings {
  trouble: string;
  guest: Guest;
  asks: { amount: number; text?: string } | null;
  charge(payment: Charge): void;
  print(device: string, receipt: string): void;
}

/** Money that a device took. What a receipt held that was voided has to be given back by hand. */
export interface Charge {
  /** The sale, as the server named it. */
  reference: string;
  amount: number;
  payment: string;
  isVoided: boolean;
}

interface Receipt {
  reference: string;
  fno: number;
  total: number;
  items: number;
  charges: Charge[];
  refusals: Fields[];
  openedAt: string;
}

interface Payment {
  payment: string;
  amount: number;
}

/** Stand for an answer that never comes, and for the one of the service in front of the bridge when that is gone. */
export const noAnswer = Symbol('no answer');
export const noBridge = Symbol('no bridge');
type Answer = Fields | typeof noAnswer | typeof noBridge;

/** A fiscal cash register. It holds one receipt at a time, until that is printed or void, and does one thing at a time. */
export class FiscalDevice {
  readonly id: string;
  isWorking = false;
  private readonly now: Happenings;
  private receipt: Receipt | null = null;
  private lastNumber = 40;

  constructor(id: string, now: Happenings) {
    this.id = id;
    this.now = now;
  }

  async answer(endpoint: string, body: Fields): Promise<Answer> {
    if (this.now.trouble === 'busy' || this.isWorking) return this.no(61503);
    this.isWorking = true;
    try {
      if (endpoint === 'has_handle') return this.reading();
      if (endpoint === 'void_all') return this.voidAll();
      if (endpoint === 'taxes') return { rates: taxes, device: this.id };
      if (endpoint === 'payment') return await this.sell(body);
      return await this.goOn(body['payments'] as Payment[]);
    } finally {
      this.isWorking = false;
    }
  }

  private reading(): Fields {
    if (!this.receipt) return { FNo: 0, ZNo: dayNumber, TotalReceiptAmount: 0, TotalReceiptPayment: 0 };
    const { fno, total, items, charges, refusals, openedAt } = this.receipt;
    return {
      FNo: fno,
      ZNo: dayNumber,
      TotalReceiptAmount: Math.round(total * 100),
      TotalReceiptPayment: Math.round(paidOf(this.receipt) * 100),
      szTicketDate: openedAt.slice(2, 8),
      szTicketTime: openedAt.slice(8, 14),
      totalNumberOfItems: items,
      stPayment: [...charges.map(({ payment, amount }) => ({ payment, amount })), ...refusals],
    };
  }

  private async sell(sale: Fields): Promise<Answer> {
    if (this.receipt) return this.no(5063);
    this.receipt = {
      reference: String(sale['order_no'] ?? ''),
      fno: ++this.lastNumber,
      total: Number(sale['total']),
      items: (sale['items'] as unknown[] | undefined)?.length ?? 0,
      charges: [],
      refusals: [],
      openedAt: new Date().toISOString().replace(/\D/g, ''),
    };
    return this.goOn(sale['payments'] as Payment[]);
  }

  private async goOn(payments: readonly Payment[]): Promise<Answer> {
    const { receipt, now } = this;
    if (!receipt) return this.no(2358);
    if (now.trouble === 'restarts while it asks') {
      now.trouble = 'none';
      return noAnswer;
    }
    for (const { payment, amount } of payments) {
      const isCard = payment === 'CARD' || payment === 'FOODCHECK';
      const guest = isCard ? await this.guestSays(amount) : 'pays';
      if (guest === 'leaves') return { ...this.no(4), cancelled: true };
      const isSecond = isCard && receipt.charges.length > 0;
      if (guest === 'refused' || (isSecond && now.trouble === 'refuses the second card')) {
        receipt.refusals.push(refusedByBank);
        return this.no(2060);
      }
      const charge = { reference: receipt.reference, amount, payment, isVoided: false };
      receipt.charges.push(charge);
      now.charge(charge);
      if (now.trouble === 'restarts' || now.trouble === 'restarts behind the service') {
        const isBehindService = now.trouble !== 'restarts';
        now.trouble = 'none';
        // Until a card is charged some time has passed.
        if (isBehindService) await takeTime(5_000);
        return isBehindService ? noBridge : noAnswer;
      }
    }
    if (paidOf(receipt) < receipt.total) return { ...this.no(0), status: true };
    if (now.trouble === 'out of paper') return this.no(61443);
    this.receipt = null;
    now.print(this.id, paperOf(receipt));
    if (!now.trouble.startsWith('charges without')) return this.yes(receipt);
    const hasCable = now.trouble === 'charges without an answer';
    now.trouble = 'none';
    return hasCable ? noAnswer : this.no(61441);
  }

  private voidAll(): Fields {
    const { receipt } = this;
    if (!receipt) return this.no(2358);
    const isPaid = paidOf(receipt) >= receipt.total;
    if (isPaid || this.now.trouble === 'keeps receipts') return this.no(2357);
    for (const charge of receipt.charges) charge.isVoided = true;
    this.receipt = null;
    return { ...this.yes(receipt), receipt: null };
  }

  /** Waits while the guest thinks. */
  private async guestSays(amount: number): Promise<Guest> {
    this.now.asks = { amount, text: this.id };
    while (this.now.guest === 'thinks') await nextLook();
    this.now.asks = null;
    return this.now.guest;
  }

  private yes({ fno, total }: Receipt): Fields {
    const done = { status: true, errcode: 0, cancelled: false, err_desc: '' };
    return { ...done, ...this.numbers(fno), receipt: { fno, total } };
  }

  private no(errcode: number): Fields {
    // Devices fill their texts up.
    const err_desc = `${descriptions[errcode] ?? ''}\0\0`;
    return {
      ...{ status: false, errcode, cancelled: false, err_desc },
      ...this.numbers(this.receipt?.fno ?? 0),
    };
  }

  private numbers(fno: number): Fields {
    return { zno: dayNumber, fno, eno: fno ? 900 + fno : 0, device: this.id };
  }
}

const dayNumber = 118;

const taxes = [100, 1000, 2000].map((tax, dep) => ({ dep, name: `KDV %${tax / 100}`, tax }));

const descriptions: Record<number, string> = {
  4: 'USER CANCELLED',
  2060: 'PAYMENT NOT ACCEPTED',
  61443: 'PAPER OUT',
  61503: 'DEVICE BUSY',
};

const refusedByBank = {
  stBankPayment: {
    stPaymentErrMessage: { ErrorCode: '51\0', ErrorMsg: 'YETERSIZ BAKIYE\rTEKRAR DENEYIN\0' },
  },
};

function paperOf({ reference, fno, total, charges }: Receipt): string {
  const payments = charges.map(({ payment, amount }) => `${payment} ${amount.toFixed(2)}`);
  return [`FİŞ NO ${fno}`, `SATIŞ ${reference}`, ...payments, `TOPLAM ${total.toFixed(2)}`].join('\n');
}

const paidOf = ({ charges }: Receipt): number => cents(sum(charges.map(({ amount }) => amount)));
