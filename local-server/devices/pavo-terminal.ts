import { once } from 'node:events';
import type { Server } from 'node:http';
import { cents, sum } from '../checks.ts';
import { newId } from '../ids.ts';
import type { Fields } from '../records.ts';
import type { LocalServer } from '../server.ts';
import { serveDevice, type DeviceAnswer, type DeviceRequest } from './device-requests.ts';
import { pavoSettings } from './pavo-settings.ts';
import { nextLook, takeTime, type Guest, type StandIn } from './stand-in.ts';

const port = 4568;
const serial = 'PAV0000456';

const state = { running: 1, completed: 6, cancelled: 12, givenBack: 13 };
const paid = 2;
/** Firms with a number from here on sell meals online. */
const firstPlatform = 200;

const errors = {
  1: 'Satış bulunamadı',
  73: 'Satışın sonucu okunamadı',
  74: 'Cihaz eşleştirilmeli',
  130: 'Satış sürüyor',
  147: 'Kayıt bulunamadı',
  198: 'e-Fatura mükellefine satış yapılamaz',
  900: 'İptal edilecek ödeme yok',
};

interface TerminalSale {
  orderNo: string;
  /** What it still has to take. */
  wanted: Payment[];
  taken: (Payment & Fields)[];
  status: number;
  isAborted?: boolean;
}

interface Payment {
  Mediator?: number;
  Type?: number;
  PaymentProviderBrandId?: number;
  Amount: number;
}

/** A terminal on the shop's network. It takes commands from any till that it was paired with, one sale at a time. */
export class PavoTerminal implements StandIn {
  readonly name = 'pavo-terminal';
  readonly title = 'Pavo terminal on the shop’s network';
  readonly troubles = [
    'none',
    /** Takes its time to answer. */
    'slow',
    /** Somebody else pays on it. */
    'busy',
    /** Takes the money, and calls the sale running until there is paper again. */
    'out of paper',
    /** Hears nothing. */
    'deaf',
    /** Falls over while it asks for the card, and has forgotten the sale when it is back. */
    'restarts',
    /** The till hears nothing of a payment; whoever asks finds out. */
    'charges without an answer',
    /** It has taken the money, and says that it cannot tell. */
    'cannot say',
    /** Hears no command to stop. */
    'goes on',
    /** Completes a sale without a word about the money. */
    'lists no payments',
    /** Takes the first card and refuses the second. */
    'refuses the second card',
    'not paired',
    /** Not even when it is asked to pair. */
    'never pairs',
    /** Sells nothing to those who take electronic invoices. */
    'no e-invoices',
  ] as const;
  trouble: string = 'none';
  guest: Guest = 'thinks';
  private asking: { sale: TerminalSale; amount: number } | null = null;
  private readonly sales = new Map<string, TerminalSale>();
  private readonly server: LocalServer;
  private http?: Server;
  /** The till that was paired last; null when any may come. */
  private fingerprint: unknown = null;
  private host = '';

  constructor(server: LocalServer) {
    this.server = server;
  }

  get asks(): StandIn['asks'] {
    return this.asking && { amount: this.asking.amount };
  }

  async start(host: string): Promise<void> {
    this.host = host;
    this.http = serveDevice(this.server, (request) => this.answer(request));
    this.http.listen(port, host);
    await once(this.http, 'listening');
  }

  async close(): Promise<void> {
    for (const sale of this.sales.values()) sale.isAborted = true;
    this.http?.closeAllConnections();
    this.http?.close();
  }

  settings(now: Fields, isOn: boolean): Fields {
    return pavoSettings(now, { sicil_name: 'Salon', sicil_no: serial, gmp_id: this.host }, isOn);
  }

  private async answer({ path, body }: DeviceRequest): Promise<DeviceAnswer | null> {
    if (this.trouble === 'deaf') return null;
    if (this.trouble === 'slow') await takeTime();
    const command = path.slice(1);
    const { Fingerprint } = (body['TransactionHandle'] ?? {}) as Fields;
    if (command === 'Pairing') return this.pair(Fingerprint);
    if (this.isStranger(Fingerprint)) return no(74);
    const sale = (body['Sale'] ?? {}) as Fields;
    if (command === 'CompleteSale' || command === 'CurrentSale') return this.sell(sale);
    if (command === 'GetSaleResult') return this.resultOf(sale['OrderNo']);
    if (command === 'AbortCurrentPayment') return this.abort();
    if (command === 'CancelSale') return this.giveBack(sale['OrderNo']);
    if (command === 'GetTurmobInfo') return taxpayer(body['TurmobInput'] as Fields);
    return { status: 404, body: {} };
  }

  private pair(fingerprint: unknown): DeviceAnswer {
    if (this.trouble === 'never pairs') return no(74);
    if (this.trouble === 'not paired') this.trouble = 'none';
    this.fingerprint = fingerprint;
    return yes({});
  }

  private isStranger(fingerprint: unknown): boolean {
    if (this.trouble === 'not paired' || this.trouble === 'never pairs') return true;
    return this.fingerprint !== null && this.fingerprint !== fingerprint;
  }

