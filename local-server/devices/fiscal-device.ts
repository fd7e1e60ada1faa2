import { setTimeout as wait } from 'node:timers/promises';
import { cents, sum } from '../checks.ts';
import type { Fields } from '../records.ts';

/** What the guest at the device does when it asks for a card. */
export type Guest = 'pays' | 'refused' | 'leaves' | 'thinks';

export const fiscalTroubles = [
  'none',
  /** Takes its time. */
  'slow',
  /** Somebody works on its own screen. */
  'busy',
  /** Takes the money, and cannot print the receipt. */
  'out of paper',
  /** Hears every request and answers none. */
  'deaf',
  /** The bridge falls over once the first payment is taken, and is there again at once. */
  'restarts',
  /** Takes the money and prints, and the answer gets lost, once. */
  'charges without an answer',
] as const;
export type FiscalTrouble = (typeof fiscalTroubles)[number];

/** Money that the device took; what a receipt held that was voided has to be given back by hand. */
export interface Charge {
  /** The sale, as the server named it. */
  order_no: string;
  fno: number;
  payment: string;
  amount: number;
  isVoided: boolean;
  at: string;
}

interface Receipt {
  order_no: string;
  fno: number;
  total: number;
  items: number;
  charges: Charge[];
  refusals: Fields[];
  openedAt: Date;
}

interface Payment {
  payment: string;
  amount: number;
}

/** Stands for an answer that never comes. */
export const noAnswer = Symbol('no answer');

/** A fiscal cash register: it holds one receipt at a time, until that is printed or void. */
export class FiscalDevice {
  readonly id: string;
  readonly isDefault: boolean;
  guest: Guest = 'pays';
  trouble: FiscalTrouble = 'none';
  /** How long a slow one takes. */
  slowMs = 1500;
  /** Everything it has taken, oldest first. */
  readonly ledger: Charge[] = [];
  /** The numbers of the receipts that came out of it. */
  readonly printed: number[] = [];
  isWorking = false;
  private receipt: Receipt | null = null;
  private lastNumber = 40;
  private readonly onCharge: (charge: Charge) => void;

  constructor(id: string, options: { isDefault?: boolean; onCharge?: (charge: Charge) => void } = {}) {
    this.id = id;
    this.isDefault = options.isDefault ?? false;
    this.onCharge = options.onCharge ?? (() => {});
  }

  /** What it says to the bridge, which hands it on. */
  async answer(endpoint: string, body: Fields): Promise<Fields | typeof noAnswer> {
    if (this.trouble === 'deaf') return noAnswer;
    if (this.trouble === 'busy' || this.isWorking) return this.no(61503);
    if (this.trouble === 'slow') await wait(this.slowMs);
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
    const at = openedAt.toISOString().replace(/\D/g, '');
    return {
      FNo: fno,
      ZNo: dayNumber,
      TotalReceiptAmount: inHundredths(total),
      TotalReceiptPayment: inHundredths(paidOf(this.receipt)),
      szTicketDate: at.slice(2, 8),
      szTicketTime: at.slice(8, 14),
      totalNumberOfItems: items,
      stPayment: [...charges.map(({ payment, amount }) => ({ payment, amount })), ...refusals],
    };
  }

  private async sell(sale: Fields): Promise<Fields | typeof noAnswer> {
    if (this.receipt) return this.no(5063);
    this.receipt = {
      order_no: String(sale['order_no'] ?? ''),
      fno: ++this.lastNumber,
      total: Number(sale['total']),
      items: (sale['items'] as unknown[] | undefined)?.length ?? 0,
      charges: [],
      refusals: [],
      openedAt: new Date(),
    };
    return this.goOn(sale['payments'] as Payment[]);
  }

  private async goOn(payments: readonly Payment[]): Promise<Fields | typeof noAnswer> {
    const { receipt } = this;
    if (!receipt) return this.no(2358);
    for (const { payment, amount } of payments) {
      const isCard = payment === 'CARD' || payment === 'FOODCHECK';
      if (isCard && (await this.guestSays()) !== 'pays') {
        const isRefused = this.guest === 'refused';
        if (isRefused) receipt.refusals.push(refusedByBank);
        return { ...this.no(isRefused ? 2060 : 4), cancelled: !isRefused };
      }
      const { order_no, fno } = receipt;
      const charge = { order_no, fno, payment, amount, isVoided: false, at: new Date().toISOString() };
      receipt.charges.push(charge);
      this.ledger.push(charge);
      this.onCharge(charge);
      if (this.trouble === 'restarts') {
        this.trouble = 'none';
        return noAnswer;
      }
    }
    if (paidOf(receipt) < receipt.total) return { ...this.no(0), status: true };
    if (this.trouble === 'out of paper') return this.no(61443);
    this.receipt = null;
    this.printed.push(receipt.fno);
    if (this.trouble !== 'charges without an answer') return this.yes(receipt);
    this.trouble = 'none';
    return noAnswer;
  }

  private voidAll(): Fields {
    const { receipt } = this;
    if (!receipt) return this.no(2358);
    if (paidOf(receipt) >= receipt.total) return this.no(2357);
    for (const charge of receipt.charges) charge.isVoided = true;
    this.receipt = null;
    return this.yes(receipt, { receipt: null });
  }

  /** Waits while the guest thinks. */
  private async guestSays(): Promise<Guest> {
    while (this.guest === 'thinks') await wait(50, null, { ref: false });
    return this.guest;
  }

  private yes({ fno, total }: Receipt, more: Fields = { receipt: { fno, total } }): Fields {
    return { ...{ status: true, errcode: 0, cancelled: false, err_desc: '' }, ...this.numbers(fno), ...more };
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

const inHundredths = (amount: number): number => Math.round(amount * 100);

const paidOf = ({ charges }: Receipt): number => cents(sum(charges.map(({ amount }) => amount)));
