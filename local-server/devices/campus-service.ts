/*
 * Plays a campus meal service with five made-up people who hold meal rights, money or both. In the
 * newer way identify turns a QR code into a ticket, and pay uses that ticket under a request id
 * chosen by the caller; statusOf, abandon and cancel then find the operation by the same id. The
 * older verify takes a right at once and keeps no operation. Whatever is taken or given back also
 * goes to the server's list of charges, with a negative amount for what is returned.
 */
import encodeQR from 'qr';
import { cents } from '../checks.ts';
import { newId } from '../ids.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';
import type { LocalServer } from '../server.ts';
import { takeTime, type Guest, type StandIn } from './stand-in.ts';

interface Person {
  /** What the QR code of their phone says. */
  code: string;
  ad: string;
  uni_id: string;
  /**
   * An "ogrenci" is told no number of meals left, and only a "misafir" with money is offered
   * payment by balance.
   */
  kisi_turu: 'personel' | 'ogrenci' | 'misafir';
  /** Meals left today. */
  rights: number;
  /** What one of them is worth on a check. */
  worth: number;
  balance: number;
}

/**
 * Spread first in a person, so that the fields written after it win.
 */
const nothing = { rights: 0, worth: 0, balance: 0 };

/**
 * A function rather than a list, because payments change these objects: every call gives fresh
 * ones with full rights and balances.
 */
const people = (): Person[] => [
  {
    ...nothing,
    code: 'KAMPO-1',
    ad: 'Deniz Arslan',
    uni_id: 'P-1',
    kisi_turu: 'personel',
    rights: 2,
    worth: 35,
  },
  {
    ...nothing,
    code: 'KAMPO-2',
    ad: 'Selin Koç',
    uni_id: 'P-2',
    kisi_turu: 'personel',
    rights: 1,
    worth: 80,
  },
  { ...nothing, code: 'KAMPO-3', ad: 'Ece Yıldız', uni_id: 'S-3', kisi_turu: 'ogrenci', balance: 40 },
  { ...nothing, code: 'KAMPO-4', ad: 'Can Demir', uni_id: 'S-4', kisi_turu: 'ogrenci', balance: 900 },
  {
    ...nothing,
    code: 'KAMPO-5',
    ad: 'Mina Şahin',
    uni_id: 'G-5',
    kisi_turu: 'misafir',
    rights: 1,
    balance: 250,
  },
];

interface Operation {
  person: Person;
  state: 'taken' | 'given back';
  /**
   * Kept as it was answered, so that a repeated request gets the same payment and giveBack knows
   * the amount.
   */
  payment: Fields & { tutar: number };
  /**
   * Tells giveBack whether to return money or one meal right.
   */
  isBalance: boolean;
}

/**
 * The meal service of a campus. It stands outside the business, and keeps its own ledger of the rights and the money that
 * it has taken off people. An operation happens once, however often it is asked for; one that was abandoned never does.
 */
export class CampusService implements StandIn {
  readonly name = 'campus';
  readonly title = 'Meal service of a campus';
  readonly troubles = [
    'none',
    /** Takes its time to answer. */
    'slow',
    /** Does not get round to any payment. */
    'busy',
    /** Wants a payment that was given up to be tried once more. */
    'asks to try again',
    /** Gives nothing back for the moment. */
    'no refunds',
  ] as const;
  trouble: string = 'none';
  /**
   * Only "refused" has an effect here; nothing in this class waits while the guest thinks.
   */
  guest: Guest = 'thinks';
  readonly asks = null;
  private people = people();
  readonly action = 'A new day';
  private readonly tickets = new Map<string, Person>();
  /**
   * By request id. An abandoned id stays in here without a payment, so that a request arriving
   * late is still refused.
   */
  private readonly operations = new Map<string, Operation | 'abandoned'>();
  private readonly server: LocalServer;

  constructor(server: LocalServer) {
    this.server = server;
  }

  async start(): Promise<void> {}

  async close(): Promise<void> {}

  settings(_: Fields, isOn: boolean): Fields {
    return { kampo: isOn, kampo_yeni_sistem: isOn };
  }

