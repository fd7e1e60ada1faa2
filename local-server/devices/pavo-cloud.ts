import { deskOf, freeTable, type Business } from '../business.ts';
import { cents, isActive, sum } from '../checks.ts';
import { collectDebt } from '../debts.ts';
import { newId } from '../ids.ts';
import { rightKey } from '../outside-services.ts';
import type { Fields, Receipt } from '../records.ts';
import { Refusal } from '../refusal.ts';
import { bookAll } from '../routes/payments.ts';
import type { LocalServer } from '../server.ts';
import { pavoSettings } from './pavo-settings.ts';
import { nextLook, takeTime, type Guest, type StandIn } from './stand-in.ts';

const serial = 'PAV0000457';

/** A payment that was sent to the terminal. */
interface Link {
  payment_id: number;
  payment_reference: string;
  desk_id: string;
  /** What a customer owes from before is paid, and no table. */
  debt: { id: unknown; payments: unknown } | null;
  amount: number;
  pays: Receipt['pays'];
  cari_user_id: unknown;
  state: 'waiting' | 'charged' | 'confirmed' | 'failed';
  /** Null until the money is booked. */
  desk_closed: boolean | null;
}

/** A terminal that hears of payments through the maker's server, which books them by itself. */
export class PavoCloud implements StandIn {
  readonly name = 'pavo-cloud';
  readonly title = 'Pavo terminal behind the cloud';
  readonly troubles = [
    'none',
    /** Takes its time to answer. */
    'slow',
    /** Somebody else pays on it. */
    'busy',
    /** Takes the money, and says so when there is paper again. */
    'out of paper',
    /** Shows no payment that is sent to it, and hears of none that is taken back. */
    'deaf',
    /** Falls over while it asks, and has forgotten the payment when it is back. */
    'restarts',
    /** The news of the payment gets lost; whoever asks finds out. */
    'charges without an answer',
    /** The server books the money and leaves the table open; a debt it leaves unpaid. */
    'leaves the table open',
    'not paired',
  ] as const;
  trouble: string = 'none';
  guest: Guest = 'thinks';
  asks: StandIn['asks'] = null;
  /** The last check that was sent to it, which can be paid without a till. */
  shownDesk = '';
  private isOn = false;
  /** What somebody has to type here before the business may send payments. */
  private pairing: { Id: number; PairingCode: string; isTyped: boolean } | null = null;
  private readonly links: Link[] = [];
  private readonly server: LocalServer;

  constructor(server: LocalServer) {
    this.server = server;
  }

  get action(): string {
    return this.pairing && !this.pairing.isTyped
      ? `Type the code ${this.pairing.PairingCode}`
      : 'A guest pays the check that was sent here';
  }

  async start(): Promise<void> {
    this.isOn = true;
  }

  async close(): Promise<void> {
    this.isOn = false;
    for (const link of this.links) if (link.state === 'waiting') link.state = 'failed';
  }

  settings(now: Fields, isOn: boolean): Fields {
    return pavoSettings(now, { sicil_name: 'Kasa', sicil_no: serial }, isOn);
  }

  pairedTerminals(): Fields[] {
    return [{ sicil_no: serial, isPaired: this.trouble !== 'not paired' }];
  }

  startPairing({ rest }: Business, number: unknown): Fields {
    if (rest.settings['pavo_api_key'] !== rightKey) throw new Refusal('Pavo API anahtarını tanımıyor.');
    if (!this.isOn || number !== serial) throw new Refusal('Pavo bu sicil numarasını bulamadı.');
    const PairingCode = String(100_000 + Math.floor(Math.random() * 900_000));
    this.pairing = { Id: Date.now(), PairingCode, isTyped: false };
    return this.pairing;
  }

  checkPairing(id: unknown): Fields {
    if (this.pairing?.Id !== id || !this.pairing?.isTyped) return {};
    if (this.trouble === 'not paired') this.trouble = 'none';
    return { target_fingerprint: `FP-${serial}` };
  }

  act(): void {
    if (this.pairing && !this.pairing.isTyped) {
      this.pairing.isTyped = true;
      return;
    }
    const business = this.server.state.played;
    const desk = business.saloons.flatMap(({ desks }) => desks).find(({ _id }) => _id === this.shownDesk);
    const amount = desk?.adisyon?.total_price;
    if (!amount) throw new Refusal('No check was sent to this terminal.', null, 400);
    const link = this.newLink({ desk_id: this.shownDesk, pays: { 1: amount } });
    link.state = 'charged';
    this.charge(link);
    this.confirm(business, link);
  }

  async request(business: Business, body: Fields): Promise<Fields> {
    if (this.trouble === 'slow') await takeTime();
    if (!this.isOn) throw new Refusal('Terminal kapalı');
    if (this.trouble === 'busy' || this.asks) throw new Refusal('Terminal meşgul');
    const link = this.newLink(body);
    if (this.trouble !== 'deaf') void this.ask(business, link);
    const { payment_id, payment_reference } = link;
    return { payment_id, payment_reference };
  }

