import { cents, isActive, sum } from '../checks.ts';
import { newId } from '../ids.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import type { LocalServer } from '../server.ts';
import { takeTime, type Guest, type StandIn } from './stand-in.ts';

/** The terminal's number for a card. */
const card = 4;

/** A card terminal that knows the tables: guests pay there without a till, and every till hears of it. */
export class TsmTerminal implements StandIn {
  readonly name = 'tsm';
  readonly title = 'Card terminal that pays tables by itself';
  readonly troubles = [
    'none',
    /** Its receipts take their time. */
    'slow',
    /** Every till hears of each payment twice. */
    'tells twice',
  ] as const;
  trouble: string = 'none';
  guest: Guest = 'thinks';
  readonly asks = null;
  readonly action = 'A guest pays the first open table here';
  private readonly receipts = new Map<string, Fields>();
  private readonly server: LocalServer;

  constructor(server: LocalServer) {
    this.server = server;
  }

  async start(): Promise<void> {}

  async close(): Promise<void> {}

  settings(_: Fields, isOn: boolean): Fields {
    return { tsm: isOn };
  }

  /** `desk_id` names another table, and `PaymentList` what was paid with; whatever else is given goes onto the receipt. */
  act({ desk_id, ...receipt }: Fields): Fields {
    const { saloons, rest } = this.server.state.played;
    const desks = saloons.flatMap(({ desks }) => desks);
    const desk = desks.find(({ _id, adisyon }) =>
      desk_id ? _id === desk_id : adisyon?.items.some(isActive),
    );
    if (!desk) throw new Refusal('No table is open.', null, 400);
    const owed = Math.round((desk.adisyon?.total_price ?? 0) * 100);
    const payments = (receipt['PaymentList'] ?? [{ PaymentType: card, PaymentAmount: owed }]) as Fields[];
    const paid = sum(payments.map(({ PaymentAmount }) => Number(PaymentAmount) || 0));
    const tsm_payment_id = newId();
    const known = { desk_id: desk._id, PaidAmount: paid, PaymentList: payments, ...receipt };
    this.receipts.set(tsm_payment_id, known);
    const amount = cents(Number(known.PaidAmount) / 100);
    this.server.state.charges.push({
      device: this.name,
      amount,
      reference: tsm_payment_id,
      at: new Date().toISOString(),
    });
    const notice = { tsm_payment_id, desk_id: desk._id };
    for (let time = this.trouble === 'tells twice' ? 2 : 1; time > 0; time--)
      this.server.secondary.emit('tsm_payment_created', notice, rest._id);
    return notice;
  }

  async receiptOf(id: unknown): Promise<Fields> {
    if (this.trouble === 'slow') await takeTime();
    const receipt = this.receipts.get(String(id));
    if (!receipt) throw new Refusal('TSM payment not found');
    return receipt;
  }
}