  /** What people hold before the till's camera. */
  readonly codes = people().map(({ code, ad, kisi_turu }) => ({
    code,
    name: `${ad} (${kisi_turu})`,
    picture: encodeQR(code, 'svg'),
  }));

  /** Everybody may eat again. */
  act(): void {
    this.people = people();
  }

  async identify({ deger, yontem }: Fields): Promise<Fields> {
    await this.think();
    const person = this.people.find(({ code }) => code === deger);
    if (yontem !== 'qr' || !person)
      throw refusal('Bu karekod Kampo’ya ait değil.', 'qr_invalid', 'Geçersiz karekod');
    const { ad, uni_id, kisi_turu, rights, worth, balance } = person;
    const bilet = newId();
    // The ticket leads to the person object itself, so pay sees the rights and the balance as they
    // are then, not as identify reported them.
    this.tickets.set(bilet, person);
    return {
      kisi: { ad, uni_id, kisi_turu, yemek_kalan: kisi_turu === 'ogrenci' ? null : rights },
      kampo_odeme: true,
      bilet,
      indirim_tutari: worth,
      kod: kisi_turu === 'misafir' && balance ? { tur: 'bakiye' } : null,
    };
  }

  async pay(body: Fields): Promise<Fields> {
    await this.think();
    const id = String(body['request_id']);
    // From this lookup to the set below nothing is awaited, so two overlapping requests with one
    // id cannot both take something.
    const known = this.operations.get(id);
    if (known === 'abandoned' || known?.state === 'given back')
      throw refusal('Bu işlemden vazgeçildi.', 'abandoned', '', 'vazgecildi');
    // Comes before the check for "busy", so a payment already made is answered again even then,
    // marked with tekrar.
    if (known) return { ...known.payment, tekrar: true };
    // Nothing is noted down, so the same id can still be paid later.
    if (this.trouble === 'busy') return { sonuc: 'isleniyor' };
    const person = this.tickets.get(String(body['bilet']));
    if (!person || this.guest === 'refused')
      throw refusal('Kampo bu ödemeyi kabul etmedi.', 'refused', 'Ödeme reddedildi');
    // When take refuses, it throws before it has changed the person, and the id stays unknown.
    const payment = this.take(person, body);
    const isBalance = !!body['kismi_bakiye'];
    this.operations.set(id, { person, state: 'taken', payment, isBalance });
    this.write(id, payment.tutar, isBalance);
    return payment;
  }

  statusOf({ request_id }: Fields): Fields {
    const known = this.operations.get(String(request_id));
    // An id that never arrived gets the same answer as one that is still being worked on.
    if (!known) return { sonuc: 'isleniyor' };
    return known === 'abandoned' ? { sonuc: 'vazgecildi' } : known.payment;
  }

  /** With `kart_alindi` the guest has paid otherwise by now. */
  async abandon({ request_id, kart_alindi }: Fields): Promise<Fields> {
    await this.think();
    const id = String(request_id);
    const known = this.operations.get(id);
    // A payment that was taken stands and is reported back, unless kart_alindi says that the guest
    // has paid otherwise; then it is returned. An unknown id is marked as abandoned, so pay
    // refuses it from then on.
    if (known && known !== 'abandoned' && known.state === 'taken') {
      if (!kart_alindi) return { odeme: known.payment };
      this.giveBack(id, known);
    } else if (!known && this.trouble === 'asks to try again') return { sonuc: 'tekrar_dene' };
    else if (!known) this.operations.set(id, 'abandoned');
    return { sonuc: 'vazgecildi' };
  }

  async cancel({ request_id }: Fields): Promise<Fields> {
    await this.think();
    if (this.trouble === 'no refunds') return { sonuc: 'isleniyor' };
    const id = String(request_id);
    const known = this.operations.get(id);
    if (!known || known === 'abandoned') throw refusal('Böyle bir ödeme yok.', 'unknown', '');
    // Asking twice gives back once: the second time the state is "given back", and the answer is
    // the same empty object.
    if (known.state === 'taken') this.giveBack(id, known);
    return {};
  }