  /** As the real one it charges an order number as often as it is sent: the till has to know. */
  private async sell(wanted: Fields): Promise<DeviceAnswer | null> {
    if (this.trouble === 'busy' || this.asks) return no(130);
    const customer = wanted['CustomerParty'] as Fields | null;
    if (this.trouble === 'no e-invoices' && customer?.['IsEFaturaMerchant'] === true) return no(198);
    const payments = [wanted['PaymentInformations'], wanted['ExternalPayments']].flatMap(
      (list) => list ?? [],
    );
    const sale: TerminalSale = {
      orderNo: String(wanted['OrderNo']),
      wanted: payments as Payment[],
      taken: [],
      status: state.running,
    };
    this.sales.set(sale.orderNo, sale);
    for (const payment of sale.wanted) if (!(await this.take(sale, payment))) break;
    if (this.asking?.sale === sale) this.asking = null;
    if (this.trouble === 'restarts') {
      this.sales.delete(sale.orderNo);
      return null;
    }
    while (this.trouble === 'out of paper') await nextLook();
    if (!sale.isAborted && sale.taken.length === sale.wanted.length) sale.status = state.completed;
    if (this.trouble === 'charges without an answer') return null;
    if (this.trouble === 'cannot say') return no(73);
    return this.resultOf(sale.orderNo);
  }

  /** False when the sale ends there. */
  private async take(sale: TerminalSale, payment: Payment): Promise<boolean> {
    const { Amount: amount, Mediator } = payment;
    const isCard = Mediator === 2 || (!!payment.PaymentProviderBrandId && !isPaidThere(payment));
    this.asking = { sale, amount };
    // It asks on when the guest has left.
    const isAlone = () => this.guest === 'thinks' || this.guest === 'leaves';
    while (isCard && isAlone() && !sale.isAborted && !this.hasFallen()) await nextLook();
    if (this.hasFallen() || sale.isAborted) return false;
    const isRefused = this.trouble === 'refuses the second card' && sale.taken.length > 0;
    if (isCard && (this.guest !== 'pays' || isRefused)) {
      // With money in hand it waits for somebody to end the sale.
      if (!sale.taken.length) sale.status = state.cancelled;
      return false;
    }
    sale.taken.push(payment as Payment & Fields);
    if (!isPaidThere(payment)) this.charge(sale.orderNo, amount);
    return true;
  }

  private hasFallen(): boolean {
    return this.trouble === 'restarts';
  }

  private charge(reference: string, amount: number): void {
    const { charges } = this.server.state;
    charges.push({ device: this.name, amount, reference, at: new Date().toISOString() });
  }

  private resultOf(orderNo: unknown): DeviceAnswer {
    const sale = this.sales.get(String(orderNo));
    if (!sale) return no(1);
    const isOpen = sale.status === state.running;
    if (isOpen && (this.asks || this.trouble === 'out of paper')) return no(130);
    const hasList = this.trouble !== 'lists no payments';
    return yes({
      StatusId: sale.status,
      SaleNumber: sale.orderNo.slice(-6),
      SaleUid: newId(),
      FinancialDocuments: [{ Type: 'Fiş', Total: cents(sum(sale.taken.map(({ Amount }) => Amount))) }],
      AddedPayments: hasList ? sale.taken.map(added) : [],
    });
  }

  /** The money of a finished sale goes back to the guest, once. */
  private giveBack(orderNo: unknown): DeviceAnswer | null {
    const sale = this.sales.get(String(orderNo));
    if (!sale || this.asks) return no(sale ? 130 : 1);
    if (sale.status === state.completed && this.trouble !== 'goes on') {
      sale.status = state.givenBack;
      for (const payment of sale.taken) if (!isPaidThere(payment)) this.charge(sale.orderNo, -payment.Amount);
    }
    return this.trouble === 'charges without an answer' ? null : this.resultOf(orderNo);
  }

  /** Whatever is running ends, and the money of a sale that is not complete goes back. */
  private abort(): DeviceAnswer | null {
    if (this.trouble === 'goes on') return null;
    const sale = [...this.sales.values()].find(({ status }) => status === state.running);
    if (!sale || this.trouble === 'out of paper') return no(900);
    sale.isAborted = true;
    sale.status = state.cancelled;
    this.asking = null;
    for (const { Amount } of sale.taken.splice(0)) this.charge(sale.orderNo, -Amount);
    return yes({});
  }
}

/** A platform has that money already. */
const isPaidThere = ({ PaymentProviderBrandId: brand = 0 }: Payment): boolean => brand >= firstPlatform;

const yes = (Data: Fields): DeviceAnswer => ({ body: { HasError: false, ErrorCode: 0, Message: '', Data } });
const no = (code: keyof typeof errors): DeviceAnswer => ({
  body: { HasError: true, ErrorCode: code, Message: errors[code], Data: null },
});

function added({ Mediator, Type, PaymentProviderBrandId, Amount }: Payment): Fields {
  const kind = { PaymentMediatorId: Mediator, PaymentTypeId: Type };
  const base = { StatusId: paid, ...kind, ConvertedTotal: Amount };
  if (PaymentProviderBrandId)
    return { ...base, IsExternal: true, ExternalPayment: { PaymentProviderBrandId } };
  return Mediator === 1 ? { ...base, CashPayment: { GivenAmount: Amount } } : base;
}

/** The tax office knows a few people. */
function taxpayer({ Vkn, Tckn }: Fields): DeviceAnswer {
  const TurmobInfo = taxpayers[String(Vkn ?? Tckn)];
  return TurmobInfo ? yes({ TurmobInfo }) : no(147);
}

const taxpayers: Record<string, Fields> = {
  1234567890: {
    unvan: 'Lale Gıda Ltd. Şti.',
    vergiDairesiAdi: 'Beyoğlu',
    vergiDairesiKodu: '034251',
    faalTerkDurumu: 'FAAL',
  },
  9876543210: {
    unvan: 'Eski Lokanta A.Ş.',
    vergiDairesiAdi: 'Kadıköy',
    vergiDairesiKodu: '034257',
    faalTerkDurumu: 'TERK',
    isiBirakmaTarihi: '2021-03-31',
  },
  10000000146: { ad: 'Ayşe', soyad: 'Yılmaz', vergiDairesiAdi: 'Beşiktaş', vergiDairesiKodu: '034252' },
};
