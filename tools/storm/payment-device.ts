import type { LocalServer } from '../../local-server/server.ts';
import { cents, isActive, sum } from '../../local-server/checks.ts';
import type { Desk, Fields } from '../../local-server/records.ts';
import { showToCamera } from '../camera.ts';
import type { OpenSale } from './owed.ts';
import { oneOf, type Random } from './weather.ts';
import { button, says } from './words.ts';

export const devices = ['none', 'pavo-terminal', 'pavo-cloud', 'ingenico', 'tsm', 'campus'] as const;

/** Money that the device took, or gave back. */
export type Charge = Fields & { device?: string; amount?: number; reference?: string; isVoided?: boolean };

/** What the device has of a sale in the end. */
export const takenOf = (charges: readonly Charge[]): number =>
  cents(sum(charges.map(({ amount = 0, isVoided }) => (isVoided ? 0 : amount))));

/** The payment device of the evening. It dies in the middle of sales, and its guests change their minds. */
export class PaymentDevice {
  private readonly server: LocalServer;
  readonly name: string;
  private readonly random: Random;
  /** By their numbers. */
  private readonly paidHere = new Set<number>();

  constructor(server: LocalServer, name: string, random: Random) {
    this.server = server;
    this.name = name;
    this.random = random;
  }

  async begin(): Promise<void> {
    if (this.isThere()) await this.server.devices.change(this.name, { on: true, guest: 'pays' });
    if (this.name === 'campus') await this.comeToCampus();
  }

  /** `isHeard` says that some till would know of a payment without any. */
  async turnBad(desks: readonly Desk[], isHeard: boolean): Promise<void> {
    if (!this.isThere()) return;
    const { random } = this;
    const { troubles } = this.server.devices.find(this.name);
    await this.server.devices.change(this.name, {
      trouble: random() < 0.5 ? 'none' : oneOf(troubles, random),
      guest: oneOf(['pays', 'pays', 'pays', 'refused', 'leaves'], random),
    });
    if (this.name === 'tsm' && isHeard) this.payWithoutTill(desks);
    if (this.name === 'campus') await this.comeToCampus();
  }

  /** Somebody holds a phone before the tills' cameras; everybody is hungry again. */
  private async comeToCampus(): Promise<void> {
    const { campus } = this.server.devices;
    campus.act();
    await showToCamera(oneOf(campus.codes, this.random).code);
  }

  /** Nobody pays a check twice there. */
  private payWithoutTill(desks: readonly Desk[]): void {
    const open = desks.filter(
      ({ adisyon }) =>
        adisyon?.items.some(isActive) && adisyon.total_price > 0 && !this.paidHere.has(adisyon.number),
    );
    if (!open.length) return;
    const { _id, adisyon } = oneOf(open, this.random);
    this.paidHere.add(adisyon!.number);
    this.server.devices.tsm.act({ desk_id: _id });
  }

  async turnWell(): Promise<void> {
    if (this.isThere()) await this.server.devices.change(this.name, { trouble: 'none', guest: 'pays' });
  }

  /** The button that somebody taps who looks at the device first; null for a question about anything else. */
  answerTo(question: string, sales: readonly OpenSale[]): RegExp | null {
    const asked = sales.filter(({ deskName }) => question.includes(deskName));
    if (hasReceipt.test(question))
      return asked.some(({ orderNo }) => this.hasPrinted(orderNo)) ? came : cameNot;
    if (!isPaidBefore.test(question)) return null;
    const isBusy = !!this.server.devices.find(this.name).asks;
    return isBusy || asked.some((sale) => this.hasTaken(sale)) ? waits : goesOn;
  }

  private isThere(): boolean {
    return this.name !== 'none';
  }

  private hasTaken({ orderNo, reference }: OpenSale): boolean {
    const charges = this.server.state.charges as Charge[];
    return takenOf(charges.filter((one) => [orderNo, reference].includes(one.reference ?? '-'))) > 0;
  }

  private hasPrinted(orderNo: string): boolean {
    return this.server.control.papers().some(({ text }) => text.includes(`SATIŞ ${orderNo}`));
  }
}

const hasReceipt = says('ORDERS_V2.INGENICO.NO_OPEN_RECEIPT_ASK');
const came = button('ORDERS_V2.INGENICO.NO_OPEN_RECEIPT_YES');
const cameNot = button('ORDERS_V2.INGENICO.NO_OPEN_RECEIPT_NO');
const isPaidBefore = says('ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_GO_ON');
const goesOn = button('ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_GO_ON');
const waits = button('ORDERS_V2.CREATE_PAGE_HC.EARLIER_SALE_WAIT');