  cancel({ payment_link_id, payment_link_reference }: Fields): void {
    const link = this.find(payment_link_reference);
    // The payment of a debt has a reference alone.
    if (!link.debt && link.payment_id !== payment_link_id) throw new Refusal('Ödeme bulunamadı');
    if (link.state === 'charged' || link.state === 'confirmed') throw new Refusal('Ödeme alınmış');
    if (this.trouble === 'deaf') throw new Refusal('Terminale ulaşılamadı');
    link.state = 'failed';
  }

  statusOf(reference: unknown): Fields {
    const { state, pays, desk_closed } = this.find(reference);
    if (state !== 'confirmed') return { state: state === 'failed' ? state : 'pending' };
    return { state, pays, desk_closed };
  }

  /** The money is in the books already. Whatever stands on the table by now goes with it. */
  closeAgain(business: Business, reference: unknown): void {
    const link = this.find(reference);
    if (link.desk_closed !== false) throw new Refusal('Kapatılacak masa yok');
    freeTable(business, deskOf(business, link.desk_id));
    link.desk_closed = true;
    this.tell(business, 'desk_update', { desk_id: link.desk_id });
  }

  private newLink({ desk_id, pays, cari_user_id, gelir_cari_id, payments }: Fields): Link {
    const map: Receipt['pays'] = {};
    const entries = Array.isArray(pays)
      ? (pays as [number, number][])
      : Object.entries(pays as Receipt['pays']);
    for (const [index, amount] of entries) map[index] = cents((map[index] ?? 0) + Number(amount));
    const link: Link = {
      payment_id: 70_000 + this.links.length,
      payment_reference: `PL-${newId()}`,
      desk_id: String(desk_id ?? ''),
      debt: gelir_cari_id ? { id: gelir_cari_id, payments } : null,
      amount: cents(sum(Object.values(map))),
      pays: map,
      cari_user_id,
      state: 'waiting',
      desk_closed: null,
    };
    this.links.push(link);
    return link;
  }

  private async ask(business: Business, link: Link): Promise<void> {
    this.asks = { amount: link.amount };
    while (this.guest === 'thinks' && link.state === 'waiting') await nextLook();
    this.asks = null;
    if (link.state !== 'waiting' || this.guest === 'leaves') return;
    if (this.guest === 'refused' || this.trouble === 'restarts') {
      link.state = 'failed';
      if (this.guest === 'refused') this.tell(business, 'pavo_payment_failed', { ...named(link) });
      return;
    }
    link.state = 'charged';
    this.charge(link);
    while (this.trouble === 'out of paper' && this.isOn) await nextLook();
    if (this.isOn) this.confirm(business, link);
  }

  private charge({ amount, payment_reference: reference }: Link): void {
    const { charges } = this.server.state;
    charges.push({ device: this.name, amount, reference, at: new Date().toISOString() });
  }

  private confirm(business: Business, link: Link): void {
    if (link.debt) return this.collect(business, link, link.debt);
    const { desk_id, pays, cari_user_id, payment_reference: reference } = link;
    const desk = deskOf(business, desk_id);
    link.state = 'confirmed';
    link.desk_closed = false;
    // Who has paid otherwise meanwhile has paid twice: the books don't know of the second time.
    if (desk.adisyon?.items.some(isActive)) {
      const pavo_payment = { type: 'link', payment_reference: reference, serial_no: serial };
      bookAll(business, desk, { pays, reference, closed_by: this.title, pavo_payment }, cari_user_id);
      link.desk_closed = this.trouble !== 'leaves the table open';
      if (link.desk_closed) freeTable(business, desk);
    }
    if (this.trouble === 'charges without an answer') return;
    const { desk_closed } = link;
    this.tell(business, 'desk_update', { desk_id });
    this.tell(business, 'pavo_payment_confirmed', { ...named(link), serial_no: serial, pays, desk_closed });
  }

  private collect(business: Business, link: Link, { id, payments }: NonNullable<Link['debt']>): void {
    link.state = 'confirmed';
    let message = 'Tahsilat kaydedilemedi';
    let cari_paid = false;
    try {
      if (this.trouble !== 'leaves the table open') {
        collectDebt(business, id, {
          payments,
          closed_by: { name: this.title },
          device: { serial_no: serial },
        });
        cari_paid = true;
      }
    } catch (error) {
      message = (error as Refusal).message;
    }
    if (this.trouble === 'charges without an answer') return;
    const { payment_reference: payment_link_reference, pays } = link;
    const end = cari_paid ? { cari_paid } : { cari_paid, message };
    this.tell(business, 'pavo_payment_confirmed', {
      payment_link_reference,
      serial_no: serial,
      pays,
      ...end,
    });
  }

  private tell(business: Business, event: string, payload: Fields): void {
    this.server.channel.emit(event, payload, business.rest._id);
  }

  private find(reference: unknown): Link {
    const link = this.links.find(({ payment_reference }) => payment_reference === reference);
    if (!link) throw new Refusal('Ödeme bulunamadı');
    return link;
  }
}

const named = ({ payment_reference, desk_id }: Link): Fields => ({
  payment_link_reference: payment_reference,
  desk_id,
});