  /** The older way: who shows a code has paid, whatever the till makes of it. */
  async verify({ qrcode, kap }: Fields): Promise<Fields> {
    await this.think();
    const person = this.people.find(({ code }) => code === qrcode);
    const no = (reason: string, title: string, description: string) =>
      new Refusal(description, { reason, title, description, full_name: person?.ad });
    if (!person) throw no('qr_invalid', 'Geçersiz karekod', 'Bu karekod Kampo’ya ait değil.');
    if (!person.rights) throw no('no_food_right', 'Yemek hakkı yok', 'Bugünkü yemek hakkı kullanılmış.');
    person.rights--;
    // The id is new and goes into no operation, so statusOf and cancel cannot find this payment.
    this.write(newId(), person.worth, false);
    return {
      discount_amount: person.worth,
      discount_reason: 'Kampo ödemesi',
      full_name: person.ad,
      food_remaining: person.rights,
      kap,
    };
  }

  private take(person: Person, body: Fields): Fields & { tutar: number } {
    // What is still open on the check goes before the basket's total; a value that is missing or
    // not a number counts as 0.
    const owed = Number(body['kalan_tutar'] ?? body['sepet_toplam']) || 0;
    const known = {
      full_name: person.ad,
      meal: { last_insert_id: this.operations.size + 1 },
      kisi_kaydi: { uni_id: person.uni_id, kisi_turu: person.kisi_turu },
    };
    if (body['kismi_bakiye']) {
      // With a balance of 40 and 100 owed it takes 40, leaves 60 in kalan_tutar and answers
      // "kismi". With a balance of 900 it takes the whole 100 and answers "tam".
      const tutar = cents(Math.min(person.balance, owed));
      if (!tutar) throw refusal('Bakiye yetersiz.', 'insufficient_balance', 'Yetersiz bakiye');
      person.balance = cents(person.balance - tutar);
      const kalan_tutar = cents(owed - tutar);
      return { ...known, tutar, odeme_turu: kalan_tutar ? 'kismi' : 'tam', kalan_tutar };
    }
    if (!person.rights) throw refusal('Bugünkü yemek hakkı kullanılmış.', 'no_food_right', 'Yemek hakkı yok');
    const lines = body['sepet'] as Fields[];
    // The first line that counts as a meal and has a price above zero; the right pays for this one
    // line.
    const meal = lines.find(({ kampo_kap, price }) => kampo_kap && Number(price) > 0);
    const isDiscount = body['mod'] === 'indirim';
    if (!isDiscount && !meal) throw refusal('Sepette kaplı ürün yok.', 'no_meal', '');
    person.rights--;
    // A discount needs no meal line: a worth of 35 takes 35 off a check of 50, but only 20 off one
    // of 20.
    if (isDiscount) return { ...known, tutar: cents(Math.min(person.worth, owed)), odeme_turu: 'tam' };
    const tutar = cents(Number(meal!['price']));
    const esas = { key: meal!['key'], name: meal!['name'] };
    // A meal of 120 on a check of 200 gives "kap", since 80 stays open; on a check of 120 it gives
    // "tam".
    return { ...known, tutar, odeme_turu: tutar < owed ? 'kap' : 'tam', esas };
  }

  private giveBack(id: string, operation: Operation): void {
    const { person, payment, isBalance } = operation;
    // The callers look at this state before they come here, which keeps a second return from
    // happening.
    operation.state = 'given back';
    // A meal comes back as one whole right, whatever amount it had paid.
    if (isBalance) person.balance = cents(person.balance + payment.tutar);
    else person.rights++;
    this.write(id, -payment.tutar, isBalance);
  }

  private write(reference: string, amount: number, isBalance: boolean): void {
    const { charges } = this.server.state;
    charges.push({ device: this.name, amount, isBalance, reference, at: new Date().toISOString() });
  }

  private async think(): Promise<void> {
    if (this.trouble === 'slow') await takeTime();
  }
}

/**
 * Here sonuc is "red" unless the caller passes another, as pay does for an operation that was
 * given up.
 */
const refusal = (message: string, reason: string, title: string, sonuc = 'red') =>
  new Refusal(message, { sonuc, reason, title });
